import { radians } from './coordinates.ts'

/** WGS 84: half axes in metres, flattening and squared eccentricity. */
export const SEMI_MAJOR_M = 6378137
export const FLATTENING = 1 / 298.257223563
export const SEMI_MINOR_M = SEMI_MAJOR_M * (1 - FLATTENING)
export const ECCENTRICITY_2 = FLATTENING * (2 - FLATTENING)

/** Radius of the ellipsoid northwards (M), in metres. */
export function meridianRadiusOfCurvature(latDeg: number): number {
  const w = 1 - ECCENTRICITY_2 * Math.sin(radians(latDeg)) ** 2
  return (SEMI_MAJOR_M * (1 - ECCENTRICITY_2)) / (w * Math.sqrt(w))
}

/** Radius of the ellipsoid eastwards (N), in metres. */
export function primeVerticalRadiusOfCurvature(latDeg: number): number {
  return SEMI_MAJOR_M / Math.sqrt(1 - ECCENTRICITY_2 * Math.sin(radians(latDeg)) ** 2)
}

/** Length of one degree northwards and eastwards at a latitude, for small differences around it. */
export function metresPerDegree(latDeg: number): { northM: number; eastM: number } {
  return {
    northM: radians(meridianRadiusOfCurvature(latDeg)),
    eastM: radians(primeVerticalRadiusOfCurvature(latDeg)) * Math.cos(radians(latDeg)),
  }
}
