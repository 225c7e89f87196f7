/** Received bytes that are not understood yet: filled at the end, emptied from the front, cheap in small steps. */
export class ByteQueue {
  #buffer = new Uint8Array(1024)
  #start = 0
  #end = 0

  /** What waits now; a view that holds until the next call of `append`. */
  get bytes(): Uint8Array {
    return this.#buffer.subarray(this.#start, this.#end)
  }

  append(bytes: Uint8Array): void {
    const length = this.#end - this.#start
    if (this.#end + bytes.length > this.#buffer.length) {
      const needed = length + bytes.length
      const target = needed * 2 > this.#buffer.length ? new Uint8Array(needed * 2) : this.#buffer
      target.set(this.bytes)
      this.#buffer = target
      this.#start = 0
      this.#end = length
    }
    this.#buffer.set(bytes, this.#end)
    this.#end += bytes.length
  }

  /** Removes bytes from the front. */
  drop(count: number): void {
    this.#start += count
    if (this.#start >= this.#end) this.clear()
  }

  clear(): void {
    this.#start = 0
    this.#end = 0
    if (this.#buffer.length > 65_536) this.#buffer = new Uint8Array(1024)
  }
}
