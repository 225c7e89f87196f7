/*
 * Does the SQLite work for database.ts in a thread of its own. A message names a method and its
 * arguments, and the reply carries the same id with a value or an error. Connections are kept by
 * path, each with its prepared statements, until a release, the idle timer or the work on project
 * files closes them. Queries and transactions run synchronously, so none of them sees another one
 * half done.
 */
import { existsSync } from 'node:fs'
import { basename } from 'node:path'
import { constants, DatabaseSync, type StatementSync } from 'node:sqlite'
import { parentPort, workerData } from 'node:worker_threads'
import type { DatabaseReply, ExecuteResult, QueryResult, SqlStatement, SqlValue } from './database.ts'
import { errorKindOf, MethodError } from './errors.ts'
import type { DataFolders } from './paths.ts'
import { openProjectFiles } from './projectFiles.ts'
import { keepsNewPoints, updateProjectSchema } from './projectSchema.ts'
import { loadSpatialite } from './spatialite.ts'

interface OpenDatabase {
  database: DatabaseSync
  statements: Map<string, StatementSync>
  idle: NodeJS.Timeout
  /** New points were found to stay in this file. */
  isTried?: boolean
}

const IDLE_MS = 3000
const openDatabases = new Map<string, OpenDatabase>()

/**
 * Gets close, so that work on whole files can drop a connection kept here before it touches the
 * file.
 */
const projectFiles = openProjectFiles(workerData as DataFolders, close)

const methods: Record<string, (...args: never[]) => unknown> = {
  ...projectFiles,
  query({ path, sql, params = [] }: { path: string; sql: string; params?: SqlValue[] }): QueryResult {
    const statement = prepare(open(path, false), sql)
    const rows = statement.all(...params) as unknown as SqlValue[][]
    return { columns: statement.columns().map((column) => column.name ?? ''), rows }
  },
  execute({
    path,
    statements,
    create,
  }: {
    path: string
    statements: SqlStatement[]
    create?: boolean
  }): ExecuteResult {
    const entry = open(path, create ?? false)
    const changes: number[] = []
    let lastInsertId = 0
    // IMMEDIATE takes the write lock at once, so a locked file fails here, before a statement has
    // run. It stands outside the try because there is nothing to roll back yet.
    entry.database.exec('BEGIN IMMEDIATE')
    try {
      // The trial is made once per connection, inside the transaction, so a refusal rolls back. A
      // file that was closed and opened again is tried again.
      if (!entry.isTried) refuseLosingPoints(entry.database)
      entry.isTried = true
      // Without rows the default is one empty row, so the statement runs once without values. An
      // empty list runs it zero times and reports 0; two rows that change one record each report
      // 2.
      for (const { sql, rows = [[]] } of statements) {
        const statement = prepare(entry, sql)
        let changed = 0
        for (const row of rows) {
          const result = statement.run(...row)
          changed += Number(result.changes)
          lastInsertId = Number(result.lastInsertRowid)
        }
        changes.push(changed)
      }
      entry.database.exec('COMMIT')
    } catch (error) {
      // SQLite ends the transaction by itself on some errors, such as a full disk. A ROLLBACK
      // would then fail and hide the first error.
      if (entry.database.isTransaction) entry.database.exec('ROLLBACK')
      throw error
    }
    return { changes, lastInsertId }
  },
  release({ path }: { path: string }): void {
    close(path)
  },
}

/** Errors are left to the insert that meets them: other tables can be written. */
function refuseLosingPoints(database: DatabaseSync): void {
  let keepsThem = true
  try {
    keepsThem = keepsNewPoints(database)
  } catch {}
  if (!keepsThem)
    throw new MethodError('refused', 'the file has a trigger that changes or deletes new points')
}

function open(path: string, create: boolean): OpenDatabase {
  const known = openDatabases.get(path)
  // A kept connection whose file has gone is not used again: it would go on writing to a deleted
  // file. It is closed below, and the path is opened afresh or reported as not found.
  if (known && existsSync(path)) {
    known.idle.refresh()
    return known
  }
  close(path)
  if (!create && !existsSync(path)) {
    throw new MethodError('not-found', `Project database not found: ${basename(path, '.sqlite')}`)
  }
  const database = new DatabaseSync(path, { allowExtension: true, returnArrays: true, timeout: 5000 })
  try {
    loadSpatialite(database)
    // One file is the whole project, and a row that was reported as saved survives a power cut: with FULL,
    // the journal could reappear after one and take the row back.
    database.exec('PRAGMA journal_mode=DELETE; PRAGMA synchronous=EXTRA')
    updateProjectSchema(database)
    // Set last, so the rule applies to the SQL of calls and not to the loading and schema work
    // above.
    database.setAuthorizer(staysInside)
  } catch (error) {
    // The entry is not in the map yet, so nothing else would close this connection.
    database.close()
    throw error
  }
  const entry = { database, statements: new Map(), idle: setTimeout(() => close(path), IDLE_MS) }
  openDatabases.set(path, entry)
  return entry
}

/** SpatiaLite's tables that read any file of the device. */
const fileTables = /^virtual(text|shape|dbf|xl|geojson)$/i

/** SQL reaches its own project only, no other file. An empty name is the temporary file of VACUUM. */
function staysInside(action: number, name: string | null, module: string | null): number {
  // A null name is not '' and is denied as well. A table of the module VirtualText is denied, one
  // of rtree is allowed.
  const leavesProject =
    (action === constants.SQLITE_ATTACH && name !== '') ||
    (action === constants.SQLITE_CREATE_VTABLE && fileTables.test(module ?? ''))
  return leavesProject ? constants.SQLITE_DENY : constants.SQLITE_OK
}

/**
 * Does nothing for a path that is not open. The prepared statements go with the entry, as they
 * belong to its connection.
 */
function close(path: string): void {
  const entry = openDatabases.get(path)
  if (!entry) return
  openDatabases.delete(path)
  clearTimeout(entry.idle)
  entry.database.close()
}

function prepare(entry: OpenDatabase, sql: string): StatementSync {
  let statement = entry.statements.get(sql)
  if (!statement) {
    statement = entry.database.prepare(sql)
    entry.statements.set(sql, statement)
  }
  return statement
}

// A failure, even an unknown method name, becomes a reply, so the thread lives on and the caller's
// promise settles. Only kind and message cross over; database.ts makes a MethodError of them.
parentPort?.on('message', ({ id, method, args }: { id: number; method: string; args: never[] }) => {
  const reply: DatabaseReply = { id }
  try {
    reply.value = methods[method](...args)
  } catch (error) {
    reply.error = {
      kind: errorKindOf(error),
      message: error instanceof Error ? error.message : String(error),
    }
  }
  parentPort?.postMessage(reply)
})
