import { noNegativeZero } from '../../app/numbers.ts'
import { joinTexts, type TextPair, tr } from '../../app/texts.ts'
import type { RoverSetupSettings } from './driver.ts'

/** Up to 3 decimals, without trailing zeros: 1.5, 2, 0.333. */
export function formatReceiverNumber3(value: number): string {
  return noNegativeZero(value.toFixed(3)).replace(/\.?0+$/, '')
}

/** Metres as whole millimetres, halves upwards. */
export function wholeMillimetres(heightM: number): string {
  return String(Math.round(Number((heightM * 1000).toFixed(6))))
}

/** What a person may have typed into a command line, by its name on the screens. */
const typedTexts: [key: keyof RoverSetupSettings, label: TextPair][] = [
  ['ntripHost', tr('Host', 'هاست')],
  ['ntripMountpoint', tr('Mountpoint', 'مانت‌پوینت')],
  ['ntripUser', tr('Username', 'نام کاربری')],
  ['ntripPassword', tr('Password', 'رمز عبور')],
  ['wifiSsid', tr('Wi-Fi name', 'نام Wi-Fi')],
  ['wifiPassword', tr('Wi-Fi password', 'رمز Wi-Fi')],
]

/**
 * Why typed texts cannot go into a command line of a dialect: one of them holds a character that the dialect
 * ends fields or lines with, and the receiver would read the rest as another setting.
 */
export function typedTextProblem(
  settings: Partial<RoverSetupSettings>,
  separators: string,
): TextPair | undefined {
  for (const [key, label] of typedTexts) {
    const text = String(settings[key] ?? '')
    const separator = [...text].find((character) => separators.includes(character))
    if (separator) {
      return joinTexts(
        label,
        tr(': this receiver cannot take the character ', ': این گیرنده این نویسه را نمی‌پذیرد: '),
        separator,
      )
    }
    if (/[\x00-\x1f\x7f]/.test(text)) {
      return joinTexts(label, tr(': contains a line break or tab', ': شامل شکست خط یا Tab است'))
    }
  }
  return undefined
}
