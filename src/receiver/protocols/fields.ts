import { numberFromText } from '../../app/numbers.ts'
import { crc8Hex, crc32Log, nmeaChecksum } from './checksums.ts'

/**
 * The fields of a "$", "@" or "#" line whose XOR checksum holds, the name first and without its leading
 * character; undefined for any other line.
 */
export function checkedFields(line: string): string[] | undefined {
  return fieldsWithChecksum(line, (text) => nmeaChecksum(text.slice(1)))
}

/** The same for an "@" line with a CRC-8, which counts the "@" too. */
export function crc8Fields(line: string): string[] | undefined {
  return fieldsWithChecksum(line, crc8Hex)
}

function fieldsWithChecksum(line: string, checksumOf: (text: string) => string): string[] | undefined {
  const star = line.lastIndexOf('*')
  if (star < 1 || line.length !== star + 3) return undefined
  const text = line.slice(0, star)
  return line.slice(star + 1).toUpperCase() === checksumOf(text) ? text.slice(1).split(',') : undefined
}

/** The data fields (behind the header's ";") of a "#NAMEA,...;...*CRC32" log whose CRC holds. */
export function checkedLogFields(line: string, name: string): string[] | undefined {
  const star = line.lastIndexOf('*')
  if (star < 0 || !line.startsWith(`#${name},`)) return undefined
  const crc = line.slice(star + 1, star + 9)
  const body = line.slice(1, star)
  if (!/^[0-9a-f]{8}$/i.test(crc) || Number.parseInt(crc, 16) !== crc32Log(body)) return undefined
  const data = body.indexOf(';')
  return data < 0 ? undefined : body.slice(data + 1).split(',')
}

/** A received field as a real number; undefined when it is missing, empty or none. */
export function realField(field: string | undefined): number | undefined {
  return numberFromText(field)
}

/** A received field as a whole number; undefined when it is missing, empty or none. */
export function integerField(field: string | undefined): number | undefined {
  if (field === undefined || !/^\s*[+-]?\d{1,15}\s*$/.test(field)) return undefined
  return Number(field)
}

/** The numbers of a "|"-separated list, in MHz; what is no number is left out. */
export function parseFrequencyList(text = ''): readonly number[] {
  return text.split('|').flatMap((piece) => realField(piece) ?? [])
}
