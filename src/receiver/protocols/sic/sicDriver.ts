/*
 * Turns the lines of a SANDING receiver into live values, standard NMEA sentences and reply
 * notices, and turns settings into command lines. A received line goes to the reply or the
 * sentence reader by its prefix, and its checksum is tested before its fields are used. Both
 * readers write to the host and to one store of last told values, from which read-backs and the
 * device information are served. Position sentences also leave their fields behind for the
 * satellite sentences that follow. The startup commands switch on the sentences that this depends
 * on.
 */
import type { TextPair } from '../../../app/texts.ts'
import { type ReceiverCapabilities, type RoverDatalinkOptions, withCapabilities } from '../capabilities.ts'
import { separatorProblem, wholeMillimetres } from '../commandText.ts'
import type {
  DeviceInfoSection,
  DriverHost,
  EncodedCommand,
  ReplyMatcher,
  RoverSetupSettings,
  SettingReadBack,
} from '../driver.ts'
import { checkedFields, crc8Fields, integerField, realField } from '../fields.ts'
import { TextLineReceiverAdapter } from '../genericDriver.ts'
import { poleTipPosition, radiansField } from '../insNavi.ts'
import type { AntennaRecord, InsSolution, SnrTable } from '../records.ts'
import { type PublishedKeys, publishReplyValue, ReplyValues } from '../replyValues.ts'
import { sicTiltStatus } from '../texts/insStatus.ts'
import { sicInfoSections } from './sicInfo.ts'
import { PST_FIELD_COUNT, type SicPositionStatus, standardSentences } from './sicPosition.ts'
import { sicRoverCommands, sicRoverOptions, sicRoverSettings } from './sicRover.ts'
import { gsaSentences, gsvSentences, SicSatelliteCollector, snrSatellites } from './sicSatellites.ts'

/** SANDING receivers: answers in "@SIC," lines; position, satellites and state in "$PSIC," sentences. */
export class ReplyAdapterSic extends TextLineReceiverAdapter {
  override readonly family = 'sanding'
  readonly #values = new ReplyValues()
  readonly #satellites = new SicSatelliteCollector()
  /**
   * Last PST fields, kept because GSA sentences need them together with the satellites. Undefined
   * until the first position arrives.
   */
  #position: SicPositionStatus | undefined
  /**
   * Minus infinity makes "never told" older than any moment it is compared with.
   */
  #recordingMs = Number.NEGATIVE_INFINITY

  constructor(model: string) {
    super(`SANDING ${model}`)
  }

  override reset(): void {
    super.reset()
    this.#values.clear()
    this.#position = undefined
    this.#recordingMs = Number.NEGATIVE_INFINITY
  }

  /** What the receiver last told of a key, for example "GNSS.BASE.STATUS" or "REC.FILE"; '' for nothing. */
  replyValue(key: string): string {
    return this.#values.get(key)
  }

  /** When it last told of its recording, by `performance.now()`; the values are those of "REC.…". */
  recordingToldMs(): number {
    return this.#recordingMs
  }

  override handleLine(line: string, host: DriverHost): void {
    if (line.startsWith('@SIC,')) this.#readReply(line, host)
    else if (line.startsWith('$PSIC,')) this.#readSentence(line, host)
    else if (line.startsWith('$')) host.forwardNmeaLine(line)
  }

