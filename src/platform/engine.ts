import type { EngineChannels, EngineErrorKind, EngineEvents } from '../../engine/api.ts'

/** Why a call to the engine failed. `kind` 'missing': this device has nobody who implements the method. */
export class EngineError extends Error {
  readonly kind: EngineErrorKind

  constructor(kind: EngineErrorKind, message: string) {
    super(message)
    this.kind = kind
  }
}

export interface CallOptions {
  /** Waits for an engine that is away until it is back; other calls give up after a while. */
  patient?: boolean
  onProgress?(value: unknown): void
  signal?: AbortSignal
}

/** What carries calls to the engine: the page's socket, or in tests the engine itself. */
export interface EngineLink {
  call(channel: string, method: string, args: unknown, options?: CallOptions): Promise<unknown>
  listen(listener: (channel: string, event: unknown) => void): () => void
}

type Method<
  C extends keyof EngineChannels,
  M extends keyof EngineChannels[C],
> = EngineChannels[C][M] extends (...args: infer A) => infer R ? { args: A; result: Awaited<R> } : never

let link: EngineLink | undefined
const listeners = new Map<string, Set<(event: unknown) => void>>()
let stopListening: (() => void) | undefined

/** Set once at start-up, and by tests that bring an engine of their own. */
export function setEngineLink(next: EngineLink | undefined): void {
  stopListening?.()
  link = next
  stopListening = next?.listen((channel, event) => {
    for (const listener of [...(listeners.get(channel) ?? [])]) listener(event)
  })
}

/** Calls one method of the engine; fails with an `EngineError`. */
export async function callEngine<C extends keyof EngineChannels, M extends keyof EngineChannels[C] & string>(
  channel: C,
  method: M,
  ...rest: Method<C, M>['args'] extends []
    ? [args?: undefined, options?: CallOptions]
    : [args: Method<C, M>['args'][0], options?: CallOptions]
): Promise<Method<C, M>['result']> {
  const [args, options] = rest
  if (!link) throw new EngineError('missing', 'there is no engine')
  return (await link.call(channel, method, args, options)) as Method<C, M>['result']
}

export function onEngineEvent<C extends keyof EngineEvents>(
  channel: C,
  listener: (event: EngineEvents[C]) => void,
): () => void {
  const known = listeners.get(channel) ?? new Set()
  listeners.set(channel, known)
  known.add(listener as (event: unknown) => void)
  return () => {
    known.delete(listener as (event: unknown) => void)
  }
}
