import { join } from 'node:path'
import type { SerialPort } from 'serialport'
import { MethodError } from './errors.ts'
import { openJsonFile } from './jsonFile.ts'
import { listSerialPorts } from './serialPorts.ts'

/** What a discovery has found so far: names and signal levels in dBm, by address. */
export interface ClassicScanState {
  scanning: boolean
  devices: Record<string, string>
  rssi: Record<string, number>
}

/** The platform's numbers for the state of a pairing. */
export const bondStates = { none: 10, bonding: 11, bonded: 12 } as const

/**
 * The link to a receiver on a serial port: a cable, or the port that the system keeps for a paired Bluetooth
 * receiver. The address ("bdaddr") is the port's path. Received bytes come as events with "raw_bytes".
 */
export interface SerialMethods {
  /** Opens the port, or goes on with it when it is open already. */
  connect(args: { bdaddr: string }): Promise<boolean>
  disconnect(): Promise<void>
  is_bt_connected(): boolean
  /** True when the port took the bytes. */
  send_raw_to_device(args: { bytes: Uint8Array }): Promise<boolean>
  /** The ports that the user has chosen before: name by path. */
  get_bd_map(): Record<string, string>
  /** Looks for ports for a while; false where the system does not tell its ports. */
  bt_classic_scan_start(): Promise<boolean>
  bt_classic_scan_stop(): void
  bt_classic_get_scan_results(): Promise<ClassicScanState>
  /** Remembers a port as the user's; false when it is gone. */
  bt_classic_pair(args: { bdaddr: string }): Promise<boolean>
  bt_classic_bond_state(args: { bdaddr: string }): number
}

/** What receivers use on a cable; Bluetooth and USB links take any rate. */
const BAUD_RATE = 115_200
const SCAN_MS = 12_000

interface Link {
  address: string
  port?: SerialPort
  opened: Promise<void>
}

export function openSerial(
  dataFolder: string,
  emit: (event: { raw_bytes: Uint8Array }) => void,
  log: (text: string) => void,
): SerialMethods {
  const paired = openJsonFile(
    join(dataFolder, 'support', 'serial-ports.json'),
    0o600,
    (value): value is string => typeof value === 'string',
  )
  const listPorts = () => listSerialPorts(join(dataFolder, 'ports'))
  let link: Link | undefined
  let scanEndsMs = 0

  async function openPort(mine: Link): Promise<void> {
    // Whatever else the system has under a path is no receiver.
    if (!(mine.address in paired.values) && !(await listPorts()).has(mine.address)) {
      throw new MethodError('not-found', `there is no serial port ${mine.address}`)
    }
    const { SerialPort } = await import('serialport')
    const port = new SerialPort({ path: mine.address, baudRate: BAUD_RATE, autoOpen: false })
    port.on('data', (bytes: Buffer) => {
      if (link === mine) emit({ raw_bytes: bytes })
    })
    port.on('error', (error) => log(`serial port ${mine.address}: ${error.message}`))
    port.on('close', () => {
      if (link !== mine) return
      link = undefined
      log(`serial port ${mine.address}: lost`)
    })
    await new Promise<void>((resolve, reject) => port.open((error) => (error ? reject(error) : resolve())))
    closeWhenPulled(port)
    mine.port = port
    if (link === mine) return
    await closePort(port)
    throw new MethodError('cancelled', 'disconnected meanwhile')
  }

  async function disconnect(): Promise<void> {
    const last = link
    link = undefined
    if (last?.port) await closePort(last.port)
  }

  return {
    async connect({ bdaddr }) {
      if (link?.address !== bdaddr) {
        const closed = disconnect()
        const mine: Link = { address: bdaddr, opened: closed }
        link = mine
        mine.opened = closed
          .then(() => openPort(mine))
          .catch((error: unknown) => {
            if (link === mine) link = undefined
            throw openingError(error)
          })
      }
      await link?.opened
      return true
    },
    disconnect,
    is_bt_connected: () => link?.port?.isOpen === true,
    async send_raw_to_device({ bytes }) {
      const port = link?.port
      if (!port?.isOpen) return false
      return new Promise((resolve) => port.write(bytes, undefined, (error) => resolve(!error)))
    },
    get_bd_map: () => ({ ...paired.values }),
    async bt_classic_scan_start() {
      const found = await listPorts().catch((error: unknown) => log(`serial ports: ${error}`))
      if (found) scanEndsMs = Date.now() + SCAN_MS
      return found !== undefined
    },
    bt_classic_scan_stop() {
      scanEndsMs = 0
    },
    async bt_classic_get_scan_results() {
      return { scanning: Date.now() < scanEndsMs, devices: Object.fromEntries(await listPorts()), rssi: {} }
    },
    async bt_classic_pair({ bdaddr }) {
      const ports = await listPorts()
      const name = ports.get(bdaddr)
      if (name === undefined) return false
      // Cables come and go under ever new names: only those of now are worth keeping.
      const gone = Object.keys(paired.values).filter((address) => !ports.has(address))
      await paired.change({ ...Object.fromEntries(gone.map((address) => [address, null])), [bdaddr]: name })
      return true
    },
    bt_classic_bond_state: ({ bdaddr }) => (bdaddr in paired.values ? bondStates.bonded : bondStates.none),
  }
}

/**
 * The library goes on reading, at full speed and for ever, when a cable is pulled in the middle of a read. Its poller
 * hears of the end in any case; Windows has none and needs none.
 */
function closeWhenPulled(port: SerialPort): void {
  const { poller } = port.port as { poller?: { once(event: 'disconnect', listener: () => void): void } }
  poller?.once('disconnect', () => {
    if (port.isOpen) port.close()
  })
}

function closePort(port: SerialPort): Promise<void> {
  return new Promise((resolve) => {
    if (port.isOpen) port.close(() => resolve())
    else resolve()
  })
}

/** The library tells its errors apart by their texts only. */
function openingError(error: unknown): unknown {
  const text = error instanceof Error ? error.message : ''
  if (/permission denied|access (is )?denied|cannot lock|busy/i.test(text)) {
    return new MethodError('refused', text)
  }
  return /no such (file|device)|file not found/i.test(text) ? new MethodError('not-found', text) : error
}
