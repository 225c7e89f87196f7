/*
 * Drives receivers that take SET, GET and LOG command lines and answer in "@" lines. Incoming
 * lines are sorted by their first character: "$" sentences go on to the host, "@" sentences are
 * checked, split and published as device state. Values of successful GET replies are also kept in
 * one store, which the label, polls, startup queries and settings read, so their results depend on
 * what was heard since the last reset. Corrections take a separate path, from a framer that holds
 * unfinished frames into binary blocks.
 */
import type { Text } from '../../../app/texts.ts'
import { joinBytes } from '../bytes.ts'
import {
  type RadioProtocolOption,
  type ReceiverCapabilities,
  type RoverDatalinkOptions,
  withCapabilities,
} from '../capabilities.ts'
import { crc32Log } from '../checksums.ts'
import { fieldProblem, pointCodeText, pointNameText, wholeMillimetres } from '../commandText.ts'
import type {
  DeviceInfoSection,
  DriverHost,
  ReceiverOutputSettings,
  ReplyMatcher,
  RoverSetupSettings,
  SettingReadBack,
} from '../driver.ts'
import { checkedFields, crc8Fields, integerField, parseFrequencyList, realField } from '../fields.ts'
import { TextLineReceiverAdapter } from '../genericDriver.ts'
import { poleTipPosition, radiansField } from '../insNavi.ts'
import { latin1 } from '../lineFramer.ts'
import type { AntennaRecord, InsSolution, SatelliteSnr } from '../records.ts'
import { type PublishedKeys, publishReplyValue, ReplyValues } from '../replyValues.ts'
import { rtcmBlocks, rtcmFramer } from '../rtcmFrames.ts'
import { type SatelliteNumbers, satelliteOfGroup } from '../satelliteSnr.ts'
import { batteryLevels } from '../texts/deviceInfo.ts'
import { dottedInsStatus } from '../texts/insStatus.ts'
import { radioProtocolName } from '../texts/radioProtocols.ts'
import { dottedInfoSections } from './dottedInfo.ts'
import { dottedOutputSettingsCommands, geNmeaLogListRates } from './dottedOutputSettings.ts'
import { dottedRoverCommands, dottedSettingsProblem } from './dottedRover.ts'
import { channelsUnknownText, wholeFrequencyTable } from './receiverNetwork.ts'
import { isRecordingStatusCode } from './recordingStatus.ts'

/** Answer to a step of the pole calibration, under `device_sensor_cal`. */
export interface EsurveyPoleCalReply {
  command: string
  ok: boolean
  /**
   * 720 when the step was accepted, otherwise the number after "ERROR", or undefined when none can
   * be read.
   */
  code: number | undefined
  raw: string
}

/** Answer to the start of a PPK marker, under `device_ppk_marker_ack`. */
export interface PpkMarkerAck {
  accepted: boolean
  raw: string
}

/** Longest correction block: its length is written in 16 bits. */
const LONGEST_BLOCK = 65_000

/** STONEX and FOIF: commands `SET,<key>,<value>` and `GET,<key>`, answers in "@GNSS," lines. */
export class ReplyAdapterGeIns extends TextLineReceiverAdapter {
  override readonly family = 'dotted'
  readonly #brand: string
  readonly #model: string
  readonly #values = new ReplyValues()
  /**
   * Keeps the unfinished end of one call's bytes until a later call completes the frame.
   */
  readonly #corrections = rtcmFramer()
  /**
   * Last byte total heard, the base for the next growth; undefined until a first total has come.
   */
  #txTotal: number | undefined
  #rxTotal: number | undefined
  #statusPolls = 0

  constructor(brand: string, model: string) {
    super(`${brand} ${model}`)
    this.#brand = brand
    this.#model = model
  }

  /**
   * Prefers the model that the receiver itself reported and falls back on the one given to the
   * constructor.
   */
  override label(): string {
    return `${this.#brand} ${this.dottedKeyReplyValue('DEVICE.INFO.MODEL') || this.#model}`
  }

