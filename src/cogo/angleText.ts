import { readTypedNumber, toAsciiNumberText } from '../app/numbers.ts'

const parts =
  /^(-?)(\d+(?:\.\d+)?)(?:\s*°\s*|\s+)(?:(\d+(?:\.\d+)?)\s*(?:[′']\s*|\s+|$))?(?:(\d+(?:\.\d+)?)\s*(?:″|"|''|′′)?)?$/

/**
 * Reads a typed angle in degrees: 30.26, 30°15'36" or 30 15 36. Nothing for an empty text, undefined for any
 * other text; minutes and seconds may be 60 and more.
 */
export function readAngleText(text: string): number | null | undefined {
  const plain = readTypedNumber(text)
  if (plain !== undefined) return plain
  const [, sign, degrees, minutes = 0, seconds = 0] = parts.exec(toAsciiNumberText(text).trim()) ?? []
  if (degrees === undefined) return undefined
  const value = Number(degrees) + Number(minutes) / 60 + Number(seconds) / 3600
  return sign ? -value : value
}
