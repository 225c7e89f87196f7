const SHORTEST_SPAN_MS = 500
const KEPT_RATES = 44

export interface ByteRate {
  /** Bytes per second now. */
  current: number
  /** Oldest first, for a sparkline. */
  history: readonly number[]
}

/**
 * Turns a growing byte counter into rates. Corrections of one epoch come in several blocks: counts that follow
 * closer than half a second are taken together with the next, so that none is left out.
 */
export function byteRateSampler(): (total: number | undefined, nowMs: number) => ByteRate {
  let reference: { total: number; atMs: number } | undefined
  let rate: ByteRate = { current: 0, history: [] }
  return (total, nowMs) => {
    if (total === undefined) return rate
    if (!reference || total < reference.total) {
      // The first count, or a counter that began anew.
      reference = { total, atMs: nowMs }
      rate = { current: 0, history: [] }
      return rate
    }
    const spanMs = nowMs - reference.atMs
    if (spanMs < SHORTEST_SPAN_MS) return rate
    const current = ((total - reference.total) * 1000) / spanMs
    reference = { total, atMs: nowMs }
    rate = { current, history: [...rate.history, current].slice(-KEPT_RATES) }
    return rate
  }
}
