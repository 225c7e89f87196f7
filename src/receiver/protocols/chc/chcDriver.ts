/*
 * Connects a CHC receiver's byte stream and its binary command set to the app's generic driver
 * interface. Incoming bytes go through the splitter; text lines may reach the host as NMEA, while
 * setting items update one state object that the menus, capabilities, device information and
 * command building read later. Outgoing "hc:" lines are translated to messages, built, and framed
 * by the encoder. Translation needs values from that state, such as the GNSS time, so some
 * commands are refused until the receiver has reported them.
 */
import { joinTexts, type Text, tr } from '../../../app/texts.ts'
import { joinBytes } from '../bytes.ts'
import {
  phoneInternetOnly,
  type ReceiverCapabilities,
  type RoverDatalinkOptions,
  withCapabilities,
} from '../capabilities.ts'
import {
  type DeviceInfoSection,
  type DriverHost,
  type EncodedCommand,
  ReceiverDriver,
  type ReplyMatcher,
  type RoverSetupSettings,
  type WifiLink,
} from '../driver.ts'
import { infoSection } from '../texts/deviceInfo.ts'
import { uint32 } from './binary.ts'
import { type HcCommandContext, translateHcCommand } from './commandTranslator.ts'
import { ChcFrameSplitter } from './frameSplitter.ts'
import { buildChcMessage, ChcFrameEncoder, chcItem, isWriteCode, LARGEST_ITEM } from './messages.ts'
import {
  buildHcRadioParameterPackets,
  buildHcRadioRolePacket,
  chcRadioProtocols,
  hcRadioSettingsFromReport,
} from './radioCommands.ts'
import {
  applyChcSettingItems,
  CHC_REPLY_OK,
  type ChcReceiverState,
  chcReplyStart,
  emptyChcState,
  solutionStatusName,
} from './settingItems.ts'

const CORRECTIONS = 0x1504

/** CHC receivers: NMEA lines and binary messages in one stream, commanded with "hc:" lines. */
export class ChcProtocolAdapter extends ReceiverDriver {
  override readonly family = 'chc'
  readonly #model: string
  readonly #splitter = new ChcFrameSplitter()
  readonly #encoder = new ChcFrameEncoder()
  /**
   * Updated in place by incoming items and by PPK commands, and replaced as a whole on reset, so
   * read it afresh instead of keeping a reference.
   */
  #state: ChcReceiverState = emptyChcState()
  /**
   * 0 means that no session number has been drawn yet.
   */
  #heartbeatSession = 0
  #heartbeatCount = 0

  constructor(model: string) {
    super()
    this.#model = model
  }

  displayName(): string {
    return this.#state.partNumber ? `CHC ${this.#model} (${this.#state.partNumber})` : `CHC ${this.#model}`
  }

  /**
   * After this the next heartbeat draws a new session number and counts from 0 again, and markers
   * are refused until a new position arrives.
   */
  reset(): void {
    this.#splitter.reset()
    this.#state = emptyChcState()
    this.#heartbeatSession = 0
    this.#heartbeatCount = 0
  }

