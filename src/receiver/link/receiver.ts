import { engineDebugLog, errorText } from '../../app/log.ts'
import { settingGet } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import { EventStream, ValueHolder } from '../../app/valueHolder.ts'
import { createReceiverDriver } from '../protocols/createDriver.ts'
import type { DriverHost, ReceiverDriver } from '../protocols/driver.ts'
import { TextLineReceiverAdapter } from '../protocols/genericDriver.ts'
import type { RefStation } from '../protocols/records.ts'
import {
  correctionAckCount,
  correctionAckTime,
  correctionRxTime,
  correctionTxTime,
} from './correctionTimes.ts'
import { liveValue, publishLiveValue } from './liveData.ts'
import type { ReceiverTransport, TransportKind, TransportReceiver } from './transport.ts'
import { waitFor } from './wait.ts'

/** The dialect of the selected receiver; another one from the next connection on when the selection changes. */
export const activeDriver = new ValueHolder<ReceiverDriver>(new TextLineReceiverAdapter())

/** A receiver is linked and served: commands can be sent. */
export const receiverConnected = new ValueHolder(false)

export const noReceiverText = tr('No receiver is connected', 'گیرنده‌ای متصل نیست')

export interface OpenLink {
  kind: TransportKind
  transport: ReceiverTransport
  /** When something was sent with no sign of life since, on `performance.now()`. */
  unansweredSinceMs?: number
}

/** The link that is open or being opened; only `connectReceiver` and `disconnectReceiver` change it. */
export const openLink = new ValueHolder<OpenLink | undefined>(undefined)

/** Every standard sentence of the receiver, also those that its driver made from other data. */
export const nmeaLineStream = new EventStream<string>()

/** Every answer of the receiver to a command, also two equal ones after each other. */
export const receiverReplies = new EventStream<string>()

/** Adds a line to the stream of standard sentences, as if the receiver had sent it. */
export function forwardNmeaLine(line: string): void {
  nmeaLineStream.emit(line)
}

let selections = 0

/** Takes the driver of the receiver that the settings name. A connected receiver keeps its driver. */
export async function restoreReceiverSelection(): Promise<void> {
  const brand = settingGet('comm_manufacturer', 'text') ?? 'DEMO'
  const model = settingGet('comm_model_type', 'text') ?? 'Simulator'
  const selection = ++selections
  const driver = await createReceiverDriver(brand, model)
  if (selection !== selections || receiverConnected.value) return
  if (driver.usesBluetoothNameAsSerial()) {
    const name = (settingGet('target_bdname', 'text') ?? '').trim()
    if (name) setDeviceStateValue('device_serial', name)
  }
  activeDriver.value = driver
  engineDebugLog(`DeviceManager: driver = ${driver.displayName()}`)
}

const host: DriverHost = {
  setDeviceStateValue,
  forwardNmeaLine,
  replyReceived: (reply) => receiverReplies.emit(reply),
}

/** The way of received data into the app: transport, driver, live values and sentences. */
export const transportReceiver: TransportReceiver = {
  bytes: (bytes) => decode(() => activeDriver.value.feedBytes(bytes, host)),
  line: (line) => decode(() => activeDriver.value.handleLine(line, host)),
}

/** The receiver speaks again after a silence, in which it was switched off, or changed for another. */
export const receiverSpeaksAgain = new EventStream<void>()

/** A receiver that is on has said something by then, whatever it was sent. */
const SILENT_MS = 10_000

/** How long the receiver has left unanswered what it was sent. */
export function unansweredMs(link: OpenLink): number {
  return link.unansweredSinceMs === undefined ? 0 : performance.now() - link.unansweredSinceMs
}

function decode(step: () => void): void {
  const link = openLink.value
  if (link) {
    const wasAway = unansweredMs(link) > SILENT_MS
    link.unansweredSinceMs = undefined
    if (wasAway) receiverSpeaksAgain.emit()
  }
  try {
    step()
  } catch (error) {
    engineDebugLog(`DeviceManager: dropped received data: ${errorText(error)}`)
  }
}

/** Keys that change many times a second, or hold whole files. */
const unloggedKeys = new Set([
  'device_ins',
  'device_ppp_nav',
  'device_ref_station',
  'device_snr_table',
  'device_corr_rx_bytes',
  'device_corr_tx_bytes',
  'device_static_raw',
])