  /** What the receiver last told of a key; '' when it told nothing. */
  dottedKeyReplyValue(key: string): string {
    return this.#values.get(key)
  }

  /**
   * Forgets all that belongs to one connection. A leftover half frame would be joined to new
   * bytes, and an old total would yield a false growth.
   */
  override reset(): void {
    super.reset()
    this.#values.clear()
    this.#corrections.reset()
    this.#txTotal = undefined
    this.#rxTotal = undefined
    this.#statusPolls = 0
  }

  override handleLine(line: string, host: DriverHost): void {
    // Sensor sentences are dropped here, as are lines that start with neither "@" nor "$".
    if (line.startsWith('@')) this.#readSentence(line, host)
    else if (line.startsWith('$') && !line.startsWith('$SENSOR,')) host.forwardNmeaLine(line)
  }

  #readSentence(line: string, host: DriverHost): void {
    // The XOR checksum is tried first. Only GNSS and GEINS lines may carry a CRC-8 instead; any
    // other line that fails the XOR check leaves the fields undefined, so no case below applies.
    const fields = checkedFields(line) ?? (/^@(GNSS|GEINS),/.test(line) ? crc8Fields(line) : undefined)
    switch (fields?.[0]) {
      case 'GNSS':
        host.setDeviceStateValue('device_last_reply', line)
        // The values are stored and published before the host hears of the reply, so code that
        // acts on the reply finds them in place.
        this.#readReply(fields, line, host)
        host.replyReceived(line)
        break
      case 'GEINS':
        // The status is read from field 20, so a shorter line is ignored.
        if (fields.length >= 21) host.setDeviceStateValue('device_ins', insSolution(fields))
        break
      case 'GEREF':
        publishRefStation(fields, host)
        break
      case 'GESNR':
        host.setDeviceStateValue('device_snr_table', {
          satellites: satellitesOf(fields),
          receivedMs: Date.now(),
        })
        break
    }
  }

  #readReply(fields: string[], line: string, host: DriverHost): void {
    const [, verb, key, result, ...rest] = fields
    if (result === undefined) return
    if (verb === 'SET' && poleCalibrationKeys.has(key)) {
      const ok = result.toUpperCase() === 'OK'
      // A refusal such as "ERROR,4" gives 4.
      const code = ok ? 720 : integerField(rest[0])
      const reply: EsurveyPoleCalReply = { command: key, ok, code, raw: line }
      host.setDeviceStateValue('device_sensor_cal', reply)
    } else if (verb === 'SET' && key === 'DEVICE.RECORD.MARKER_START') {
      const reply: PpkMarkerAck = { accepted: result === 'OK', raw: line }
      host.setDeviceStateValue('device_ppk_marker_ack', reply)
    } else if (verb === 'GET' && result === 'OK') {
      // A value may hold commas itself; joining restores what the split took apart.
      const value = rest.join(',')
      // Must come before publishing, because the antenna is put together from the store and would
      // otherwise lack the newest dimension.
      this.#values.set(key, value)
      this.#publishValue(key, value, host)
    }
  }

  #publishValue(key: string, value: string, host: DriverHost): void {
    // The table handles one key to one state value. The branches below add what is derived from a
    // value, from an earlier total or from several keys; RXDATA is not in the table, so only its
    // growth is published.
    publishReplyValue(publishedKeys, key, value, host)
    if (key === 'DEVICE.POWER_LEVEL') publishBattery(value, host)
    else if (key === 'DEVICE.RECORD.STATUS') {
      host.setDeviceStateValue('device_recording', isRecordingStatusCode(value))
    } else if (key === 'DEVICE.RTK.TXDATA') {
      this.#txTotal = publishGrowth('device_corr_tx_bytes', this.#txTotal, value, host)
    } else if (key === 'DEVICE.RTK.RXDATA') {
      this.#rxTotal = publishGrowth('device_corr_rx_bytes', this.#rxTotal, value, host)
    } else if (key.startsWith('ANTENNA.')) this.#publishAntenna(host)
  }

  /**
   * Runs again after each antenna reply, since the dimensions arrive one by one and in no fixed
   * order.
   */
  #publishAntenna(host: DriverHost): void {
    const name = this.#values.get('ANTENNA.TYPE')
    // The receiver counts tenths of a millimetre.
    const [radiusMm, lowerOffsetMm, upperOffsetMm, upperOffsetL2Mm] = ['R', 'H', 'HL1', 'HL2'].map(
      (dimension) => {
        const value = realField(this.#values.get(`ANTENNA.${dimension}`))
        return value === undefined ? undefined : value / 10
      },
    )
    // The two offsets are enough for the record in millimetres; radius and second offset may still
    // be undefined in it.
    if (lowerOffsetMm === undefined || upperOffsetMm === undefined) return
    const antenna: AntennaRecord = { name, lowerOffsetMm, upperOffsetMm, upperOffsetL2Mm, radiusMm }
    host.setDeviceStateValue('device_antenna_mm', antenna)
    if (radiusMm === undefined || upperOffsetL2Mm === undefined) return
    const dimensions = [radiusMm, lowerOffsetMm, upperOffsetMm, upperOffsetL2Mm]
    // Keeps one decimal on whole numbers: 740 tenths are 74 mm and become "74.0", while 416 become
    // "41.6".
    const texts = dimensions.map((mm) => (Number.isInteger(mm) ? mm.toFixed(1) : String(mm)))
    host.setDeviceStateValue('device_antenna', [name, ...texts].join(','))
  }

  override replyMatcher(line: string): ReplyMatcher | undefined {
    return dottedReplyMatcher(line)
  }

  override settingReadBack(line: string): SettingReadBack | undefined {
    return this.#values.readBack(line)
  }

  /** Corrections go in blocks of whole RTCM frames, each with its length and CRC. */
  override wrapCorrections(bytes: Uint8Array): Uint8Array {
    // Bytes that do not complete a frame stay in the framer, so the result can be empty and the
    // next call carries on from there.
    const blocks = rtcmBlocks(this.#corrections.push(bytes), LONGEST_BLOCK)
    return joinBytes(blocks.map(correctionBlock))
  }

  /**
   * GETALL fills the store that the later queries and settings read. The two LOG lines ask for the
   * GESNR and GEREF sentences that handleLine publishes.
   */
  override startupCommands(): string[] {
    return [
      'GETALL',
      'GET,DEVICE.INFO.SERIAL',
      `SET,DEVICE.LOGLIST,${geNmeaLogListRates(1000)}`,
      'GET,DEVICE.LOGLIST',
      'GET,DEVICE.RTK.STATUS',
      'LOGALL',
      'LOG,GESNR,ONTIME,5S',
      'LOG,GEREF,ONTIME,5S',
    ]
  }

  /** Switches the tilt sensor on at its best rate when it is off. */
  override startupQueries(): string[] {
    // A frequency not yet told counts as 0, that is, as off.
    if ((integerField(this.dottedKeyReplyValue('SENSOR.FREQUENCY')) ?? 0) > 0) return []
    const rates = this.dottedKeyReplyValue('SENSOR.DATARATE').split('|').map(integerField)
    // Unreadable rates count as 0, which keeps the maximum a number. With "1|5|10" the best is 10;
    // with no list it is 0 and the command falls back on 5.
    const best = Math.max(...rates.map((rate) => rate ?? 0))
    return [`SET,SENSOR.FREQUENCY,${best > 0 ? best : 5}`]
  }

  override statusPollCommands(): string[] {
    // Counts every call, whatever the mode, until reset.
    const poll = this.#statusPolls++
    const datalink = this.#word('DEVICE.CUR_DATALINK')
    switch (this.#word('DEVICE.SYS_MODE')) {
      case 'BASE': {
        const commands = ['GET,DEVICE.RTK.TXDATA']
        // The network state is asked on polls 0, 4, 8 and so on, and only when the corrections
        // leave by network; the other polls ask for the byte total alone.
        if (poll % 4 !== 0 || datalink !== 'NETWORK') return commands
        commands.push('GET,NETWORK.STATUS')
        if (this.#word('DEVICE.CUR_NETWORK') === 'WIFI') {
          commands.push('GET,DEVICE.WIFI.STATUS', 'GET,DEVICE.WIFI.CLIENTIP')
        }
        return commands
      }
      case 'ROVER':
        // Asks for received bytes only over the listed data links; with any other link, or none
        // told yet, there is no question.
        return ['UHF', 'EXT', 'NETWORK', 'DUAL'].includes(datalink) ? ['GET,DEVICE.RTK.RXDATA'] : []
      default:
        return []
    }
  }

  /**
   * Stored values keep the receiver's own spacing and case, so they are levelled here before
   * comparing.
   */
  #word(key: string): string {
    return this.dottedKeyReplyValue(key).trim().toUpperCase()
  }

  /**
   * The answers on mode and data link also steer statusPollCommands, which asks nothing until the
   * mode is known.
   */
  override pollCommands(): string[] {
    return [
      'GET,DEVICE.POWER_LEVEL',
      'GET,DEVICE.POWER_SOURCE',
      'GET,DEVICE.BATTERY_CHARGING',
      'GET,DEVICE.SYS_MODE',
      'GET,DEVICE.CUR_DATALINK',
      'GET,DEVICE.RECORD.STATUS',
    ]
  }

  override antennaQueries(): string[] {
    return ['GETALL']
  }

  /**
   * 1.8 m goes out as 1800. Zero, a negative height or NaN gives no command.
   */
  override antennaHeightCommand(heightM: number): string | undefined {
    return heightM > 0 ? `SET,DEVICE.ANT_HEIGHT,${wholeMillimetres(heightM)}` : undefined
  }

  /** From the bottom of the receiver. */
  override antennaMeasureCommand(): string {
    return 'SET,DEVICE.ANT_MEASURE,4'
  }

  override capabilities(): ReceiverCapabilities {
    return dottedCapabilities
  }

  /**
   * The frequency limits and radio protocols come from stored replies, so the options can change
   * once GETALL has been answered; an unreadable limit is undefined.
   */
  override settingOptions(): RoverDatalinkOptions {
    return {
      datalinks: ['phoneInternet', 'deviceInternet', 'internalRadio'],
      cutoffChoicesDeg: [],
      diffDelayChoicesS: [],
      ppkRecordingOffered: false,
      radioFrequenciesMhz: defaultFrequenciesMhz,
      customFrequencyAllowed: true,
      minFrequencyMhz: realField(this.dottedKeyReplyValue('RADIO.FREQ_LOWER_LIMIT')),
      maxFrequencyMhz: realField(this.dottedKeyReplyValue('RADIO.FREQ_UPPER_LIMIT')),
      radioProtocols: radioProtocols(this.dottedKeyReplyValue('RADIO.AVAILABLE_MODE')),
      channelSpacings: [],
      pppTypes: [],
    }
  }

  override deviceInfoQueries(): string[] {
    return ['GETALL']
  }

  override deviceInfoSections(): DeviceInfoSection[] {
    return dottedInfoSections((key) => this.dottedKeyReplyValue(key))
  }

  override deviceSettingsCommands(settings: ReceiverOutputSettings): string[] {
    return dottedOutputSettingsCommands(settings)
  }

  override roverSettingsProblem(settings: Partial<RoverSetupSettings>): Text | undefined {
    const table = wholeFrequencyTable(this.dottedKeyReplyValue('RADIO.FREQUENCY'))
    // A custom frequency needs the channel table of the receiver, so the settings are held back
    // while that table is unknown. Problems found by dottedSettingsProblem are named first.
    const isTableMissing = settings.customFrequency && table.length === 0
    return dottedSettingsProblem(settings) ?? (isTableMissing ? channelsUnknownText : undefined)
  }

  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    return dottedRoverCommands(settings, wholeFrequencyTable(this.dottedKeyReplyValue('RADIO.FREQUENCY')))
  }

  /**
   * Unlike the other commands here this one is bytes, so it brings its own line end.
   */
  override powerOffCommand(): Uint8Array {
    return new TextEncoder().encode('SET,DEVICE.POWEROFF\r\n')
  }

  override rtkResetCommand(): string {
    return 'SET,GPS.RTKRESET'
  }

  /** Name and code stand in one value, with "|" between them. */
  override ppkMarkerProblem(pointName: string, code: string): Text | undefined {
    // A name such as "P|1" with the code "x" would arrive as "P|1|x" and be divided in the wrong
    // place; a comma would end the field early.
    return fieldProblem(pointNameText, pointName, '|,') ?? fieldProblem(pointCodeText, code, '|,')
  }

  override ppkMarkerPreCommand(pointName: string, code: string): string {
    return `SET,DEVICE.RECORD.MARKER_INFO,${pointName}|${code}`
  }

  override ppkMarkerStartCommand(): string {
    return 'SET,DEVICE.RECORD.MARKER_START'
  }

  /**
   * The reply to MARKER_START is published under device_ppk_marker_ack, accepted or not.
   */
  override ppkMarkerNeedsAck(): boolean {
    return true
  }

  override ppkMarkerFinishCommand(): string {
    return 'SET,DEVICE.RECORD.MARKER_STOP'
  }

  override ppkMarkerCancelCommand(): string {
    return 'SET,DEVICE.RECORD.MARKER_CANCEL'
  }

  /**
   * The replies to this command and to the finishing one both arrive under device_sensor_cal, told
   * apart by their command field.
   */
  override poleCalibrationStartCommands(): string[] {
    return ['SET,SENSOR.CALIBRATE.POLE']
  }

  override poleCalibrationFinishCommand(): string {
    return 'SET,SENSOR.CALIBRATE.FINISH'
  }
}

