import { engineDebugLog } from '../app/log.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import {
  activeGridConverter,
  type GridConverter,
  gridFrameLabel,
  localPointsToGeographic,
} from '../geodesy/gridConverter.ts'
import { loadSurveyPointsFromDatabase } from './pointStore.ts'
import { executeInProject, queryProject } from './projectDatabase.ts'
import { projectList } from './projectList.ts'

/**
 * Points that were entered as grid coordinates keep those, and lie on earth where the project's grid puts them:
 * they are placed again when the calibration or the zone changes. Answers how many there were.
 */
export async function replaceGridSourcedPointsOfProject(
  projectName: string,
  converter: GridConverter | undefined,
): Promise<number> {
  if (!converter) return 0
  const rows = await queryProject(
    projectName,
    "SELECT id, local_e, local_n, local_z FROM Point WHERE local_e <> '' AND local_n <> ''",
  )
  const placed = localPointsToGeographic(
    rows.map(([id, local_e, local_n, local_z]) => ({ id: Number(id), local_e, local_n, local_z })),
    converter,
  )
  if (placed.length === 0) return 0
  await executeInProject(projectName, [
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
  return placed.length
}

export async function replaceGridSourcedPointsOfActiveProject(): Promise<number> {
  const project = projectList.active
  if (!project) return 0
  const converter = activeGridConverter(await firstPointPosition(project.name))
  const count = await replaceGridSourcedPointsOfProject(project.name, converter)
  if (count > 0) await loadSurveyPointsFromDatabase()
  return count
}

/** A project without a zone of its own is shown in that of its first point. */
export async function firstPointPosition(projectName: string): Promise<LatLon | undefined> {
  const [first] = await queryProject(
    projectName,
    'SELECT X(geometry), Y(geometry) FROM Point WHERE geometry IS NOT NULL ORDER BY id LIMIT 1',
  )
  return first && { lonDeg: Number(first[0]), latDeg: Number(first[1]) }
}
