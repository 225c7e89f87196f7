import { engineDebugLog, errorText } from './log.ts'
import { isObject } from './recordReader.ts'
import { settingGet, settingSet } from './settings.ts'

/**
 * Reads a JSON object out of the settings; undefined when there is none or the reading fails. What could not be
 * read is then also kept under a side key, since the next save replaces it.
 */
export function readStoredJson<T>(key: string, read: (json: Record<string, unknown>) => T): T | undefined {
  const text = settingGet(key, 'text')
  if (!text) return undefined
  try {
    const json: unknown = JSON.parse(text)
    if (!isObject(json)) throw new TypeError('not an object')
    return read(json)
  } catch (error) {
    engineDebugLog(`Settings: ${key} is damaged, kept under ${key}_unreadable: ${errorText(error)}`)
    void settingSet(`${key}_unreadable`, text)
    return undefined
  }
}
