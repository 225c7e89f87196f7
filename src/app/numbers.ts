import { type Text, tr } from './texts.ts'

const foreignDigits = /[\u06F0-\u06F9\u0660-\u0669]/g

/**
 * Persian and Arabic digits become 0 to 9, their decimal sign and the comma become a point.
 * So does a stroke between Persian digits: "۱/۸" is how 1.8 is written by hand.
 */
export function toAsciiNumberText(text: string): string {
  return text
    .replace(/(?<=[\u06F0-\u06F9])\/(?=[\u06F0-\u06F9])/g, '.')
    .replace(foreignDigits, (digit) => String(digit.charCodeAt(0) & 0xf))
    .replace(/[\u066B\u060C,]/g, '.')
    .replace(/[\u2212]/g, '-')
    .replace(/[\u200E\u200F\u061C]/g, '')
}

/** The digits 0 to 9 of a text in the kind of digits that the sample has, of several the last: 13 like "۱۲" is "۱۳". */
export function withDigitsLike(sample: string, text: string): string {
  const digit = sample.match(/[\d\u06F0-\u06F9\u0660-\u0669]/g)?.at(-1) ?? '0'
  const zero = digit.charCodeAt(0) & ~0xf
  return text.replace(/\d/g, (plain) => String.fromCharCode(zero + Number(plain)))
}

/**
 * A text whose number at its end has grown by `step`, in its own digits and as long as it was: T-009 becomes T-010,
 * ۱۲ ۱۳. Undefined without a number, or where it would fall below 0.
 */
export function withNumberAdvanced(text: string, step: number): string | undefined {
  const [digits] = /[\d\u06F0-\u06F9\u0660-\u0669]*$/.exec(text) as RegExpExecArray
  if (digits === '') return undefined
  const next = BigInt(toAsciiNumberText(digits)) + BigInt(step)
  if (next < 0n) return undefined
  const plain = String(next).padStart(digits.length, '0')
  return text.slice(0, text.length - digits.length) + withDigitsLike(digits, plain)
}

/**
 * What a number field shows of a typed text: all of it, so that nothing else is read than what was typed. Only a
 * stroke, the decimal sign of some Persian keyboards, becomes a point before the surveyor's eyes.
 */
export function numberFieldText(typed: string): string {
  return typed.replaceAll('/', '.')
}

/**
 * Reads a typed number: null for an empty text, undefined for a text that is no number. One decimal sign is read
 * whichever it is. Thousands separators are refused rather than guessed, and so is "5.30597E+05", the form in which
 * spreadsheets lose decimals.
 *
 * Grid coordinates and elevations are read with `readTypedCoordinate`. `typedNumberProblem` says what is wrong.
 */
export function readTypedNumber(text: string): number | null | undefined {
  return /e/i.test(text) ? undefined : readNumber(text)
}

/** The same for metres in a grid and for elevations: "536,187" is refused, since it may mean 536187. */
export function readTypedCoordinate(text: string): number | null | undefined {
  return commaReadings(text) ? undefined : readTypedNumber(text)
}

/** Why `readTypedNumber`, or for a coordinate `readTypedCoordinate`, refuses a text; undefined when it does not. */
export function typedNumberProblem(text: string, isCoordinate = false): Text | undefined {
  const readings = isCoordinate && commaReadings(text)
  if (readings) {
    const [whole, decimal] = readings
    return tr(
      `${whole} or ${decimal}? Type it without the comma`,
      `منظور \u200e${whole} است یا \u200e${decimal}؟ بدون ویرگول بنویسید`,
    )
  }
  return readTypedNumber(text) === undefined ? tr('Enter a number', 'یک عدد وارد کنید') : undefined
}

/** Both numbers that a text means whose only comma may part thousands or decimals. */
function commaReadings(text: string): [whole: string, decimal: string] | undefined {
  if (!/[,\u060C]/.test(text)) return undefined
  const match = /^([+-]?[1-9]\d{0,2})\.(\d{3})$/.exec(toAsciiNumberText(text).trim())
  return match ? [match[1] + match[2], match[0]] : undefined
}

function readNumber(text: string): number | null | undefined {
  const plain = toAsciiNumberText(text).trim()
  if (plain === '') return null
  if (!/^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(plain)) return undefined
  const value = Number(plain)
  return Number.isFinite(value) ? value : undefined
}

/** The number that a stored or received text holds, or undefined when it holds none. */
export function numberFromText(text: unknown): number | undefined {
  if (typeof text === 'number') return Number.isFinite(text) ? text : undefined
  if (typeof text !== 'string') return undefined
  return readNumber(text) ?? undefined
}

/** The shortest decimal text that reads back as the same number, never with an exponent below 1e15. */
export function shortestNumberText(value: number): string {
  if (Object.is(value, -0)) return '0'
  const text = String(value)
  if (!text.includes('e')) return text
  if (Math.abs(value) < 1) return value.toFixed(20).replace(/0+$/, '')
  return text
}

/** Like `shortestNumberText`, with ".0" behind a whole number: the form of PROJ strings and stored texts. */
export function realText(value: number): string {
  const text = shortestNumberText(value)
  return /^-?\d+$/.test(text) ? `${text}.0` : text
}

export function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value))
}

/** A number with fixed decimals; '' when there is none. */
export function fixedText(value: number | null | undefined, decimals: number): string {
  return value == null || !Number.isFinite(value) ? '' : noNegativeZero(value.toFixed(decimals))
}

/** The same with an em dash when there is none. */
export function fixedOrDash(value: number | null | undefined, decimals: number): string {
  return fixedText(value, decimals) || '—'
}

/** The same for a stored text; one that holds no number gives ''. */
export function fixedStoredText(text: string, decimals: number): string {
  return fixedText(numberFromText(text), decimals)
}

/** "-0.00" reads as a fault on a screen: it is shown as "0.00". */
export function noNegativeZero(text: string): string {
  return /^-0(\.0*)?$/.test(text) ? text.slice(1) : text
}

/** "980 B", "12 KB", "3.4 MB"; lists of snapshots show their kilobytes with a decimal. */
export function formatByteSize(bytes: number, kilobyteDecimals = 0): string {
  if (bytes < 1024) return `${bytes} B`
  if (bytes < 1024 * 1024) return `${(bytes / 1024).toFixed(kilobyteDecimals)} KB`
  return `${(bytes / 1024 / 1024).toFixed(1)} MB`
}