  #readReply(line: string, host: DriverHost): void {
    const fields = crc8Fields(line)
    if (!fields) return
    host.setDeviceStateValue('device_last_reply', line)
    // The value may itself contain commas, so everything after the verdict is joined again.
    const [, , verb, key, verdict, ...rest] = fields
    // An error verdict or the echo of a SET leaves the stored value as it was.
    if (verb === 'GET' && verdict === 'OK') {
      const value = rest.join(',')
      this.#values.set(key, value)
      publishValue(key, value, host)
    }
    // Comes after the value is stored, so that whoever waits for this reply already finds the new
    // value. Refusals and SET replies are reported too.
    host.replyReceived(line)
  }

  #readSentence(line: string, host: DriverHost): void {
    const fields = checkedFields(line)
    if (!fields) return
    // Empty or missing text does not overwrite what an earlier line told.
    const publishText = (liveKey: string, text: string | undefined) => {
      if (text) host.setDeviceStateValue(liveKey, text)
    }
    switch (fields[1]) {
      case 'PST':
        // Position fields are read up to index 20, so a shorter sentence is ignored as a whole.
        if (fields.length >= PST_FIELD_COUNT) this.#readPosition(fields, host)
        break
      case 'GSI':
        this.#readSatellites(fields, host)
        break
      case 'STA': {
        publishText('device_serial', fields[2])
        publishText('device_power_source', fields[3])
        const batteryPercent = integerField(fields[4])
        // Compared with undefined because 0 percent is a real level.
        if (batteryPercent !== undefined) host.setDeviceStateValue('device_battery_pct', batteryPercent)
        break
      }
      case 'ACT':
        // A sentence with this field filled counts as a reply, although it starts with "$PSIC,".
        if (!fields[2]) break
        host.setDeviceStateValue('device_last_reply', line)
        host.replyReceived(line)
        break
      case 'TCM':
        // The four state numbers are at indexes 15 to 18, which takes at least 19 fields.
        if (fields.length >= 19) this.#readTilt(fields, host)
        break
      case 'DAL':
        publishText('device_datalink', fields[2])
        break
      case 'REC':
        // Name 0 belongs to field 2, so "ELAPSED" is field 10. A short sentence leaves the later
        // names unchanged, but an empty field is stored as ''.
        for (const [index, name] of recordingFields.entries()) {
          const value = fields[index + 2]
          if (value !== undefined) this.#values.set(`REC.${name}`, value)
        }
        // A monotonic clock, so changes of the system time do not distort the age of these values.
        this.#recordingMs = performance.now()
        break
      case 'DEV':
        publishText('device_serial', fields[2])
        publishText('device_firmware', fields[6])
        publishText('device_work_mode', fields[9])
        publishText('device_datalink', fields[11])
    }
  }

  #readPosition(fields: SicPositionStatus, host: DriverHost): void {
    // Stored before anything else so that the next satellite epoch uses this position.
    this.#position = fields
    for (const sentence of standardSentences(fields)) host.forwardNmeaLine(sentence)
    this.#values.set('PST.AGE', fields[19])
    this.#values.set('PST.BASE_ID', fields[20])
    this.#values.set('PST.SOLUTION', fields[8])
  }

  #readSatellites(fields: string[], host: DriverHost): void {
    // Gives nothing until the last message of an epoch is in; the sentences and the table then
    // come from the complete set.
    const satellites = this.#satellites.add(fields)
    if (!satellites) return
    for (const sentence of gsvSentences(satellites)) host.forwardNmeaLine(sentence)
    const table: SnrTable = { satellites: snrSatellites(satellites), receivedMs: Date.now() }
    // An epoch without any signal strength leaves the previous table in place.
    if (table.satellites.length > 0) host.setDeviceStateValue('device_snr_table', table)
    // Before the first position there are no DOP values for GSA, so just the GSV sentences go out.
    if (this.#position) {
      for (const sentence of gsaSentences(satellites, this.#position)) host.forwardNmeaLine(sentence)
    }
    const { unknownSystemCount } = this.#satellites
    if (unknownSystemCount > 0) this.#values.set('GSI.UNKNOWN_SYS', String(unknownSystemCount))
  }

  #readTilt(fields: string[], host: DriverHost): void {
    // Missing or unreadable state numbers count as 0. For fields ending in 3,1,40,0 the measure is
    // 3, the attitude 1, the progress 40 and the error 0.
    const [measure, attitude, progress, error] = fields.slice(15, 19).map((field) => integerField(field) ?? 0)
    const solution: InsSolution = {
      ...poleTipPosition(fields[3], fields[4], fields[5]),
      rollRad: radiansField(fields[6]),
      pitchRad: radiansField(fields[7]),
      status: sicTiltStatus(measure, attitude, progress, error),
    }
    host.setDeviceStateValue('device_ins', solution)
    const antennaHeightM = realField(fields[11])
    // Kept as text with three decimals: 2 becomes "2.000".
    if (antennaHeightM !== undefined) this.#values.set('TCM.ANT_HEIGHT', antennaHeightM.toFixed(3))
  }

  override encodeCommand(line: string): EncodedCommand {
    // "GET,DEVICE.INFO" becomes "#SIC,,GET,DEVICE.INFO". A line that has the prefix already is not
    // framed twice.
    const framed = line.startsWith('#SIC,') ? line : `#SIC,,${line}`
    return super.encodeCommand(framed)
  }

  override replyMatcher(line: string): ReplyMatcher | undefined {
    return sicReplyMatcher(line)
  }

  override settingReadBack(line: string): SettingReadBack | undefined {
    return this.#values.readBack(line)
  }

  override startupCommands(): string[] {
    return startupCommands
  }

  override pollCommands(): string[] {
    return [
      'GET,DEVICE.POWER_FREE',
      'GET,DEVICE.CUR_SYSMODE',
      'GET,DEVICE.CUR_DATALINK',
      'GET,GNSS.BASE.STATUS',
    ]
  }

  override antennaQueries(): string[] {
    return ['GET,ANTENNA.INFO']
  }

  /** The receiver adds its own antenna offset; a height of 0 is one too. */
  override antennaHeightCommand(heightM: number): string | undefined {
    // A negative height gives no command, and neither does NaN, for which the comparison is false.
    return heightM >= 0 ? `SET,ANTENNA.MEASUREMENT.HEIGHT,${wholeMillimetres(heightM)}` : undefined
  }

  /** As the height of a pole. */
  override antennaMeasureCommand(): string {
    return 'SET,ANTENNA.MEASUREMENT.METHOD,16'
  }

  override capabilities(): ReceiverCapabilities {
    return sicCapabilities
  }

  override settingOptions(): RoverDatalinkOptions {
    return sicRoverOptions
  }

  override deviceInfoQueries(): string[] {
    // Refreshes what may have changed or been missed; the other rows of the device information
    // rest on the startup replies and on polling.
    return [
      'GET,DEVICE.INFO',
      'GET,ANTENNA.INFO',
      'GET,GNSS.CUTANGLE',
      'GET,DEVICE.POWER_FREE',
      'GET,UHF.INFO.MODEL',
    ]
  }

  override deviceInfoSections(): DeviceInfoSection[] {
    // Hands over a lookup instead of a copy, so the sections show the store as it is at this call.
    return sicInfoSections((key) => this.#values.get(key))
  }

  override roverSettingsProblem(settings: Partial<RoverSetupSettings>): TextPair | undefined {
    // A comma separates the fields of a command and "|" the parts of the caster line, so neither
    // may occur inside a setting.
    return separatorProblem(settings, ',|')
  }

  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    // A single bad setting withholds the whole list, so the receiver is not left half configured.
    return this.roverSettingsProblem(settings) ? [] : sicRoverCommands(sicRoverSettings(settings))
  }

  override powerOffCommand(): Uint8Array {
    // These bytes do not pass through `encodeCommand`, so the prefix and the line end are written
    // out here.
    return new TextEncoder().encode('#SIC,,SET,DEVICE.POWEROFF\r\n')
  }
}

