import { readTypedNumber } from './numbers.ts'

/** Degrees, minutes and seconds as texts, rounded so that 60 seconds or minutes never appear. */
function splitDegrees(degrees: number, secondDecimals: number): [string, string, string] {
  const unitsPerMinute = 60 * 10 ** secondDecimals
  const units = Math.round(Math.abs(degrees) * 60 * unitsPerMinute)
  const minutes = Math.floor(units / unitsPerMinute)
  const seconds = (60 * (units % unitsPerMinute)) / unitsPerMinute
  return [
    String(Math.floor(minutes / 60)),
    String(minutes % 60).padStart(2, '0'),
    seconds.toFixed(secondDecimals).padStart(3 + secondDecimals, '0'),
  ]
}

function dmsText(
  degrees: number,
  secondDecimals: number,
  positiveLabel: string,
  negativeLabel: string,
): string {
  if (!Number.isFinite(degrees)) return '—'
  const [d, m, s] = splitDegrees(degrees, secondDecimals)
  return `${degrees < 0 ? negativeLabel || '-' : positiveLabel}${d}°${m}'${s}"`
}

/** 35.5 becomes 35°30'00.00", with "N" and "S" N35°30'00.00". */
export function formatDms(degrees: number, positiveLabel = '', negativeLabel = ''): string {
  return dmsText(degrees, 2, positiveLabel, negativeLabel)
}

/** -35.5 with "N" and "S" becomes S35°30'00.0000"; without a label for it, a negative angle keeps its sign. */
export function formatDegreesDmsWithHemisphere(
  degrees: number,
  positiveLabel = '',
  negativeLabel = '',
): string {
  return dmsText(degrees, 4, positiveLabel, negativeLabel)
}

/** 35.742 becomes 35.44312000: degrees, point, minutes, seconds without their decimal point. */
export function formatPackedDms(degrees: number): string {
  if (!Number.isFinite(degrees)) return ''
  const [d, m, s] = splitDegrees(degrees, 4)
  return `${degrees < 0 ? '-' : ''}${d}.${m}${s.replace('.', '')}`
}

/** Decimal degrees of a packed text (35.4431 is 35°44'31"), or undefined when it is no valid angle. */
export function parsePackedDmsText(text: string): number | undefined {
  const packed = cutPackedDms(text)
  return packed && packed.minutes < 60 && packed.seconds < 60 ? packed.degrees : undefined
}

/** What a packed text says, minutes and seconds of 60 and more included; undefined when it is no number. */
export function cutPackedDms(
  text: string,
): { degrees: number; minutes: number; seconds: number } | undefined {
  const value = readTypedNumber(text)
  if (value === null || value === undefined) return undefined
  // The digits are cut out of the text: 0.3 * 100 is a little less than 30.
  const [whole, fraction] = Math.abs(value).toFixed(10).split('.')
  // A number from 1e21 on is written without decimals.
  if (fraction === undefined) return undefined
  const minutes = Number(fraction.slice(0, 2))
  const seconds = Number(`${fraction.slice(2, 4)}.${fraction.slice(4)}`)
  const degrees = Number(whole) + minutes / 60 + seconds / 3600
  return { degrees: value < 0 ? -degrees : degrees, minutes, seconds }
}
