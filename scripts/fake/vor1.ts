/*
 * Answers checksummed command lines from a fixed table, a map of sentence intervals and a map of
 * settings, and streams sentences each second. A line is first checked and sifted for commands
 * that get no answer; the rest is looked up, and a text that isn't found becomes an error. The
 * stream reads the same two maps, so a new interval or antenna height takes effect in the next
 * second.
 */
import { wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { checkedFields } from '../../src/receiver/protocols/fields.ts'
import { placeAt, standardEpoch } from './epoch.ts'
import { type FakeReceiver, type Output, onLines } from './fakeReceiver.ts'

/** What it answers to questions, by their first words. */
const information: Record<string, string> = {
  SYDL: '85',
  GPSver: 'VOR1_2.1.7',
  'gps,ver': 'ver,"R4.10"',
  get_antenna: 'VORANT,0.0615,0.06,0.075',
  get_features: 'RTK|TILT',
  get_PPP: 'ok',
  hc_get_imei: 'Version:VO12345678-IMEI:860000000000000',
  'limit_check,status': 'ok,365',
  get_INS_infor: 'HZMX,1.2,3.0',
}

/** A VOREV VOR1: a rover with a tilt sensor that streams static observations when asked. */
export function createReceiver(): FakeReceiver {
  // The keys are in lower case and begin with gp, the form that isDue() builds from a sentence. An
  // interval of 0 means off.
  const intervalsS = new Map([
    ['gpgga', 1],
    ['gpgst', 1],
    ['gpzda', 1],
    ['gpgsa', 1],
    ['gpgsv', 5],
  ])
  /** The last value given to each setting; it has no NavIC and stays silent about it. */
  const settings = new Map([
    ['RTK_TIMEOUT', '60'],
    ['gnss_cuf', '10'],
    ['bt_static', '0'],
    ['INS_AntennaHeight', '2'],
    ...['gps', 'glonass', 'beidou', 'galileo', 'sbas', 'qzss'].map(
      (system) => [`${system}_on_off`, '1'] as const,
    ),
  ])
  let isOn = true
  let seconds = 0
  let recordNumber = 0

  /** What stands behind the command's name in the answer; undefined: the command is unknown. */
  function answer(name: string, fields: string[]): string | undefined {
    // The whole command is looked up with its fields, so gps,ver is found but gps alone is not.
    const known = information[[name, ...fields].join(',')]
    if (known !== undefined) return known
    if (name === 'hc_gnss_nmea') return sentenceAnswer(fields)
    if (name === 'YQPZ' || name === 'gnss_reset') return fields.join(',')
    // Without the prefix, get_gnss_cuf, set_gnss_cuf and gnss_cuf all lead to the same setting.
    const key = name.replace(/^[gs]et_/, '')
    if (!settings.has(key)) return undefined
    // Both ways of asking must be ruled out before storing: get_gnss_cuf, and gnss_cuf,get.
    // Anything else stores its first field, and the answer then gives the stored value.
    if (!name.startsWith('get_') && fields[0] !== 'get') settings.set(key, fields[0])
    return settings.get(key)
  }

  function sentenceAnswer([verb, sentence, interval]: string[]): string {
    // set,gpgsv,5 is answered with set,GPGSV,ok,5. Other verbs only read, and a sentence without
    // an entry reports 0.
    if (verb === 'set') intervalsS.set(sentence, Number(interval))
    return `${verb},${sentence.toUpperCase()},ok,${intervalsS.get(sentence) ?? 0}`
  }

  function reply(line: string): Output[] {
    // A line that yields no fields leaves the name undefined and is met with silence, not with an
    // error.
    const [name, ...fields] = checkedFields(line) ?? []
    if (!isOn || name === undefined || name === 'set_PPP' || name.includes('irnss')) return []
    if (name === 'GBJSJ') {
      isOn = false
      return []
    }
    const text = answer(name, fields)
    return [text === undefined ? '$command,error*\r\n' : `${wrapNmeaSentence(`${name},${text}`)}\r\n`]
  }

  function isDue(sentence: string): boolean {
    const intervalS = intervalsS.get(`gp${sentence.slice(3, 6).toLowerCase()}`) ?? 0
    // Seconds are the finest step here, so fractions are rounded up: 0.2 becomes 1, which means
    // every second.
    return intervalS > 0 && seconds % Math.ceil(intervalS) === 0
  }

  function tiltSentence(): string {
    const { latDeg, lonDeg, heightM } = placeAt()
    const tip = [
      latDeg.toFixed(9),
      lonDeg.toFixed(9),
      (heightM - Number(settings.get('INS_AntennaHeight'))).toFixed(4),
    ]
    const unused = Array(10).fill('0').join(',')
    // The template writes the hex number in decimal, as 1049602.
    return `${wrapNmeaSentence(`INS.NAVI,0,${tip.join(',')},0,0,0,0.02,-0.01,${unused},${0x100402},0`)}\r\n`
  }

  function staticRecord(): Output[] {
    const intervalS = Number(settings.get('bt_static'))
    // The negated comparison also catches NaN, so a setting that isn't a number sends nothing,
    // just like 0.
    if (!(intervalS > 0) || seconds % intervalS !== 0) return []
    // The record number shifts the pattern, so neighbouring records differ. In record 0 byte 40 is
    // 280, cut to 24.
    const payload = Uint8Array.from({ length: 300 }, (_, i) => (i * 7 + recordNumber) & 0xff)
    // The header announces the number and the 300 bytes that follow raw. The number rises only
    // after the payload was made from it, so both belong to the same record.
    return [`$sta-s,${recordNumber++},${payload.length},`, payload]
  }

  return {
    name: 'VOREV VOR1',
    onCommand: onLines(reply),
    refuse: () => ['$command,error*\r\n'],
    everySecond() {
      if (!isOn) return []
      // Rises before the checks, so the first call counts as second 1 and a sentence with interval
      // 5 first comes on the fifth call.
      seconds++
      return [...standardEpoch().filter(isDue), tiltSentence(), ...staticRecord()]
    },
  }
}
