import { Worker } from 'node:worker_threads'
import type { EngineErrorKind } from './api.ts'
import { MethodError } from './errors.ts'
import { type DataFolders, resolveDataPath } from './paths.ts'
import type { ProjectFiles } from './projectFiles.ts'

export type SqlValue = null | number | string | Uint8Array

/** SQL texts are the app's own; whatever comes from outside is bound to a "?" of them. */
export interface DatabaseMethods {
  query(args: { path: string; sql: string; params?: SqlValue[] }): Promise<QueryResult>
  /** Runs all statements in one transaction: every row is stored when this answers, or none. */
  execute(args: { path: string; statements: SqlStatement[]; create?: boolean }): Promise<ExecuteResult>
  /** Closes the file, so that it can be renamed, replaced or deleted. */
  release(args: { path: string }): Promise<void>
}

export interface QueryResult {
  columns: string[]
  rows: SqlValue[][]
}

/** A statement runs once for each entry of `rows`, or once without values. */
export interface SqlStatement {
  sql: string
  rows?: SqlValue[][]
}

export interface ExecuteResult {
  /** Rows changed by each statement. */
  changes: number[]
  lastInsertId: number
}

export interface DatabaseReply {
  id: number
  value?: unknown
  error?: { kind: EngineErrorKind; message: string }
}

export interface Databases {
  methods: DatabaseMethods
  /** What is done with whole project files, in the same thread. */
  files<M extends keyof ProjectFiles>(
    method: M,
    ...args: Parameters<ProjectFiles[M]>
  ): Promise<ReturnType<ProjectFiles[M]>>
  close(): Promise<void>
}

/** SQLite blocks its thread, so it has one of its own: links and files go on meanwhile. */
export function openDatabases(folders: DataFolders): Databases {
  let worker: Worker | undefined
  let lastId = 0
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>()

  function start(): Worker {
    const started = new Worker(new URL('./databaseWorker.ts', import.meta.url), {
      workerData: folders,
    })
    started.on('message', ({ id, value, error }: DatabaseReply) => {
      const call = waiting.get(id)
      waiting.delete(id)
      if (error) call?.reject(new MethodError(error.kind, error.message))
      else call?.resolve(value)
    })
    const failAll = (error: Error) => {
      if (worker === started) worker = undefined
      for (const call of waiting.values()) call.reject(error)
      waiting.clear()
    }
    started.on('error', failAll)
    started.on('exit', () => failAll(new MethodError('failed', 'the database thread ended')))
    started.unref()
    return started
  }

  function ask<T>(method: string, args: unknown[]): Promise<T> {
    worker ??= start()
    const target = worker
    return new Promise<T>((resolve, reject) => {
      const id = ++lastId
      waiting.set(id, { resolve: resolve as (value: unknown) => void, reject })
      target.ref()
      target.postMessage({ id, method, args })
    }).finally(() => {
      if (waiting.size === 0) target.unref()
    })
  }

  const resolved = <A extends { path: string }>(args: A): A[] => [
    { ...args, path: resolveDataPath(folders, args.path) },
  ]

  return {
    methods: {
      query: async (args) => ask('query', resolved(args)),
      execute: async (args) => ask('execute', resolved(args)),
      release: async (args) => ask('release', resolved(args)),
    },
    files: (method, ...args) => ask(method, args),
    async close() {
      await worker?.terminate()
    },
  }
}
