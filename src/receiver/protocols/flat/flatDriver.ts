/*
 * Translates between the app and a receiver that speaks comma-separated text lines. Received lines
 * enter through handleLine, which sorts them by their first characters, has them checked and
 * parsed, and publishes the results as device state on the host. In the other direction the
 * command methods return text lines or bytes for the caller to send. Both directions share state:
 * the antenna and rover identifier read from replies go into later height and rover commands, and
 * reset puts them back to their defaults. Corrections are collected into whole RTCM frames before
 * they are wrapped as text.
 */
import type { Text, TextPair } from '../../../app/texts.ts'
import { type ReceiverCapabilities, type RoverDatalinkOptions, withCapabilities } from '../capabilities.ts'
import { hexByte } from '../checksums.ts'
import { fieldProblem, formatReceiverNumber3, pointNameText, separatorProblem } from '../commandText.ts'
import type { DriverHost, ReceiverOutputSettings, ReplyMatcher, RoverSetupSettings } from '../driver.ts'
import { checkedFields, integerField, parseFrequencyList } from '../fields.ts'
import { TextLineReceiverAdapter } from '../genericDriver.ts'
import { parseInsNaviFlat } from '../insNavi.ts'
import { toBytes } from '../lineFramer.ts'
import type { AntennaRecord } from '../records.ts'
import { parseRefStationLog } from '../refStationLog.ts'
import { rtcmFramer } from '../rtcmFrames.ts'
import { SatelliteSnrAccumulator } from '../satelliteSnr.ts'
import { flatOutputSettingsCommands } from './flatOutputSettings.ts'
import {
  antennaOf,
  correctionLine,
  type FlatReply,
  flatReply,
  flatReplyMatcher,
  phaseCentreOffsetM,
  publishFlatValue,
} from './flatReplies.ts'
import { flatRoverCommands, flatRoverOptions } from './flatRover.ts'
import { isValidPpkMarkerStartRequest, ppkMarkerStartCommand } from './ppkMarker.ts'
import { parsePppNavLog } from './pppNav.ts'

/** What the receiver is given as its rover identifier until it told its own. */
const DEFAULT_ROVER_ID = '1234'

/** VOREV receivers other than the VOR1: commands "GET,<key>" and "SET,<key>,<values>", answers in "#" lines. */
export class ReplyAdapterPppNav extends TextLineReceiverAdapter {
  override readonly family = 'flat'
  readonly #satellites = new SatelliteSnrAccumulator()
  /**
   * Holds the beginning of an unfinished frame between calls of wrapCorrections.
   */
  readonly #corrections = rtcmFramer()
  /**
   * Counts acknowledged correction lines since the last reset, not bytes or frames.
   */
  #confirmedCorrections = 0
  #antenna: AntennaRecord | undefined
  #roverId = DEFAULT_ROVER_ID
  /**
   * The number given out last, from 0 to 9999; reset leaves it alone, so numbering continues.
   */
  #markerNumber = 0

  constructor(model: string) {
    super(`VOREV ${model}`)
  }

  override reset(): void {
    super.reset()
    this.#satellites.reset()
    this.#corrections.reset()
    this.#confirmedCorrections = 0
    this.#antenna = undefined
    this.#roverId = DEFAULT_ROVER_ID
  }

