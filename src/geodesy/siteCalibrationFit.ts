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
  /**
   * How many more points it takes until a wrong one can show: with fewer, the plane or the heights pass through all
   * of them whatever they say. 0 where the errors mean something.
   */
  missingForPlane: number
  missingForHeights: number
  /** Three or more heights give no slope, since their points lie in a line. */
  heightsInLine: boolean
}

/** A control point and its measured place in UTM. */
interface MeasuredPair {
  point: SiteCalibrationPoint
  utm: GridPosition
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
  return fitPairs(measuredPairs(points, zone), zone)
}

function measuredPairs(points: readonly SiteCalibrationPoint[], zone: UtmDefinition): MeasuredPair[] {
  const { toGrid } = utmProjection(zone)
  return points.map((point) => ({ point, utm: toGrid({ latDeg: point.lat, lonDeg: point.lon }) }))
}

function fitPairs(pairs: readonly MeasuredPair[], zone: UtmDefinition): LocalizationFit | undefined {
  if (!pairs.some(({ point }) => isEnabledCalibrationPoint(point))) return undefined
  const params = {
    utm_zone: zone.zone,
    utm_south: zone.south,
    ...fitPlane(pairs.filter(({ point }) => point.use_h)),
    ...fitHeights(pairs.filter(({ point }) => isVerticalCalibrationPair(point))),
  }
  return fitOf(params, pairs)
}

/** What the fit of all other points is like, by the point that is left out. */
export type FitsWithout = ReadonlyMap<string, Pick<LocalizationFit, 'hrms' | 'vrms'>>

/**
 * Finds a wrong point: without it, the others fit each other. Its own residual does not tell, since it pulls the fit
 * towards itself. Errors that the others would have by themselves only; none where too few are left to show one.
 */
export function fitsWithoutEach(points: readonly SiteCalibrationPoint[], zone: UtmDefinition): FitsWithout {
  const pairs = measuredPairs(points, zone)
  return new Map(
    pairs.map(({ point }, index) => {
      const others = fitPairs(pairs.toSpliced(index, 1), zone)
      const hrms = point.use_h && others?.missingForPlane === 0 ? others.hrms : undefined
      const isHeightPair = isVerticalCalibrationPair(point)
      const vrms = isHeightPair && others?.missingForHeights === 0 ? others.vrms : undefined
      return [point.id, { hrms, vrms }]
    }),
  )
}

/** Least squares of shift, rotation and scale; one point, or points at one place, give a shift only. */
function fitPlane(pairs: MeasuredPair[]) {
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
function fitHeights(pairs: MeasuredPair[]) {
  if (pairs.length === 0) return { has_v: false, v0: 0, ve: 0, vn: 0, ve0: 0, vn0: 0 }
  const differences = pairs.map(({ point }) => point.local_h! - point.measured_h!)
  const v0 = mean(differences)
  const { middle, xx, yy, xy, determinant, isPlane } = spreadOf(pairs)
  let [xz, yz] = [0, 0]
  for (const [index, { utm }] of pairs.entries()) {
    const dz = differences[index] - v0
    xz += (utm.eastM - middle.eastM) * dz
    yz += (utm.northM - middle.northM) * dz
  }
  return {
    has_v: true,
    v0,
    ve: isPlane ? (xz * yy - yz * xy) / determinant : 0,
    vn: isPlane ? (yz * xx - xz * xy) / determinant : 0,
    ve0: middle.eastM,
    vn0: middle.northM,
  }
}

/** How places lie around their middle, and whether a sloping plane can be laid through them. */
function spreadOf(pairs: readonly MeasuredPair[]) {
  const middle = {
    eastM: mean(pairs.map(({ utm }) => utm.eastM)),
    northM: mean(pairs.map(({ utm }) => utm.northM)),
  }
  let [xx, yy, xy] = [0, 0, 0]
  for (const { utm } of pairs) {
    const [dx, dy] = [utm.eastM - middle.eastM, utm.northM - middle.northM]
    xx += dx * dx
    yy += dy * dy
    xy += dx * dy
  }
  const determinant = xx * yy - xy * xy
  // Beside a line the slope would be made of measuring noise, metres high after a few steps, whichever way it runs.
  const isPlane = pairs.length >= 3 && determinant > 1e-6 * Math.max(((xx + yy) / 2) ** 2, 1e-12)
  return { middle, xx, yy, xy, determinant, isPlane }
}

/** How well the points fit the parameters, also after an edit of the points. */
export function computeCalibrationResiduals(
  params: SiteCalibrationParams,
  points: readonly SiteCalibrationPoint[],
): LocalizationFit {
  return fitOf(params, measuredPairs(points, calibrationZone(params)))
}

function fitOf(params: SiteCalibrationParams, pairs: readonly MeasuredPair[]): LocalizationFit {
  const residuals: PointResidual[] = []
  const planeSquares: number[] = []
  const heightPairs: MeasuredPair[] = []
  const heightSquares: number[] = []
  for (const pair of pairs) {
    const { point, utm } = pair
    const residual: PointResidual = { id: point.id }
    if (params.has_h && point.use_h) {
      const local = utmToLocalGrid(params, utm)
      residual.dE = local.eastM - point.local_e
      residual.dN = local.northM - point.local_n
      planeSquares.push(residual.dE ** 2 + residual.dN ** 2)
    }
    if (params.has_v && isVerticalCalibrationPair(point)) {
      residual.dH = point.measured_h! + heightCorrection(params, utm) - point.local_h!
      heightPairs.push(pair)
      heightSquares.push(residual.dH ** 2)
    }
    if (residual.dE !== undefined || residual.dH !== undefined) residuals.push(residual)
  }
  const { isPlane } = spreadOf(heightPairs)
  return {
    params,
    residuals,
    hrms: rootMean(planeSquares),
    vrms: rootMean(heightSquares),
    missingForPlane: Math.max(0, 3 - planeSquares.length),
    missingForHeights: Math.max(0, (isPlane ? 4 : 2) - heightPairs.length),
    heightsInLine: heightPairs.length >= 3 && !isPlane,
  }
}

function rootMean(squares: number[]): number | undefined {
  return squares.length >= 2 ? Math.sqrt(mean(squares)) : undefined
}

function mean(values: number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length
}
