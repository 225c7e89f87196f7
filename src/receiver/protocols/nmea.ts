import type { LatLon } from '../../geodesy/coordinates.ts'

/** The standard sentences that the app reads. */
export type NmeaKind = 'GGA' | 'RMC' | 'GSA' | 'GST' | 'ZDA' | 'GSV'

/**
 * A sentence whose checksum and number of fields are right. Receivers send hundreds a second and most fields are
 * never read: they are cut out of the line one by one, when somebody asks.
 */
export interface NmeaSentence {
  readonly kind: NmeaKind
  readonly line: string
  /** Where each field ends in the line. Field 0 is talker and kind ("GNGGA"). */
  readonly fieldEnds: readonly number[]
}

const fewestFields: Record<NmeaKind, number> = { GGA: 14, RMC: 12, GSA: 18, GST: 1, ZDA: 5, GSV: 4 }

/** Reads a line as one of the known sentences; undefined for queries, proprietary, damaged and all other lines. */
export function parseNmeaSentence(line: string): NmeaSentence | undefined {
  if (line[0] !== '$' || line[1] === 'P' || line[5] === 'Q') return undefined
  const fieldEnds: number[] = []
  let sum = 0
  let at = 1
  for (; at < line.length; at++) {
    const code = line.charCodeAt(at)
    if (code === STAR) break
    if (code === COMMA) fieldEnds.push(at)
    sum ^= code
  }
  fieldEnds.push(at)
  if (line.length !== at + 3 || hexDigit(line[at + 1]) * 16 + hexDigit(line[at + 2]) !== sum) return undefined
  const kind = line.slice(3, fieldEnds[0])
  const count = fieldEnds.length
  if (!isKnown(kind) || count < fewestFields[kind] || (kind === 'GSV' && count % 4 > 1)) return undefined
  return { kind, line, fieldEnds }
}

const STAR = 42
const COMMA = 44

function isKnown(kind: string): kind is NmeaKind {
  return Object.hasOwn(fewestFields, kind)
}

function hexDigit(character: string): number {
  return '0123456789ABCDEF'.indexOf(character)
}

/** A field as it stands; '' when the sentence has fewer. */
export function nmeaField({ line, fieldEnds }: NmeaSentence, index: number): string {
  return line.slice(index === 0 ? 1 : fieldEnds[index - 1] + 1, fieldEnds[index] ?? 0)
}

/** A field as a real number; undefined when it is missing, empty or none. */
export function nmeaNumber(sentence: NmeaSentence, index: number): number | undefined {
  return decimal(nmeaField(sentence, index))
}

/** A field of digits as a whole number; undefined when it is missing, empty or anything else. */
export function nmeaInteger({ line, fieldEnds }: NmeaSentence, index: number): number | undefined {
  const start = fieldEnds[index - 1] + 1
  const end = fieldEnds[index] ?? 0
  if (start >= end) return undefined
  let value = 0
  for (let at = start; at < end; at++) {
    const digit = line.charCodeAt(at) - 48
    if (digit < 0 || digit > 9) return undefined
    value = value * 10 + digit
  }
  return value
}

/** `Number` alone would also read "", " ", "0x1F" and "Infinity". */
function decimal(text: string): number | undefined {
  if (text === '') return undefined
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i)
    // Digits, "+", "-" and "."
    if ((code < 48 || code > 57) && code !== 46 && code !== 45 && code !== 43) return undefined
  }
  const value = Number(text)
  return Number.isNaN(value) ? undefined : value
}

export function ggaLatLon(gga: NmeaSentence): LatLon | undefined {
  return latLon(gga, 2)
}

export function rmcLatLon(rmc: NmeaSentence): LatLon | undefined {
  return latLon(rmc, 3)
}

function latLon(sentence: NmeaSentence, at: number): LatLon | undefined {
  const [lat, northSouth, lon, eastWest] = [0, 1, 2, 3].map((i) => nmeaField(sentence, at + i))
  if (!northSouth || !eastWest) return undefined
  const latDeg = coordinate(lat, northSouth === 'S', 4, 90)
  const lonDeg = coordinate(lon, eastWest === 'W', 5, 180)
  return latDeg === undefined || lonDeg === undefined ? undefined : { latDeg, lonDeg }
}

/** Degrees from "dddmm.mmm": the two digits before the point belong to the minutes. */
function coordinate(
  text: string,
  negative: boolean,
  leastDigits: number,
  limitDeg: number,
): number | undefined {
  const point = text.indexOf('.')
  if (point < leastDigits) return undefined
  const value = decimal(text)
  if (value === undefined || value < 0) return undefined
  const wholeDegrees = Math.floor(Number(text.slice(0, point)) / 100)
  const degrees = wholeDegrees + Number(text.slice(point - 2)) / 60
  if (degrees > limitDeg) return undefined
  return negative ? -degrees : degrees
}

