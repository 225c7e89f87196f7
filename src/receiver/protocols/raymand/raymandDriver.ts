/*
 * Connects the app's receiver interface to this protocol. Incoming bytes pass through the frame
 * splitter, are decoded and applied to one state object, which the capabilities, options and polls
 * then read. Outgoing text lines are encoded against the same state, while corrections and the
 * power-off message are built as frames directly. Because replies and commands share that state,
 * reset replaces it together with the splitter's buffer, so that nothing of an earlier session
 * counts.
 */
import { fromBinary } from '@bufbuild/protobuf'
import { realText } from '../../../app/numbers.ts'
import { joinBytes } from '../bytes.ts'
import { type ReceiverCapabilities, type RoverDatalinkOptions, withCapabilities } from '../capabilities.ts'
import {
  type CasterAddress,
  type DriverHost,
  type EncodedCommand,
  ReceiverDriver,
  type RoverSetupSettings,
} from '../driver.ts'
import { encodeInput } from './apiInput.ts'
import { encodeRaymandCommand } from './commands.ts'
import { activeCasterUpload, simOffCommand } from './configs.ts'
import { raymandFrameSplitter } from './frames.ts'
import { IRO_G3B } from './model.ts'
import { radioOptions } from './radioOptions.ts'
import { type ApiOutput, ApiOutputSchema, RadioModule } from './raymand_pb.ts'
import { newRaymandState } from './state.ts'
import { applyRaymandStatus, RAW_LOG_MODE_KEY } from './status.ts'

/** Bytes of corrections in one message. */
const CORRECTION_PIECE = 128
/**
 * Limits for statusPollCommands, so that a receiver that doesn't answer isn't asked without end.
 */
const MOST_SYNC_REQUESTS = 6
const MOST_RAW_LOG_MODE_REQUESTS = 3

/** Raymand receivers: messages of a protocol-buffers API in frames, commanded with short text lines. */
export class RaymandStatusApplier extends ReceiverDriver {
  override readonly family = 'raymand'
  readonly #model: string
  readonly #splitter = raymandFrameSplitter()
  /**
   * Not readonly, because reset puts a new object here; code must read it through this field and
   * not hold on to an old one.
   */
  #state = newRaymandState()

  constructor(model: string) {
    super()
    this.#model = model
  }

  displayName(): string {
    const { modelName } = this.#state
    return modelName ? `RAYMAND ${modelName}` : `RAYMAND gnsscore (${this.#model})`
  }

  /**
   * A half-received frame goes too, and the request counters return to their first values, so
   * polling can begin again.
   */
  reset(): void {
    this.#splitter.reset()
    this.#state = newRaymandState()
  }

