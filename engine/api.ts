/**
 * All that the engine answers, by channel and method. The app imports these types only, so a misspelt
 * call does not compile. Every method takes one argument (or none) and answers with a value.
 */
import type { CorrectionsEvent, CorrectionsMethods } from './corrections.ts'
import type { DatabaseMethods } from './database.ts'
import type { DeviceMethods } from './device.ts'
import type { FilesMethods } from './files.ts'
import type { PhoneNmeaEvent, PhoneNmeaMethods } from './gpsd.ts'
import type { ProjectsMethods } from './projects.ts'
import type { SerialMethods } from './serial.ts'
import type { SettingsMethods } from './settings.ts'
import type { RtkWifiEvent, WifiMethods } from './wifi.ts'

export interface EngineChannels {
  settings: SettingsMethods
  files: FilesMethods
  database: DatabaseMethods
  projects: ProjectsMethods
  'com.orvane.plovex/engine': DeviceMethods & SerialMethods
  'com.orvane.plovex/rtk_wifi': WifiMethods
  'com.orvane.plovex/phone_nmea': PhoneNmeaMethods
  'com.orvane.plovex/corrections': CorrectionsMethods
}

/** What the engine tells without being asked, by channel. */
export interface EngineEvents {
  'com.orvane.plovex/engine_events': Record<string, unknown>
  'com.orvane.plovex/rtk_wifi_events': RtkWifiEvent
  'com.orvane.plovex/phone_nmea': PhoneNmeaEvent
  'com.orvane.plovex/corrections': CorrectionsEvent
}

/** A damaged file that was set aside when the engine started. */
export interface EngineProblem {
  kind: 'settings-damaged' | 'secrets-damaged'
  /** Where it lies now. */
  path: string
}

/** What a running method may use: news of its progress, and the signal that its caller gave up. */
export interface CallContext {
  progress(value: unknown): void
  signal: AbortSignal
}

/** Why a call failed. 'missing': nobody implements the method here; 'offline': the engine cannot be reached. */
export type EngineErrorKind =
  | 'missing'
  | 'failed'
  | 'refused'
  | 'not-found'
  | 'exists'
  | 'damaged'
  | 'disk-full'
  | 'cancelled'
  | 'offline'

/** How a page and the engine talk: MessagePack arrays over one WebSocket. */
export type PageMessage =
  ['call', id: number, channel: string, method: string, args: unknown] | ['cancel', id: number]
export type EngineMessage =
  | ['result', id: number, value: unknown]
  | ['error', id: number, kind: EngineErrorKind, message: string]
  | ['progress', id: number, value: unknown]
  | ['event', channel: string, event: unknown]

/** The socket's close code for a page that a newer one has replaced. */
export const TAKEN_OVER = 4001
