import { clamp } from '../../app/numbers.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { degrees, radians } from '../../geodesy/coordinates.ts'
import type { InsSolution } from '../../receiver/protocols/records.ts'

/** Whether the bubble level lies on the maps; off at every start. */
export const bubbleLevelShown = new ValueHolder(false)

/** The tilt that brings the bubble to the rim. */
const RANGE_DEG = 10
const LEVEL_DEG = 1

/** Radius of the ring that the bubble of a level pole stays in, as a part of its way to the rim. */
export const LEVEL_RING = Math.sin(radians(LEVEL_DEG)) / Math.sin(radians(RANGE_DEG))

export interface Bubble {
  /** From the centre, 1 is the rim; x to the right, y downwards. */
  x: number
  y: number
  tiltDeg: number
  isLevel: boolean
}

/** Where the bubble of a round spirit level on the pole would stand. */
export function bubbleOf({ rollRad, pitchRad }: Pick<InsSolution, 'rollRad' | 'pitchRad'>): Bubble {
  const tiltDeg = degrees(Math.acos(clamp(Math.cos(rollRad) * Math.cos(pitchRad), -1, 1)))
  const range = Math.sin(radians(RANGE_DEG))
  const [x, y] = [-Math.sin(rollRad) / range, Math.sin(pitchRad) / range]
  const beyondRim = Math.max(1, Math.hypot(x, y))
  return {
    x: x / beyondRim,
    y: y / beyondRim,
    tiltDeg,
    // Rounding must not put exactly one degree outside.
    isLevel: tiltDeg <= LEVEL_DEG + 1e-9,
  }
}