const sicCapabilities = withCapabilities(
  'powerOff',
  'batteryStatus',
  'roverSettings',
  'internalRadio',
  'tiltData',
  'tiltSurvey',
  'staticMenu',
  'baseMenu',
  'deviceInfoMenu',
  'ppkMarkers',
)

/**
 * Order counts where a general switch precedes single ones: NMEA.ALL goes off before VTG comes on,
 * and in the group line ALL:OFF stands before the sentences with a rate. PST and GSI must stay on,
 * as GGA, GST, ZDA, GSV and GSA are built from them here.
 */
const startupCommands = [
  'SET,DEVICE.SIC_VERSION,SIC_2.0',
  'GET,DEVICE.INFO',
  'GET,DEVICE.INFO.SN',
  'GET,DEVICE.CUR_SYSMODE',
  'GET,DEVICE.CUR_DATALINK',
  'GET,DEVICE.AVAILABLE_DATALINK',
  'GET,DEVICE.AVAILABLE_FUNCTION',
  'GET,ANTENNA.INFO',
  'GET,GNSS.CUTANGLE',
  'GET,DEVICE.RECORD.RTK_RECORD',
  'GET,DEVICE.RECORD.INTERVAL',
  'GET,UHF.INFO.MODEL',
  'GET,UHF.BASE_ID',
  'GET,UHF.AVAILABLE_PROTOCOL',
  'GET,UHF.CHANNEL_NUM',
  'GET,UHF.CUR_CHANNEL',
  'GET,UHF.PROTOCOL',
  'GET,UHF.POWER',
  'GET,UHF.BAUDRATE.AIR',
  'GET,UHF.FREQUENCY',
  'GET,GNSS.AVAILABLE_DIFFTYPE',
  'GET,GNSS.BASE.DIFFTYPE',
  'GET,GNSS.BASE.INTERVAL',
  'GET,GNSS.BASE.PDOP',
  'GET,GNSS.BASE.START_MODE',
  'GET,GNSS.BASE.STATUS',
  'SET,GNSS.PSIC.SICTPI,OFF',
  'SET,GNSS.NMEA.ALL,OFF',
  'SET,GNSS.NMEA.VTG,1',
  'SET,GNSS.PSIC.GROUP,ALL:OFF|PST:1|DAL:10|GSI:5|DEV:ONCHANGED|BSI:10|STA:30|AAT:OFF',
  'SET,GNSS.PSIC.SICTCM,1',
  'GET,DEVICE.POWER_FREE',
]

