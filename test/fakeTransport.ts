/*
 * Turns what a fake receiver says into timed deliveries, so that tests can use a transport without
 * a device. Opening takes the byte handler and starts the output of every second. That output and
 * the answers to commands share one line, whose next free moment is kept in `lineFreeMs`.
 */
import { type FakeReceiver, outputBytes } from '../scripts/fake/fakeReceiver.ts'
import { ValueHolder } from '../src/app/valueHolder.ts'
import type { ReceiverTransport, TransportState } from '../src/receiver/link/transport.ts'

/** A slow link to a fake receiver: answers come late, and all it sends in small pieces, one after the other. */
export function fakeTransport(receiver: FakeReceiver, delayMs = 1000): ReceiverTransport {
  const state = new ValueHolder<TransportState>('disconnected')
  let deliver: (bytes: Uint8Array) => void = () => {}
  let timer: ReturnType<typeof setInterval>
  let lineFreeMs = 0

  function send(bytes: Uint8Array, afterMs: number): void {
    const now = Date.now()
    lineFreeMs = Math.max(now + afterMs, lineFreeMs)
    for (let at = 0; at < bytes.length; at += 20) {
      // Each piece takes a millisecond of the line: 50 bytes due at 1000 leave at 1000, 1001 and
      // 1002, and the next message starts at 1003 or later.
      setTimeout(() => deliver(bytes.subarray(at, at + 20)), lineFreeMs++ - now)
    }
  }

  return {
    state,
    async open(_target, { bytes }) {
      deliver = bytes
      state.value = 'connected'
      timer = setInterval(() => send(outputBytes(receiver.everySecond()), 0), 1000)
    },
    async write(bytes) {
      send(outputBytes(receiver.onCommand(bytes)), delayMs)
      return true
    },
    async close() {
      clearInterval(timer)
      state.value = 'disconnected'
    },
  }
}
