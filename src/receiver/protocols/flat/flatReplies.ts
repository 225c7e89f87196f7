import { hexByte, nmeaChecksum } from '../checksums.ts'
import type { DriverHost, ReplyMatcher } from '../driver.ts'
import { integerField, realField } from '../fields.ts'
import type { AntennaRecord } from '../records.ts'
import { type PublishedKeys, publishReplyValue } from '../replyValues.ts'

/** "#GET,KEY,value,...,OK": the verdict is no value. */
export interface FlatReply {
  verb: string
  key: string
  values: string[]
  verdict: 'OK' | 'ERROR' | undefined
}

export function flatReply([verb, key = '', ...values]: string[]): FlatReply {
  const last = values.at(-1)?.trim().toUpperCase()
  const verdict = last === 'OK' || last === 'ERROR' ? last : undefined
  return { verb, key, values: verdict ? values.slice(0, -1) : values, verdict }
}

/** Settings whose receipt the receivers don't confirm. */
const unansweredKeys = ['VOICE', 'POWEROFF', 'FRESET']

/** GET, SET and marker lines are answered with their verb and key; LOG lines and "#car" lines are not. */
export function flatReplyMatcher(line: string): ReplyMatcher | undefined {
  const [verb, key] = line.toUpperCase().split(',')
  if (verb !== 'GET' && verb !== 'SET' && verb !== 'PPK') return undefined
  const matcher: ReplyMatcher = (text) => {
    const reply = flatReply(text.slice(1).split('*', 1)[0].toUpperCase().split(','))
    // A running recording is reported as "STATE,STATIC".
    const isKey = reply.key === key || (key === 'STATIC_STATE' && reply.key === 'STATE')
    if (reply.verb !== verb || (!isKey && key !== 'ALL')) return undefined
    if (reply.verdict === 'ERROR') return 'refused'
    return verb === 'GET' || reply.verdict === 'OK' ? 'accepted' : undefined
  }
  // Some receivers open a marker without a word.
  matcher.silenceIsFine = verb === 'PPK' || unansweredKeys.includes(key)
  return matcher
}

const firstValue = ([value]: string[]) => value
const firstInteger = ([value]: string[]) => integerField(value)
const allValues = (values: string[]) => values.join(',')

/** What GET replies of all receivers of the dialect give. */
const publishedKeys: PublishedKeys<string[]> = {
  'POWER.SOURCE': ['device_power_source', firstValue],
  'POWER.BATTERYLEVEL': ['device_battery_pct', ([level]) => integerField(level?.replace('%', ''))],
  MODE: ['device_work_mode', firstValue],
  VERSION: ['device_firmware', ([hardware, firmware]) => firmware || hardware],
  SERIAL: ['device_serial', firstValue],
  ANTENNA: ['device_antenna', allValues],
  DATALINK: ['device_datalink', firstValue],
  MANUFACTUREDATE: ['device_manufacture_date', firstValue],
  CUTOFF: ['device_cutoff_angle', firstInteger],
  FUNCTION: ['device_function', allValues],
  FEATURES: ['device_function', allValues],
}

export function publishFlatValue({ key, values }: FlatReply, host: DriverHost): void {
  publishReplyValue(publishedKeys, key, values, host)
  if (key === 'ANTENNA') {
    const antenna = antennaOf(values)
    if (antenna) host.setDeviceStateValue('device_antenna_mm', antenna)
  }
}

/** An "ANTENNA" reply: the name, then R, H, HL1 and HL2 in millimetres. */
export function antennaOf([name, radius, height, l1Offset, l2Offset]: string[]): AntennaRecord | undefined {
  const lowerOffsetMm = realField(height)
  const upperOffsetMm = realField(l1Offset)
  if (lowerOffsetMm === undefined || upperOffsetMm === undefined) return undefined
  return {
    name,
    lowerOffsetMm,
    upperOffsetMm,
    upperOffsetL2Mm: realField(l2Offset),
    radiusMm: realField(radius),
  }
}

/** Metres between the pole's top and the phase centre; 0 while the antenna is unknown. */
export function phaseCentreOffsetM(antenna: AntennaRecord | undefined): number {
  return antenna ? (antenna.lowerOffsetMm + antenna.upperOffsetMm) / 1000 : 0
}

/** Corrections travel as hexadecimal text. */
export function correctionLine(frames: Uint8Array[]): string {
  const hex = frames.map((frame) => Array.from(frame, hexByte).join('')).join('')
  return `INPUT,DIFFERENCE,${hex}*${nmeaChecksum(hex)}\r\n`
}
