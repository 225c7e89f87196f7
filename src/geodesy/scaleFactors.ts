import { type GeodeticPosition, type LatLon, radians } from './coordinates.ts'
import { meridianRadiusOfCurvature, primeVerticalRadiusOfCurvature } from './ellipsoid.ts'
import { makeProjection, type Projection } from './projection.ts'

/** Length in the grid over length on the ground; the ground length is the grid length over the combined factor. */
export interface ScaleFactors {
  /** Of the projection; about 0.9996 in the middle of a UTM zone. */
  gridFactor: number
  /** Of the height above the ellipsoid. */
  elevationFactor: number
  combinedFactor: number
}

/** Degrees of latitude to both sides of the place where the scale is measured. */
const STEP_DEG = 0.001

/** The projection of a PROJ text, or undefined when it cannot be computed. UTM zones: `utmProjection`. */
export function makeScaleFactorCalculator(projText: string): Projection | undefined {
  try {
    const projection = makeProjection(projText)
    // The library takes some impossible parameters without a word and then shows no place at all.
    const isUsable = [-120, 0, 120].some((lonDeg) => meridianScale(projection, { latDeg: 10, lonDeg }) > 0)
    return isUsable ? projection : undefined
  } catch {
    return undefined
  }
}

/** 1 at the poles and where the projection shows nothing. */
export function gridScaleFactorAt(projection: Projection, position: LatLon): number {
  if (Math.abs(position.latDeg) + STEP_DEG > 90) return 1
  const scale = meridianScale(projection, position)
  return Number.isFinite(scale) ? scale : 1
}

function meridianScale({ toGrid }: Projection, { latDeg, lonDeg }: LatLon): number {
  const south = toGrid({ latDeg: latDeg - STEP_DEG, lonDeg })
  const north = toGrid({ latDeg: latDeg + STEP_DEG, lonDeg })
  const groundM = meridianRadiusOfCurvature(latDeg) * radians(2 * STEP_DEG)
  return Math.hypot(north.eastM - south.eastM, north.northM - south.northM) / groundM
}

/** Always on WGS 84, on its mean radius at the latitude. */
export function elevationFactor(latDeg: number, heightM: number): number {
  if (!Number.isFinite(heightM)) return 1
  const radiusM = Math.sqrt(meridianRadiusOfCurvature(latDeg) * primeVerticalRadiusOfCurvature(latDeg))
  return radiusM / (radiusM + heightM)
}

export function combinedScaleFactors(projection: Projection, position: GeodeticPosition): ScaleFactors {
  const gridFactor = gridScaleFactorAt(projection, position)
  const factor = elevationFactor(position.latDeg, position.heightM)
  return { gridFactor, elevationFactor: factor, combinedFactor: gridFactor * factor }
}
