import { readTypedNumber } from './numbers.ts'

interface Dms {
  negative: boolean
  degrees: number
  minutes: number
  seconds: number
}

/** Degrees, minutes and seconds, rounded so that 60 seconds or minutes never appear. */
function splitDegrees(degrees: number, secondDecimals: number): Dms {
  const scale = 10 ** secondDecimals
  const units = Math.round(Math.abs(degrees) * 3600 * scale)
  const seconds = (units % (60 * scale)) / scale
  const wholeMinutes = Math.round((units / scale - seconds) / 60)
  return {
    negative: degrees < 0,
    degrees: Math.floor(wholeMinutes / 60),
    minutes: wholeMinutes % 60,
    seconds,
  }
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

/** 35.5 becomes 35°30'00.00". */
export function formatDms(degrees: number): string {
  const { negative, degrees: d, minutes, seconds } = splitDegrees(degrees, 2)
  return `${negative ? '-' : ''}${d}°${twoDigits(minutes)}'${seconds.toFixed(2).padStart(5, '0')}"`
}

/** 35.742 becomes 35.44312000: degrees, point, minutes, seconds without their decimal point. */
export function formatPackedDms(degrees: number): string {
  if (!Number.isFinite(degrees)) return ''
  const { negative, degrees: d, minutes, seconds } = splitDegrees(degrees, 4)
  return `${negative ? '-' : ''}${d}.${twoDigits(minutes)}${seconds.toFixed(4).padStart(7, '0').replace('.', '')}`
}

/** Decimal degrees of a packed text (35.4431 is 35°44'31"), or undefined when it is no valid angle. */
export function parsePackedDmsText(text: string): number | undefined {
  const value = readTypedNumber(text)
  if (value === null || value === undefined) return undefined
  const [whole, fraction] = Math.abs(value).toFixed(10).split('.')
  const minutes = Number(fraction.slice(0, 2))
  const seconds = Number(`${fraction.slice(2, 4)}.${fraction.slice(4)}`)
  if (minutes >= 60 || seconds >= 60) return undefined
  const degrees = Number(whole) + minutes / 60 + seconds / 3600
  return value < 0 ? -degrees : degrees
}

/** -35.5 with "N" and "S" becomes S35°30'00.0000"; without a label for it, a negative angle keeps its sign. */
export function formatDegreesDmsWithHemisphere(
  degrees: number,
  positiveLabel = '',
  negativeLabel = '',
): string {
  if (!Number.isFinite(degrees)) return '—'
  const { negative, degrees: d, minutes, seconds } = splitDegrees(degrees, 4)
  const label = negative ? negativeLabel || '-' : positiveLabel
  return `${label}${d}°${twoDigits(minutes)}'${seconds.toFixed(4).padStart(7, '0')}"`
}
