import { ExplainedError } from '../app/failureReason.ts'
import { newTimestampId } from '../app/ids.ts'
import { errorText } from '../app/log.ts'
import { tr } from '../app/texts.ts'
import { EngineError } from '../platform/engine.ts'
import type { WorkControl } from './export/exportFiles.ts'
import {
  insertPointsStatement,
  type PointTableRow,
  type PointTextColumn,
  pointTableColumns,
  pointTextColumns,
} from './pointRows.ts'
import {
  findStoredPoint,
  listStoredPoints,
  loadSurveyPointsFromDatabase,
  pointListEntry,
  type SurveyPointListEntry,
} from './pointStore.ts'
import { executeInProject } from './projectDatabase.ts'

/**
 * Stores a great many points, all or none. They go block by block into a table that exists only while the file is
 * open, and from there into the project in one step: a point that is measured meanwhile waits for one block only, and
 * until that last step the signal leaves the project as it was.
 */
export async function storePointsInBlocks(
  projectName: string,
  blocks: readonly (() => readonly PointTableRow[])[],
  { signal, onProgress }: WorkControl = {},
): Promise<void> {
  const table = `temp.staged_${newTimestampId()}`
  const drop = { sql: `DROP TABLE IF EXISTS ${table}` }
  const columns = ['geometry', ...['simulated', ...pointTextColumns].map((name) => `${name} DEFAULT ''`)]
  await executeInProject(projectName, [{ sql: `CREATE TABLE ${table} (${columns.join(', ')})` }])
  const entries: SurveyPointListEntry[] = []
  let last: PointTableRow | undefined
  try {
    let storing: Promise<unknown> | undefined
    for (const [index, pointsOf] of blocks.entries()) {
      signal?.throwIfAborted()
      // While the engine stores one block, the page prepares the next.
      const points = pointsOf()
      const statement = insertPointsStatement(points, { table, columns: usedColumns(points) })
      for (const point of points) entries.push(pointListEntry(0, point))
      last = points.at(-1)
      await storing
      storing = executeInProject(projectName, [statement])
      storing.catch(() => undefined)
      onProgress?.((index + 1) / (blocks.length + 1))
    }
    await storing
    signal?.throwIfAborted()
    const sql = `INSERT INTO Point (${pointTableColumns}) SELECT ${pointTableColumns} FROM ${table} ORDER BY rowid`
    const { lastInsertId } = await executeInProject(projectName, [{ sql }, drop])
    // One step gives rising ids without gaps.
    for (const [index, entry] of entries.entries()) entry.id = lastInsertId - entries.length + 1 + index
    await listStoredPoints(projectName, entries)
  } catch (error) {
    // The last step may have been done before the connection broke.
    const isUnanswered = error instanceof EngineError && error.kind === 'offline'
    if (isUnanswered && last && (await findStoredPoint(projectName, last, last.name ?? ''))) {
      await loadSurveyPointsFromDatabase()
      return
    }
    await executeInProject(projectName, [drop]).catch(() => undefined)
    const isGone = error instanceof EngineError && error.kind === 'not-found'
    throw isGone || /no such table: temp\./.test(errorText(error)) ? new ExplainedError(fileWasClosed) : error
  }
}

/** Most columns tell of measuring; a file fills a few. */
function usedColumns(points: readonly PointTableRow[]): PointTextColumn[] {
  return pointTextColumns.filter((column) => points.some((point) => point[column]))
}

const fileWasClosed = tr(
  "the project's file was renamed, restored or left idle meanwhile. Nothing was stored; try again.",
  'فایل پروژه در این میان تغییر نام یافت، بازگردانی شد یا بی‌کار ماند. چیزی ذخیره نشد؛ دوباره تلاش کنید.',
)
