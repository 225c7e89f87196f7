import { engineDebugLog, errorText } from './log.ts'
import { isObject } from './recordReader.ts'
import { settingGet, settingSet } from './settings.ts'

/**
 * Keeps a text that could not be read, since the next save replaces it: each one under a key of its own, which the
 * engine counts among the secrets, for it may hold passwords.
 */
export async function keepUnreadable(key: string, text: string): Promise<void> {
  let copy = `${key}_unreadable`
  for (let number = 2; ; number++) {
    const kept = settingGet(copy, 'text')
    if (kept === text) return
    if (kept === undefined) break
    copy = `${key}_unreadable_${number}`
  }
  engineDebugLog(`Settings: ${key} is unreadable, kept under ${copy}`)
  await settingSet(copy, text)
}

/**
 * Reads a JSON object out of the settings; undefined when there is none or the reading fails. What could not be
 * read is then also kept.
 */
export function readStoredJson<T>(key: string, read: (json: Record<string, unknown>) => T): T | undefined {
  const text = settingGet(key, 'text')
  if (!text) return undefined
  try {
    const json: unknown = JSON.parse(text)
    if (!isObject(json)) throw new TypeError('not an object')
    return read(json)
  } catch (error) {
    engineDebugLog(`Settings: ${key}: ${errorText(error)}`)
    void keepUnreadable(key, text)
    return undefined
  }
}
