/*
 * Drives the Bluetooth LE transport against a simulated radio, without a browser. The radio
 * records each write as its own array and hands the tests the listeners that the transport
 * registers, so a test can play the receiver: send bytes, drop the link or hold up the connecting.
 * A new radio and transport are made before each test, while the receiver's mocks are shared and
 * only partly cleared.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../../../test/receiverSession.ts'
import type { BleCharacteristic, BleClient, BleDevice, BleService } from '../../../platform/webBluetooth.ts'
import { BleTransport } from './bleTransport.ts'

const UART = '6e400001-b5a3-f393-e0a9-e50e24dcca9e'
const UART_WRITE = '6e400002-b5a3-f393-e0a9-e50e24dcca9e'
const UART_NOTIFY = '6e400003-b5a3-f393-e0a9-e50e24dcca9e'

/** A radio with one receiver in range; every write takes a moment. */
class FakeRadio implements BleClient {
  services: BleService[] = [uartService(this)]
  written: number[][] = []
  notify: (bytes: Uint8Array) => void = () => {}
  drop = (): void => {}
  connected = false
  /**
   * A test puts an unsettled promise here to hold `connect()` open.
   */
  connecting: Promise<unknown> = Promise.resolve()
  readonly device: BleDevice = {
    id: 'x7',
    name: 'GNSS-7',
    connect: async () => {
      await this.connecting
      this.connected = true
      return this.services
    },
    disconnect: () => {
      this.connected = false
    },
    onDisconnected: (listener) => {
      this.drop = listener
      return () => {
        this.drop = () => {}
      }
    },
  }
  isSupported = () => true
  isOn = async () => true
  whenSwitchedOn = () => {}
  knownDevices = async () => [this.device]
  chooseDevice = async () => this.device
}

/**
 * A characteristic that can do nothing by itself; `can` is spread last, so it overrides the
 * defaults.
 */
function characteristic(radio: FakeRadio, uuid: string, can: Partial<BleCharacteristic>): BleCharacteristic {
  return {
    uuid,
    canNotify: false,
    canWrite: false,
    canWriteWithoutResponse: false,
    async listen(listener) {
      radio.notify = listener
      return () => {}
    },
    async write(bytes) {
      // Yields before recording: two commands that did not wait for each other would show up mixed
      // in `written`.
      await Promise.resolve()
      radio.written.push([...bytes])
    },
    ...can,
  }
}

function uartService(radio: FakeRadio): BleService {
  return {
    uuid: UART,
    characteristics: [
      characteristic(radio, UART_WRITE, { canWrite: true, canWriteWithoutResponse: true }),
      characteristic(radio, UART_NOTIFY, { canNotify: true }),
    ],
  }
}

const target = { address: 'x7', name: 'GNSS-7', wifiSsid: '', wifiPassword: undefined }
const receiver = { bytes: vi.fn(), line: vi.fn() }
const bytes = (length: number) => Uint8Array.from({ length }, (_, index) => index)

let radio: FakeRadio
let transport: BleTransport
beforeEach(() => {
  useSilentEngine()
  // `receiver` outlives a single test, and `toHaveBeenCalledOnce` below counts calls.
  receiver.bytes.mockClear()
  radio = new FakeRadio()
  transport = new BleTransport(radio)
})

test('commands go out in pieces of the size that the receiver itself fills, one command after the other', async () => {
  await transport.open(target, receiver)
  // Both are started without waiting in between. The values 0 to 49 and then 255 show where one
  // command ends and the next begins.
  const both = Promise.all([transport.write(bytes(50)), transport.write(Uint8Array.of(255))])
  expect(await both).toEqual([true, true])
  expect(radio.written.map((piece) => piece.length)).toEqual([20, 20, 10, 1])
  expect(radio.written.flat()).toEqual([...bytes(50), 255])

  radio.written = []
  // A notification of 244 bytes raises the piece length from 20 to 244, so 250 bytes leave as 244
  // and 6.
  radio.notify(bytes(244))
  expect(receiver.bytes).toHaveBeenCalledWith(bytes(244))
  await transport.write(bytes(250))
  expect(radio.written.map((piece) => piece.length)).toEqual([244, 6])
})

test('the stream is found in any service that notifies; a device without one is let go again', async () => {
  const other = {
    uuid: 'ffe0',
    characteristics: [characteristic(radio, 'ffe1', { canNotify: true, canWrite: true })],
  }
  // Has the serial service's uuid but no notifying characteristic, so the choice must pass over it
  // and take `ffe1`.
  const halfUart = { uuid: UART, characteristics: [characteristic(radio, UART_WRITE, { canWrite: true })] }
  radio.services = [halfUart, other]
  await transport.open(target, receiver)
  radio.notify(bytes(3))
  expect(receiver.bytes).toHaveBeenCalledOnce()
  await transport.close()

  radio.services = [halfUart]
  await expect(transport.open(target, receiver)).rejects.toThrow('no usable NMEA service found')
  // The failed opening must also have disconnected the device, not just changed the state.
  expect([transport.state.value, radio.connected]).toEqual(['disconnected', false])
})

test('a lost link, and one that the user ends while it opens, can be opened again', async () => {
  await transport.open(target, receiver)
  radio.drop()
  expect(transport.state.value).toBe('disconnected')
  expect(await transport.write(bytes(1))).toBe(false)

  const connecting = Promise.withResolvers<void>()
  radio.connecting = connecting.promise
  const opening = transport.open(target, receiver)
  await vi.waitFor(() => expect(transport.state.value).toBe('connecting'))
  // Closing replaces the session, so the pending opening has to reject instead of reporting
  // 'connected' later.
  await transport.close()
  connecting.resolve()
  await expect(opening).rejects.toThrow()
  expect([transport.state.value, radio.connected]).toEqual(['disconnected', false])
  await transport.open(target, receiver)
  expect(transport.state.value).toBe('connected')
})
