import { ExplainedError } from '../app/failureReason.ts'
import { newTimestampId } from '../app/ids.ts'
import { isObject, RecordReader } from '../app/recordReader.ts'
import { tr } from '../app/texts.ts'
import { type GridPosition, isPosition, type LatLon } from './coordinates.ts'
import { type UtmDefinition, utmProjection } from './utm.ts'

/**
 * Ties a site's own grid to WGS 84, by way of a UTM zone. Stored as it stands.
 * Plane: E' = tx + a E - b N, N' = ty + b E + a N. Height: h' = h + v0 + ve (E - ve0) + vn (N - vn0).
 */
export interface SiteCalibrationParams {
  utm_zone: number
  utm_south: boolean
  /** The plane part is in use; without it the grid is UTM. */
  has_h: boolean
  a: number
  b: number
  tx: number
  ty: number
  /** The height part is in use. */
  has_v: boolean
  v0: number
  ve: number
  vn: number
  ve0: number
  vn0: number
}

/** A control point: known in the site's grid, measured on WGS 84. Stored as it stands. */
export interface SiteCalibrationPoint {
  id: string
  name: string
  local_n: number
  local_e: number
  /** Elevation in the site's system. */
  local_h: number | null
  lat: number
  lon: number
  /** Above the ellipsoid. */
  measured_h: number | null
  /** Takes part in the plane fit, in the height fit. */
  use_h: boolean
  use_v: boolean
}

/**
 * Whether a control point can have been measured here. Many files say 0, 0 where nothing was measured, and one such
 * point ruins the fit of all.
 */
export function isMeasuredPlace(place: LatLon): boolean {
  return isPosition(place) && (place.latDeg !== 0 || place.lonDeg !== 0)
}

function siteCalibrationPointFromJson(json: RecordReader): SiteCalibrationPoint {
  const point = {
    id: json.text('id') || newTimestampId(),
    name: json.text('name'),
    local_n: json.real('local_n', Number.NaN),
    local_e: json.real('local_e', Number.NaN),
    local_h: json.real('local_h') ?? null,
    lat: json.real('lat', Number.NaN),
    lon: json.real('lon', Number.NaN),
    measured_h: json.real('measured_h') ?? null,
    use_h: json.flag('use_h', true),
    use_v: json.flag('use_v', true),
  }
  if (!isMeasuredPlace({ latDeg: point.lat, lonDeg: point.lon })) throw new RangeError('not measured')
  if (Number.isNaN(point.local_n + point.local_e)) throw new RangeError('no known place')
  return point
}

/** Control points of which some may be unsound: each of those stays as it is. */
export interface ReadPairs {
  pairs: SiteCalibrationPoint[]
  unreadablePairs: unknown[]
}

export function readCalibrationPairs(list: unknown): ReadPairs {
  const read: ReadPairs = { pairs: [], unreadablePairs: [] }
  for (const item of Array.isArray(list) ? list : []) {
    try {
      if (!isObject(item)) throw new TypeError('not a point')
      read.pairs.push(siteCalibrationPointFromJson(new RecordReader(item)))
    } catch {
      read.unreadablePairs.push(item)
    }
  }
  return read
}

export function localizationParametersFromJson(json: RecordReader): SiteCalibrationParams {
  const params = {
    utm_zone: json.integer('utm_zone', 0),
    utm_south: json.flag('utm_south', false),
    has_h: json.flag('has_h', false),
    a: json.real('a', 1),
    b: json.real('b', 0),
    tx: json.real('tx', 0),
    ty: json.real('ty', 0),
    has_v: json.flag('has_v', false),
    v0: json.real('v0', 0),
    ve: json.real('ve', 0),
    vn: json.real('vn', 0),
    ve0: json.real('ve0', 0),
    vn0: json.real('vn0', 0),
  }
  if (params.utm_zone < 1 || params.utm_zone > 60) {
    throw new ExplainedError(tr('it names no UTM zone', 'زون UTM ندارد'))
  }
  if (params.a === 0 && params.b === 0) throw new ExplainedError(tr('its scale is 0', 'مقیاس آن صفر است'))
  return params
}

export function calibrationZone(params: SiteCalibrationParams): UtmDefinition {
  return { zone: params.utm_zone, south: params.utm_south }
}

export function geographicToLocalGrid(params: SiteCalibrationParams, position: LatLon): GridPosition {
  return utmToLocalGrid(params, utmProjection(calibrationZone(params)).toGrid(position))
}

export function projectLocalGridToLatLon(params: SiteCalibrationParams, grid: GridPosition): LatLon {
  return utmProjection(calibrationZone(params)).toLatLon(localGridToUtm(params, grid))
}

export function utmToLocalGrid(params: SiteCalibrationParams, utm: GridPosition): GridPosition {
  if (!params.has_h) return utm
  const { a, b, tx, ty } = params
  return { eastM: tx + a * utm.eastM - b * utm.northM, northM: ty + b * utm.eastM + a * utm.northM }
}

function localGridToUtm(params: SiteCalibrationParams, grid: GridPosition): GridPosition {
  if (!params.has_h) return grid
  const { a, b } = params
  const east = grid.eastM - params.tx
  const north = grid.northM - params.ty
  const scale2 = a * a + b * b
  return { eastM: (a * east + b * north) / scale2, northM: (a * north - b * east) / scale2 }
}

/** What the calibration adds to a height above the ellipsoid, at a place in its UTM zone. */
export function heightCorrection(params: SiteCalibrationParams, utm: GridPosition): number {
  if (!params.has_v) return 0
  return params.v0 + params.ve * (utm.eastM - params.ve0) + params.vn * (utm.northM - params.vn0)
}

/** The site's elevation of a height above the ellipsoid. */
export function calibratedHeight(params: SiteCalibrationParams, heightM: number, position: LatLon): number {
  if (!params.has_v) return heightM
  return heightM + heightCorrection(params, utmProjection(calibrationZone(params)).toGrid(position))
}

/** The height above the ellipsoid of an elevation in the site's system, at a place in the site's grid. */
export function removeVerticalPlaneAdjustment(
  params: SiteCalibrationParams,
  elevationM: number,
  grid: GridPosition,
): number {
  return elevationM - heightCorrection(params, localGridToUtm(params, grid))
}
