/*
 * Plays a receiver that is driven by #SIC lines and keeps nearly all its state in one map of text
 * registers. A line is parsed, a SET is checked, stored and given its side effects, and then the
 * recording is brought in line with the registers. The sentences sent each second read the same
 * state, so they follow a setting at once. Being switched off is a register as well, and it
 * silences both answers and stream.
 */
import { crc8Hex, wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { nmeaDateFields, nmeaPositionFields, nmeaTimeField } from '../../src/receiver/protocols/nmeaFields.ts'
import { placeAt } from './epoch.ts'
import { type FakeReceiver, type Output, onLines } from './fakeReceiver.ts'

/**
 * Numbers are written the way JavaScript prints them, so a value that has to keep its zeros must
 * come in as text, as '1.0' does in position().
 */
const sentence = (...fields: (string | number)[]) => `${wrapNmeaSentence(`PSIC,${fields.join(',')}`)}\r\n`
const reply = (text: string) => `@SIC,,${text}*${crc8Hex(`@SIC,,${text}`)}\r\n`

/** Lines that do something, or that choose what it sends by itself: none of them can be read back. */
const isAction = (key: string) =>
  /^(GNSS\.(PSIC|NMEA)\.|GNSS\.BASE\.ST(ART|OP)_BASE$|DEVICE\.(SIC_VERSION|POWEROFF)$)/.test(key) ||
  ['DEVICE.RECORD.MARK', 'DEVICE.RECORD.STOP_RECORD', 'TRANSPORTATION.NTRIP.START_CONNECT'].includes(key)

/** A SANDING rover with a tilt sensor; it has no standard sentences of its own. */
export function createReceiver(): FakeReceiver {
  // This list also decides which settings exist: take() refuses a key that is neither here nor an
  // action. Parts within a value are separated by |, because the comma separates the fields of a
  // line.
  const registers = new Map([
    ['DEVICE.INFO', '0|SD55667788|0|0|0|0|SANDING|T7|20250830|T7.1.09|UM980'],
    ['DEVICE.INFO.SN', 'SD55667788'],
    ['DEVICE.CUR_SYSMODE', 'ROVER'],
    ['DEVICE.CUR_DATALINK', 'BLUETOOTH'],
    ['DEVICE.AVAILABLE_DATALINK', 'BLUETOOTH|WIFI|UHF|EXT|NO_DATALINK'],
    ['DEVICE.AVAILABLE_FUNCTION', 'TILT|UHF'],
    ['DEVICE.POWER_FREE', '83'],
    ['DEVICE.RECORD.RTK_RECORD', 'OFF'],
    ['DEVICE.RECORD.INTERVAL', '1'],
    ['DEVICE.RECORD.AVAILABLE_INTERVAL', '0.1|0.2|0.5|1|2|5|10|15|30|60'],
    ['DEVICE.RECORD.POINT_NAME', 'T7'],
    ['DEVICE.RECORD.AUTO_REC', 'ON'],
    ['DEVICE.RECORD.CONTINUOUS_ENABLE', 'OFF'],
    ['DEVICE.RECORD.CONTINUOUS_TIME', '0'],
    ['DEVICE.VOICE_ENABLE', 'ON'],
    ['DEVICE.CUR_LANGUAGE', 'ENGLISH'],
    ['DEVICE.AVAILABLE_LANGUAGE', 'ENGLISH|CHINESE|'],
    ['ELECFENCE.ALARM_ENABLE', 'OFF'],
    ['ELECFENCE.AUTH_SCOPE', 'WORLD'],
    ['ANTENNA.INFO', 'SDANT|650|0|825'],
    ['ANTENNA.MEASUREMENT.HEIGHT', '0'],
    ['ANTENNA.MEASUREMENT.METHOD', '16'],
    ['GNSS.CUTANGLE', '10'],
    ['GNSS.PDOP', '3.5'],
    ['GNSS.BDSPPP_ENABLE', 'OFF'],
    ['GNSS.FIX_MODE', 'RTK'],
    ['GNSS.AVAILABLE_DIFFTYPE', 'RTCM30|RTCM32'],
    ['GNSS.BASE.DIFFTYPE', 'RTCM32'],
    ['GNSS.BASE.INTERVAL', '1'],
    ['GNSS.BASE.PDOP', '3.5'],
    ['GNSS.BASE.START_MODE', 'MANUAL'],
    ['GNSS.BASE.START_POSITION', '0.0000000000|0.0000000000|0.0000'],
    ['GNSS.BASE.STATUS', '0'],
    ['NETWORK.WIFI.ENABLE', 'OFF'],
    ['NETWORK.WIFI.CLIENT.WORKPARA', 'OFF|0.0.0.0|255.255.255.0|0.0.0.0|||OFF'],
    ['TRANSPORTATION.NTRIP.WORKPARA', 'NTRIP|||||'],
    ['TRANSPORTATION.NTRIP.STATUS', '0'],
    ['UHF.INFO.MODEL', 'UHF-T7'],
    ['UHF.BASE_ID', '1234'],
    ['UHF.AVAILABLE_PROTOCOL', 'TRIMTALK|SOUTH|SATEL'],
    ['UHF.PROTOCOL', 'TRIMTALK'],
    ['UHF.CHANNEL_NUM', '8'],
    ['UHF.CUR_CHANNEL', '1'],
    ['UHF.POWER', 'low'],
    ['UHF.BAUDRATE.AIR', '9600'],
    ['UHF.FREQUENCY', '438.125|440.125|441.125|442.125|443.125|444.125|446.125|447.125'],
  ])
  let seconds = 0
  /** The recording sentence is switched on. */
  let tellsRecording = false
  /** The running recording, with the moment at which it began. */
  let recording: { file: string; startMs: number } | undefined
  // Never goes back, so each new recording gets a name of its own.
  let files = 0

  const isOn = (key: string) => registers.get(key) === 'ON'

  /** It records static sessions by itself, and rover data as long as that is on. */
  function followRecording(): void {
    // AUTO_REC matters only in STATIC mode, while RTK_RECORD starts a recording in any mode.
    const isStatic = registers.get('DEVICE.CUR_SYSMODE') === 'STATIC' && isOn('DEVICE.RECORD.AUTO_REC')
    // A recording that already runs keeps its file and its start, so this can be called after
    // every setting.
    if (!isStatic && !isOn('DEVICE.RECORD.RTK_RECORD')) recording = undefined
    else if (!recording) {
      // The counter rises first: with the point name T7 the first file is T7_01.sic and the next
      // T7_02.sic.
      const number = String(++files).padStart(2, '0')
      recording = { file: `${registers.get('DEVICE.RECORD.POINT_NAME')}_${number}.sic`, startMs: Date.now() }
    }
  }

  /** Takes a setting; false when it can't. */
  function take(key: string, value: string): boolean {
    const mode = registers.get('DEVICE.CUR_SYSMODE')
    // All refusals stand before the first write, so a refused setting changes nothing.
    if (!isAction(key) && !registers.has(key)) return false
    if (key === 'DEVICE.CUR_SYSMODE' && !['ROVER', 'BASE', 'STATIC'].includes(value)) return false
    if (key === 'GNSS.BASE.START_BASE' && mode !== 'BASE') return false
    if (key === 'DEVICE.RECORD.MARK' && !recording) return false
    // Actions are not stored, so that asking for one with GET is answered with ERROR.
    if (!isAction(key)) registers.set(key, value)

    // The empty value doesn't matter, since the power tests ask only whether the key exists. The
    // answer to this command still goes out, because answer() made its test before.
    if (key === 'DEVICE.POWEROFF') registers.set(key, '')
    if (key === 'GNSS.BASE.START_BASE') registers.set('GNSS.BASE.STATUS', '1')
    // Any change of mode ends the base, even one to BASE, so START_BASE has to come after the mode
    // is set.
    if (key === 'GNSS.BASE.STOP_BASE' || key === 'DEVICE.CUR_SYSMODE') registers.set('GNSS.BASE.STATUS', '0')
    if (key === 'TRANSPORTATION.NTRIP.START_CONNECT') registers.set('TRANSPORTATION.NTRIP.STATUS', '1')
    if (key === 'GNSS.PSIC.SICREC') tellsRecording = value !== 'OFF'
    if (key === 'GNSS.PSIC.GROUP' && value.startsWith('ALL:OFF')) tellsRecording = false
    if (key === 'DEVICE.RECORD.STOP_RECORD') recording = undefined
    // Runs after every accepted setting, because the mode and two record switches together decide
    // whether a recording runs.
    followRecording()
    return true
  }

  function answer(line: string): Output[] {
    // In #SIC,,SET,GNSS.CUTANGLE,15 the first two fields are skipped, which leaves SET, the key
    // and the value 15.
    const [, , verb, key, ...values] = line.split(',')
    if (!line.startsWith('#SIC,') || registers.has('DEVICE.POWEROFF')) return []
    if (verb === 'GET') {
      const value = registers.get(key)
      return [reply(value === undefined ? `GET,${key},ERROR` : `GET,${key},OK,${value}`)]
    }
    if (verb !== 'SET') return []
    // The answer repeats the key but not the value, unlike that to GET.
    return [reply(`SET,${key},${take(key, values.join(',')) ? 'OK' : 'ERROR'}`)]
  }

  function recordingState(): string {
    // The size follows from the age at 900 a second: after 10 s it is 9000. Without a recording
    // the state, size and age are all 0 and the file name is empty.
    const elapsedS = recording ? Math.floor((Date.now() - recording.startMs) / 1000) : 0
    const point = registers.get('DEVICE.RECORD.POINT_NAME')!
    const state = [recording ? 1 : 0, elapsedS * 900, elapsedS]
    return sentence('REC', recording?.file ?? '', point, 'SIC', 'INTERNAL', 15_200, 12_345.6, ...state)
  }

  function position(): string {
    const { latDeg, lonDeg, heightM, geoidM } = placeAt()
    const time = nmeaTimeField(Date.now())
    const { day, month, year } = nmeaDateFields(Date.now())
    const place = nmeaPositionFields(latDeg, lonDeg)
    const quality = [40, 14, 1.3, 0.7, 1.1, 0.01, 0.008, 0.007, 0.015]
    // The height goes out above the geoid, with the separation in the next field, so a reader has
    // to add both to get heightM.
    const height = (heightM - geoidM).toFixed(3)
    return sentence('PST', `${year}${month}${day}`, time, ...place, ...quality, height, geoidM, '1.0', '1234')
  }

  /** The tip of the pole, and an initialised sensor. */
  function tilt(): string {
    const { latDeg, lonDeg, heightM } = placeAt()
    // The register holds millimetres and the position metres. With 2000 in it, a height of 1200 m
    // gives a tip at 1200 - 2 - 0.0825 = 1197.9175.
    const poleM = Number(registers.get('ANTENNA.MEASUREMENT.HEIGHT')) / 1000
    const tip = [latDeg.toFixed(9), lonDeg.toFixed(9), (heightM - poleM - 0.0825).toFixed(4)]
    return sentence('TCM', 0, ...tip, 1.5, -0.5, 0, 0, 0, poleM, 0, 0, 0, 0, 2, 0, 0)
  }

  return {
    name: 'SANDING T7',
    onCommand: onLines(answer),
    // Repeats only verb and key, as in SET,GNSS.CUTANGLE,ERROR, and leaves the registers
    // untouched.
    refuse: (line) => [reply(`${line.split(',').slice(2, 4).join(',')},ERROR`)],
    everySecond() {
      if (registers.has('DEVICE.POWEROFF')) return []
      const output = [position(), tilt()]
      if (tellsRecording) output.push(recordingState())
      // True on the first call and every fifth one after it. The counter rises here even when
      // nothing is due.
      if (seconds++ % 5 === 0) {
        output.push(
          sentence('GSI', 2, 1, 5, 'G05,45,120,0,44,38,41', 'G12,30,060,0,40,36,0', 'R07,60,200,0,42,37,0'),
          sentence('GSI', 2, 2, 5, 'E11,22,150,0,39,0,40', 'C19,70,010,0,45,41,0'),
        )
      }
      // The counter has already risen, so the remainder is 1 on the first call and again on the
      // 31st.
      if (seconds % 30 === 1)
        output.push(sentence('STA', 'SD55667788', 'BATTERY', registers.get('DEVICE.POWER_FREE')!))
      return output
    },
  }
}