/** Publishes what a driver understood, and follows what it means for the link. */
export function setDeviceStateValue(key: string, value: unknown): void {
  if (!unloggedKeys.has(key) && !Object.is(value, liveValue(key))) {
    engineDebugLog(`DeviceManager: rx event ${key}=${valueText(value)}`)
  }
  publishLiveValue(key, value)
  const now = Date.now()
  if (key === 'device_ref_station' && value) storeNtripBasePosition(value as RefStation, now)
  if (key === 'device_corr_rx_bytes') correctionRxTime.value = now
  if (key === 'device_corr_tx_bytes') correctionTxTime.value = now
  if (key === 'device_corr_ack') {
    if (Number.isInteger(value)) correctionAckCount.value = value as number
    correctionAckTime.value = now
  }
}

function valueText(value: unknown): string {
  if (typeof value !== 'object') return String(value)
  return JSON.stringify(value, (_key, part) => (typeof part === 'bigint' ? String(part) : part))
}

function storeNtripBasePosition(station: RefStation, now: number): void {
  publishLiveValue('ntrip_base_station_id', /^\d{1,15}$/.test(station.id) ? Number(station.id) : station.id)
  publishLiveValue('ntrip_base_lat', station.latDeg)
  publishLiveValue('ntrip_base_lon', station.lonDeg)
  publishLiveValue('ntrip_base_height_m', station.heightM)
  publishLiveValue('ntrip_base_ts', now)
}

/** A transport that does not come back from a write has lost its receiver. */
const WRITE_TIMEOUT_MS = 10_000

/** Writes bytes as they are; true when the transport took them. Never fails. */
export async function sendRawBytesToReceiver(bytes: Uint8Array): Promise<boolean> {
  const link = openLink.value
  if (link?.transport.state.value !== 'connected') return false
  link.unansweredSinceMs ??= performance.now()
  const { transport } = link
  const gone = new AbortController()
  const stopWatching = transport.state.addListener(() => gone.abort())
  let written = false
  const writing = transport.write(bytes).then(
    (taken) => {
      written = taken
    },
    (error: unknown) => engineDebugLog(`DeviceManager: writing to the receiver failed: ${errorText(error)}`),
  )
  await waitFor(writing, WRITE_TIMEOUT_MS, gone.signal)
  stopWatching()
  return written
}

/** Hands corrections to the receiver in the form that it wants. 'incomplete': there was nothing whole to send yet. */
export async function sendCorrectionBytesToReceiver(
  bytes: Uint8Array,
): Promise<'sent' | 'incomplete' | 'failed'> {
  const wrapped = activeDriver.value.wrapCorrections(bytes)
  if (wrapped.length === 0) return 'incomplete'
  return (await sendRawBytesToReceiver(wrapped)) ? 'sent' : 'failed'
}

/** What became of one command line on its way out. */
export type WriteOutcome = { written: true; bytesSent: boolean } | { written: false; reason?: Text }

/** Encodes and writes one command line; its answer, if any, comes with `receiverReplies`. */
export async function writeReceiverCommand(line: string): Promise<WriteOutcome> {
  if (/[\x00-\x1f\x7f]/.test(line)) {
    return {
      written: false,
      reason: tr(
        'A text for the receiver cannot hold a line break or a hidden character',
        'متن ارسالی به گیرنده نمی‌تواند خط جدید یا نویسه پنهان داشته باشد',
      ),
    }
  }
  const encoded = activeDriver.value.encodeCommand(line)
  if (encoded.outcome === 'refused') return { written: false, reason: encoded.reason }
  if (encoded.outcome === 'nothing-to-do') return { written: true, bytesSent: false }
  return (await sendRawBytesToReceiver(encoded.bytes))
    ? { written: true, bytesSent: true }
    : { written: false }
}

/**
 * Sends one command line without waiting for its answer; true when the transport took it. Settings go through
 * `runReceiverCommands`, which knows what the receiver made of them.
 */
export async function sendReceiverCommand(line: string): Promise<boolean> {
  const { written } = await writeReceiverCommand(line)
  engineDebugLog(`DeviceManager: tx "${line}" ok=${written}`)
  return written
}
