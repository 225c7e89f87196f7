/*
 * Turns the text lines of an ATLAS receiver into live values on the host, and set-up requests into
 * command lines. A received line goes to a parser by its prefix; the "#" replies pass through
 * `#readReply`, and the answers to GET through `#readValue`, which also keeps them. The device
 * information, the rover's id, the antenna height and the meaning of the network byte counter are
 * later drawn from these kept answers, so they depend on GET commands sent before. A reset forgets
 * what was kept, and the start-up and poll commands fill it again.
 */
import type { TextPair } from '../../../app/texts.ts'
import { type ReceiverCapabilities, type RoverDatalinkOptions, withCapabilities } from '../capabilities.ts'
import { separatorProblem } from '../commandText.ts'
import type {
  CasterAddress,
  DeviceInfoSection,
  DriverHost,
  EncodedCommand,
  ReplyMatcher,
  RoverSetupSettings,
} from '../driver.ts'
import { checkedFields, integerField } from '../fields.ts'
import {
  antennaOf,
  correctionLine,
  type FlatReply,
  flatReply,
  flatReplyMatcher,
  phaseCentreOffsetM,
  publishFlatValue,
} from '../flat/flatReplies.ts'
import { TextLineReceiverAdapter } from '../genericDriver.ts'
import { parseInsNaviFlat } from '../insNavi.ts'
import { toBytes } from '../lineFramer.ts'
import type { AntennaRecord } from '../records.ts'
import { parseRefStationLog } from '../refStationLog.ts'
import { ReplyValues } from '../replyValues.ts'
import { SatelliteSnrAccumulator } from '../satelliteSnr.ts'
import { atlasInfoSections } from './atlasInfo.ts'
import { atlasRoverCommands, atlasRoverOptions } from './atlasRover.ts'
import { parseInsCal } from './poleCalibration.ts'
import { parsePpkMarkerReply } from './ppkMarkerEvent.ts'

/** The receiver takes corrections in lines of at most so many bytes. */
const CORRECTION_PIECE = 512

/**
 * Goes out at start-up and as the periodic query; `#readReply` knows the answer by SET and HEART.
 */
const HEARTBEAT = 'SET,HEART,60'
const CANCEL_POLE_CALIBRATION = 'SET,INS.INSTALLANGLE,CANCLE'

/** Sentences that other sentences say better. */
const ignoredSentences = /^\$(GPSAU|GPSAV|GPDOP|PPK,)/

/** ATLAS receivers: the flat dialect, with a heartbeat, pole calibration and PPK markers of their own. */
export class ReplyAdapterBestPos extends TextLineReceiverAdapter {
  override readonly family = 'atlas'
  readonly #model: string
  /**
   * Answers to GET by key, the values joined with commas.
   */
  readonly #values = new ReplyValues()
  readonly #satellites = new SatelliteSnrAccumulator()
  #confirmedCorrections = 0
  /**
   * Undefined until the receiver has answered GET,ANTENNA.
   */
  #antenna: AntennaRecord | undefined
  /**
   * Third value of the ROVER reply; while it is empty, the serial number takes its place in the
   * rover set-up.
   */
  #roverId = ''

  constructor(model: string) {
    super(`ATLAS ${model}`)
    this.#model = model
  }

  /**
   * Values of one receiver must not show up as those of the next, so everything learned goes; only
   * the model stays, as it came with the constructor.
   */
  override reset(): void {
    super.reset()
    this.#values.clear()
    this.#satellites.reset()
    this.#confirmedCorrections = 0
    this.#antenna = undefined
    this.#roverId = ''
  }

  /** What the receiver last told of a key, for example "WLAN0": its values with "," between; '' for nothing. */
  replyValue(key: string): string {
    return this.#values.get(key)
  }

