import { ExplainedError } from '../app/failureReason.ts'
import { newTimestampId } from '../app/ids.ts'
import { errorText } from '../app/log.ts'
import { tr } from '../app/texts.ts'
import type { WorkControl } from './export/exportFiles.ts'
import { insertPointsStatement, type PointTableRow, pointTableColumns } from './pointRows.ts'
import { loadSurveyPointsFromDatabase } from './pointStore.ts'
import { executeInProject } from './projectDatabase.ts'
import { projectList } from './projectList.ts'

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
  await executeInProject(projectName, [
    { sql: `CREATE TABLE ${table} AS SELECT ${pointTableColumns} FROM Point WHERE 0` },
  ])
  try {
    for (const [index, points] of blocks.entries()) {
      signal?.throwIfAborted()
      await executeInProject(projectName, [insertPointsStatement(points(), table)])
      onProgress?.((index + 1) / (blocks.length + 1))
    }
    signal?.throwIfAborted()
    await executeInProject(projectName, [
      {
        sql: `INSERT INTO Point (${pointTableColumns}) SELECT ${pointTableColumns} FROM ${table} ORDER BY rowid`,
      },
      drop,
    ])
  } catch (error) {
    await executeInProject(projectName, [drop]).catch(() => undefined)
    throw /no such table: temp\./.test(errorText(error)) ? new ExplainedError(fileWasClosed) : error
  }
  if (projectList.active?.name === projectName) await loadSurveyPointsFromDatabase()
}

const fileWasClosed = tr(
  "the project's file was renamed, restored or left idle meanwhile. Nothing was stored; try again.",
  'فایل پروژه در این میان تغییر نام یافت، بازگردانی شد یا بی‌کار ماند. چیزی ذخیره نشد؛ دوباره تلاش کنید.',
)
