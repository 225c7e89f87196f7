import { type LatLon, wrappedPosition } from '../geodesy/coordinates.ts'

export interface MeanPosition extends LatLon {
  /** Above the geoid; undefined when no epoch told a height. */
  orthometricHeightM: number | undefined
}

/** The mean of at least one epoch, also across the 180th meridian. */
export function meanOfEpochs(epochs: readonly MeanPosition[]): MeanPosition {
  const [first] = epochs
  // Differences from the first epoch are small, so their sums keep every digit.
  const mean = (values: number[]) => values.reduce((sum, value) => sum + value, 0) / values.length
  const latDeg = first.latDeg + mean(epochs.map((epoch) => epoch.latDeg - first.latDeg))
  const lonDeg =
    first.lonDeg +
    mean(epochs.map((epoch) => wrappedPosition({ latDeg, lonDeg: epoch.lonDeg - first.lonDeg }).lonDeg))
  const heights = epochs.flatMap(({ orthometricHeightM }) => orthometricHeightM ?? [])
  return {
    ...wrappedPosition({ latDeg, lonDeg }),
    orthometricHeightM: heights.length > 0 ? mean(heights) : undefined,
  }
}