/** The simulated receiver speaks the same dialect. */
export class DemoReceiverAdapter extends ReplyAdapterGeIns {
  constructor() {
    super('DEMO', 'Simulator')
  }

  override capabilities(): ReceiverCapabilities {
    // Copies the shared set before changing it, so the real receivers keep raw data.
    return { ...dottedCapabilities, rawData: false }
  }
}

/**
 * The constants from here on stand below the classes that use them. That works because methods
 * read them when called, after the module has loaded; a static field of a class above could not.
 */
const dottedCapabilities = withCapabilities(
  'powerOff',
  'batteryStatus',
  'roverSettings',
  'deviceInternet',
  'internalRadio',
  'tiltData',
  'staticMenu',
  'baseMenu',
  'deviceInfoMenu',
  'deviceSettings',
  'rtkReset',
  'ppkMarkers',
  'poleCalibration',
  'rawData',
)

/** The channels of a receiver that has not told its own. */
const defaultFrequenciesMhz = [438.125, 440.125, 441.125, 442.125, 443.125, 444.125, 446.125, 447.125]

/**
 * Compared with the key exactly as the receiver sent it, so the case matters.
 */
const poleCalibrationKeys = new Set(['SENSOR.CALIBRATE.POLE', 'SENSOR.CALIBRATE.FINISH', 'SENSOR.CLEAR.POLE'])

