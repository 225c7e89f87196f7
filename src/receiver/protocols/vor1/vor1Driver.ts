/*
 * Turns the bytes of a vor1 receiver into device state and the app's wishes into its commands.
 * Incoming bytes pass the record framer first: binary records go straight to the host, while text
 * goes through the base class and comes back line by line to the line handler. Replies fill one
 * state object, which the antenna height command and the device info sections read later.
 * Corrections run the other way, through a framer of their own, and leave as checksummed blocks. A
 * reset clears both framers and the state together.
 */
import { tr } from '../../../app/texts.ts'
import { joinBytes } from '../bytes.ts'
import {
  phoneInternetOnly,
  type ReceiverCapabilities,
  type RoverDatalinkOptions,
  withCapabilities,
} from '../capabilities.ts'
import { wrapNmeaSentence } from '../checksums.ts'
import { formatReceiverNumber3 } from '../commandText.ts'
import type {
  DeviceInfoSection,
  DriverHost,
  EncodedCommand,
  ReplyMatcher,
  RoverSetupSettings,
} from '../driver.ts'
import { TextLineReceiverAdapter } from '../genericDriver.ts'
import { toBytes } from '../lineFramer.ts'
import { parseRefStationLog } from '../refStationLog.ts'
import { rtcmBlocks, rtcmFramer } from '../rtcmFrames.ts'
import { infoSection, withUnit } from '../texts/deviceInfo.ts'
import { DecimalRecordFramer } from './recordFramer.ts'
import { applyVor1Reply, emptyVor1State, isAnsweredCommand, parseInsNaviAps } from './vor1Replies.ts'

/** The receiver counts a block's bytes in 16 bits. */
const LONGEST_BLOCK = 65_000

/** VOREV VOR1: lines of text, with binary records of static observations between them. */
export class ReplyAdapterDecimalFramed extends TextLineReceiverAdapter {
  override readonly family = 'vor1'
  readonly #framer = new DecimalRecordFramer()
  readonly #corrections = rtcmFramer()
  #state = emptyVor1State()

  constructor(model: string) {
    super(`VOREV ${model}`)
  }

  /**
   * What is carried from one call to the next is dropped here: unfinished input of both directions
   * and all that was told. Without the new state, the antenna offsets of the last receiver would
   * still be added to pole heights for the next one.
   */
  override reset(): void {
    super.reset()
    this.#framer.reset()
    this.#corrections.reset()
    this.#state = emptyVor1State()
  }

  /**
   * Parts are handled in the order in which the framer gives them, so records and text lines reach
   * the host in the order of the stream.
   */
  override feedBytes(bytes: Uint8Array, host: DriverHost): void {
    for (const part of this.#framer.push(bytes)) {
      if ('record' in part) host.setDeviceStateValue('device_static_raw', part.record)
      else super.feedBytes(part.text, host)
    }
  }

