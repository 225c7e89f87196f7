import { fixedText, numberFromText } from '../app/numbers.ts'
import { loadAppliedCalibrationParams } from '../geodesy/projectCalibration.ts'
import { makePointGrid, type PointExportGridContext } from './pointGrid.ts'
import type { ProjectPointRow } from './pointRows.ts'
import { queryProjectPoints } from './pointStore.ts'
import { readProjectUtmSetting } from './projectDatabase.ts'
import type { ProjectRecord } from './projectList.ts'

export interface PointListColumn {
  /** The header, on screen and in files. */
  name: string
  widthPx: number
  text(point: ProjectPointRow, grid: PointExportGridContext): string
}

const column = (name: string, widthPx: number, text: PointListColumn['text']): PointListColumn => ({
  name,
  widthPx,
  text,
})
const gridOf = (point: ProjectPointRow, grid: PointExportGridContext) => grid.local(point) ?? grid.utm(point)

export const pointListColumns: readonly PointListColumn[] = [
  column('Id', 44, (point) => String(point.id)),
  column('Name', 96, (point) => point.name),
  column('code', 76, (point) => point.code),
  column('E', 108, (point, grid) => fixedText(gridOf(point, grid).eastM, 4)),
  column('N', 108, (point, grid) => fixedText(gridOf(point, grid).northM, 4)),
  column('Ellipsoid_Height', 128, (point) => heightText(point.altitude)),
  column('Projection_Scale_Factor', 168, (point, grid) => fixedText(grid.factors(point).gridFactor, 8)),
  column('Elevation_Factor', 128, (point, grid) => fixedText(grid.factors(point).elevationFactor, 8)),
  column('Combined_Factor', 128, (point, grid) => fixedText(grid.factors(point).combinedFactor, 8)),
  column('Geoid_Height', 108, (point) => heightText(point.geoid_height)),
  column('Orthometric_Height', 140, (point) => heightText(point.orthometric_height)),
  column('Rod_Height', 96, (point) => heightText(point.antenna_height)),
  column('Lat', 88, (point) => fixedText(point.latDeg, 8)),
  column('Lon', 88, (point) => fixedText(point.lonDeg, 8)),
  column('Type', 88, (point) => point.type),
  column('Fix', 88, (point) => point.stat),
  column('Simulated', 88, (point) => (point.simulated ? 'YES' : '')),
  column('PDOP', 64, (point) => point.pdop),
  column('HDOP', 64, (point) => point.hdop),
  column('VDOP', 64, (point) => point.vdop),
  column('HRMS', 76, (point) => point.hrms),
  column('VRMS', 76, (point) => point.prms),
  column('Used_Sats', 80, (point) => point.satellite_number),
  column('Sats_in_View', 100, (point) => point.sats_in_view),
  column('Age', 56, (point) => point.age),
  column('Base_Lat', 104, (point) => point.base_lat),
  column('Base_Lon', 104, (point) => point.base_lon),
  column('Base_Alt', 96, (point) => point.base_alt),
]

/** A stored height without the decimals that a computation left behind, and without added ones. */
function heightText(stored: string): string {
  const decimals = /\.(\d+)$/.exec(stored)?.[1].length ?? 0
  return decimals > 4 ? fixedText(numberFromText(stored), 4) : stored
}

/** All points of a project, with the grids that their cells are computed in when a row is shown. */
export interface PointTable {
  points: readonly ProjectPointRow[]
  grid: PointExportGridContext
}

/** `showStart` gets the beginning of a long table before the rest has come. */
export async function loadPointTable(
  project: ProjectRecord,
  signal?: AbortSignal,
  showStart?: (start: PointTable) => void,
): Promise<PointTable> {
  const utmText = await readProjectUtmSetting(project.name)
  const tableOf = (points: readonly ProjectPointRow[]) => ({
    points,
    grid: makePointGrid(points, utmText, loadAppliedCalibrationParams(project.id)),
  })
  return tableOf(await queryProjectPoints(project.name, signal, (points) => showStart?.(tableOf(points))))
}

/** The 28 texts of a row, in column order. */
export function pointListCells(point: ProjectPointRow, grid: PointExportGridContext): string[] {
  return pointListColumns.map(({ text }) => text(point, grid))
}

/** The distinct codes, the empty one included, in text order. */
export function collectPointCodes(points: readonly ProjectPointRow[]): string[] {
  return [...new Set(points.map(({ code }) => code))].sort()
}

/** The points that pass the code filter (empty: all) and hold the search text in id, name or code. */
export function filterPointListRows(
  points: readonly ProjectPointRow[],
  search: string,
  codes: ReadonlySet<string>,
): readonly ProjectPointRow[] {
  const query = search.trim().toLowerCase()
  if (query === '' && codes.size === 0) return points
  return points.filter(
    ({ id, name, code }) =>
      (codes.size === 0 || codes.has(code)) &&
      (query === '' ||
        [String(id), name.toLowerCase(), code.toLowerCase()].some((text) => text.includes(query))),
  )
}
