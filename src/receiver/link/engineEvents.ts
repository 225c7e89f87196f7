/*
 * Takes the events that the engine sends unasked and hands each on to the part of the app it
 * concerns. Raw bytes go straight to the receiver's transport, device messages are split into
 * receiver lines and correction bytes, and the rest is treated as status: position, Bluetooth
 * requests and live values. Only status events enter the traffic log.
 */
import { engineDebugLog, errorText } from '../../app/log.ts'
import { onEngineEvent } from '../../platform/engine.ts'
import { btEnabledByRequestCount } from './linkState.ts'
import { publishKnownLiveValue } from './liveData.ts'
import { publishPosition } from './positionStream.ts'
import { sendCorrectionBytesToReceiver, transportReceiver } from './receiver.ts'

type EngineEvent = Record<string, unknown>

export interface EngineTrafficEntry {
  name: string
}

/** What the engine last told of its own accord: the newest 100 events, and every name once. */
export const engineTrafficLog: EngineTrafficEntry[] = []
export const engineEventNames: string[] = []
const TRAFFIC_ENTRIES = 100

/** Follows the engine's events for as long as the app runs; answers the function that ends it. */
export function initEventChannels(): () => void {
  engineDebugLog('initEventChannels()')
  return onEngineEvent('com.orvane.plovex/engine_events', handleEngineEvent)
}

export function handleEngineEvent(event: EngineEvent): void {
  // Bytes win over all other members of the event, and they pass outside the `try`, so an
  // exception from their handler reaches the caller.
  const received = bytesOf(event.raw_bytes)
  if (received) {
    transportReceiver.bytes(received)
    return
  }
  try {
    if (event.is_dev_msg_map) {
      if (typeof event.nmea === 'string' && event.nmea) transportReceiver.line(event.nmea)
      const corrections = bytesOf(event.ntrip_rtcm)
      if (corrections) void sendCorrectionBytesToReceiver(corrections)
    } else {
      // Comes before the check of the types: an event that fails there has already updated the
      // live values and is only left out of the log.
      applyStatus(event)
      logTraffic(parseEngineTrafficEvent(event))
    }
  } catch (error) {
    engineDebugLog(`parse msg exception: ${errorText(error)}`)
  }
}

function applyStatus(event: EngineEvent): void {
  if (typeof event.lat === 'number' && typeof event.lon === 'number') {
    publishPosition({ latDeg: event.lat, lonDeg: event.lon }, false)
  }
  // A counter rather than a flag, so that a repeated request is a change as well. Such an event
  // publishes no live values.
  if (event.bt_enabled_by_request === true) btEnabledByRequestCount.value++
  else for (const [key, value] of Object.entries(event)) publishKnownLiveValue(key, value)
}

/** Fails for an event whose members have other types than the engine gives them. */
export function parseEngineTrafficEvent({ tx, name, contents }: EngineEvent): EngineTrafficEntry {
  if (tx !== undefined && typeof tx !== 'boolean') throw new Error('"tx" is no flag')
  if (name !== undefined && typeof name !== 'string') throw new Error('"name" is no text')
  if (contents !== undefined && typeof contents !== 'string') throw new Error('"contents" is no text')
  return { name: name ?? '' }
}

function logTraffic(entry: EngineTrafficEntry): void {
  engineTrafficLog.push(entry)
  // At most one entry is added per call, so removing one is enough to stay at 100.
  if (engineTrafficLog.length > TRAFFIC_ENTRIES) engineTrafficLog.shift()
  if (!engineEventNames.includes(entry.name)) engineEventNames.push(entry.name)
}

function bytesOf(value: unknown): Uint8Array | undefined {
  if (value instanceof Uint8Array) return value
  // An empty list passes too and gives an empty array, which counts as bytes. Integers outside 0
  // to 255 wrap around: 256 becomes 0.
  const isByteList = Array.isArray(value) && value.every(Number.isInteger)
  return isByteList ? Uint8Array.from(value) : undefined
}
