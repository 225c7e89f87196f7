import type { ExecuteResult, SqlStatement, SqlValue } from '../../engine/database.ts'
import { parseUtmZoneText, utmZoneShortLabel } from '../geodesy/utm.ts'
import { callEngine } from '../platform/engine.ts'
import { projectDatabasePath } from './folders.ts'

/** Rows of a query on a project's database; values from outside are bound to the "?" of the text. */
export async function queryProject(
  projectName: string,
  sql: string,
  params: SqlValue[] = [],
): Promise<SqlValue[][]> {
  const path = projectDatabasePath(projectName)
  return (await callEngine('database', 'query', { path, sql, params })).rows
}

/**
 * Takes in a whole table in blocks, so that neither page nor engine is held up: while the page takes in one, the
 * engine reads the next. `sql` gives the rows behind an id, in id order, which is their first column, at most as many
 * as its second value says.
 */
export async function queryInBlocks(
  projectName: string,
  sql: string,
  blockSize: number,
  take: (rows: SqlValue[][], isLast: boolean) => void,
  signal?: AbortSignal,
): Promise<void> {
  const blockBehind = (id: SqlValue) => queryProject(projectName, sql, [id, blockSize])
  let block = await blockBehind(-Infinity)
  while (block.length > 0) {
    signal?.throwIfAborted()
    const isLast = block.length < blockSize
    const next = isLast ? [] : blockBehind(block[block.length - 1][0])
    take(block, isLast)
    block = await next
  }
}

/** Runs all statements in one transaction: everything is stored when this answers, or nothing. */
export function executeInProject(projectName: string, statements: SqlStatement[]): Promise<ExecuteResult> {
  return callEngine('database', 'execute', { path: projectDatabasePath(projectName), statements })
}

/** Makes the database of a new project in the zone that its coordinate system names, if it names one. */
export async function createProjectDatabase(projectName: string, coordinateSystem: string): Promise<void> {
  const zone = parseUtmZoneText(coordinateSystem)
  const srid = zone ? (zone.south ? 32700 : 32600) + zone.zone : null
  await callEngine('projects', 'create', {
    name: projectName,
    utm: zone ? utmZoneShortLabel(zone) : '',
    srid,
  })
}

/** The project's UTM zone as its database names it, such as UTM39S; empty when it has none. */
export async function readProjectUtmSetting(projectName: string): Promise<string> {
  const rows = await queryProject(projectName, 'SELECT utm FROM setting WHERE id = 1')
  return String(rows[0]?.[0] ?? '')
}

export async function setProjectDatabaseUtm(projectName: string, coordinateSystem: string): Promise<void> {
  const zone = parseUtmZoneText(coordinateSystem)
  await executeInProject(projectName, [
    {
      sql: 'INSERT INTO setting (id, utm) VALUES (1, ?) ON CONFLICT (id) DO UPDATE SET utm = excluded.utm',
      rows: [[zone ? utmZoneShortLabel(zone) : '']],
    },
  ])
}
