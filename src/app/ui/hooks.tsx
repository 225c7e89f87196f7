import { useCallback, useEffect, useState, useSyncExternalStore } from 'react'
import {
  type SettingDefault,
  type SettingKind,
  type SettingKinds,
  settingGet,
  settingSet,
  watchSetting,
} from '../settings.ts'
import { appLocale, type Text, textIn } from '../texts.ts'
import type { Notifier, ValueHolder } from '../valueHolder.ts'

/** The holder's value; the component redraws when it changes. */
export function useValue<T>(holder: ValueHolder<T>): T {
  return useSyncExternalStore(
    useCallback((changed) => holder.addListener(changed), [holder]),
    () => holder.value,
  )
}

/** What `read` answers, read again after each notice. It must answer the same object while nothing changed. */
export function useNotified<T>(notifier: Notifier, read: () => T): T {
  return useSyncExternalStore(
    useCallback((changed) => notifier.addListener(changed), [notifier]),
    read,
  )
}

/** Turns a text pair into a string of the current language. */
export function useText(): (text: Text) => string {
  const locale = useValue(appLocale)
  return (text) => textIn(locale, text)
}

/** The value under a settings key and the function that writes it. */
export function useSetting<K extends SettingKind>(
  key: string,
  kind: K,
): [SettingKinds[K] | undefined, (value: SettingKinds[K]) => Promise<boolean>] {
  const value = useSyncExternalStore(
    useCallback((changed) => watchSetting(key, changed), [key]),
    () => settingGet(key, kind),
  )
  return [value, useCallback((next) => settingSet(key, next as SettingDefault), [key])]
}

/** The time by `performance.now()`; the component is drawn again with each step. */
export function useClock(stepMs: number): number {
  const [nowMs, setNowMs] = useState(() => performance.now())
  useEffect(() => {
    const timer = setInterval(() => setNowMs(performance.now()), stepMs)
    return () => clearInterval(timer)
  }, [stepMs])
  return nowMs
}

/** Draws the component again every second: for what grows old without a notice. */
export function useEverySecond(): void {
  useClock(1000)
}
