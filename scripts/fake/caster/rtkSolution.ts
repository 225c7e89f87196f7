import { rtcmFramer } from '../../../src/receiver/protocols/rtcmFrames.ts'

/** What a rover makes of its corrections: GGA fields 6 and 13. */
export interface Solution {
  quality: 1 | 4 | 5
  correctionAgeS: number | undefined
}

const FLOAT_MS = 2000
const FIXED_MS = 5000
/** So long a solution lives on without new corrections. */
const KEPT_MS = 30_000

export interface RtkSolution {
  /** The good frames so far, in the order in which they came. */
  readonly frames: Uint8Array[]
  take(corrections: Uint8Array): void
  now(): Solution
}

/** A rover that needs corrections: single without them, fixed some seconds after the first good frame. */
export function rtkSolution(): RtkSolution {
  const framer = rtcmFramer()
  const frames: Uint8Array[] = []
  let firstMs = 0
  let lastMs = 0
  return {
    frames,
    take(corrections) {
      const good = framer.push(corrections)
      if (good.length === 0) return
      frames.push(...good.map((frame) => frame.slice()))
      const now = Date.now()
      if (now - lastMs > KEPT_MS) firstMs = now
      lastMs = now
    },
    now() {
      const now = Date.now()
      const ageMs = now - lastMs
      if (ageMs > KEPT_MS || now - firstMs < FLOAT_MS) return { quality: 1, correctionAgeS: undefined }
      return { quality: now - firstMs < FIXED_MS ? 5 : 4, correctionAgeS: ageMs / 1000 }
    },
  }
}