const asIs = (value: string) => value
const trimmed = (value: string) => value.trim()
const upperCase = (value: string) => value.trim().toUpperCase()
/**
 * "1800" becomes 1.8; a value that is no number becomes undefined, not 0.
 */
const metresOfMillimetres = (value: string) => {
  const millimetres = realField(value)
  return millimetres === undefined ? undefined : millimetres / 1000
}

/**
 * Maps a reply key to the name of a state value and the function that converts the text. Keys that
 * are missing here are still stored and can be read through dottedKeyReplyValue.
 */
const publishedKeys: PublishedKeys<string> = {
  'DEVICE.INFO.MODEL': ['device_model', asIs],
  'DEVICE.INFO.SERIAL': ['device_serial', asIs],
  'DEVICE.INFO.FIRMWARE_VER': ['device_firmware', asIs],
  'DEVICE.INFO.MANUFACTURE_DATE': ['device_manufacture_date', asIs],
  'DEVICE.ANT_HEIGHT': ['device_antenna_height', metresOfMillimetres],
  'DEVICE.POWER_SOURCE': ['device_power_source', asIs],
  'DEVICE.BATTERY_CHARGING': [
    'device_battery_charging',
    (value) => (/^\s*(yes|no)\s*$/i.test(value) ? upperCase(value) === 'YES' : undefined),
  ],
  'DEVICE.SYS_MODE': ['device_work_mode', asIs],
  'DEVICE.RTK.RECORD_RAW': ['device_ppk', (value) => upperCase(value) === 'YES'],
  'DEVICE.RECORD.STATUS': ['device_record_status', trimmed],
  'DEVICE.RTK.TXDATA': ['device_corr_tx_total', integerField],
  'DEVICE.WIFI.STATUS': ['device_wifi_status', upperCase],
  'DEVICE.WIFI.CLIENTIP': ['device_wifi_ip', trimmed],
  'NETWORK.STATUS': ['device_net_status', upperCase],
  'DEVICE.CUR_DATALINK': ['device_datalink', asIs],
  'DEVICE.CUR_NETWORK': ['device_network_mode', asIs],
  'GPS.ELE_MASK': ['device_cutoff_angle', integerField],
  'RADIO.CHANNEL': ['device_radio_channel', integerField],
  'RADIO.MODE': ['device_radio_protocol', integerField],
  'RADIO.FREQUENCY': [
    'device_radio_freq_table',
    (value) => {
      const table = parseFrequencyList(value)
      // A reply without one readable frequency counts as no table, not as an empty one.
      return table.length > 0 ? table : undefined
    },
  ],
}

