import { type FakeReceiver, outputBytes } from '../scripts/fake/fakeReceiver.ts'
import type { DriverHost, ReceiverDriver } from '../src/receiver/protocols/driver.ts'

/** What a driver understood: the last value of each key, its sentences and the answers to commands. */
export interface RecordingHost extends DriverHost {
  values: Record<string, unknown>
  lines: string[]
  replies: string[]
}

export function recordingHost(): RecordingHost {
  const values: Record<string, unknown> = {}
  const lines: string[] = []
  const replies: string[] = []
  return {
    values,
    lines,
    replies,
    setDeviceStateValue(key, value) {
      values[key] = value
    },
    forwardNmeaLine: (line) => lines.push(line),
    replyReceived: (reply) => replies.push(reply),
  }
}

/** Bytes that look random but are the same in every run. */
export function noiseBytes(length: number, seed = 1): Uint8Array {
  let state = seed
  return Uint8Array.from({ length }, () => {
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0
    return state >>> 24
  })
}

/** Sends the lines to a fake receiver and gives its answers back to the driver; lines that got no good answer. */
export function exchange(
  driver: ReceiverDriver,
  receiver: FakeReceiver,
  lines: string[],
  host: RecordingHost,
): string[] {
  return lines.filter((line) => {
    const matcher = driver.replyMatcher(line)
    const command = driver.encodeCommand(line)
    if (command.outcome !== 'send') return true
    host.replies.length = 0
    driver.feedBytes(outputBytes(receiver.onCommand(command.bytes)), host)
    return matcher !== undefined && !host.replies.some((reply) => matcher(reply) === 'accepted')
  })
}