  override handleLine(line: string, host: DriverHost): void {
    // A parser's undefined means that the line gave nothing usable; the value published before
    // then stays.
    const publish = (key: string, value: unknown) => {
      if (value !== undefined) host.setDeviceStateValue(key, value)
    }
    // The two named logs must be tested before the general "#" branch, which would check them as
    // replies with a two-digit checksum and drop them.
    if (line.startsWith('#PPPNAVA')) publish('device_ppp_nav', parsePppNavLog(line))
    else if (line.startsWith('#REFSTATIONA')) publish('device_ref_station', parseRefStationLog(line))
    else if (line.startsWith('#')) this.#readReply(line, host)
    else if (line.startsWith('@')) readModuleReply(line, host)
    else if (line.startsWith('$INS.NAVI')) publish('device_ins', parseInsNaviFlat(line))
    else if (line.startsWith('$GPSNR')) publish('device_snr_table', this.#satellites.add(line))
    else if (line.startsWith('$') && !line.startsWith('$PTAX')) host.forwardNmeaLine(line)
  }

  /**
   * Handles the special forms first, then the checked replies. The host's replyReceived hears of
   * refusals too, but not of correction traffic, which answers no command.
   */
  #readReply(line: string, host: DriverHost): void {
    // The only reply without a checksum.
    if (line.startsWith('#GET,STATE,STATIC,')) {
      host.setDeviceStateValue('device_static_state', line)
      host.setDeviceStateValue('device_recording', true)
      host.replyReceived(line)
      return
    }
    // Matched before checkedFields because its checksum is formed differently, over the bytes and
    // not over the text.
    if (line.startsWith('#OUTPUT,DIFFERENCE,')) {
      const sent = sentCorrectionBytes(line)
      if (sent) host.setDeviceStateValue('device_corr_tx_bytes', sent)
      return
    }
    const fields = checkedFields(line)
    if (!fields) return
    const reply = flatReply(fields)
    // Acknowledgements arrive for each correction line, so they only raise the counter and leave
    // the last reply untouched. A refusal is not counted.
    if (reply.verb === 'INPUT' && reply.key === 'DIFFERENCE') {
      if (reply.verdict === 'OK') host.setDeviceStateValue('device_corr_ack', ++this.#confirmedCorrections)
      return
    }
    if (reply.verb === 'GET' && reply.key === 'STATE' && reply.values[0] === 'NETWORK') {
      const received = integerField(reply.values[1])
      if (received !== undefined) host.setDeviceStateValue('device_corr_rx_bytes', received)
    } else {
      host.setDeviceStateValue('device_last_reply', line)
      // Only GET replies carry values to publish; a SET reply merely confirms. The length test
      // guarantees that #readValue finds values[0].
      if (reply.verb === 'GET' && reply.verdict !== 'ERROR' && reply.values.length > 0) {
        this.#readValue(reply, host)
      }
    }
    host.replyReceived(line)
  }

  /**
   * Needs at least one value. The common keys are published by publishFlatValue; the switch adds
   * those that set several values or change the driver's own state.
   */
  #readValue(reply: FlatReply, host: DriverHost): void {
    const { key, values } = reply
    // Before the value is out: who hears of it asks for the height command.
    if (key === 'ANTENNA') this.#antenna = antennaOf(values)
    publishFlatValue(reply, host)
    switch (key) {
      case 'PPK': {
        const recording = values[0].toUpperCase() === 'ENABLE'
        host.setDeviceStateValue('device_ppk', recording)
        host.setDeviceStateValue('device_recording', recording)
        break
      }
      case 'PPP.TYPE':
        host.setDeviceStateValue('device_ppp_type', values[0])
        break
      case 'RADIO':
        publishRadio(values, host)
        break
      // The values are cutoff, correction delay and identifier: "10,30,77" publishes 30 and keeps
      // "77" for the next rover setup. A shorter reply leaves the identifier as it was.
      case 'ROVER': {
        const diffDelayS = integerField(values[1])
        if (diffDelayS !== undefined) host.setDeviceStateValue('device_diff_delay', diffDelayS)
        this.#roverId = values[2] ?? this.#roverId
      }
    }
  }

  override replyMatcher(line: string): ReplyMatcher | undefined {
    return flatReplyMatcher(line)
  }

  /**
   * Accepts pieces of any size. Frames completed by one piece share one line; without a complete
   * frame the result is empty, as correctionLine would otherwise produce a line with no data.
   */
  override wrapCorrections(bytes: Uint8Array): Uint8Array {
    const frames = this.#corrections.push(bytes)
    return toBytes(frames.length > 0 ? correctionLine(frames) : '')
  }

  override reportsCorrectionAcks(): boolean {
    return true
  }

  /**
   * "GET,ALL" is answered by many replies, and flatReplyMatcher lets a GET reply with any key
   * count for it. The "#car" lines have no matcher.
   */
  override startupCommands(): string[] {
    return [
      'GET,ALL',
      'UNLOG,BESTPOS',
      'UNLOG,SAU',
      '#car,,set,gnss.nmea.gga,1',
      '#car,,set,gnss.nmea.gst,1',
      'LOG,INS.NAVI,ONTIME,0.2',
    ]
  }

  override pollCommands(): string[] {
    return ['GET,POWER.SOURCE', 'GET,POWER.BATTERYLEVEL', 'GET,MODE', 'GET,PPK', 'GET,DATALINK']
  }

  override antennaQueries(): string[] {
    return ['GET,ANTENNA']
  }

  override antennaHeightCommand(heightM: number): string | undefined {
    // Written as a negation so that NaN is turned down along with zero and negative heights.
    if (!(heightM > 0)) return undefined
    return `SET,INS.ANTHEIGHT,${formatReceiverNumber3(heightM + phaseCentreOffsetM(this.#antenna))}`
  }

  override capabilities(): ReceiverCapabilities {
    return flatCapabilities
  }