  /**
   * One chunk can complete several frames or none; the splitter keeps the rest for the next call.
   */
  feedBytes(bytes: Uint8Array, host: DriverHost): void {
    for (const payload of this.#splitter.push(bytes)) {
      const message = readOutput(payload)
      if (message) applyRaymandStatus(this.#state, host, message)
    }
  }

  /** The receiver sends no lines of text. */
  handleLine(): void {}

  /**
   * The state goes along because encoding can change it: starting a marker, for one, stores the
   * new file name and rate there.
   */
  encodeCommand(line: string): EncodedCommand {
    return encodeRaymandCommand(this.#state, line)
  }

  override wrapCorrections(bytes: Uint8Array): Uint8Array {
    const frames: Uint8Array[] = []
    // 300 bytes become frames of 128, 128 and 44.
    for (let at = 0; at < bytes.length; at += CORRECTION_PIECE) {
      frames.push(encodeInput({ rtcmData: bytes.subarray(at, at + CORRECTION_PIECE) }))
    }
    return joinBytes(frames)
  }

  override startupCommands(): string[] {
    return ['$SYNC']
  }

  /** Asks again for what the receiver has not told yet. */
  override statusPollCommands(): string[] {
    // Asking for the polls doesn't raise the counters; they grow when a returned line is encoded.
    const state = this.#state
    // Device information and GNSS configuration must both have arrived before the raw log mode is
    // asked for, so $SYNC comes first, at most six times.
    if (!state.deviceInfoReceived || !state.configs.gnssConfig) {
      return state.syncRequests < MOST_SYNC_REQUESTS ? ['$SYNC'] : []
    }
    const asksMode = state.rawLogMode === undefined && state.rawLogModeRequests < MOST_RAW_LOG_MODE_REQUESTS
    return asksMode ? [`kv_get:${RAW_LOG_MODE_KEY}`] : []
  }

  override periodicQuery(): string {
    return 'heartbeat'
  }
  override periodicQueryIntervalMs(): number {
    return 10_000
  }

  override deviceInfoQueries(): string[] {
    return ['$SYNC']
  }

  override antennaQueries(): string[] {
    return ['$SYNC']
  }

  /**
   * Heights of zero or below give no command.
   */
  override antennaHeightCommand(heightM: number): string | undefined {
    return heightM > 0 ? `antenna:${realText(heightM)}` : undefined
  }
  override reportsAntennaHeight(): boolean {
    return true
  }

  override capabilities(): ReceiverCapabilities {
    const { hasModem, hasImu } = this.#state
    return {
      ...withCapabilities(
        'powerOff',
        'batteryStatus',
        'roverSettings',
        'staticMenu',
        'baseMenu',
        'deviceInfoMenu',
        'rtkReset',
        'ppkMarkers',
        'rawData',
      ),
      deviceInternet: hasModem,
      mountpointList: hasModem,
      internalRadio: this.#hasRadio,
      tiltData: hasImu,
    }
  }

  get #hasRadio(): boolean {
    return this.#state.radioModule !== RadioModule.NONE
  }

  override settingOptions(): RoverDatalinkOptions {
    return {
      datalinks: [
        'phoneInternet',
        ...(this.#hasRadio ? (['internalRadio'] as const) : []),
        ...(this.#state.hasModem ? (['deviceInternet'] as const) : []),
      ],
      cutoffChoicesDeg: [0, 5, 10, 15, 20, 25, 30],
      diffDelayChoicesS: [5, 10, 20, 30, 60],
      ppkRecordingOffered: false,
      radioFrequenciesMhz: [],
      customFrequencyAllowed: false,
      ...radioOptions(this.#state.radioModule),
      pppTypes: [],
    }
  }

  /**
   * Lists the commands in order: rover mode first, then the optional settings, the correction
   * source, and last the commands that end a caster upload or switch off a modem that isn't
   * needed.
   */
  override roverSettingsCommands(settings: RoverSetupSettings): string[] {
    const { cutoffDeg, diffDelayS, datalink, radioFrequencyMhz = 0, radioProtocol = 0 } = settings
    // With no frequency and protocol 4 the command becomes radio:proto=4; with neither, no radio
    // command is sent.
    const radio = [
      ...(radioFrequencyMhz > 0 ? [`rx=${realText(radioFrequencyMhz)}`] : []),
      ...(radioProtocol > 0 ? [`proto=${radioProtocol}`] : []),
    ]
    // For deviceInternet the modem must stay on, so no switch-off is asked for.
    const simOff = datalink === 'deviceInternet' ? undefined : this.simOffCommand()
    return [
      'gnssmode:rover',
      ...(cutoffDeg > 0 ? [`cutoff:${cutoffDeg}`] : []),
      ...(diffDelayS > 0 ? [`diffage:${diffDelayS}`] : []),
      ...(datalink === 'internalRadio' && radio.length > 0 ? [`radio:${radio.join()}`] : []),
      ...(datalink === 'phoneInternet' ? ['rtcm_source:api'] : []),
      ...(datalink === 'internalRadio' ? ['rtcm_source:radio'] : []),
      ...(this.activeCasterUpload() ? ['casters:off'] : []),
      ...(simOff ? [simOff] : []),
    ]
  }

  /**
   * Returns a finished frame, so it doesn't pass through encodeCommand.
   */
  override powerOffCommand(): Uint8Array {
    return encodeInput({ systemCommand: 'shutdown' })
  }
  override rtkResetCommand(): string {
    return 'reset_rtk'
  }

  override ppkMarkerStartCommand(pointName: string): string {
    return `ppkmark:${pointName}`
  }
  override ppkMarkerFinishCommand(): string {
    return 'ppkmarkend'
  }
  /**
   * The readiness is the device_ppk_marker_ready value that publishPpkMarkerReady works out.
   */
  override reportsPpkMarkerReadiness(): boolean {
    return true
  }

  /** The modem is switched on first, and takes up to a minute to find its network. */
  override mountpointListCommands({ host, port }: CasterAddress): string[] {
    return ['sim:auto', `devntrip:${host}:${port}|||`]
  }
  override mountpointListTimeoutMs(): number {
    return 60_000
  }
  override mountpointListRetryIntervalMs(): number {
    return 12_000
  }

  /** The receiver counts the correction messages that it used. */
  override reportsCorrectionAcks(): boolean {
    return true
  }

  /** Empty until the receiver reported it. */
  get serialNumber(): string {
    return this.#state.serialNumber
  }
  /** The serial port is set with "serialout:", not with the base's own settings. */
  get hasSerialStream(): boolean {
    return this.#state.modelName === IRO_G3B
  }
  /** The caster that a base sends its corrections to by itself. */
  activeCasterUpload(): { address: string; mountpoint: string } | undefined {
    return activeCasterUpload(this.#state)
  }
  /** "sim:off" while the receiver's modem is on and not needed. */
  simOffCommand(): string | undefined {
    return simOffCommand(this.#state)
  }
}

/** A message that can't be read is dropped; those around it are not harmed. */
function readOutput(payload: Uint8Array): ApiOutput | undefined {
  // fromBinary throws on malformed input; catching it here lets feedBytes go on with the next
  // payload of the same chunk.
  try {
    return fromBinary(ApiOutputSchema, payload)
  } catch {
    return undefined
  }
}
