import file from '../../deployment.json' with { type: 'json' }
import { callEngine, EngineError } from '../platform/engine.ts'
import { engineDebugLog, errorText } from './log.ts'
import { isObject } from './recordReader.ts'

/**
 * Addresses, logins and keys of this installation, in groups named after what uses them. They stand in
 * `deployment.json` and nowhere in the code; an empty text means that no value is known.
 */
export const deployment = file

/** A file of this name in the data folder replaces single values; to be awaited before they are read. */
export async function loadOwnDeployment(): Promise<void> {
  try {
    const bytes = await callEngine('files', 'read', { path: 'deployment.json' })
    const own: unknown = JSON.parse(new TextDecoder().decode(bytes))
    if (!isObject(own)) throw new Error('it holds no groups')
    for (const [name, group] of Object.entries<Record<string, unknown>>(deployment)) {
      for (const [key, value] of Object.entries(own[name] ?? {})) {
        if (kindOf(value) === kindOf(group[key])) group[key] = value
        else engineDebugLog(`deployment.json of the data folder: ${name}.${key} is not used`)
      }
    }
  } catch (error) {
    if (error instanceof EngineError && error.kind === 'not-found') return
    engineDebugLog(`deployment.json of the data folder is not used: ${errorText(error)}`)
  }
}

function kindOf(value: unknown): string {
  return Array.isArray(value) ? 'list' : typeof value
}