  override handleLine(line: string, host: DriverHost): void {
    // A parser gives undefined for a line it can't read; the last good value then stays in place.
    const publish = (key: string, value: unknown) => {
      if (value !== undefined) host.setDeviceStateValue(key, value)
    }
    // The order matters: "#REFSTATIONA" also begins with "#", and the last branch would forward
    // the INS, calibration and SNR sentences as ordinary NMEA.
    if (line.startsWith('#REFSTATIONA')) publish('device_ref_station', parseRefStationLog(line))
    else if (line.startsWith('#')) this.#readReply(line, host)
    else if (line.startsWith('$INS.NAVI')) publish('device_ins', parseInsNaviFlat(line))
    else if (line.startsWith('$INS.CAL')) publish('device_pole_cal', parseInsCal(line))
    else if (line.startsWith('$GPSNR')) publish('device_snr_table', this.#satellites.add(line))
    else if (line.startsWith('$') && !ignoredSentences.test(line)) host.forwardNmeaLine(line)
  }

  #readReply(line: string, host: DriverHost): void {
    const fields = checkedFields(line)
    if (!fields) return
    const reply = flatReply(fields)
    // Acknowledged corrections are only counted. They return early, so that they neither replace
    // the last reply nor reach `replyReceived`.
    if (reply.verb === 'INPUT' && reply.key === 'DIFFERENCE') {
      if (reply.verdict === 'OK') host.setDeviceStateValue('device_corr_ack', ++this.#confirmedCorrections)
      return
    }
    // A confirmed heartbeat would overwrite the last reply again and again. One that isn't
    // confirmed is still shown.
    const isHeartbeat = reply.verb === 'SET' && reply.key === 'HEART' && reply.verdict === 'OK'
    if (!isHeartbeat) host.setDeviceStateValue('device_last_reply', line)
    if (reply.verb === 'PPK') {
      const event = parsePpkMarkerReply(fields)
      if (event) host.setDeviceStateValue('device_ppk_marker', event)
    } else if (reply.verb === 'GET' && reply.verdict !== 'ERROR' && reply.values.length > 0) {
      this.#readValue(reply, line, host)
    }
    // Comes last, so that the values of the reply are already published when the host hears of it.
    host.replyReceived(line)
  }

  /**
   * Needs at least one value, which the caller has checked: `values[0]` and the last value are
   * read without a test.
   */
  #readValue(reply: FlatReply, line: string, host: DriverHost): void {
    const { key, values, verdict } = reply
    // The list is the last value. It goes out on its own and is not kept with the other answers.
    if (key === 'MOUNTPOINTLIST') {
      if (verdict === 'OK')
        host.setDeviceStateValue('device_mountpoint_list', values[values.length - 1].trim())
      return
    }
    this.#values.set(key, values.join(','))
    // Before the value is out: who hears of it asks for the height command.
    if (key === 'ANTENNA') this.#antenna = antennaOf(values)
    publishFlatValue(reply, host)
    switch (key) {
      case 'POWER.SOURCE': {
        // Any other word leaves the charging state as it was.
        const source = values[0].trim().toUpperCase()
        if (source === 'BATTERY' || source === 'EXTEND') {
          host.setDeviceStateValue('device_battery_charging', source === 'EXTEND')
        }
        break
      }
      case 'PPK':
        host.setDeviceStateValue('device_ppk', values[0] === 'ENABLE')
        break
      case 'STATIC_STATE':
        host.setDeviceStateValue('device_static_state', line)
        break
      case 'STATE':
        // STATE names its subject in the first value: STATIC shares the live value of
        // STATIC_STATE, NETWORK carries a byte count in the second.
        if (values[0] === 'STATIC') host.setDeviceStateValue('device_static_state', line)
        else if (values[0] === 'NETWORK') this.#publishNetworkBytes(integerField(values[1]), host)
        break
      case 'ROVER': {
        // The values 10, 30 and 7 give a cut-off of 10 degrees, a delay of 30 s and the rover id
        // "7". A missing or blank id keeps the one known before.
        const [cutoffDeg, diffDelayS] = values.map(integerField)
        if (cutoffDeg !== undefined) host.setDeviceStateValue('device_cutoff_angle', cutoffDeg)
        if (diffDelayS !== undefined) host.setDeviceStateValue('device_diff_delay', diffDelayS)
        this.#roverId = values[2]?.trim() || this.#roverId
      }
    }
  }