/** The recording sentence from field 2 on. */
const recordingFields = [
  'FILE',
  'POINT',
  'FORMAT',
  'STORAGE',
  'TOTAL_MB',
  'FREE_MB',
  'ACTIVE',
  'BYTES',
  'ELAPSED',
]

/** "@SIC,…,SET,KEY,OK" repeats verb and key. Only queries are sure to be answered. */
function sicReplyMatcher(line: string): ReplyMatcher | undefined {
  // "#SIC,,SET,GNSS.CUTANGLE,10" and the same line without its prefix both give SET and
  // GNSS.CUTANGLE.
  const [verb, key] = line.replace(/^#SIC,[^,]*,/, '').split(',')
  if (verb !== 'GET' && verb !== 'SET') return undefined
  const matcher: ReplyMatcher = (reply) => {
    const [, , replyVerb, replyKey, verdict] = crc8Fields(reply) ?? []
    // Undefined means that the reply belongs to another command or failed its CRC; neither may
    // count as a refusal.
    if (replyVerb !== verb || replyKey !== key) return undefined
    return verdict === 'OK' ? 'accepted' : 'refused'
  }
  // A SET that gets no reply is not taken as failed, while an unanswered GET is.
  matcher.silenceIsFine = verb === 'SET'
  return matcher
}

const asIs = (value: string) => value
const commaList = (value: string) => value.replaceAll('|', ',')

/**
 * Keys that map to one live value each. DEVICE.INFO is missing because it fills several, and
 * ANTENNA.INFO is published here as text and once more as numbers in `publishValue`.
 */
const publishedKeys: PublishedKeys<string> = {
  'DEVICE.INFO.SN': ['device_serial', asIs],
  'DEVICE.POWER_FREE': ['device_battery_pct', integerField],
  'DEVICE.CUR_SYSMODE': ['device_work_mode', asIs],
  'DEVICE.CUR_DATALINK': ['device_datalink', asIs],
  'DEVICE.AVAILABLE_FUNCTION': ['device_function', commaList],
  'GNSS.CUTANGLE': ['device_cutoff_angle', integerField],
  'DEVICE.RECORD.RTK_RECORD': ['device_ppk', (value) => value.trim().toUpperCase() === 'ON'],
  'ANTENNA.INFO': ['device_antenna', commaList],
}

function publishValue(key: string, value: string, host: DriverHost): void {
  publishReplyValue(publishedKeys, key, value, host)
  if (key === 'DEVICE.INFO') publishDeviceInfo(value.split('|'), host)
  if (key === 'ANTENNA.INFO') {
    const antenna = antennaOf(value.split('|'))
    if (antenna) host.setDeviceStateValue('device_antenna_mm', antenna)
  }
}

function publishDeviceInfo(info: string[], host: DriverHost): void {
  const [serial, date, firmware] = [info[1], info[8], info[9]]
  if (serial) host.setDeviceStateValue('device_serial', serial)
  // "20250830" becomes "2025-08-30"; a date of another length is not published.
  if (date?.length === 8) {
    const isoDate = `${date.slice(0, 4)}-${date.slice(4, 6)}-${date.slice(6)}`
    host.setDeviceStateValue('device_manufacture_date', isoDate)
  }
  if (firmware) host.setDeviceStateValue('device_firmware', firmware)
}

/** Name, radius, then two offsets up to the phase centre, in tenths of a millimetre. */
function antennaOf([name, radius, lower, upper, upperL2]: string[]): AntennaRecord | undefined {
  // 650, 100 and 825 become 65, 10 and 82.5 mm.
  const [radiusMm, lowerOffsetMm, upperOffsetMm, upperOffsetL2Mm] = [radius, lower, upper, upperL2].map(
    (tenths) => {
      const value = realField(tenths)
      return value === undefined ? undefined : value / 10
    },
  )
  // Both offsets are required. The radius and the L2 offset may be undefined in the record.
  if (lowerOffsetMm === undefined || upperOffsetMm === undefined) return undefined
  return { name, lowerOffsetMm, upperOffsetMm, upperOffsetL2Mm, radiusMm }
}
