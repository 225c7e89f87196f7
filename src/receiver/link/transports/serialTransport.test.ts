/*
 * Runs `SerialTransport` against a stubbed `navigator.serial` whose ports enforce the browser's
 * rules on open ports and locked streams. Every test starts with a fresh cable port and a fresh
 * Bluetooth port. The target asks for a Bluetooth port by kind, so the cable has to stay
 * untouched.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../../../test/receiverSession.ts'
import { choosePort } from '../../../platform/webSerial.ts'
import { SerialTransport } from './serialTransport.ts'

/** A port as the browser gives it: its streams lock, and a new one follows a garbled byte. */
class FakePort {
  readable: ReadableStream<Uint8Array> | null = null
  writable: WritableStream<Uint8Array> | null = null
  written: number[] = []
  source: ReadableStreamDefaultController<Uint8Array> | undefined
  forget = vi.fn(async () => {})
  #info: SerialPortInfo

  constructor(info: SerialPortInfo) {
    this.#info = info
  }
  getInfo = () => this.#info
  async open(): Promise<void> {
    if (this.readable) throw new Error('The port is already open')
    this.newStream()
    this.writable = new WritableStream({ write: (chunk) => void this.written.push(...chunk) })
  }
  /**
   * The stream's controller is kept in `source`, through which a test delivers bytes or makes the
   * stream fail.
   */
  newStream(): void {
    this.readable = new ReadableStream({
      start: (source) => {
        this.source = source
      },
    })
  }
  /**
   * Closing works only after the transport has released both its reader and its writer.
   */
  async close(): Promise<void> {
    if (this.readable?.locked || this.writable?.locked) throw new TypeError('Cannot close a locked port')
    this.readable = null
    this.writable = null
  }
}

const target = { address: 'browser:bluetooth', name: '', wifiSsid: '', wifiPassword: undefined }
const receiver = { bytes: vi.fn(), line: vi.fn() }
let ports: FakePort[]

beforeEach(() => {
  useSilentEngine()
  receiver.bytes.mockClear()
  ports = [
    new FakePort({ usbVendorId: 0x403, usbProductId: 0x6015 }),
    new FakePort({ bluetoothServiceClassId: 0x1101 }),
  ]
  // `getPorts` reads `ports` when it is called, so a test may add to the list or replace it.
  // `requestPort` plays a user who picks the last one.
  vi.stubGlobal('navigator', {
    serial: { getPorts: async () => ports, requestPort: async () => ports.at(-1) },
  })
})
afterEach(() => vi.unstubAllGlobals())

test("a Bluetooth receiver through the browser's port: both ways, past a garbled byte, closed and opened again", async () => {
  const [cable, port] = ports
  const transport = new SerialTransport()
  // The second round shows that closing leaves the port ready to be opened again: `open` throws if
  // the first round left it open.
  for (let round = 0; round < 2; round++) {
    await transport.open(target, receiver)
    port.source?.enqueue(Uint8Array.of(1))
    await vi.waitFor(() => expect(receiver.bytes).toHaveBeenLastCalledWith(Uint8Array.of(1)))
    // The new stream is in place before the old one fails, so a reader that looks at the port
    // after the error finds where to go on.
    const garbled = port.source
    port.newStream()
    garbled?.error(new Error('framing error'))
    port.source?.enqueue(Uint8Array.of(2))
    await vi.waitFor(() => expect(receiver.bytes).toHaveBeenLastCalledWith(Uint8Array.of(2)))
    expect(await transport.write(Uint8Array.of(7, 8))).toBe(true)
    await transport.close()
    expect([transport.state.value, port.readable]).toEqual(['disconnected', null])
  }
  expect(port.written).toEqual([7, 8, 7, 8])
  expect(cable.readable).toBeNull()
})

test('a receiver that is switched off ends the link', async () => {
  const port = ports[1]
  const transport = new SerialTransport()
  await transport.open(target, receiver)
  const last = port.source
  // With no new stream to follow the error, the failure means that the device is gone, not that a
  // byte was garbled.
  port.readable = null
  last?.error(new Error('The device has been lost'))
  await vi.waitFor(() => expect(transport.state.value).toBe('disconnected'))
  expect(await transport.write(Uint8Array.of(7))).toBe(false)
})

test('of several receivers of a kind only the one picked last is kept, so that no other is opened', async () => {
  ports.push(new FakePort({ bluetoothServiceClassId: 0x1101 }))
  expect(await choosePort()).toEqual({ address: 'browser:bluetooth', name: 'Bluetooth' })
  // The last port was picked. The one before it is of the same kind and is forgotten; the cable is
  // of another kind and stays.
  expect(ports.map((port) => port.forget.mock.calls.length)).toEqual([0, 1, 0])
  ports = []
  await expect(new SerialTransport().open(target, receiver)).rejects.toThrow('choose it again')
})