/** GGA field 6 (4 = RTK fixed, 5 = RTK float); undefined for codes outside 0 to 9. */
export function ggaFixQuality(gga: NmeaSentence): number | undefined {
  const code = nmeaInteger(gga, 6)
  return code !== undefined && code <= 9 ? code : undefined
}

/** Horizontal standard deviation in metres, from those of latitude and longitude. */
export function gstHorizontalSigma(gst: NmeaSentence): number | undefined {
  const lat = nmeaNumber(gst, 6)
  const lon = nmeaNumber(gst, 7)
  return lat === undefined || lon === undefined ? undefined : Math.hypot(lat, lon)
}

/** "hhmmss" or "hhmmss.sss" as milliseconds of the day. */
export function parseNmeaUtcTime(text: string): number | undefined {
  const match = /^([01]\d|2[0-3])([0-5]\d)([0-5]\d|60)(\.\d+)?/.exec(text)
  if (!match) return undefined
  const [, hours, minutes, seconds, fraction] = match
  return (
    Number(hours) * 3_600_000 +
    Number(minutes) * 60_000 +
    Number(seconds) * 1000 +
    Math.round(Number(fraction ?? 0) * 1000)
  )
}

/** Date and time of a ZDA in milliseconds since 1970. */
export function zdaDateTime(zda: NmeaSentence): number | undefined {
  return dateTime(nmeaInteger(zda, 4), nmeaInteger(zda, 3), nmeaInteger(zda, 2), nmeaField(zda, 1))
}

/** Date and time of an RMC in milliseconds since 1970. */
export function rmcDateTime(rmc: NmeaSentence): number | undefined {
  const match = /^(\d\d)(\d\d)(\d\d)$/.exec(nmeaField(rmc, 9))
  if (!match) return undefined
  const [day, month, year] = match.slice(1).map(Number)
  return dateTime(year > 79 ? 1900 + year : 2000 + year, month, day, nmeaField(rmc, 1))
}

function dateTime(
  year: number | undefined,
  month: number | undefined,
  day: number | undefined,
  time: string,
): number | undefined {
  const timeMs = parseNmeaUtcTime(time)
  if (year === undefined || month === undefined || day === undefined || timeMs === undefined) return undefined
  // Receivers write zeros until the satellites have told them the date.
  const isDate = year >= 1980 && year < 10_000 && month >= 1 && month <= 12 && day >= 1 && day <= 31
  return isDate ? Date.UTC(year, month - 1, day) + timeMs : undefined
}

export type Constellation = 'GPS' | 'GLONASS' | 'Galileo' | 'BeiDou' | 'QZSS' | 'NavIC' | 'unknown'

const constellationOfTalker: Record<string, Constellation> = {
  GP: 'GPS',
  GL: 'GLONASS',
  GA: 'Galileo',
  GB: 'BeiDou',
  BD: 'BeiDou',
  GQ: 'QZSS',
  GI: 'NavIC',
}

export function nmeaTalkerId(sentence: NmeaSentence): string {
  return sentence.line.slice(1, 3)
}

/** "GN" stands for several together, and so for none. */
export function constellationFromTalkerId(talker: string): Constellation {
  return constellationOfTalker[talker] ?? 'unknown'
}

export interface GsvSatellite {
  number: number
  elevationDeg: number | undefined
  azimuthDeg: number | undefined
  /** dB-Hz; undefined while the satellite is not tracked. */
  snr: number | undefined
}

export function gsvMessageNumber(gsv: NmeaSentence): number {
  return nmeaInteger(gsv, 2) ?? 0
}

export function gsvSatellitesInView(gsv: NmeaSentence): number {
  return nmeaInteger(gsv, 3) ?? 0
}

/** The signal id that newer receivers put behind the satellites. */
export function gsvSignalId(gsv: NmeaSentence): string | undefined {
  const count = gsv.fieldEnds.length
  return count % 4 === 1 ? nmeaField(gsv, count - 1) : undefined
}

export function gsvSatellites(gsv: NmeaSentence): GsvSatellite[] {
  const satellites: GsvSatellite[] = []
  for (let i = 4; i + 3 < gsv.fieldEnds.length; i += 4) {
    const number = nmeaInteger(gsv, i)
    if (number === undefined) continue
    satellites.push({
      number,
      elevationDeg: nmeaInteger(gsv, i + 1),
      azimuthDeg: nmeaInteger(gsv, i + 2),
      snr: nmeaInteger(gsv, i + 3),
    })
  }
  return satellites
}
