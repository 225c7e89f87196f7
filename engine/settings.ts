import { join } from 'node:path'
import type { EngineProblem } from './api.ts'
import { openJsonFile } from './jsonFile.ts'

/** A setting keeps its kind: JSON alone cannot tell the real 5.0 from the integer 5, nor hold NaN. */
export type StoredSetting =
  | { kind: 'flag'; value: boolean }
  | { kind: 'integer'; value: number }
  | { kind: 'real'; value: number | 'NaN' | 'Infinity' | '-Infinity' }
  | { kind: 'text'; value: string }
  | { kind: 'texts'; value: string[] }

export type SettingChanges = Record<string, StoredSetting | null>

export interface SettingsMethods {
  /** All settings and secrets in one answer, with what was found damaged. */
  load(): { settings: Record<string, StoredSetting>; problems: EngineProblem[] }
  /** Answers when the changes are on the disk. */
  write(args: { changes: SettingChanges }): Promise<void>
}

/** Keys whose values lie in the secret store, a file that only its owner can read. */
function isSecretKey(key: string): boolean {
  return key.startsWith('secret_') || /(^|_)(pass|password|token|api_key|unreadable(_\d+)?)$/.test(key)
}

/** What the engine's own parts use of the settings. */
export interface Settings extends SettingsMethods {
  get(key: string): StoredSetting | undefined
  flush(): Promise<void>
}

export function openSettings(dataFolder: string): Settings {
  const problems: EngineProblem[] = []
  const settings = openJsonFile<StoredSetting>(join(dataFolder, 'settings.json'), 0o600, isStoredSetting)
  const secrets = openJsonFile<StoredSetting>(join(dataFolder, 'secrets.json'), 0o600, isStoredSetting)
  if (settings.damagedCopy) problems.push({ kind: 'settings-damaged', path: settings.damagedCopy })
  if (secrets.damagedCopy) problems.push({ kind: 'secrets-damaged', path: secrets.damagedCopy })
  const moved = moveClearSecrets()

  /** What lies among the open settings since a version that took it for none of the secrets. */
  async function moveClearSecrets(): Promise<void> {
    const clear = Object.entries(settings.values).filter(([key]) => isSecretKey(key))
    if (clear.length === 0) return
    try {
      await secrets.change(Object.fromEntries(clear.filter(([key]) => !(key in secrets.values))))
      await settings.change(Object.fromEntries(clear.map(([key]) => [key, null])))
    } catch {} // The next start tries again.
  }

  return {
    load() {
      const found = problems.splice(0)
      return { settings: { ...settings.values, ...secrets.values }, problems: found }
    },
    async write({ changes }) {
      const open: SettingChanges = {}
      const secret: SettingChanges = {}
      for (const [key, value] of Object.entries(changes)) {
        if (value !== null && !isStoredSetting(value)) throw new TypeError(`not a setting: ${key}`)
        ;(isSecretKey(key) ? secret : open)[key] = value
      }
      await Promise.all([settings.change(open), secrets.change(secret)])
    },
    get: (key) => (isSecretKey(key) ? secrets : settings).values[key],
    async flush() {
      await moved
      await Promise.all([settings.change({}), secrets.change({})])
    },
  }
}

function isStoredSetting(value: unknown): value is StoredSetting {
  if (typeof value !== 'object' || value === null) return false
  const { kind, value: inner } = value as { kind?: unknown; value?: unknown }
  switch (kind) {
    case 'flag':
      return typeof inner === 'boolean'
    case 'integer':
      return Number.isInteger(inner)
    case 'real':
      return typeof inner === 'number' || inner === 'NaN' || inner === 'Infinity' || inner === '-Infinity'
    case 'text':
      return typeof inner === 'string'
    case 'texts':
      return Array.isArray(inner) && inner.every((item) => typeof item === 'string')
    default:
      return false
  }
}