  /**
   * The tilt sentence has to be tested before the general "$" branch: its name is no known reply,
   * so it would be forwarded as an NMEA line there. A "#" or tilt line that can't be parsed is
   * dropped, and so is a line that starts with neither sign.
   */
  override handleLine(line: string, host: DriverHost): void {
    if (line.startsWith('#')) {
      const station = parseRefStationLog(line)
      if (station) host.setDeviceStateValue('device_ref_station', station)
    } else if (line.startsWith('$INS.NAVI')) {
      const solution = parseInsNaviAps(line)
      if (solution) host.setDeviceStateValue('device_ins', solution)
    } else if (line.startsWith('$') && !applyVor1Reply(this.#state, line, host)) {
      // Reached only when the name is no known reply. A known reply with a bad checksum counts as
      // handled and does not get here.
      host.forwardNmeaLine(line)
    }
  }

  override encodeCommand(line: string): EncodedCommand {
    return { outcome: 'send', bytes: toBytes(`${wrapNmeaSentence(line)}\r\n`) }
  }

  override replyMatcher(line: string): ReplyMatcher | undefined {
    const [name] = line.split(',', 1)
    // Questions need no confirmation, and what comes back for VTG is no answer.
    if (!isAnsweredCommand(name) || name.startsWith('get_') || line.includes(',gpvtg')) return undefined
    // The "$" is cut off and the asterisk splits like a comma, so "$YQPZ,ok*5A" gives the name
    // "YQPZ" and the fields "ok" and "5A". A failure word must fill a whole field, in capitals or
    // not.
    return (reply) => {
      const [replyName, ...fields] = reply.slice(1).split(/[,*]/)
      const failed = fields.some((field) => /^(fail(ed)?|err(or)?)$/i.test(field.trim()))
      // A rejection comes under the name "command" and not under that of the line sent, so it is
      // taken to refuse the command now waiting.
      if (replyName === 'command') return failed ? 'refused' : undefined
      // A reply to something else settles nothing, and the wait goes on.
      if (replyName !== name) return undefined
      return failed ? 'refused' : 'accepted'
    }
  }

  override wrapCorrections(bytes: Uint8Array): Uint8Array {
    // Whole frames are packed into blocks before wrapping. The limit of 65,000 stays below the
    // 65,535 that two length bytes can hold, with room for the one byte that the wrapper adds to
    // the count.
    return joinBytes(rtcmBlocks(this.#corrections.push(bytes), LONGEST_BLOCK).map(wrapCorrectionBlock))
  }

  override startupCommands(): string[] {
    // The answers fill the state, such as the antenna offsets that the height command needs. The
    // GGA interval of 1 second set here agrees with the 1000 ms that an empty state starts with;
    // only answers to "get" change that value later.
    return [
      'bt_static,0',
      'YQPZ,1',
      'get_antenna',
      'get_features',
      'hc_gnss_nmea,set,gpgga,1',
      'GPSver',
      'get_PPP',
      'gps,ver',
      'hc_get_imei',
      'get_RTK_TIMEOUT',
      'gnss_cuf,get',
      'limit_check,status',
      'get_INS_infor',
    ]
  }

  /** The receiver tells its battery level only when asked. */
  override startupQueries(): string[] {
    return ['SYDL']
  }
  override pollCommands(): string[] {
    return ['SYDL']
  }
  override pollIntervalMs(): number {
    return 60_000
  }

  override antennaQueries(): string[] {
    return ['get_antenna']
  }

  override antennaHeightCommand(heightM: number): string | undefined {
    // Written as a negation so that NaN is turned down too, along with zero and negative heights.
    if (!(heightM > 0)) return undefined
    const { antennaHeightMm, antennaL1OffsetMm } = this.#state
    // Both lengths are needed. With only one of them the sum would be wrong, so the height then
    // goes out without an offset.
    const known = antennaHeightMm !== undefined && antennaL1OffsetMm !== undefined
    // Offsets are in millimetres, the height in metres: 50 mm and 30 mm make 0.08 m, so a pole of
    // 1.8 m is sent as 1.88 m.
    const offsetM = known ? (antennaHeightMm + antennaL1OffsetMm) / 1000 : 0
    return `set_INS_AntennaHeight,${formatReceiverNumber3(heightM + offsetM)}`
  }

  override capabilities(): ReceiverCapabilities {
    return withCapabilities(
      'powerOff',
      'batteryStatus',
      'roverSettings',
      'tiltData',
      'staticMenu',
      'deviceInfoMenu',
      'rtkReset',
      'nmeaSettings',
      'satelliteSettings',
    )
  }

  override settingOptions(): RoverDatalinkOptions {
    // The spread comes first so that the fields after it win. The "ppp" datalink is the one for
    // which the rover commands add a set_PPP line.
    return {
      ...phoneInternetOnly,
      datalinks: ['phoneInternet', 'ppp'],
      cutoffChoicesDeg: [0, 3, 5, 10, 15, 20, 25, 30],
      diffDelayChoicesS: [5, 10, 15, 30, 60, 120],
      ppkRecordingOffered: true,
      pppTypes: ['B2B', 'E6', 'RXN'],
    }
  }

  override deviceInfoQueries(): string[] {
    // The startup list without its bt_static, YQPZ and hc_gnss_nmea lines, so that reading the
    // information again does not repeat those. The battery level is not asked for here, as polling
    // brings it.
    return [
      'get_antenna',
      'get_features',
      'GPSver',
      'gps,ver',
      'get_PPP',
      'hc_get_imei',
      'get_RTK_TIMEOUT',
      'gnss_cuf,get',
      'limit_check,status',
      'get_INS_infor',
    ]
  }

  override deviceInfoSections(): DeviceInfoSection[] {
    const state = this.#state
    // A length not told gives an empty text, while 0 is a real value and is shown.
    const millimetres = (mm?: number) => (mm === undefined ? '' : `${formatReceiverNumber3(mm)} mm`)
    // The template turns the flag into a key, so undefined finds its own empty entry and is not
    // mistaken for "Unsupported".
    const ppp = { true: 'Supported', false: 'Unsupported', undefined: '' }[`${state.pppSupported}`]
    return [
      infoSection(
        tr('Basic information', 'اطلاعات پایه'),
        [tr('Device SN', 'شماره سریال دستگاه'), state.serialNumber],
        [tr('Device Firmware', 'میان‌افزار دستگاه'), state.deviceFirmware],
        [tr('GNSS Firmware', 'میان‌افزار GNSS'), state.gnssFirmware],
        [tr('Sensor Version', 'نسخه سنسور'), state.sensorVersion],
        [tr('RTK Status', 'وضعیت RTK'), state.rtkStatus],
        [tr('Battery Power', 'شارژ باتری'), withUnit(String(state.batteryPercent ?? ''), '%')],
        [tr('Features', 'قابلیت‌ها'), state.features],
        ['PPP', ppp],
      ),
      infoSection(
        tr('Antenna parameters', 'پارامترهای آنتن'),
        [tr('Model', 'مدل'), state.antennaModel],
        ['R', millimetres(state.antennaRadiusMm)],
        ['H', millimetres(state.antennaHeightMm)],
        ['HL1', millimetres(state.antennaL1OffsetMm)],
      ),
      infoSection(
        'IMU',
        [tr('IMU Make', 'سازنده IMU'), state.imuMake],
        [tr('IMU Version', 'نسخه IMU'), state.imuVersion],
      ),
    ]
  }

  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    // An empty PPP type falls back to B2B, as does a missing one. The set_PPP line is left out for
    // every other datalink.
    return [
      `gnss_cuf,${settings.cutoffDeg}`,
      `set_RTK_TIMEOUT,${settings.diffDelayS}`,
      `bt_static,${settings.ppkRecording ? 1 : 0}`,
      ...(settings.datalink === 'ppp' ? [`set_PPP,1,${settings.pppType || 'B2B'}`] : []),
      'YQPZ,1',
    ]
  }

  /**
   * Gives finished bytes, framed just as encodeCommand does it, so they must not be encoded again.
   * The RTK reset below gives a plain line that still needs it.
   */
  override powerOffCommand(): Uint8Array {
    return toBytes(`${wrapNmeaSentence('GBJSJ,1')}\r\n`)
  }

  override rtkResetCommand(): string {
    return 'gnss_reset,start'
  }
}

/** "$$GI", the length of all up to the XOR, 02, the frames, an XOR over all before it, CR LF. */
function wrapCorrectionBlock(frames: Uint8Array): Uint8Array {
  // Counts the 02 byte with the frames, but not the header. The low byte goes first, and
  // Uint8Array.of keeps only the lowest 8 bits: 299 bytes of frames give 300, written as 44 and 1.
  const length = frames.length + 1
  const block = joinBytes([toBytes('$$GI'), Uint8Array.of(length, length >>> 8, 2), frames])
  const checksum = block.reduce((sum, byte) => sum ^ byte, 0)
  return joinBytes([block, Uint8Array.of(checksum, 13, 10)])
}
