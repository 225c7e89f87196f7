import { newTimestampId } from '../app/ids.ts'
import type { RecordReader } from '../app/recordReader.ts'
import type { GridPosition, LatLon } from './coordinates.ts'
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

export function siteCalibrationPointFromJson(json: RecordReader): SiteCalibrationPoint {
  return {
    id: json.text('id') || newTimestampId(),
    name: json.text('name'),
    local_n: json.real('local_n', 0),
    local_e: json.real('local_e', 0),
    local_h: json.real('local_h') ?? null,
    lat: json.real('lat', 0),
    lon: json.real('lon', 0),
    measured_h: json.real('measured_h') ?? null,
    use_h: json.flag('use_h', true),
    use_v: json.flag('use_v', true),
  }
}

export function localizationParametersFromJson(json: RecordReader): SiteCalibrationParams {
  const params = {
    utm_zone: json.integer('utm_zone', 39),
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
  if (params.utm_zone < 1 || params.utm_zone > 60) throw new RangeError('no such UTM zone')
  if (params.a === 0 && params.b === 0) throw new RangeError('the calibration has no scale')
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