/**
 * The position fields go through poleTipPosition, the angles come in degrees, and an unreadable
 * status counts as 0.
 */
function insSolution(fields: string[]): InsSolution {
  return {
    ...poleTipPosition(fields[2], fields[3], fields[4]),
    pitchRad: radiansField(fields[8]),
    rollRad: radiansField(fields[9]),
    status: dottedInsStatus(integerField(fields[20]) ?? 0),
  }
}

function publishRefStation(fields: string[], host: DriverHost): void {
  const [latDeg, lonDeg, heightM] = fields.slice(1, 4).map(realField)
  if (latDeg === undefined || lonDeg === undefined || heightM === undefined) return
  // Both at 0 means no station; a single 0 is a valid coordinate and passes.
  if (latDeg === 0 && lonDeg === 0) return
  host.setDeviceStateValue('device_ref_station', { latDeg, lonDeg, heightM, id: fields[4] ?? '' })
}

/**
 * Each row gives the first and last number, the talker and what to subtract for the PRN: 161 is GA
 * 1, 203 is GB 3 and 120 is GP 33. Numbers between the ranges, such as 61, belong to no row.
 */
const satelliteNumbers: SatelliteNumbers = [
  [1, 32, 'GP', 0],
  [65, 96, 'GL', 0],
  [120, 158, 'GP', 87],
  [161, 196, 'GA', 160],
  [201, 260, 'GB', 200],
  [261, 270, 'GQ', 260],
]

