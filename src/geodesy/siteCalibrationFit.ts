import { activeProjectUtmZone } from './activeProject.ts'
import type { GridPosition } from './coordinates.ts'
import {
  calibrationZone,
  heightCorrection,
  type SiteCalibrationParams,
  type SiteCalibrationPoint,
  utmToLocalGrid,
} from './siteCalibration.ts'
import { type UtmDefinition, utmProjection, utmZoneFromLatLon } from './utm.ts'

/** Measured minus known, in metres; undefined where the point takes no part in that fit. */
export interface PointResidual {
  id: string
  dE?: number
  dN?: number
  dH?: number
}

export interface LocalizationFit {
  params: SiteCalibrationParams
  residuals: PointResidual[]
  /** Root mean square of the residuals for each point; undefined for fewer than two points. */
  hrms?: number
  vrms?: number
}

/** A control point with both heights and its measured place in UTM. */
interface HeightPair {
  utm: GridPosition
  /** Known elevation minus measured height. */
  difference: number
}

export function isVerticalCalibrationPair(point: SiteCalibrationPoint): boolean {
  return point.use_v && point.local_h !== null && point.measured_h !== null
}

export function isEnabledCalibrationPoint(point: SiteCalibrationPoint): boolean {
  return point.use_h || isVerticalCalibrationPair(point)
}

/** The zone to fit in: the project's, or the one in which the points lie. */
export function calibrationUtmZone(points: readonly SiteCalibrationPoint[]): UtmDefinition {
  const middle = { latDeg: mean(points.map(({ lat }) => lat)), lonDeg: mean(points.map(({ lon }) => lon)) }
  return activeProjectUtmZone() ?? utmZoneFromLatLon(middle)
}

/** Fits the site's grid to the measured positions, all points with equal weight; undefined without a point to use. */
export function fitSiteCalibration(
  points: readonly SiteCalibrationPoint[],
  zone: UtmDefinition,
): LocalizationFit | undefined {
  if (!points.some(isEnabledCalibrationPoint)) return undefined
  const { toGrid } = utmProjection(zone)
  const measured = points.map((point) => ({ point, utm: toGrid({ latDeg: point.lat, lonDeg: point.lon }) }))
  const heightPairs = measured
    .filter(({ point }) => isVerticalCalibrationPair(point))
    .map(({ point, utm }) => ({ utm, difference: point.local_h! - point.measured_h! }))
  const params = {
    utm_zone: zone.zone,
    utm_south: zone.south,
    ...fitPlane(measured.filter(({ point }) => point.use_h)),
    ...fitHeights(heightPairs),
  }
  return computeCalibrationResiduals(params, points)
}

/** Least squares of shift, rotation and scale; one point, or points at one place, give a shift only. */
function fitPlane(pairs: { point: SiteCalibrationPoint; utm: GridPosition }[]) {
  if (pairs.length === 0) return { has_h: false, a: 1, b: 0, tx: 0, ty: 0 }
  const east = mean(pairs.map(({ utm }) => utm.eastM))
  const north = mean(pairs.map(({ utm }) => utm.northM))
  const localEast = mean(pairs.map(({ point }) => point.local_e))
  const localNorth = mean(pairs.map(({ point }) => point.local_n))
  let [size, along, across] = [0, 0, 0]
  for (const { point, utm } of pairs) {
    const [dx, dy] = [utm.eastM - east, utm.northM - north]
    const [dE, dN] = [point.local_e - localEast, point.local_n - localNorth]
    size += dx * dx + dy * dy
    along += dx * dE + dy * dN
    across += dx * dN - dy * dE
  }
  // Known positions that all coincide would shrink the whole site to one point: they give a shift, too.
  const hasShape = size > 1e-9 && Math.hypot(along, across) > 1e-6 * size
  const a = hasShape ? along / size : 1
  const b = hasShape ? across / size : 0
  return {
    has_h: true,
    a,
    b,
    tx: localEast - (a * east - b * north),
    ty: localNorth - (b * east + a * north),
  }
}

/** A sloping plane from three points on, unless they lie in a line; a constant difference otherwise. */
function fitHeights(pairs: HeightPair[]) {
  if (pairs.length === 0) return { has_v: false, v0: 0, ve: 0, vn: 0, ve0: 0, vn0: 0 }
  const v0 = mean(pairs.map((pair) => pair.difference))
  const ve0 = mean(pairs.map(({ utm }) => utm.eastM))
  const vn0 = mean(pairs.map(({ utm }) => utm.northM))
  let [xx, yy, xy, xz, yz] = [0, 0, 0, 0, 0]
  for (const { utm, difference } of pairs) {
    const [dx, dy, dz] = [utm.eastM - ve0, utm.northM - vn0, difference - v0]
    xx += dx * dx
    yy += dy * dy
    xy += dx * dy
    xz += dx * dz
    yz += dy * dz
  }
  const determinant = xx * yy - xy * xy
  // Beside a line the slope would be made of measuring noise, metres high after a few steps, whichever way it runs.
  const isPlane = pairs.length >= 3 && determinant > 1e-6 * Math.max(((xx + yy) / 2) ** 2, 1e-12)
  return {
    has_v: true,
    v0,
    ve: isPlane ? (xz * yy - yz * xy) / determinant : 0,
    vn: isPlane ? (yz * xx - xz * xy) / determinant : 0,
    ve0,
    vn0,
  }
}

/** How well the points fit the parameters, also after an edit of the points. */
export function computeCalibrationResiduals(
  params: SiteCalibrationParams,
  points: readonly SiteCalibrationPoint[],
): LocalizationFit {
  const { toGrid } = utmProjection(calibrationZone(params))
  const residuals: PointResidual[] = []
  const planeSquares: number[] = []
  const heightSquares: number[] = []
  for (const point of points) {
    const utm = toGrid({ latDeg: point.lat, lonDeg: point.lon })
    const residual: PointResidual = { id: point.id }
    if (params.has_h && point.use_h) {
      const local = utmToLocalGrid(params, utm)
      residual.dE = local.eastM - point.local_e
      residual.dN = local.northM - point.local_n
      planeSquares.push(residual.dE ** 2 + residual.dN ** 2)
    }
    if (params.has_v && isVerticalCalibrationPair(point)) {
      residual.dH = point.measured_h! + heightCorrection(params, utm) - point.local_h!
      heightSquares.push(residual.dH ** 2)
    }
    if (residual.dE !== undefined || residual.dH !== undefined) residuals.push(residual)
  }
  return { params, residuals, hrms: rootMean(planeSquares), vrms: rootMean(heightSquares) }
}

function rootMean(squares: number[]): number | undefined {
  return squares.length >= 2 ? Math.sqrt(mean(squares)) : undefined
}

function mean(values: number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length
}
