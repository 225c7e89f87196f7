import { engineDebugLog, errorText } from '../app/log.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { publishLiveValue } from '../receiver/link/liveData.ts'
import { sendCorrectionBytesToReceiver } from '../receiver/link/receiver.ts'
import {
  phoneCorrectionBlockCount,
  phoneCorrectionByteCount,
  phoneCorrectionLastDataMs,
} from './phoneCorrections.ts'
import type { RtcmBasePosition } from './rtcmMessages.ts'
import { RtcmStreamStats } from './rtcmStreamStats.ts'

export interface CorrectionBlock {
  data: Uint8Array
  /** When it reached this device, in ms since 1970. */
  atMs: number
}

/** What the running stream brings; empty again with each change of stream. */
export const phoneCorrectionStats = new RtcmStreamStats()

/** Corrections come, but nothing in them that this receiver's dialect can carry. */
export const receiverNeedsRtcm3 = new ValueHolder(false)

/** A page that was frozen, or a slow link, would else bring the receiver minutes of old corrections. */
const OLD_MS = 10_000
/** Frames come every few seconds at the latest. */
const NOTHING_WHOLE_MS = 10_000

const waiting: CorrectionBlock[] = []
let isWriting = false
/** Another one for each stream. */
let stream = Symbol()
/** Since when nothing whole was found in what came. */
let incompleteSinceMs: number | undefined

/** The only road to the receiver: blocks go out in their order, the next one as soon as the last one is out. */
export function takeCorrectionBlock(block: CorrectionBlock): void {
  phoneCorrectionBlockCount.value++
  phoneCorrectionByteCount.value += block.data.length
  const base = phoneCorrectionStats.push(block.data)
  if (base) publishNtripBaseInfo(base)
  waiting.push(block)
  if (!isWriting) void writeOut()
}

async function writeOut(): Promise<void> {
  isWriting = true
  let dropped = 0
  for (let block = waiting.shift(); block; block = waiting.shift()) {
    if (Date.now() - block.atMs > OLD_MS) dropped++
    else await write(block)
  }
  isWriting = false
  if (dropped > 0) engineDebugLog(`corrections: ${dropped} blocks were too old for the receiver`)
}

async function write({ data, atMs }: CorrectionBlock): Promise<void> {
  const itsStream = stream
  const outcome = await sendCorrectionBytesToReceiver(data).catch((error: unknown) => errorText(error))
  // A block of the last stream says nothing about the one that runs now.
  if (itsStream !== stream) return
  if (outcome === 'sent') {
    incompleteSinceMs = undefined
    receiverNeedsRtcm3.value = false
    phoneCorrectionLastDataMs.value = atMs
  } else if (outcome === 'incomplete') {
    incompleteSinceMs ??= atMs
    if (atMs - incompleteSinceMs > NOTHING_WHOLE_MS) receiverNeedsRtcm3.value = true
  } else engineDebugLog(`corrections: the receiver did not take a block: ${outcome}`)
}

/** Forgets all that belongs to the last stream. */
export function beginCorrectionStream(): void {
  stream = Symbol()
  waiting.length = 0
  incompleteSinceMs = undefined
  receiverNeedsRtcm3.value = false
  phoneCorrectionBlockCount.value = 0
  phoneCorrectionByteCount.value = 0
  phoneCorrectionLastDataMs.value = 0
  phoneCorrectionStats.reset()
  for (const key of baseKeys) publishLiveValue(key, '')
}

const baseKeys = [
  'ntrip_base_msg_type',
  'ntrip_base_station_id',
  'ntrip_base_lat',
  'ntrip_base_lon',
  'ntrip_base_height_m',
  'ntrip_base_antenna_height_m',
  'ntrip_base_ts',
] as const

function publishNtripBaseInfo(base: RtcmBasePosition): void {
  const values: Record<(typeof baseKeys)[number], number> = {
    ntrip_base_msg_type: base.messageType,
    ntrip_base_station_id: base.stationId,
    ntrip_base_lat: base.latDeg,
    ntrip_base_lon: base.lonDeg,
    ntrip_base_height_m: base.heightM,
    ntrip_base_antenna_height_m: base.antennaHeightM,
    ntrip_base_ts: Date.now(),
  }
  for (const key of baseKeys) publishLiveValue(key, values[key])
}
