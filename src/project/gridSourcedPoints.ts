import { engineDebugLog } from '../app/log.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { distanceMeters } from '../geodesy/distance.ts'
import {
  type GridConverter,
  type GridSourcedRow,
  gridFrameLabel,
  localPointsToGeographic,
  makeGridConverter,
  type PlacedPoint,
} from '../geodesy/gridConverter.ts'
import { loadAppliedCalibrationParams, readProjectCalibration } from '../geodesy/projectCalibration.ts'
import { loadSurveyPointsFromDatabase } from './pointStore.ts'
import { executeInProject, queryProject } from './projectDatabase.ts'
import { type ProjectRecord, projectList } from './projectList.ts'

/** No point lies farther from its site. */
const SITE_RADIUS_M = 100_000

/** How far a point may lie from where its grid coordinates put it: stored numbers are rounded. */
const AGREEMENT_M = 1

/** What has put the grid elsewhere: the calibration in force, or the project's zone, which was `from`. */
export type GridChange = 'calibration' | { from: string }

/**
 * Points that were entered as grid coordinates keep those, and lie on earth where the project's grid puts them:
 * they are placed again when its zone or its calibration changes. Answers how many there were.
 *
 * A calibration may bring a grid in which such coordinates mean another place: UTM values read as those of a site
 * that counts from 1000, or the other way round. A point that would leave the site by that stays where it is. A new
 * zone moves only the points whose coordinates were those of the old one.
 */
export async function replaceGridSourcedPointsOfProject(
  project: ProjectRecord,
  change: GridChange,
): Promise<number> {
  const { id, name, coordinate_system } = project
  const near = await firstPointPosition(name)
  const calibration = loadAppliedCalibrationParams(id)
  const converter = makeGridConverter(calibration, coordinate_system, near)
  if (!converter) return 0
  const rows = await queryProject(
    name,
    `SELECT id, local_e, local_n, local_z, X(geometry), Y(geometry) FROM Point
     WHERE local_e <> '' AND local_n <> ''`,
  )
  const before = new Map(rows.map(([id, , , , lon, lat]) => [Number(id), positionOf([lon, lat])]))
  const gridRows = rows.map(([id, local_e, local_n, local_z]) => ({
    id: Number(id),
    local_e,
    local_n,
    local_z,
  }))
  const mayMove =
    change === 'calibration'
      ? staysOnSite(await sitePosition(project), before)
      : layInGrid(makeGridConverter(calibration, change.from, near), gridRows, before)
  const placed = localPointsToGeographic(gridRows, converter).filter(mayMove)
  if (placed.length === 0) return 0
  await executeInProject(name, [
    {
      sql: 'UPDATE Point SET geometry = MakePoint(?, ?, 4326), altitude = coalesce(?, altitude) WHERE id = ?',
      rows: placed.map(({ id, latDeg, lonDeg, heightM }) => [
        lonDeg,
        latDeg,
        heightM?.toFixed(8) ?? null,
        id,
      ]),
    },
  ])
  const grid = gridFrameLabel(converter)
  engineDebugLog(`project grid: re-placed ${placed.length} grid-sourced point(s) through ${grid}`)
  if (projectList.activeId === id) await loadSurveyPointsFromDatabase()
  return placed.length
}

type Positions = ReadonlyMap<number, LatLon>

function staysOnSite(site: LatLon | undefined, before: Positions): (point: PlacedPoint) => boolean {
  const isOnSite = (position: LatLon) => !site || distanceMeters(site, position) < SITE_RADIUS_M
  return (point) => isOnSite(point) || !isOnSite(before.get(point.id) as LatLon)
}

function layInGrid(
  grid: GridConverter | undefined,
  rows: readonly GridSourcedRow[],
  before: Positions,
): (point: PlacedPoint) => boolean {
  const inGrid = grid ? localPointsToGeographic(rows, grid) : []
  const agreeing = inGrid.filter(
    (point) => distanceMeters(point, before.get(point.id) as LatLon) < AGREEMENT_M,
  )
  const ids = new Set(agreeing.map(({ id }) => id))
  return ({ id }) => ids.has(id)
}

/** After a change of the calibration in force. */
export async function replaceGridSourcedPointsOfActiveProject(): Promise<number> {
  const project = projectList.active
  return project ? replaceGridSourcedPointsOfProject(project, 'calibration') : 0
}

/** At the control points of the calibration, else at the first point that was measured. */
async function sitePosition({ id, name }: ProjectRecord): Promise<LatLon | undefined> {
  const control = readProjectCalibration(id).pairs.find(({ use_h }) => use_h)
  return control
    ? { latDeg: control.lat, lonDeg: control.lon }
    : firstPointPosition(name, "AND coalesce(local_e, '') = ''")
}

/** A project without a zone of its own is shown in that of its first point. */
export async function firstPointPosition(projectName: string, condition = ''): Promise<LatLon | undefined> {
  const [first] = await queryProject(
    projectName,
    `SELECT X(geometry), Y(geometry) FROM Point WHERE geometry IS NOT NULL ${condition} ORDER BY id LIMIT 1`,
  )
  return first && positionOf(first)
}

function positionOf([lon, lat]: unknown[]): LatLon {
  return { lonDeg: Number(lon), latDeg: Number(lat) }
}
