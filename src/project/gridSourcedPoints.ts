import { engineDebugLog } from '../app/log.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { distanceMeters } from '../geodesy/distance.ts'
import { gridFrameLabel, localPointsToGeographic, makeGridConverter } from '../geodesy/gridConverter.ts'
import { loadAppliedCalibrationParams, readProjectCalibration } from '../geodesy/projectCalibration.ts'
import { loadSurveyPointsFromDatabase } from './pointStore.ts'
import { executeInProject, queryProject } from './projectDatabase.ts'
import { type ProjectRecord, projectList } from './projectList.ts'

/** No point lies farther from its site. */
const SITE_RADIUS_M = 100_000

/**
 * Points that were entered as grid coordinates keep those, and lie on earth where the project's grid puts them:
 * they are placed again when its zone or its calibration changes. Answers how many there were.
 *
 * A calibration may bring a grid in which such coordinates mean another place: UTM values read as those of a site
 * that counts from 1000, or the other way round. A point that would leave the site by that stays where it is.
 */
export async function replaceGridSourcedPointsOfProject(
  project: ProjectRecord,
  changed: 'zone' | 'calibration',
): Promise<number> {
  const { id, name, coordinate_system } = project
  const near = await firstPointPosition(name)
  const converter = makeGridConverter(loadAppliedCalibrationParams(id), coordinate_system, near)
  if (!converter) return 0
  const rows = await queryProject(
    name,
    `SELECT id, local_e, local_n, local_z, X(geometry), Y(geometry) FROM Point
     WHERE local_e <> '' AND local_n <> ''`,
  )
  const before = new Map(rows.map(([id, , , , lon, lat]) => [Number(id), positionOf([lon, lat])]))
  const site = changed === 'calibration' ? await sitePosition(project) : undefined
  const isOnSite = (position: LatLon) => !site || distanceMeters(site, position) < SITE_RADIUS_M
  const placed = localPointsToGeographic(
    rows.map(([id, local_e, local_n, local_z]) => ({ id: Number(id), local_e, local_n, local_z })),
    converter,
  ).filter((point) => isOnSite(point) || !isOnSite(before.get(point.id) as LatLon))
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
