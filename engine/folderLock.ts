import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'

/**
 * Takes the data folder for this process; undefined when another engine has it. SQLite locks files on every system,
 * and the system takes a lock back when its process ends, however that happens.
 */
export function lockFolder(dataFolder: string): DatabaseSync | undefined {
  const lock = new DatabaseSync(join(dataFolder, 'engine.lock'))
  try {
    lock.exec('PRAGMA journal_mode=MEMORY; BEGIN EXCLUSIVE')
    return lock
  } catch (error) {
    lock.close()
    if (/locked/.test(String(error))) return undefined
    throw error
  }
}
