import { callEngine } from '../platform/engine.ts'
import { settingGet, settingSet } from './settings.ts'
import { type AppLocale, appLocale } from './texts.ts'

/** The language for a setting: "en" and "fa" as they are, everything else follows the device. */
export function resolveAppLocale(setting: string, deviceLanguage = navigator.language): AppLocale {
  if (setting === 'en' || setting === 'fa') return setting
  const code = languageCode(deviceLanguage)
  return code === 'fa' ? 'fa' : 'en'
}

/** The language code without region, deprecated codes replaced ("iw" is "he"). */
function languageCode(tag: string): string {
  try {
    return new Intl.Locale(tag).language
  } catch {
    return 'en'
  }
}

const LAST_LANGUAGE = 'last_language'

/** The language of the last start in this browser, or the device's: good until the settings are there. */
export function expectAppLanguage(): void {
  appLocale.value = resolveAppLocale(localStorage.getItem(LAST_LANGUAGE) ?? 'system')
}

/** Takes the stored language into force. */
export function restoreAppLanguage(): void {
  appLocale.value = resolveAppLocale(settingGet('app_language', 'text') ?? 'system')
}

export async function setAppLanguage(code: string): Promise<void> {
  await settingSet('app_language', code)
  appLocale.value = resolveAppLocale(code)
}

/** The engine and the next start hear the language at every start and after each change. */
export function followAppLanguage(): void {
  appLocale.addListener(announceAppLanguage)
  announceAppLanguage()
}

function announceAppLanguage(): void {
  localStorage.setItem(LAST_LANGUAGE, appLocale.value)
  callEngine('com.orvane.plovex/engine', 'set_app_language', { lang: appLocale.value }).catch(() => undefined)
}
