/** Listeners are called in the order in which they were added. */
export class Notifier {
  #listeners = new Set<() => void>()

  /** Adds a listener and returns the function that removes it. */
  addListener(listener: () => void): () => void {
    this.#listeners.add(listener)
    return () => this.removeListener(listener)
  }

  removeListener(listener: () => void): void {
    this.#listeners.delete(listener)
  }

  notify(): void {
    for (const listener of [...this.#listeners]) {
      if (!this.#listeners.has(listener)) continue
      try {
        listener()
      } catch (error) {
        // One broken listener must not keep the others from the news.
        reportError(error)
      }
    }
  }
}

function reportError(error: unknown): void {
  console.error('a listener failed: ', error)
}

/** A value that tells its listeners when a different one is set. */
export class ValueHolder<T> extends Notifier {
  #value: T

  constructor(value: T) {
    super()
    this.#value = value
  }

  get value(): T {
    return this.#value
  }

  set value(next: T) {
    if (Object.is(next, this.#value)) return
    this.#value = next
    this.notify()
  }
}

/** What happened once, for all who listen now; equal events are all delivered. */
export class EventStream<T> {
  #listeners = new Set<(event: T) => void>()

  listen(listener: (event: T) => void): () => void {
    this.#listeners.add(listener)
    return () => {
      this.#listeners.delete(listener)
    }
  }

  emit(event: T): void {
    for (const listener of [...this.#listeners]) {
      if (!this.#listeners.has(listener)) continue
      try {
        listener(event)
      } catch (error) {
        reportError(error)
      }
    }
  }
}
