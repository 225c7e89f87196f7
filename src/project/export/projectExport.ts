/*
 * Exports projects one after the other to timestamped files of one format and gathers paths, point
 * count and notes in a result that they share. Each project goes from query to filter to content
 * to files, and adds its paths and count only when all its files are written. Delimited text is
 * put together here; the other formats get their content elsewhere. The warning about simulated
 * points and the calibration report come last, because they list the data files before them.
 */
import { fileTimestampNow } from '../../app/dates.ts'
import { failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { isPosition } from '../../geodesy/coordinates.ts'
import { loadAppliedCalibrationParams } from '../../geodesy/projectCalibration.ts'
import { callEngine } from '../../platform/engine.ts'
import { makePointGrid, type PointExportGridContext } from '../pointGrid.ts'
import type { ProjectPointRow } from '../pointRows.ts'
import { queryProjectPoints } from '../pointStore.ts'
import { type PointTypeGroup, pointTypeGroup } from '../pointTypes.ts'
import { readProjectUtmSetting } from '../projectDatabase.ts'
import type { ProjectRecord } from '../projectList.ts'
import { calibrationFileText, calibrationReportLines, simulatedWarningText } from './calibrationReport.ts'
import { delimitedLine, type ExportDelimiter, simulatedBanner } from './delimitedText.ts'
import { type ExportColumn, type ExportLayout, resolveExportColumns } from './exportColumns.ts'
import { stampedExportPath, textPieces, type WorkControl, writeFileInPieces } from './exportFiles.ts'
import { type SpatialFormat, spatialFiles } from './spatialFiles.ts'

/** How a CSV or TXT file is laid out. */
export interface DelimitedExportJob {
  layout: ExportLayout
  delimiter: ExportDelimiter
  /** Of the custom layout. */
  customKeys?: readonly string[]
}

/**
 * exportProject tells the formats apart by their keys: job means delimited text and draw means the
 * drawing, and having either key also means that the filter by type applies.
 */
export type ProjectExportFormat =
  | { format: 'csv' | 'txt'; job: DelimitedExportJob }
  | { format: SpatialFormat }
  /** The database itself: the whole project for another device. */
  | { format: 'sqlite' }
  /** The drawing is written above this folder, so the writer comes along. */
  | {
      format: 'dxf'
      draw(points: readonly ProjectPointRow[], grid: PointExportGridContext): Iterable<string>
    }

export interface ProjectExportResult {
  /** Paths of the written files. */
  files: string[]
  pointCount: number
  /** One for each project that was left out, and why. */
  notes: Text[]
}

export interface ProjectExportRequest {
  projects: readonly ProjectRecord[]
  target: ProjectExportFormat
  /** They choose the points of CSV, TXT and DXF files; the other formats hold all. */
  types: ReadonlySet<PointTypeGroup>
  /** The user knows that there are points of the demo receiver and wants them. */
  allowSimulated: boolean
}

/** Exports one project after the other; a problem of one is noted and leaves the others alone. */
export async function exportProjects(
  request: ProjectExportRequest,
  { signal, onProgress }: WorkControl = {},
): Promise<ProjectExportResult> {
  const result: ProjectExportResult = { files: [], pointCount: 0, notes: [] }
  // Taken once, so that the files of all projects in a run carry the same time.
  const stamp = fileTimestampNow()
  for (const [index, project] of request.projects.entries()) {
    const control: WorkControl = {
      signal,
      // Maps the fraction of one project to that of the run: halfway through the second of four
      // projects gives (1 + 0.5) / 4 = 0.375.
      onProgress: (fraction) => onProgress?.((index + fraction) / request.projects.length),
    }
    try {
      await exportProject(project, request, stamp, result, control)
    } catch (error) {
      // A cancelled run ends here by throwing, whatever the error was; without this the abort
      // would become a note and the loop would go on to the next project.
      signal?.throwIfAborted()
      engineDebugLog(`export of "${project.name}" failed: ${errorText(error)}`)
      result.notes.push(`${project.name}: ${failureReason(error)}`)
    }
  }
  return result
}

async function exportProject(
  project: ProjectRecord,
  { target, types, allowSimulated }: ProjectExportRequest,
  stamp: string,
  result: ProjectExportResult,
  control: WorkControl,
): Promise<void> {
  const { name } = project
  const all = await queryProjectPoints(name, control.signal)
  // Counted before the filter by type, so simulated points of types that were not chosen also
  // refuse the export or call for the warning file.
  const simulated = all.filter((point) => point.simulated).length
  if (simulated > 0 && !allowSimulated) {
    throw new Error(
      `${simulated} of the points in "${name}" were captured from the demo simulator and are not survey data. Re-run the export with simulated points allowed if you meant to include them.`,
    )
  }
  // As a const it also narrows target in the branches below, which leaves only the spatial formats
  // for the last one.
  const isFiltered = 'job' in target || 'draw' in target
  const points = isFiltered ? all.filter(({ type }) => types.has(pointTypeGroup(type))) : all
  // Besides its points a project holds tracks and features.
  if (points.length === 0 && target.format !== 'sqlite') {
    result.notes.push(
      joinTexts(`${name}: `, tr('no points to export.', 'نقطه‌ای برای خروجی گرفتن وجود ندارد.')),
    )
    return
  }

  const calibration = loadAppliedCalibrationParams(project.id)
  // Kept apart from the result until the end, so that a failure can remove these files without
  // leaving their paths there.
  const files: string[] = []
  async function write(ending: string, content: Iterable<string | Uint8Array>): Promise<void> {
    const path = stampedExportPath(name, ending, stamp)
    await writeFileInPieces(path, content, control.signal)
    files.push(path)
  }
  try {
    if (target.format === 'sqlite') {
      const path = stampedExportPath(name, '.sqlite', stamp)
      await callEngine('projects', 'exportDatabase', { name, to: path })
      files.push(path)
    } else if (isFiltered) {
      const grid = makePointGrid(points, await readProjectUtmSetting(name), calibration)
      const content =
        'job' in target ? delimitedPieces(points, grid, target.job, control) : target.draw(points, grid)
      await write(`.${target.format}`, content)
    } else {
      for (const [ending, content] of spatialFiles(target.format, points, control.onProgress)) {
        await write(ending, content)
      }
    }
    // A copy, because write goes on adding to files: a shapefile with both companion files ends
    // with seven paths, while each companion is given the five of the data.
    const exported = [...files]
    if (simulated > 0) await write('_SIMULATED.txt', [simulatedWarningText(name, simulated, exported)])
    if (calibration) {
      const notes =
        'job' in target
          ? notLocalizedNote(resolveExportColumns(target.job.layout, target.job.customKeys))
          : []
      await write('_calibration.txt', [calibrationFileText(calibration, exported, notes)])
    }
  } catch (error) {
    // Half a set of files, or one without its warning, is worse than none.
    for (const path of files) await callEngine('files', 'remove', { path }).catch(() => undefined)
    // Failed removals are swallowed above, so the caller gets the error that stopped the export.
    throw error
  }
  result.files.push(...files)
  result.pointCount += points.length
  // Only KML drops points without a position; GeoJSON gives them a null geometry and a shapefile a
  // null shape, so there they still count.
  const unplaced = points.filter((point) => !isPosition(point)).length
  if (target.format === 'kml' && unplaced > 0) {
    const note = tr(
      unplaced === 1
        ? '1 point has no position and was left out.'
        : `${unplaced} points have no position and were left out.`,
      `${unplaced} نقطه موقعیت ندارد و کنار گذاشته شد.`,
    )
    // All points were added above: with 10 points, 2 of them unplaced, the count goes from 10 to
    // 8.
    result.pointCount -= unplaced
    result.notes.push(joinTexts(`${name}: `, note))
  }
}

/** What tells of a calibration could be read as if it were in the numbers, also where no column has it. */
function notLocalizedNote(columns: readonly ExportColumn[]): string[] {
  if (columns.some(({ key }) => ['localE', 'localN', 'localZ'].includes(key))) return []
  return ['Without EL/NL/ZL columns nothing is localized: E/N are plain UTM, heights are as measured.']
}

/**
 * Resolves the columns and builds the head at once, before write is called, so an empty choice of
 * columns fails before a file is begun.
 */
function delimitedPieces(
  points: readonly ProjectPointRow[],
  grid: PointExportGridContext,
  { layout, delimiter, customKeys }: DelimitedExportJob,
  { onProgress }: WorkControl,
): Iterable<string> {
  const columns = resolveExportColumns(layout, customKeys)
  if (columns.length === 0) throw new Error('no columns selected')
  // Unlike the count in exportProject this one sees only the filtered points, so that the banner
  // agrees with the rows of this file.
  const simulated = points.filter((point) => point.simulated).length
  const note: [string, string] = ['SIMULATED', 'column marks them where the layout includes it.']
  const calibrationNotes = grid.calibration
    ? [
        ...calibrationReportLines(grid.calibration),
        'LAT/LNG/Ellipsoid_Height are global WGS-84 (as measured).',
        'EL/NL/ZL are local site coordinates through the calibration above.',
        ...notLocalizedNote(columns),
      ]
    : []
  // The column names come last, directly above the first point, after the banner and the
  // calibration lines marked with #.
  const head =
    simulatedBanner(simulated, points.length, note) +
    calibrationNotes.map((line) => `# ${line}\n`).join('') +
    delimitedLine(
      columns.map(({ header }) => header),
      delimiter,
    )
  const lineOf = (point: ProjectPointRow) =>
    delimitedLine(
      columns.map(({ text }) => text(point, grid)),
      delimiter,
    )
  return textPieces(head, points, lineOf, { onProgress })
}
