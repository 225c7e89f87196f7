import type { EngineErrorKind } from './api.ts'

/** An error whose kind and message reach the page as they are. */
export class MethodError extends Error {
  readonly kind: EngineErrorKind

  constructor(kind: EngineErrorKind, message: string) {
    super(message)
    this.kind = kind
  }
}

/** Node's error codes as kinds that the app can tell apart. */
export function errorKindOf(error: unknown): EngineErrorKind {
  if (error instanceof MethodError) return error.kind
  const code = (error as { code?: string } | null)?.code
  if (code === 'ENOSPC' || code === 'EDQUOT') return 'disk-full'
  if (code === 'ENOENT') return 'not-found'
  if (code === 'EEXIST') return 'exists'
  if (code === 'ABORT_ERR') return 'cancelled'
  if (isDamage(error)) return 'damaged'
  const text = error instanceof Error ? error.message : ''
  return /database or disk is full/i.test(text) ? 'disk-full' : 'failed'
}

/** SQLite's codes 11 (malformed) and 26 (not a database). */
export function isDamage(error: unknown): boolean {
  const code = (error as { errcode?: number } | null)?.errcode ?? 0
  return [11, 26].includes(code & 0xff)
}
