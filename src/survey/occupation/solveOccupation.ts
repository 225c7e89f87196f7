import { type MeanPosition, meanOfEpochs } from '../epochMean.ts'
import { type EpochOffset, epochOffset } from '../graphics/scatter.ts'
import type { OccupationEpoch } from './occupation.ts'
import type { OccupationSettings } from './occupationSettings.ts'

/** How far an epoch lies from the solution. */
export interface EpochResidual extends EpochOffset {
  epoch: OccupationEpoch
  /** Undefined where the epoch or the solution has no height. */
  heightM: number | undefined
  /** It lies within the limits. */
  passed: boolean
}

/** The mean of the epochs that agree, judged by all of them. */
export interface OccupationSolution extends MeanPosition {
  /** How many epochs the mean was made of. */
  usedCount: number
  /** Of all epochs, in their order. */
  residuals: EpochResidual[]
  planeRmsM: number
  maxPlaneM: number
  /** The largest difference in height, with its sign. */
  maxHeightM: number | undefined
  passCount: number
  passRatePct: number
  isUsable: boolean
}

/** Undefined when no epochs lie together. */
export function solveOccupation(
  epochs: readonly OccupationEpoch[],
  settings: OccupationSettings,
): OccupationSolution | undefined {
  if (epochs.length === 0) return undefined
  const kept = residualsOf(epochs, meanOfEpochs(epochs), settings).filter(({ passed }) => passed)
  if (kept.length === 0) return undefined
  let used = kept.map(({ epoch }) => epoch)
  if (settings.nearestFour && epochs.length > 4) {
    const byDistance = residualsOf(epochs, meanOfEpochs(used), settings).sort(
      (a, b) => planeDistance(a) - planeDistance(b),
    )
    used = byDistance.slice(0, 4).map(({ epoch }) => epoch)
  }

  const mean = meanOfEpochs(used)
  const residuals = residualsOf(epochs, mean, settings)
  const distances = residuals.map(planeDistance)
  const heights = residuals.flatMap(({ heightM }) => heightM ?? [])
  const passCount = residuals.filter(({ passed }) => passed).length
  const passRatePct = Math.floor((passCount * 100) / epochs.length)
  return {
    ...mean,
    usedCount: used.length,
    residuals,
    planeRmsM: Math.sqrt(distances.reduce((sum, distance) => sum + distance ** 2, 0) / epochs.length),
    maxPlaneM: Math.max(...distances),
    maxHeightM: heights.length === 0 ? undefined : heights.reduce(farther),
    passCount,
    passRatePct,
    isUsable: passRatePct >= settings.qualifyRatePct,
  }
}

function residualsOf(
  epochs: readonly OccupationEpoch[],
  mean: MeanPosition,
  { planeLimitM, elevLimitM }: OccupationSettings,
): EpochResidual[] {
  return epochs.map((epoch) => {
    const offset = epochOffset(epoch, mean)
    const heightM =
      epoch.orthometricHeightM === undefined || mean.orthometricHeightM === undefined
        ? undefined
        : epoch.orthometricHeightM - mean.orthometricHeightM
    const passed =
      Math.abs(offset.northM) <= planeLimitM &&
      Math.abs(offset.eastM) <= planeLimitM &&
      Math.abs(heightM ?? 0) <= elevLimitM
    return { ...offset, epoch, heightM, passed }
  })
}

function planeDistance({ eastM, northM }: EpochOffset): number {
  return Math.hypot(eastM, northM)
}

function farther(a: number, b: number): number {
  return Math.abs(b) > Math.abs(a) ? b : a
}
