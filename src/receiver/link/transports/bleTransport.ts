/*
 * Carries bytes between the app and a Bluetooth LE receiver, over one characteristic that notifies
 * and, where there is one, another that can be written. Opening finds the device, connects, picks
 * the characteristics and subscribes; after these waits it checks that its session is still the
 * current one. A lost link, a failed opening and the user's own closing all end in `close()`,
 * which replaces the session and undoes what was set up. Commands pass through one queue. Listing
 * and picking devices shares only the Bluetooth client with this.
 */
import { engineDebugLog, errorText } from '../../../app/log.ts'
import { tr } from '../../../app/texts.ts'
import { ValueHolder } from '../../../app/valueHolder.ts'
import {
  type BleCharacteristic,
  type BleClient,
  type BleDevice,
  type BleService,
  browserBle,
  UART_SERVICE,
} from '../../../platform/webBluetooth.ts'
import {
  LinkError,
  type ReceiverTransport,
  type TransportReceiver,
  type TransportState,
  type TransportTarget,
} from '../transport.ts'
import { requestEnableBluetooth } from './bluetoothRadio.ts'

const UART_WRITE = '6e400002-b5a3-f393-e0a9-e50e24dcca9e'
const UART_NOTIFY = '6e400003-b5a3-f393-e0a9-e50e24dcca9e'
/**
 * Limits the connecting alone; the time that the user spends in the browser's list does not count.
 */
const CONNECT_MS = 20_000
/** What every link carries in one packet. */
const SMALLEST_PIECE = 20
/**
 * Caps the pieces, however long a notification is.
 */
const LARGEST_PIECE = 512

export interface FoundBleDevice {
  id: string
  name: string
}

/**
 * Without `write` the link still opens and delivers data, but every command is answered with
 * false.
 */
export interface SerialCharacteristics {
  notify: BleCharacteristic
  write: BleCharacteristic | undefined
}

/** Receivers with a serial service over Bluetooth LE. */
export class BleTransport implements ReceiverTransport {
  readonly state = new ValueHolder<TransportState>('disconnected')
  /** The devices that the user has picked in the browser's list. */
  readonly scanResults = new ValueHolder<readonly FoundBleDevice[]>([])
  readonly scanning = new ValueHolder(false)
  readonly #client: BleClient
  /**
   * Set before connecting starts, so that `close()` can also disconnect a device that is still
   * being connected.
   */
  #device: BleDevice | undefined
  #write: BleCharacteristic | undefined
  /**
   * Undo functions for the disconnect listener and the subscription; `close()` runs and empties
   * them.
   */
  #stops: (() => void)[] = []
  /** Changes with every opening and closing. */
  #session = {}
  /** Nobody tells the size of a packet, but the receiver fills its own: as much fits the other way. */
  #pieceLength = SMALLEST_PIECE
  /**
   * The end of the queue. What is stored here never rejects, so one failed command does not block
   * those after it.
   */
  #writing: Promise<unknown> = Promise.resolve()

  constructor(client: BleClient = browserBle) {
    this.#client = client
  }

  isSupported(): boolean {
    return this.#client.isSupported()
  }

