import type { GridPosition } from '../../geodesy/coordinates.ts'
import { type ComputedCurve, curvePointAtChainage } from './computedCurve.ts'

/** A place to be staked. */
export interface AlignmentStakeStation {
  /** Of the key point that lies there, else the chainage. */
  label: string
  chainage: number
  point: GridPosition
}

/** How a curve is staked. */
export interface PegSettings {
  /** At whole multiples of the interval, else at every interval from the start. */
  byStation: boolean
  intervalM: number
  /** To the right of the curve's direction. */
  offsetM: number
}

const LEAST_INTERVAL_M = 0.1
/** Nobody stakes more from one list; a point that was left at 0, 0 gives a line of thousands of kilometres. */
export const MOST_PEGS = 20_000

/** 1234.5 is "K1+234.500". */
export function formatChainage(chainage: number): string {
  const millimetres = Math.round(Math.abs(chainage) * 1000)
  const kilometres = Math.floor(millimetres / 1e6)
  const metres = ((millimetres % 1e6) / 1000).toFixed(3).padStart(7, '0')
  return `${chainage < 0 && millimetres > 0 ? '-' : ''}K${kilometres}+${metres}`
}

/** The pegs of a curve with rising chainage; undefined when there would be more than `MOST_PEGS`. */
export function generateCurvePegs(
  curve: ComputedCurve,
  { byStation, intervalM, offsetM }: PegSettings,
): AlignmentStakeStation[] | undefined {
  const { startChainage, lengthM, keyPoints } = curve
  const interval = Math.max(LEAST_INTERVAL_M, intervalM)
  if (lengthM / interval > MOST_PEGS) return undefined
  const first = byStation ? Math.ceil(startChainage / interval - 1e-9) * interval : startChainage
  const count = Math.floor((startChainage + lengthM - first) / interval + 1e-9) + 1
  const onGrid = Array.from({ length: Math.max(0, count) }, (_, index) => first + index * interval)

  // Chainages that agree to a tenth of a millimetre are one peg, named after the key point.
  const pegs = new Map<number, { chainage: number; label: string }>()
  const add = (chainage: number, label = formatChainage(chainage)) =>
    pegs.set(Math.round(chainage * 1e4), { chainage, label })
  for (const chainage of [...onGrid, startChainage, startChainage + lengthM]) add(chainage)
  for (const { chainage, label } of keyPoints) add(chainage, label)
  return [...pegs.values()]
    .sort((a, b) => a.chainage - b.chainage)
    .map(({ chainage, label }) => ({
      label,
      chainage,
      point: curvePointAtChainage(curve, chainage, offsetM),
    }))
}
