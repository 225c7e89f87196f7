import { noNegativeZero } from '../../app/numbers.ts'
import { joinTexts, type Text, type TextPair, tr } from '../../app/texts.ts'
import type { RoverSetupSettings } from './driver.ts'

/** Up to 3 decimals, without trailing zeros: 1.5, 2, 0.333. */
export function formatReceiverNumber3(value: number): string {
  return noNegativeZero(value.toFixed(3)).replace(/\.?0+$/, '')
}

/** Metres as whole millimetres, halves upwards. */
export function wholeMillimetres(heightM: number): string {
  return String(Math.round(Number((heightM * 1000).toFixed(6))))
}

/** Texts in a command line that a person typed, by their names on the screens. */
const typedTexts = {
  ntripHost: tr('Host', 'هاست'),
  ntripMountpoint: tr('Mountpoint', 'مانت‌پوینت'),
  ntripUser: tr('Username', 'نام کاربری'),
  ntripPassword: tr('Password', 'رمز عبور'),
  wifiSsid: tr('Wi-Fi name', 'نام وای‌فای'),
  wifiPassword: tr('Wi-Fi password', 'رمز وای‌فای'),
}
type TypedText = keyof typeof typedTexts
const allTypedTexts = Object.keys(typedTexts) as TypedText[]

/**
 * Why typed texts cannot go into a command line of a dialect: one of them holds a character that the dialect
 * ends fields with, and the receiver would read the rest as another setting.
 */
export function separatorProblem(
  settings: Partial<RoverSetupSettings>,
  separators: string,
  keys = allTypedTexts,
): TextPair | undefined {
  for (const key of keys) {
    const problem = fieldProblem(typedTexts[key], settings[key] ?? '', separators)
    if (problem) return problem
  }
  return undefined
}

export const pointNameText = tr('Point name', 'نام نقطه')
export const pointCodeText = tr('Code', 'کد')

/** The same for one text, which the user knows by the given name. */
export function fieldProblem(name: Text, text: string, separators: string): TextPair | undefined {
  const separator = [...text].find((character) => separators.includes(character))
  if (!separator) return undefined
  const reason = tr(': this receiver cannot take the character ', ': این گیرنده این نویسه را نمی‌پذیرد: ')
  return joinTexts(name, reason, separator)
}