  /** One counter serves both directions: a base sends corrections, a rover receives them. */
  #publishNetworkBytes(bytes: number | undefined, host: DriverHost): void {
    // Until the receiver has told its mode, the bytes count as received.
    const isBase = this.#values.get('MODE').trim().toUpperCase() === 'BASE'
    if (bytes !== undefined) {
      host.setDeviceStateValue(isBase ? 'device_corr_tx_bytes' : 'device_corr_rx_bytes', bytes)
    }
  }

  override encodeCommand(line: string): EncodedCommand {
    // The line break in front ends whatever unfinished text stands before the command in the
    // stream.
    return { outcome: 'send', bytes: new TextEncoder().encode(`\r\n${line}\r\n`) }
  }

  override replyMatcher(line: string): ReplyMatcher | undefined {
    const matcher = flatReplyMatcher(line)
    if (matcher && line.startsWith('PPK,')) matcher.silenceIsFine = false
    return matcher
  }

  /**
   * 1100 bytes become three correction lines, of 512, 512 and 76 bytes; no bytes give no line.
   */
  override wrapCorrections(bytes: Uint8Array): Uint8Array {
    let lines = ''
    for (let start = 0; start < bytes.length; start += CORRECTION_PIECE) {
      lines += correctionLine([bytes.subarray(start, start + CORRECTION_PIECE)])
    }
    return toBytes(lines)
  }

  override reportsCorrectionAcks(): boolean {
    return true
  }

  /**
   * UNLOG,ALL has to stand before the LOG lines, or it would stop the output they have just asked
   * for.
   */
  override startupCommands(): string[] {
    return [
      'GET,ALL',
      HEARTBEAT,
      'UNLOG,ALL',
      'LOG,GGA,ONTIME,1',
      'LOG,GSA,ONTIME,1',
      'LOG,GST,ONTIME,1',
      'LOG,ZDA,ONTIME,1',
      'LOG,GSV,ONTIME,5',
      'LOG,VTG,ONTIME,1',
      'LOG,REFSTATION,ONTIME,5',
      'LOG,SNR,ONTIME,5',
      'LOG,INS.NAVI,ONTIME,0.2',
      'GET,MODE',
      'GET,DATALINK',
    ]
  }

  override pollCommands(): string[] {
    return ['GET,POWER.SOURCE', 'GET,POWER.BATTERYLEVEL', 'GET,MODE', 'GET,DATALINK']
  }

  /** The receiver waits 60 s for the next one; twice as often, one may get lost. */
  override periodicQuery(): string {
    return HEARTBEAT
  }

  override periodicQueryIntervalMs(): number {
    return 30_000
  }

  override antennaQueries(): string[] {
    return ['GET,ANTENNA']
  }

  /**
   * Adds the antenna's phase-centre offset: 1.8 m with an offset of 0.07 m gives
   * "SET,INS.ANTHEIGHT,1.8700". Zero, a negative height or NaN gives no command.
   */
  override antennaHeightCommand(heightM: number): string | undefined {
    return heightM > 0 ? this.#phaseCentreCommand(heightM + phaseCentreOffsetM(this.#antenna)) : undefined
  }

  /**
   * Expects the height of the phase centre. The pole calibration passes such a height already, so
   * the offset must not be added here.
   */
  #phaseCentreCommand(heightM: number): string {
    return `SET,INS.ANTHEIGHT,${heightM.toFixed(4)}`
  }

  override capabilities(): ReceiverCapabilities {
    return atlasCapabilities
  }

  override settingOptions(): RoverDatalinkOptions {
    return atlasRoverOptions
  }

  override deviceInfoSections(): DeviceInfoSection[] {
    return atlasInfoSections((key) => this.#values.get(key), this.#model)
  }

  override roverSettingsProblem(settings: Partial<RoverSetupSettings>): TextPair | undefined {
    // Settings go into comma-separated lines as they are; a comma inside one would shift the
    // fields behind it.
    return separatorProblem(settings, ',*')
  }

  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    if (this.roverSettingsProblem(settings)) return []
    return atlasRoverCommands(settings, this.#roverId || this.#values.get('SERIAL'))
  }

  /**
   * Ready bytes instead of a command line, so it brings the line breaks that `encodeCommand` would
   * add.
   */
  override powerOffCommand(): Uint8Array {
    return toBytes('\r\nSET,POWEROFF\r\n')
  }

  override mountpointListCommands({ host, port, user, password }: CasterAddress): string[] {
    // Borrows the check of the rover settings, because host, user and password stand in a
    // comma-separated line here too.
    if (this.roverSettingsProblem({ ntripHost: host, ntripUser: user, ntripPassword: password })) return []
    return ['SET,DATALINK,NETWORK', `GET,MOUNTPOINTLIST,${host},${port},${user},${password}`]
  }

  /** The receiver dials in first. */
  override mountpointListTimeoutMs(): number {
    return 60_000
  }

  override mountpointListRetryIntervalMs(): number {
    return 20_000
  }

  override poleCalibrationQueries(): string[] {
    // Of the commands in this class, only those for start-up switch GSV and GSA on again.
    return ['LOG,INS.NAVI,ONTIME,0.2', CANCEL_POLE_CALIBRATION, 'UNLOG,GSV', 'UNLOG,GSA']
  }

  /** Takes the height of the phase centre. */
  override poleCalibrationStartCommands(heightM: number): string[] {
    // The height goes out before CALIBRATE, so that the run starts with it.
    return [
      'LOG,INS.NAVI,ONTIME,0.2',
      'UNLOG,GSV',
      'UNLOG,GSA',
      this.#phaseCentreCommand(heightM),
      'SET,INS.INSTALLANGLE,CALIBRATE',
    ]
  }

  override poleCalibrationCancelCommand(): string {
    return CANCEL_POLE_CALIBRATION
  }
}

/**
 * Defined below the class that uses it, which works because `capabilities()` reads it only when
 * called, after the module has loaded. What isn't named here is false.
 */
const atlasCapabilities = withCapabilities(
  'powerOff',
  'batteryStatus',
  'roverSettings',
  'deviceInternet',
  'tiltData',
  'staticMenu',
  'baseMenu',
  'deviceInfoMenu',
  'mountpointList',
  'ppkMarkers',
  'poleCalibration',
)
