import type { EngineProblem } from '../../engine/api.ts'
import type { StoredSetting } from '../../engine/settings.ts'
import { callEngine } from '../platform/engine.ts'
import { failureReason } from './failureReason.ts'
import { engineDebugLog, errorText } from './log.ts'
import { Notifier, ValueHolder } from './valueHolder.ts'

export interface SettingKinds {
  flag: boolean
  integer: number
  real: number
  text: string
  texts: string[]
}
export type SettingKind = keyof SettingKinds

/** A default says its kind by its value; a real number that is whole is written `real(5)`. */
export type SettingDefault = boolean | number | string | string[] | StoredSetting

const stored = new Map<string, StoredSetting>()
const keyListeners = new Map<string, Notifier>()
/** Keys whose newest value is not on the disk yet: they are written again with the next change. */
const unsaved = new Set<string>()

let lastFailure: unknown

/** Why the last write was refused, as the end of a sentence on screen. */
export function settingsFailureReason(): string {
  return failureReason(lastFailure)
}

/** Told after every change of any key. */
const settingsNotifier = new Notifier()

/** Keys that could not be saved; while there are any, the app says so. */
export const unsavedSettings = new ValueHolder<number>(0)

export function real(value: number): StoredSetting {
  return { kind: 'real', value: Number.isFinite(value) ? value : (String(value) as 'NaN') }
}

/** Loads all settings and secrets; to be awaited before anything reads one. Answers what was found damaged. */
export async function openSettingsStore(): Promise<EngineProblem[]> {
  const { settings, problems } = await callEngine('settings', 'load')
  stored.clear()
  unsaved.clear()
  for (const [key, value] of Object.entries(settings)) stored.set(key, value)
  return problems
}

/** The value of a key, or undefined when it holds nothing (or a value of another kind). */
export function settingGet<K extends SettingKind>(key: string, kind: K): SettingKinds[K] | undefined {
  const setting = stored.get(key)
  if (!setting) return undefined
  if (setting.kind !== kind) {
    engineDebugLog(`SettingsStore: ${key} holds a ${setting.kind}, asked for a ${kind}`)
    return undefined
  }
  return (setting.kind === 'real' ? Number(setting.value) : setting.value) as SettingKinds[K]
}

/**
 * Writes a value if it differs; undefined removes the key. True when it is on the disk. A refused write
 * keeps the value for this run and is tried again with the next change.
 */
export async function settingSet(key: string, value: SettingDefault | undefined): Promise<boolean> {
  const next = value === undefined ? undefined : toStored(value)
  if (!unsaved.has(key) && sameSetting(stored.get(key), next)) return true
  return writeSettings([[key, next]])
}

/** Gives every key its default that holds nothing or a value of another kind, in one write. */
export async function registerSettingDefaults(table: Iterable<[string, SettingDefault]>): Promise<boolean> {
  const missing: [string, StoredSetting][] = []
  for (const [key, value] of table) {
    const next = toStored(value)
    if (stored.get(key)?.kind !== next.kind) missing.push([key, next])
  }
  return missing.length === 0 || writeSettings(missing)
}

/** Calls back after each change of the key; answers the function that ends it. */
export function watchSetting(key: string, listener: () => void): () => void {
  let notifier = keyListeners.get(key)
  if (!notifier) {
    notifier = new Notifier()
    keyListeners.set(key, notifier)
  }
  return notifier.addListener(listener)
}

/** Tries again to save what could not be saved, for example when the engine is back. */
export async function saveUnsavedSettings(): Promise<boolean> {
  return unsaved.size === 0 || writeSettings([])
}

async function writeSettings(changes: [string, StoredSetting | undefined][]): Promise<boolean> {
  for (const [key, value] of changes) {
    if (value) stored.set(key, value)
    else stored.delete(key)
    unsaved.add(key)
  }
  // Before the disk has answered: a switch follows the tap, also while the engine is away.
  for (const [key] of changes) {
    keyListeners.get(key)?.notify()
    settingsNotifier.notify()
  }
  const batch = new Map([...unsaved].map((key) => [key, stored.get(key) ?? null]))
  let saved = true
  try {
    await callEngine('settings', 'write', { changes: Object.fromEntries(batch) })
    for (const [key, value] of batch) if ((stored.get(key) ?? null) === value) unsaved.delete(key)
  } catch (error) {
    saved = false
    lastFailure = error
    engineDebugLog(`SettingsStore: write failed: ${errorText(error)}`)
  }
  unsavedSettings.value = saved ? 0 : unsaved.size
  return saved
}

function toStored(value: SettingDefault): StoredSetting {
  if (typeof value === 'boolean') return { kind: 'flag', value }
  if (typeof value === 'string') return { kind: 'text', value }
  if (typeof value === 'number') return Number.isInteger(value) ? { kind: 'integer', value } : real(value)
  if (Array.isArray(value)) return { kind: 'texts', value }
  return value
}

function sameSetting(a: StoredSetting | undefined, b: StoredSetting | undefined): boolean {
  if (!a || !b) return a === b
  if (a.kind === 'texts' || b.kind === 'texts') return JSON.stringify(a) === JSON.stringify(b)
  return a.kind === b.kind && Object.is(a.value, b.value)
}