  async open({ address, name }: TransportTarget, receiver: TransportReceiver): Promise<void> {
    if (!this.isSupported()) throw new LinkError(noBleText)
    const session = {}
    this.#session = session
    this.state.value = 'connecting'
    // Called after a wait: a close or another opening in the meantime has put a different object
    // in `#session`, and this opening must not go on.
    const goOn = () => {
      if (this.#session !== session) throw new Error('disconnected meanwhile')
    }
    try {
      const device = await this.#findDevice(address, name)
      goOn()
      this.#device = device
      // The size learned from an earlier link may be too much for this one.
      this.#pieceLength = SMALLEST_PIECE
      this.#stops.push(device.onDisconnected(() => this.#lose(session)))
      const found = chooseCharacteristics(await inTime(device.connect()))
      goOn()
      if (!found) throw new LinkError(noSerialServiceText)
      const stop = await found.notify.listen((bytes) => {
        // The length only grows within a link: after 244 bytes, a notification of 100 leaves it at
        // 244, and one of 600 raises it to 512.
        this.#pieceLength = Math.min(Math.max(this.#pieceLength, bytes.length), LARGEST_PIECE)
        if (bytes.length > 0) receiver.bytes(bytes)
      })
      this.#stops.push(stop)
      goOn()
      this.#write = found.write
      engineDebugLog(
        `BleTransport: connected to ${device.name} (${address}), notify=${found.notify.uuid}, write=${found.write?.uuid ?? 'none'}`,
      )
    } catch (error) {
      engineDebugLog(`BleTransport: connect failed: ${errorText(error)}`)
      // When the session has changed, the link was closed or opened anew by someone else, and
      // closing here would end that newer one.
      if (this.#session === session) await this.close()
      throw error
    }
    // Nothing is awaited between the last `goOn()` and this line, so no close can slip in and be
    // overwritten by 'connected'.
    this.state.value = 'connected'
  }

  /**
   * Ignores news of an earlier session, and of one that has not reached 'connected'.
   */
  #lose(session: object): void {
    if (this.#session !== session || this.state.value !== 'connected') return
    engineDebugLog('BleTransport: link lost')
    void this.close()
  }

  /** Browsers that forget devices with the page show their list again, with this one only. */
  async #findDevice(id: string, name: string): Promise<BleDevice> {
    const known = (await this.#client.knownDevices()).find((device) => device.id === id)
    if (known) return known
    // A list that fails and one that yields no device end in the same text for the user.
    const chosen = await this.#client.chooseDevice(name).catch(() => undefined)
    if (!chosen) throw new LinkError(chooseAgainText)
    return chosen
  }

  /** Pieces of two commands must not mix: each waits for the one before it. */
  async write(bytes: Uint8Array): Promise<boolean> {
    const characteristic = this.#write
    if (!characteristic || this.state.value !== 'connected') return false
    // The piece length is read when the command's turn comes, so it includes what was learned
    // while waiting.
    const writing = this.#writing.then(() => writeInPieces(characteristic, bytes, this.#pieceLength))
    this.#writing = writing.catch(() => undefined)
    try {
      await writing
      return true
    } catch (error) {
      engineDebugLog(`BleTransport: write failed: ${errorText(error)}`)
      return false
    }
  }

  async close(): Promise<void> {
    // Comes first, so that an opening still under way fails at its next `goOn()`.
    this.#session = {}
    const device = this.#device
    // The disconnect listener goes before `disconnect()` is called, so the app's own closing is
    // not taken for a loss. `splice(0)` empties the list, and a second close runs nothing twice.
    for (const stop of this.#stops.splice(0)) stop()
    this.#device = undefined
    this.#write = undefined
    this.state.value = 'disconnected'
    try {
      device?.disconnect()
    } catch (error) {
      engineDebugLog(`BleTransport: disconnect failed: ${errorText(error)}`)
    }
  }

  async isRadioOn(): Promise<boolean> {
    // Without Bluetooth LE support the answer is true, as switching a radio on would not help;
    // `open` then tells the real reason.
    return !this.isSupported() || this.#client.isOn()
  }

  requestRadioOn(): Promise<void> {
    return requestEnableBluetooth(this.#client)
  }

  /** Lists the devices that the browser remembers. */
  async listKnownDevices(): Promise<void> {
    const devices = await this.#client.knownDevices().catch((error: unknown) => {
      engineDebugLog(`BleTransport: scan error: ${errorText(error)}`)
      return []
    })
    // Devices without a name are left out, as the user could not tell them apart.
    this.scanResults.value = devices.filter(({ name }) => name).map(({ id, name }) => ({ id, name }))
  }

  /** Shows the browser's list of the devices in range, right after a tap; answers the one that was picked. */
  async startScan(): Promise<FoundBleDevice | undefined> {
    if (this.scanning.value) return undefined
    this.scanning.value = true
    try {
      // Nothing may be awaited before this call: browsers show the list only in direct response to
      // a user's action.
      const chosen = await this.#client.chooseDevice()
      await this.listKnownDevices()
      return chosen && { id: chosen.id, name: chosen.name }
    } catch (error) {
      engineDebugLog(`BleTransport: startScan failed: ${errorText(error)}`)
      return undefined
    } finally {
      this.scanning.value = false
    }
  }
}

/** The one link to Bluetooth LE receivers; the communication screen shows its devices. */
export const bleTransport = new BleTransport()

/** The serial service, else the first one that notifies; undefined for a device that sends nothing. */
function chooseCharacteristics(services: BleService[]): SerialCharacteristics | undefined {
  // A serial service without the notifying characteristic is skipped, and the search below gets
  // its turn.
  for (const { characteristics } of services.filter(({ uuid }) => uuid === UART_SERVICE)) {
    const notify = characteristics.find(({ uuid }) => uuid === UART_NOTIFY)
    if (notify) return { notify, write: characteristics.find(({ uuid }) => uuid === UART_WRITE) }
  }
  // The order of the services decides here, and the writable characteristic is looked for only in
  // the service that notifies.
  for (const { characteristics } of services) {
    const notify = characteristics.find(({ canNotify }) => canNotify)
    if (notify) return { notify, write: characteristics.find(({ canWrite }) => canWrite) }
  }
  return undefined
}

async function writeInPieces(to: BleCharacteristic, bytes: Uint8Array, length: number): Promise<void> {
  // 250 bytes at a length of 244 give the slices 0 to 243 and 244 to 249. Each piece is awaited
  // before the next, which keeps their order; an empty command sends nothing and still counts as
  // written.
  for (let start = 0; start < bytes.length; start += length) {
    await to.write(bytes.slice(start, start + length), !to.canWriteWithoutResponse)
  }
}

async function inTime<T>(connecting: Promise<T>): Promise<T> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new LinkError(outOfRangeText)), CONNECT_MS)
  })
  // Losing the race does not stop the connecting itself; the error makes `open` close, and that
  // disconnects the device. The timer is cleared whichever side wins.
  return Promise.race([connecting, tooLate]).finally(() => clearTimeout(timer))
}

export const noBleText = tr(
  'This browser cannot reach Bluetooth LE receivers: open Orvane in Chrome or Edge',
  'این مرورگر به گیرنده‌های بلوتوث کم‌مصرف دسترسی ندارد: Orvane را در Chrome یا Edge باز کنید',
)

const chooseAgainText = tr(
  'tap SCAN in Communication and choose the receiver again',
  'در بخش ارتباط «جست‌وجو» را بزنید و گیرنده را دوباره انتخاب کنید',
)

const noSerialServiceText = tr(
  'no usable NMEA service found on this device',
  'سرویس NMEA قابل استفاده‌ای در این دستگاه پیدا نشد',
)

const outOfRangeText = tr(
  'the receiver does not answer. Check that it is switched on and in range',
  'گیرنده پاسخ نمی‌دهد. بررسی کنید که روشن و در محدوده باشد',
)
