/** Ends after the time (which may be infinite), or at once when the signal stops it; leaves no timer behind. */
export function wait(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    if (signal.aborted) return resolve()
    const end = (): void => {
      clearTimeout(timer)
      signal.removeEventListener('abort', end)
      resolve()
    }
    const timer = ms === Number.POSITIVE_INFINITY ? undefined : setTimeout(end, ms)
    signal.addEventListener('abort', end)
  })
}

/** Waits for something for at most the given time, or until the signal stops it. */
export async function waitFor(something: Promise<unknown>, ms: number, signal: AbortSignal): Promise<void> {
  const gone = new AbortController()
  const limit = wait(ms, AbortSignal.any([signal, gone.signal]))
  await Promise.race([something, limit]).finally(() => gone.abort())
}