function satellitesOf(fields: string[]): SatelliteSnr[] {
  const satellites: SatelliteSnr[] = []
  // Groups of four start at field 2, and a group cut short at the end of the line is skipped. A
  // line of 22 fields holds five groups, the last starting at 18.
  for (let i = 2; i + 3 < fields.length; i += 4) {
    const satellite = satelliteOfGroup(fields.slice(i, i + 4), satelliteNumbers)
    if (satellite) satellites.push(satellite)
  }
  return satellites
}

function publishBattery(value: string, host: DriverHost): void {
  const slots = batteryLevels(value)
  const first = slots.find((level) => level !== undefined)
  // With no readable slot nothing is published, so the earlier battery state stays.
  if (first === undefined) return
  host.setDeviceStateValue('device_battery_slots', slots)
  host.setDeviceStateValue('device_battery_pct', first)
}

/** Publishes by how much a byte total has grown and answers the new total; a receiver may start it anew. */
function publishGrowth(
  key: string,
  before: number | undefined,
  value: string,
  host: DriverHost,
): number | undefined {
  const total = integerField(value)
  // An unreadable total keeps the old base, so the next good reply still measures from there.
  if (total === undefined) return before
  // From 1000 to 1500 publishes 500. A first, equal or smaller total publishes no growth, but a
  // readable one still becomes the new base.
  if (before !== undefined && total > before) host.setDeviceStateValue(key, total - before)
  return total
}

