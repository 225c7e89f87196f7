import type { Text } from '../../app/texts.ts'
import type { DatalinkKind, ReceiverCapabilities, RoverDatalinkOptions } from './capabilities.ts'
import { noCapabilities, phoneInternetOnly } from './capabilities.ts'

/** Where a driver puts what it understood. The device manager is one; tests bring a list. */
export interface DriverHost {
  /** Publishes a decoded value in the live data map; '' means no value. */
  setDeviceStateValue(key: string, value: unknown): void
  /** Hands a standard sentence (without line end) to the position stream. */
  forwardNmeaLine(line: string): void
  /** Every answer to a command, as it came: the command runner matches it to its command. */
  replyReceived(reply: string): void
}

/** What becomes of a command line: bytes to send, nothing to do (it holds already), or no such command. */
export type EncodedCommand =
  | { outcome: 'send'; bytes: Uint8Array }
  | { outcome: 'nothing-to-do' }
  | { outcome: 'refused'; reason?: Text }

/** Tells what a reply means for the command it was made for; undefined when it answers something else. */
export interface ReplyMatcher {
  (reply: string): 'accepted' | 'refused' | undefined
  /** The receiver may leave the command unanswered: then it counts as sent. */
  silenceIsFine?: boolean
}

/** How to learn what the receiver holds of a setting. */
export interface SettingReadBack {
  /** The line that makes the receiver tell. */
  question: string
  /** The value that was sent, in the receiver's words. */
  wanted: string
  /** What the receiver last told; '' for nothing. */
  held(): string
}

/** What the rover set-up page hands to the driver. */
export interface RoverSetupSettings {
  cutoffDeg: number
  /** Age limit of the corrections. */
  diffDelayS: number
  ppkRecording: boolean
  datalink: DatalinkKind
  ntripHost?: string
  ntripPort?: number
  ntripMountpoint?: string
  ntripUser?: string
  ntripPassword?: string
  uploadGga?: string
  autoConnect?: boolean
  /** "WIFI" or the receiver's name of its modem. */
  networkKind?: string
  wifiSsid?: string
  wifiPassword?: string
  radioChannel?: number
  radioFrequencyMhz?: number
  customFrequency?: boolean
  radioProtocol?: number
  pppType?: string
}

/** General options that the common device settings page hands to a driver. */
export interface ReceiverOutputSettings {
  positionRateHz: number
  imuRateHz: number
  /** Tilt compensation by the receiver's attitude stream. */
  tiltStream: boolean
  /** Spoken status prompts. */
  voice: boolean
  timeZoneHours: number
}

export interface CasterAddress {
  host: string
  port: number
  user: string
  password: string
}

/** How a receiver's own Wi-Fi is reached. */
export interface WifiLink {
  port: number
}

export interface DeviceInfoSection {
  title: Text
  rows: { label: Text; value: string }[]
}

/** Receivers that share one dialect, and with it their set-up pages. */
export type ReceiverFamily =
  'dotted' | 'vor1' | 'flat' | 'sanding' | 'atlas' | 'raymand' | 'chc' | 'phone' | 'generic'

/**
 * One receiver family's dialect: it frames and decodes what the receiver sends and knows the command line of
 * each operation. A command line has no line end. The answers here are those of a family without the operation.
 */
export abstract class ReceiverDriver {
  readonly family: ReceiverFamily = 'generic'
  wifiActive = false

  /** For the log and the receiver pages, for example "STONEX Generic". */
  abstract displayName(): string
  label(): string {
    return this.displayName()
  }

  /** Forgets buffers and decoded state: the first step of a session. */
  abstract reset(): void
  /** Takes bytes in pieces of any size. Never throws, whatever they hold. */
  abstract feedBytes(bytes: Uint8Array, host: DriverHost): void
  /** Takes one line without its end. */
  abstract handleLine(line: string, host: DriverHost): void

  abstract encodeCommand(line: string): EncodedCommand
  /** How the dialect answers this line; undefined where it does not answer. */
  replyMatcher(_line: string): ReplyMatcher | undefined {
    return undefined
  }
  /** Undefined for lines that set no value, and where the dialect can't be asked. */
  settingReadBack(_line: string): SettingReadBack | undefined {
    return undefined
  }
  /** Corrections as the receiver wants them; empty: nothing complete to send yet. */
  wrapCorrections(bytes: Uint8Array): Uint8Array {
    return bytes
  }

