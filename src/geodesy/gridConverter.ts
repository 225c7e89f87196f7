import { numberFromText } from '../app/numbers.ts'
import { activeProject } from './activeProject.ts'
import { type GeodeticPosition, type GridPosition, isPosition, type LatLon } from './coordinates.ts'
import {
  calibratedHeight,
  calibrationZone,
  geographicToLocalGrid,
  projectLocalGridToLatLon,
  removeVerticalPlaneAdjustment,
  type SiteCalibrationParams,
} from './siteCalibration.ts'
import { siteCalibrationLibrary } from './siteCalibrationLibrary.ts'
import {
  parseUtmZoneText,
  projectGridToLatLon,
  projectLatLonToGrid,
  type UtmDefinition,
  utmZoneFromLatLon,
  utmZoneLabel,
} from './utm.ts'

/** The grid of a project: the site's own where a calibration is in force, else plain UTM. */
export interface GridConverter {
  zone: UtmDefinition
  calibration?: SiteCalibrationParams
}

/**
 * The one rule for grids: site calibration, else the project's zone, else the zone of the position `near`.
 * A list or a file passes one position for all its points, so that they share a zone.
 */
export function makeGridConverter(
  calibration: SiteCalibrationParams | undefined,
  zoneText: string,
  near: LatLon,
): GridConverter
export function makeGridConverter(
  calibration: SiteCalibrationParams | undefined,
  zoneText: string,
  near?: LatLon,
): GridConverter | undefined
export function makeGridConverter(
  calibration: SiteCalibrationParams | undefined,
  zoneText: string,
  near?: LatLon,
): GridConverter | undefined {
  if (calibration) return { zone: calibrationZone(calibration), calibration }
  const zone = parseUtmZoneText(zoneText) ?? (near && utmZoneFromLatLon(near))
  return zone && { zone }
}

/** The grid of the active project: in it coordinates are shown, typed and stored. */
export function activeGridConverter(near: LatLon): GridConverter
export function activeGridConverter(near?: LatLon): GridConverter | undefined
export function activeGridConverter(near?: LatLon): GridConverter | undefined {
  return makeGridConverter(siteCalibrationLibrary.appliedParams, activeProject.value.zoneText, near)
}

export function gridConverterToGrid({ zone, calibration }: GridConverter, position: LatLon): GridPosition {
  return calibration ? geographicToLocalGrid(calibration, position) : projectLatLonToGrid(zone, position)
}

export function gridToGeographic({ zone, calibration }: GridConverter, grid: GridPosition): LatLon {
  return calibration ? projectLocalGridToLatLon(calibration, grid) : projectGridToLatLon(zone, grid)
}

/** The elevation in the grid of a height above the ellipsoid; the height itself without a height fit. */
export function heightToElevation(
  { calibration }: GridConverter,
  { heightM, ...position }: GeodeticPosition,
): number {
  return calibration ? calibratedHeight(calibration, heightM, position) : heightM
}

/** The height above the ellipsoid of an elevation in the grid. */
export function elevationToHeight(
  { calibration }: GridConverter,
  elevationM: number,
  grid: GridPosition,
): number {
  return calibration ? removeVerticalPlaneAdjustment(calibration, elevationM, grid) : elevationM
}

/** "UTM 39N", or that coordinates are those of the site's own grid. */
export function gridFrameLabel({ zone, calibration }: GridConverter): string {
  return calibration ? 'local (localization)' : utmZoneLabel(zone)
}

/** The height corrected by the calibration in force; undefined when none corrects heights. */
export function activeCalibratedHeight(heightM: number, position: LatLon): number | undefined {
  const params = siteCalibrationLibrary.appliedParams
  return params?.has_v ? calibratedHeight(params, heightM, position) : undefined
}

/** A point that was entered with grid coordinates, as its row holds them. */
export interface GridSourcedRow {
  id: number
  local_e: unknown
  local_n: unknown
  local_z: unknown
}

export interface PlacedPoint extends LatLon {
  id: number
  /** Above the ellipsoid; undefined when the point was entered without an elevation. */
  heightM: number | undefined
}

/** Where points entered in a grid lie on earth; rows without a place in the grid are left out. */
export function localPointsToGeographic(
  rows: readonly GridSourcedRow[],
  converter: GridConverter,
): PlacedPoint[] {
  const placed: PlacedPoint[] = []
  for (const row of rows) {
    const [eastM, northM, elevationM] = [row.local_e, row.local_n, row.local_z].map(numberFromText)
    if (eastM === undefined || northM === undefined) continue
    const grid = { eastM, northM }
    const position = gridToGeographic(converter, grid)
    // A place far outside the grid has no position: the point stays where it is.
    if (!isPosition(position)) continue
    const heightM = elevationM === undefined ? undefined : elevationToHeight(converter, elevationM, grid)
    placed.push({ id: row.id, ...position, heightM })
  }
  return placed
}