function radioProtocols(availableModes: string): RadioProtocolOption[] {
  // The fixed list stands in until the receiver has named its modes.
  const codes = (availableModes || '0|2|3|4|6|7|9|10|11|13|14|16').split('|').map(integerField)
  // Repeated codes are offered once, and entries that are not whole numbers are filtered out.
  return [...new Set(codes)]
    .filter((code) => code !== undefined)
    .map((code) => ({ code, name: radioProtocolName(code) }))
}

/**
 * A reply repeats the command ("@GNSS,SET,KEY,value,OK"); a refusal ends in "ERROR" and a code. The value may
 * come back in another form, so the key decides. GETALL is answered by the GET replies of all keys.
 */
function dottedReplyMatcher(line: string): ReplyMatcher | undefined {
  // GETALL and LOGALL have no key, and the empty one switches the key comparison off below.
  const [verb, key = ''] = line.trim().toUpperCase().split(',')
  return (reply) => {
    const fields = reply.slice(reply.indexOf(',') + 1, reply.lastIndexOf('*')).split(',')
    if (fields[0].toUpperCase() !== (verb === 'GETALL' ? 'GET' : verb)) return undefined
    if (key !== '' && fields[1]?.toUpperCase() !== key) return undefined
    // The word is last when no code follows and next to last when one does. This must precede the
    // line below, which accepts a GET reply without looking at its end.
    if (fields.at(-1) === 'ERROR' || fields.at(-2) === 'ERROR') return 'refused'
    // A GET reply has its OK before the value, so its last field says nothing. For other verbs, a
    // line without a closing OK is not taken as the answer.
    return verb.startsWith('GET') || fields.at(-1) === 'OK' ? 'accepted' : undefined
  }
}

function correctionBlock(frames: Uint8Array): Uint8Array {
  // The 12 extra bytes are 8 before the frames and 4 of CRC after them.
  const block = new Uint8Array(frames.length + 12)
  const view = new DataView(block.buffer)
  block.set([0xcc, 0x33, 0, 0, 1, 0])
  // Low byte first: 10 bytes of frames are written as 10, 0. The length counts neither header nor
  // CRC.
  view.setUint16(6, frames.length, true)
  block.set(frames, 8)
  // The CRC function takes text, so the bytes are turned into characters first. It covers the
  // frames alone, not the header.
  view.setUint32(8 + frames.length, crc32Log(latin1(frames)), true)
  return block
}
