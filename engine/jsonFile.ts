import { existsSync, readFileSync, renameSync } from 'node:fs'
import { removeUnfinished, replaceFile } from './replaceFile.ts'

export interface JsonFile<T> {
  readonly values: Record<string, T>
  /** Where a damaged file was moved to, when there was one. */
  readonly damagedCopy: string | undefined
  /** Puts the changes on the disk (null removes a key); changes that come during a write go out together. */
  change(changes: Record<string, T | null>): Promise<void>
}

/** A JSON object in one file, read once and rewritten whole: either the old or the new text is there. */
export function openJsonFile<T>(
  path: string,
  mode: number,
  isValue: (value: unknown) => value is T,
): JsonFile<T> {
  const values: Record<string, T> = Object.create(null)
  let damagedCopy: string | undefined
  removeUnfinished(path)
  if (existsSync(path)) {
    try {
      const read: unknown = JSON.parse(readFileSync(path, 'utf8'))
      if (typeof read !== 'object' || read === null || Array.isArray(read)) throw new Error('not an object')
      for (const [key, value] of Object.entries(read)) if (isValue(value)) values[key] = value
    } catch {
      damagedCopy = `${path}.damaged-${Date.now()}`
      renameSync(path, damagedCopy)
    }
  }

  let dirty = false
  let writing: Promise<void> | undefined

  async function writeOut(): Promise<void> {
    while (dirty) {
      dirty = false
      try {
        await replaceFile(path, JSON.stringify(values, null, 1), { mode })
      } catch (error) {
        dirty = true
        throw error
      }
    }
  }

  return {
    values,
    damagedCopy,
    async change(changes) {
      for (const [key, value] of Object.entries(changes)) {
        if (value === null) delete values[key]
        else values[key] = value
        dirty = true
      }
      while (dirty || writing) {
        writing ??= writeOut().finally(() => {
          writing = undefined
        })
        await writing
      }
    },
  }
}
