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

/** What a field that takes only the signs of a number keeps of a text; no decimal sign gets lost, 1/8 never becomes 18. */
export function keepNumberSigns(text: string): string {
  return toAsciiNumberText(text.replaceAll('/', '.')).replace(/[^0-9.-]/g, '')
}

/**
 * Reads a typed number: nothing for an empty text, undefined for a text that is no number.
 * One decimal sign is read whichever it is; thousands separators are refused rather than guessed.
 */
export function readTypedNumber(text: string): number | null | undefined {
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
  return readTypedNumber(text) ?? undefined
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
