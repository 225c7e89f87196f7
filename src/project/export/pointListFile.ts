/*
 * Writes chosen rows of a point table to a CSV or text file, with the column names and cells that
 * the point list itself supplies. The leading comment lines and the column names form the head,
 * `textPieces` adds the rows to it, and `writeFileInPieces` stores the pieces. The caller has
 * already filtered the rows.
 */
import { type PointTable, pointListCells, pointListColumns } from '../pointList.ts'
import type { ProjectPointRow } from '../pointRows.ts'
import type { ProjectRecord } from '../projectList.ts'
import { delimitedLine, type ExportDelimiter, simulatedBanner } from './delimitedText.ts'
import { stampedExportPath, textPieces, type WorkControl, writeFileInPieces } from './exportFiles.ts'

export interface PointListExport {
  format: 'csv' | 'txt'
  delimiter: ExportDelimiter
  /** The rows to write, of all the rows of the table. */
  points: readonly ProjectPointRow[]
}

/** Writes the list as it is shown and answers the file's path. */
export async function writePointListFile(
  project: ProjectRecord,
  table: PointTable,
  { format, delimiter, points }: PointListExport,
  { signal, onProgress }: WorkControl = {},
): Promise<string> {
  // Thrown before anything is written, so no file with a bare header appears.
  if (points.length === 0) throw new Error('No rows to export.')
  const simulated = points.filter((point) => point.simulated).length
  const total = table.points.length
  // Compares counts alone: 1 of 3 rows gets the note, 3 of 3 gets none.
  const note =
    points.length === total
      ? ''
      : `# Filtered view: ${points.length} of ${total} point(s) — the search box and/or code filter were applied.\n`
  // Comment lines must come before the column names, which are directly followed by the rows.
  const head =
    simulatedBanner(simulated, points.length, ['Simulated', 'column marks them.']) +
    note +
    delimitedLine(
      pointListColumns.map(({ name }) => name),
      delimiter,
    )
  const lineOf = (point: ProjectPointRow) => delimitedLine(pointListCells(point, table.grid), delimiter)
  const path = stampedExportPath(`${project.name}_pointlist`, `.${format}`)
  await writeFileInPieces(path, textPieces(head, points, lineOf, { onProgress }), signal)
  return path
}