  startupCommands(): string[] {
    return []
  }
  /** Asked after the start-up commands were answered. */
  startupQueries(): string[] {
    return []
  }
  /** Sent every 3 s. */
  statusPollCommands(): string[] {
    return []
  }
  /** Sent every `pollIntervalMs`. */
  pollCommands(): string[] {
    return []
  }
  pollIntervalMs(): number {
    return 10_000
  }
  /** Keeps a link alive: sent every `periodicQueryIntervalMs`. */
  periodicQuery(): string | undefined {
    return undefined
  }
  periodicQueryIntervalMs(): number {
    return 30_000
  }

  /** Asks for what `device_antenna_mm` holds; empty for families that never tell it. */
  antennaQueries(): string[] {
    return []
  }

  antennaHeightCommand(_heightM: number): string | undefined {
    return undefined
  }

  /**
   * Goes before the height and tells from where it is measured. A base holds another way, so it is sent only to a
   * receiver that has told its work mode.
   */
  antennaMeasureCommand(): string | undefined {
    return undefined
  }

  /** In place of an answer to that command, the receiver reports the height that it holds: `device_antenna_height`. */
  reportsAntennaHeight(): boolean {
    return false
  }

  /** For receivers that report no serial number of their own. */
  usesBluetoothNameAsSerial(): boolean {
    return this.family === 'generic'
  }
  wifiLink(): WifiLink | undefined {
    return undefined
  }
  capabilities(): ReceiverCapabilities {
    return noCapabilities
  }
  settingOptions(): RoverDatalinkOptions {
    return phoneInternetOnly
  }

  deviceInfoQueries(): string[] {
    return ['GET,ALL']
  }
  deviceInfoSections(): DeviceInfoSection[] {
    return []
  }
  /** Why typed texts of a rover set-up cannot be sent to this family; undefined when they can. */
  roverSettingsProblem(_settings: Partial<RoverSetupSettings>): Text | undefined {
    return undefined
  }
  /** The lines that make the receiver a rover; empty: not possible with these settings. */
  roverSettingsCommands(_settings: RoverSetupSettings): string[] {
    return []
  }
  deviceSettingsCommands(_settings: ReceiverOutputSettings): string[] {
    return []
  }
  tiltOnCommand(_antennaHeightM: number): string | undefined {
    return undefined
  }
  powerOffCommand(): Uint8Array | undefined {
    return undefined
  }
  rtkResetCommand(): string | undefined {
    return undefined
  }

  /** Why a marker cannot carry this name and code; undefined when it can. */
  ppkMarkerProblem(_pointName: string, _code: string): Text | undefined {
    return undefined
  }
  ppkMarkerPreCommand(_pointName: string, _code: string): string | undefined {
    return undefined
  }
  ppkMarkerStartCommand(_pointName: string, _antennaHeightM: number): string | undefined {
    return undefined
  }
  /** The marker counts only when `device_ppk_marker_ack` came. */
  ppkMarkerNeedsAck(): boolean {
    return false
  }
  ppkMarkerFinishCommand(): string | undefined {
    return undefined
  }
  ppkMarkerCancelCommand(): string | undefined {
    return undefined
  }
  reportsPpkMarkerReadiness(): boolean {
    return false
  }

  mountpointListCommands(_caster: CasterAddress): string[] {
    return []
  }
  mountpointListTimeoutMs(): number {
    return 20_000
  }
  mountpointListRetryIntervalMs(): number | undefined {
    return undefined
  }

  poleCalibrationQueries(): string[] {
    return []
  }
  poleCalibrationStartCommands(_antennaHeightM: number): string[] {
    return []
  }
  poleCalibrationCancelCommand(): string | undefined {
    return undefined
  }
  poleCalibrationFinishCommand(): string | undefined {
    return undefined
  }
  /** The receiver confirms the corrections that it used. */
  reportsCorrectionAcks(): boolean {
    return false
  }
}
