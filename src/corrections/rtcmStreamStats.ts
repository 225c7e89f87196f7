import { Notifier } from '../app/valueHolder.ts'
import { rtcmFramer } from '../receiver/protocols/rtcmFrames.ts'
import {
  type RtcmBasePosition,
  rtcmBasePosition,
  rtcmMessageType,
  rtcmPayload,
  rtcmText,
  summariseMsm,
} from './rtcmMessages.ts'

const MOST_TEXTS = 8

/** Reads along with a stream of corrections; what is no RTCM 3 leaves no trace here. */
export class RtcmStreamStats extends Notifier {
  readonly #framer = rtcmFramer()
  messageCount = 0
  /** By message type; `bytes` with header and checksum. */
  readonly messages = new Map<number, { count: number; bytes: number }>()
  /** By constellation: the newest number of satellites, and of those on each signal. */
  readonly observations = new Map<string, { satelliteCount: number; signalCounts: Map<string, number> }>()
  /** What the operator of the base tells, each text once. */
  readonly texts: string[] = []

  /** Takes the stream in pieces of any size; answers the base's position when it came. */
  push(bytes: Uint8Array): RtcmBasePosition | undefined {
    let base: RtcmBasePosition | undefined
    const frames = this.#framer.push(bytes)
    for (const frame of frames) base = this.#read(frame) ?? base
    if (frames.length > 0) this.notify()
    return base
  }

  #read(frame: Uint8Array): RtcmBasePosition | undefined {
    const payload = rtcmPayload(frame)
    const type = rtcmMessageType(payload)
    if (type === undefined) return undefined
    const { count, bytes } = this.messages.get(type) ?? { count: 0, bytes: 0 }
    this.messages.set(type, { count: count + 1, bytes: bytes + frame.length })
    this.messageCount++

    const text = rtcmText(payload)
    if (text && !this.texts.includes(text) && this.texts.length < MOST_TEXTS) this.texts.push(text)

    const observed = summariseMsm(payload)
    if (observed) {
      // One epoch's signals may come in several messages.
      const known = this.observations.get(observed.constellation)?.signalCounts ?? []
      this.observations.set(observed.constellation, {
        satelliteCount: observed.satellites.length,
        signalCounts: new Map([...known, ...observed.signalCounts]),
      })
    }
    return rtcmBasePosition(payload)
  }

  reset(): void {
    this.#framer.reset()
    this.messageCount = 0
    this.messages.clear()
    this.observations.clear()
    this.texts.length = 0
    this.notify()
  }
}
