import { type FakeReceiver, outputBytes } from '../scripts/fake/fakeReceiver.ts'
import { ValueHolder } from '../src/app/valueHolder.ts'
import type { ReceiverTransport, TransportState } from '../src/receiver/link/transport.ts'

/** A slow link to a fake receiver: answers come late, and in small pieces. */
export function fakeTransport(receiver: FakeReceiver, delayMs = 1000): ReceiverTransport {
  const state = new ValueHolder<TransportState>('disconnected')
  let deliver: (bytes: Uint8Array) => void = () => {}
  let timer: ReturnType<typeof setInterval>
  return {
    state,
    async open(_target, { bytes }) {
      deliver = bytes
      state.value = 'connected'
      timer = setInterval(() => deliver(outputBytes(receiver.everySecond())), 1000)
    },
    async write(bytes) {
      const answer = outputBytes(receiver.onCommand(bytes))
      for (let at = 0; at < answer.length; at += 20) {
        setTimeout(() => deliver(answer.subarray(at, at + 20)), delayMs + at)
      }
      return true
    },
    async close() {
      clearInterval(timer)
      state.value = 'disconnected'
    },
  }
}
