/** The standard sentences that the app reads. */
export type NmeaKind = 'GGA' | 'RMC' | 'GSA' | 'GST' | 'ZDA' | 'GSV'

/** A sentence whose checksum and number of fields are right. Field 0 is talker and kind ("GNGGA"). */
export interface NmeaSentence {
  kind: NmeaKind
  fields: string[]
}

const fewestFields: Record<NmeaKind, number> = { GGA: 14, RMC: 12, GSA: 18, GST: 1, ZDA: 5, GSV: 4 }

/** Reads a line as one of the known sentences; undefined for queries, proprietary, damaged and all other lines. */
export function parseNmeaSentence(line: string): NmeaSentence | undefined {
  const kind = kindOf(line)
  if (!kind) return undefined
  const star = line.indexOf('*')
  if (star < 0 || !statesChecksum(line, star)) return undefined
  const fields = line.slice(1, star).split(',')
  if (fields.length < fewestFields[kind] || (kind === 'GSV' && fields.length % 4 > 1)) return undefined
  return { kind, fields }
}

function kindOf(line: string): NmeaKind | undefined {
  if (line[0] !== '$' || line[1] === 'P' || line[5] === 'Q') return undefined
  const kind = line.slice(3, line.indexOf(','))
  return Object.hasOwn(fewestFields, kind) ? (kind as NmeaKind) : undefined
}

function statesChecksum(line: string, star: number): boolean {
  let sum = 0
  for (let i = 1; i < star; i++) sum ^= line.charCodeAt(i)
  return line.length === star + 3 && hexDigit(line, star + 1) * 16 + hexDigit(line, star + 2) === sum
}

function hexDigit(line: string, at: number): number {
  return '0123456789ABCDEF'.indexOf(line[at])
}

/** A field as a real number; undefined when it is missing, empty or none. */
export function nmeaNumber({ fields }: NmeaSentence, index: number): number | undefined {
  return decimal(fields[index])
}

/** A field as a whole number; undefined when it is missing, empty or none. */
export function nmeaInteger({ fields }: NmeaSentence, index: number): number | undefined {
  const value = decimal(fields[index])
  return Number.isInteger(value) ? value : undefined
}

/** `Number` alone would also read "", " ", "0x1F" and "Infinity". */
function decimal(text: string | undefined): number | undefined {
  if (!text) return undefined
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i)
    // Digits, "+", "-" and "."
    if ((code < 48 || code > 57) && code !== 46 && code !== 45 && code !== 43) return undefined
  }
  const value = Number(text)
  return Number.isNaN(value) ? undefined : value
}

export interface NmeaLatLon {
  latDeg: number
  lonDeg: number
}

export function ggaLatLon(gga: NmeaSentence): NmeaLatLon | undefined {
  return latLon(gga.fields, 2)
}

export function rmcLatLon(rmc: NmeaSentence): NmeaLatLon | undefined {
  return latLon(rmc.fields, 3)
}

function latLon(fields: string[], at: number): NmeaLatLon | undefined {
  const latDeg = coordinate(fields[at], fields[at + 1] === 'S', 4, 90)
  const lonDeg = coordinate(fields[at + 2], fields[at + 3] === 'W', 5, 180)
  if (latDeg === undefined || lonDeg === undefined || !fields[at + 1] || !fields[at + 3]) return undefined
  return { latDeg, lonDeg }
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
  return /^\d$/.test(gga.fields[6]) ? Number(gga.fields[6]) : undefined
}

/** Horizontal standard deviation in metres, from those of latitude and longitude. */
export function gstHorizontalSigma(gst: NmeaSentence): number | undefined {
  const lat = nmeaNumber(gst, 6)
  const lon = nmeaNumber(gst, 7)
  return lat === undefined || lon === undefined ? undefined : Math.hypot(lat, lon)
}

/** "hhmmss" or "hhmmss.sss" as milliseconds of the day. */
export function parseNmeaUtcTime(text: string | undefined): number | undefined {
  const match = /^(\d\d)(\d\d)(\d\d)(\.\d+)?/.exec(text ?? '')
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
  return dateTime(nmeaInteger(zda, 4), nmeaInteger(zda, 3), nmeaInteger(zda, 2), zda.fields[1])
}

/** Date and time of an RMC in milliseconds since 1970. */
export function rmcDateTime(rmc: NmeaSentence): number | undefined {
  const match = /^(\d\d)(\d\d)(\d\d)$/.exec(rmc.fields[9])
  if (!match) return undefined
  const [day, month, year] = match.slice(1).map(Number)
  return dateTime(year > 79 ? 1900 + year : 2000 + year, month, day, rmc.fields[1])
}

function dateTime(
  year: number | undefined,
  month: number | undefined,
  day: number | undefined,
  time: string,
): number | undefined {
  const timeMs = parseNmeaUtcTime(time)
  if (year === undefined || month === undefined || day === undefined || timeMs === undefined) return undefined
  return Date.UTC(year, month - 1, day) + timeMs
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
  return sentence.fields[0].slice(0, 2)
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
  return gsv.fields.length % 4 === 1 ? gsv.fields.at(-1) : undefined
}

export function gsvSatellites(gsv: NmeaSentence): GsvSatellite[] {
  const satellites: GsvSatellite[] = []
  for (let i = 4; i + 3 < gsv.fields.length; i += 4) {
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