  override settingOptions(): RoverDatalinkOptions {
    return flatRoverOptions
  }

  /**
   * A comma would shift the fields behind it, and "*" marks the start of a checksum.
   */
  override roverSettingsProblem(settings: Partial<RoverSetupSettings>): TextPair | undefined {
    return separatorProblem(settings, ',*')
  }

  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    // Of the other datalinks, the caster is none of the receiver's business.
    const isUnsendable = settings.datalink === 'deviceInternet' && this.roverSettingsProblem(settings)
    return isUnsendable ? [] : flatRoverCommands(settings, this.#roverId)
  }

  override deviceSettingsCommands(settings: ReceiverOutputSettings): string[] {
    return flatOutputSettingsCommands(settings)
  }

  /**
   * Returns finished bytes, so it adds the line ending itself, unlike the methods that return
   * lines.
   */
  override powerOffCommand(): Uint8Array {
    return toBytes('SET,POWEROFF\r\n')
  }

  override rtkResetCommand(): string {
    return 'SET,FRESET,GNSS'
  }

  /** The height is the pole's own. Every start takes a number, also one that is refused for its name. */
  override ppkMarkerStartCommand(pointName: string, antennaHeightM: number): string | undefined {
    if (!(antennaHeightM > 0)) return undefined
    // Counts before the name is checked. After 9999 comes 0.
    this.#markerNumber = (this.#markerNumber + 1) % 10_000
    const request = {
      pointName,
      pointNumber: this.#markerNumber,
      antennaHeightM,
      epochCount: 10,
      intervalMs: 1000,
      heightType: 'PHASE',
    }
    return isValidPpkMarkerStartRequest(request) ? ppkMarkerStartCommand(request) : undefined
  }

  override ppkMarkerProblem(pointName: string): Text | undefined {
    return fieldProblem(pointNameText, pointName, ',*')
  }

  override ppkMarkerFinishCommand(): string {
    return 'PPK,MARKER-STOP'
  }
}

const flatCapabilities = withCapabilities(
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
  'rawData',
)

/** How many correction bytes a base has sent, from the copy that it gives of them. */
function sentCorrectionBytes(line: string): number | undefined {
  // Requires whole pairs of digits, so "D30" does not match; the empty array then leaves hex
  // undefined.
  const [, hex, checksum] = /^#OUTPUT,DIFFERENCE,((?:[0-9a-f]{2})+)\*([0-9a-f]{2})$/i.exec(line) ?? []
  if (!hex) return undefined
  let sum = 0
  // XOR over the decoded bytes: "D300" gives D3 ^ 00 = D3, whereas its four characters would give
  // 77.
  for (let i = 0; i < hex.length; i += 2) sum ^= Number.parseInt(hex.slice(i, i + 2), 16)
  return hexByte(sum) === checksum.toUpperCase() ? hex.length / 2 : undefined
}

const datalinkNames = new Map([
  ['BLUE', 'BLUETOOTH'],
  ['UHF', 'RADIO'],
])

/** Replies to "#car" lines, in the form of the built-in module; no checksum tells them from noise. */
function readModuleReply(line: string, host: DriverHost): void {
  // Printable ASCII is the only test these lines get, so binary noise beginning with "@" is
  // dropped here.
  if (!/^[ -~]+$/.test(line)) return
  host.setDeviceStateValue('device_last_reply', line)
  const star = line.lastIndexOf('*')
  const fields = (star < 0 ? line : line.slice(0, star)).split(',')
  if (fields[3] === 'DEVICE.CUR_DATALINK') {
    const datalink = ((fields[2] === 'GET' ? fields[5] : fields[4]) ?? '').trim()
    // A bare "OK" in that place is a verdict and must not be published as a datalink.
    if (datalink !== '' && datalink !== 'OK') {
      host.setDeviceStateValue('device_datalink', datalinkNames.get(datalink.toUpperCase()) ?? datalink)
    }
  }
  host.replyReceived(line)
}

/** Channel, protocol code, power, two more, then the channel table in MHz. */
function publishRadio([channel, protocol, power, , , table]: string[], host: DriverHost): void {
  const frequencies = parseFrequencyList(table)
  const values = {
    device_radio_channel: integerField(channel),
    device_radio_protocol: integerField(protocol),
    device_radio_power: power?.toUpperCase() || undefined,
    device_radio_freq_table: frequencies.length > 0 ? frequencies : undefined,
  }
  // A short reply such as "5,3" sets channel and protocol only; power and table keep their earlier
  // values.
  for (const [key, value] of Object.entries(values)) {
    if (value !== undefined) host.setDeviceStateValue(key, value)
  }
}
