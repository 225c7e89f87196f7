import { type LatLon, wrappedPosition } from '../../geodesy/coordinates.ts'
import { metresPerDegree } from '../../geodesy/ellipsoid.ts'

/** How far an epoch lies from the mean of all. */
export interface EpochOffset {
  eastM: number
  northM: number
}

export function epochOffset(epoch: LatLon, mean: LatLon): EpochOffset {
  const scale = metresPerDegree(mean.latDeg)
  // Two places beside the 180th meridian lie near each other.
  const { lonDeg } = wrappedPosition({ latDeg: 0, lonDeg: epoch.lonDeg - mean.lonDeg })
  return {
    eastM: lonDeg * scale.eastM,
    northM: (epoch.latDeg - mean.latDeg) * scale.northM,
  }
}

/** The distance that a plot's edge stands for: limit and epochs lie inside, with some air. */
export function scatterRangeM(offsets: readonly EpochOffset[], limitM: number): number {
  return Math.max(1.3 * limitM, ...offsets.map(({ eastM, northM }) => 1.15 * Math.hypot(eastM, northM)))
}