  feedBytes(bytes: Uint8Array, host: DriverHost): void {
    for (const part of this.#splitter.splitChcStream(bytes)) {
      if ('line' in part) this.handleLine(part.line, host)
      else applyChcSettingItems(this.#state, part.items, host)
    }
  }

  handleLine(line: string, host: DriverHost): void {
    // A line without both the leading "$" and a "*" is dropped here; the checksum itself is not
    // compared.
    if (line.startsWith('$') && line.includes('*')) host.forwardNmeaLine(line)
  }

  encodeCommand(line: string): EncodedCommand {
    // Drawn before translation, because the context built below carries it into the message. The
    // result lies in 1 to 0x7fffffff, so it can't collide with the 0 that means "none yet".
    if (line === 'hc:hb' && this.#heartbeatSession === 0) {
      this.#heartbeatSession = 1 + Math.floor(Math.random() * 0x7fffffff)
    }
    const messages = translateHcCommand(line, this.#commandContext())?.map(buildChcMessage)
    // An unknown line gives no list, which also lands here. One message that can't be built
    // refuses the whole line before anything is encoded, so the counters and PPK state below stay
    // untouched.
    if (!messages?.every((message) => message !== undefined)) {
      return { outcome: 'refused', reason: this.#refusalReason(line) }
    }
    // Raised after the message is built: the first heartbeat of a session carries 0, the second 1.
    if (line === 'hc:hb') this.#heartbeatCount++
    if (line.startsWith('hc:ppk:')) {
      // A start line begins a new count from 0. A stop line ends the counting but keeps the total,
      // which its message has already taken from the context.
      this.#state.ppkCounting = line !== 'hc:ppk:stop'
      if (this.#state.ppkCounting) this.#state.ppkEpochs = 0
    }
    return { outcome: 'send', bytes: joinBytes(messages.map((message) => this.#encoder.encode(message))) }
  }

  #refusalReason(line: string): Text {
    // A missing GNSS time takes precedence over a bad height or name as the reason given for a PPK
    // line.
    return line.startsWith('hc:ppk:') && !this.#commandContext().gnssTime
      ? tr('The receiver has not sent a position yet', 'گیرنده هنوز موقعیتی نفرستاده است')
      : joinTexts(tr('The receiver does not take this command: ', 'گیرنده این فرمان را نمی‌پذیرد: '), line)
  }

  #commandContext(): HcCommandContext {
    const { gnssWeek: week, gnssSecondsOfWeek: secondsOfWeek, ppkEpochs } = this.#state
    // Compared with undefined, since 0 is a valid second of the week. Both parts must be known for
    // the time to count.
    return {
      heartbeatSession: this.#heartbeatSession,
      heartbeatCount: this.#heartbeatCount,
      wifiActive: this.wifiActive,
      gnssTime: week === undefined || secondsOfWeek === undefined ? undefined : { week, secondsOfWeek },
      ppkEpochs,
    }
  }

  /** The receiver confirms what is written with the number of the setting or the reference of the message. */
  override replyMatcher(line: string): ReplyMatcher | undefined {
    // Translating again changes no counters. Only the first message is matched, so the query
    // behind a tilt command is left out.
    const [message] = translateHcCommand(line, this.#commandContext()) ?? []
    if (!message || !isWriteCode(message.commandCode)) return undefined
    const ids = [message.reference, ...message.items.map(({ id }) => id)]
    // Undefined means the reply belongs to something else; a reply with a matching start but
    // another ending counts as a refusal.
    return (reply) => {
      if (!ids.some((id) => reply.startsWith(chcReplyStart(id)))) return undefined
      return reply.endsWith(CHC_REPLY_OK) ? 'accepted' : 'refused'
    }
  }

  override wrapCorrections(bytes: Uint8Array): Uint8Array {
    const frames: Uint8Array[] = []
    // The 4 bytes are the length written before each piece, so prefix and data together stay
    // within LARGEST_ITEM. Input one byte longer than a piece gives two frames, the second
    // carrying a single byte.
    const largestPiece = LARGEST_ITEM - 4
    for (let start = 0; start < bytes.length; start += largestPiece) {
      const piece = bytes.subarray(start, start + largestPiece)
      const items = [chcItem(CORRECTIONS, uint32(piece.length), piece)]
      frames.push(this.#encoder.encode(buildChcMessage({ commandCode: 50, reference: 0, items })!))
    }
    return joinBytes(frames)
  }

  /**
   * The digits after "hc:q:" are hexadecimal: "hc:q:31c" asks for item 0x031c.
   */
  override startupCommands(): string[] {
    return [
      'hc:model',
      'hc:devcode',
      'hc:q:332',
      'hc:q:31c',
      'hc:q:306',
      'hc:q:307',
      'hc:q:310',
      'hc:q:323',
      'hc:q:1605',
      'hc:tilt?',
      'hc:hb',
      'hc:nmea:9',
      'hc:pos:9',
      'hc:status',
      'hc:q:304',
      'hc:radio:info',
      'hc:radio:channels',
      'hc:rec:status',
    ]
  }

  override pollCommands(): string[] {
    return ['hc:status', 'hc:q:304', 'hc:rec:status']
  }

  override periodicQuery(): string {
    return 'hc:hb'
  }

  override antennaQueries(): string[] {
    return ['hc:q:323']
  }

  /** The height goes with the tilt sensor's switch: without the sensor the receiver needs none. */
  override antennaHeightCommand(heightM: number): string | undefined {
    // An unreported tilt state gives no command, just as a sensor that is off does.
    return this.#state.tiltState?.imuOn ? tiltOnLine(heightM) : undefined
  }

  override tiltOnCommand(heightM: number): string | undefined {
    // The strict comparison keeps an unreported state apart from "off": only a sensor known to be
    // off is switched on.
    return this.#state.tiltState?.imuOn === false ? tiltOnLine(heightM) : undefined
  }

  override wifiLink(): WifiLink {
    return { port: 1212 }
  }

  /**
   * The tilt entry follows the reported state, so the answer can change during a connection and
   * has to be asked for again.
   */
  override capabilities(): ReceiverCapabilities {
    return {
      ...withCapabilities(
        'powerOff',
        'batteryStatus',
        'roverSettings',
        'internalRadio',
        'staticMenu',
        'baseMenu',
        'deviceInfoMenu',
        'ppkMarkers',
      ),
      tiltData: this.#state.tiltState !== undefined,
    }
  }

  override settingOptions(): RoverDatalinkOptions {
    // The later keys replace those of the phone-only defaults, so their order matters. The
    // frequencies are those in the state at the time of the call.
    return {
      ...phoneInternetOnly,
      datalinks: ['phoneInternet', 'internalRadio'],
      cutoffChoicesDeg: [0, 5, 10, 15, 20],
      radioFrequenciesMhz: this.#state.radioPlan.frequencyTableMhz,
      radioProtocols: chcRadioProtocols,
    }
  }

  override deviceInfoQueries(): string[] {
    return ['hc:q:306', 'hc:q:307', 'hc:q:310', 'hc:q:316', 'hc:q:304']
  }

  override deviceInfoSections(): DeviceInfoSection[] {
    const state = this.#state
    // Unreported values become empty text, while a reported 0 is still shown.
    const status = state.solutionStatus === undefined ? '' : solutionStatusName(state.solutionStatus)
    return [
      infoSection(
        tr('Receiver', 'گیرنده'),
        [tr('Serial number', 'شماره سریال'), state.serialNumber],
        [tr('Part number', 'شماره قطعه'), state.partNumber],
        [tr('Firmware', 'میان‌افزار'), state.firmware],
        [tr('Firmware build', 'بیلد میان‌افزار'), state.firmwareBuild],
        [tr('Firmware (second component)', 'میان‌افزار (بخش دوم)'), state.firmwareSecond],
        [tr('Machine type', 'نوع دستگاه'), String(state.machineType ?? '')],
        // None of the known items tells it.
        [tr('Accepted software brands', 'برندهای نرم‌افزاری پذیرفته‌شده'), ''],
      ),
      infoSection(
        tr('Solution', 'حل موقعیت'),
        [tr('Status', 'وضعیت'), status],
        [tr('Differential age', 'سن تصحیح'), String(state.differentialAge ?? '')],
      ),
    ]
  }

  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    const elevationMask = `hc:elev:${settings.cutoffDeg}`
    if (settings.datalink !== 'internalRadio') return ['hc:wm:rover-phone', elevationMask, 'hc:status']
    // Channels count from 1: channel 3 reads table index 2. The default 0 reads index -1, which
    // yields undefined, so no frequency is chosen. An explicit frequency wins over the channel.
    const { radioChannel = 0, radioFrequencyMhz, radioProtocol: protocolCode } = settings
    const frequencyMhz = radioFrequencyMhz ?? this.#state.radioPlan.frequencyTableMhz[radioChannel - 1]
    const radio = hcRadioSettingsFromReport(this.#state.radioPlan, { frequencyMhz, protocolCode })
    // The queries come last so that they ask for the state after the settings have been sent.
    return [
      ...buildHcRadioParameterPackets(radio, false),
      buildHcRadioRolePacket('rover'),
      elevationMask,
      'hc:status',
      'hc:radio:info',
    ]
  }

  override powerOffCommand(): Uint8Array | undefined {
    const command = this.encodeCommand('hc:poweroff')
    return command.outcome === 'send' ? command.bytes : undefined
  }

  override ppkMarkerStartCommand(pointName: string, antennaHeightM: number): string {
    // The name goes last because it may contain colons: 1.8 and "P:1" give
    // "hc:ppk:start:1.8000:P:1", which the translator splits at the first colon after the height.
    return `hc:ppk:start:${antennaHeightM.toFixed(4)}:${pointName}`
  }

  /**
   * Carries no epoch count; encodeCommand supplies that from the state.
   */
  override ppkMarkerFinishCommand(): string {
    return 'hc:ppk:stop'
  }
}

/**
 * Zero, negative and NaN heights give no command. A height of 2 gives "hc:tilt:on:2.0000".
 */
function tiltOnLine(heightM: number): string | undefined {
  return heightM > 0 ? `hc:tilt:on:${heightM.toFixed(4)}` : undefined
}
