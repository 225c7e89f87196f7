import { numberFromText } from '../../app/numbers.ts'
import { ValueHolder } from '../../app/valueHolder.ts'

/**
 * What the connected receiver last told, by key: the one shared picture of it. The empty text means no value.
 * A key's holder lasts for the whole run: a disconnect empties its value, so whoever listens to it hears of
 * the next receiver too.
 */
const liveDataMap = new Map<string, ValueHolder<unknown>>()

/** The holder of a key; created empty when nobody has written the key yet. */
export function ensureDeviceStateKey(key: string): ValueHolder<unknown> {
  let holder = liveDataMap.get(key)
  if (!holder) {
    holder = new ValueHolder<unknown>('')
    liveDataMap.set(key, holder)
  }
  return holder
}

export function publishLiveValue(key: string, value: unknown): void {
  ensureDeviceStateKey(key).value = value
}

/** For values whose meaning is decided elsewhere: only keys that somebody reads or wrote are taken. */
export function publishKnownLiveValue(key: string, value: unknown): void {
  const holder = liveDataMap.get(key)
  if (holder) holder.value = value
}

/** Calls back after every change of the key's value, over disconnects too; answers the function that ends it. */
export function watchLiveValue(key: string, listener: () => void): () => void {
  return ensureDeviceStateKey(key).addListener(listener)
}

/** The key's value; '' when there is none. */
export function liveValue(key: string): unknown {
  return liveDataMap.get(key)?.value ?? ''
}

/** The key's value as a number: a number as it is, a text when it reads as one. */
export function deviceStateNumber(key: string): number | undefined {
  return numberFromText(liveValue(key))
}

/** The key's value as a text; '' when there is none or it is a record. */
export function deviceStateText(key: string): string {
  const value = liveValue(key)
  return typeof value === 'object' ? '' : String(value)
}

const fixKeys = [
  'ANY_fix_quality',
  'ANY_dgps_age_s',
  'ANY_hrms_m',
  'ANY_vrms_m',
  'ANY_h68_m',
  'ANY_v68_m',
  'n_sats',
  'ANY_sats_tracked',
  'pdop',
  'hdop',
  'vdop',
]

/** Empties the quality values of the fix, so that no old ones pass for those of now. */
export function clearLiveFixKeys(): void {
  for (const key of fixKeys) publishKnownLiveValue(key, '')
}

/** Empties every value: the receiver that they described is gone. */
export function clearLiveData(): void {
  for (const holder of liveDataMap.values()) holder.value = ''
}
