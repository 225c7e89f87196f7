/**
 * Serial ports that the browser opens: cables and paired Bluetooth receivers, on phones too. The user picks a port
 * in the browser's own list, once; the browser tells its kind but no name.
 */
export interface BrowserPort {
  /** "browser:bluetooth", or "browser:usb:0403:6015" for a cable. */
  address: string
  name: string
}

export interface OpenBrowserPort {
  write(bytes: Uint8Array): Promise<void>
  close(): Promise<void>
}

const PREFIX = 'browser:'
const BLUETOOTH = `${PREFIX}bluetooth`
const BAUD_RATE = 115_200
/** Holds a second of a busy receiver, for a page that is busy too. */
const BUFFER_BYTES = 65_536

export const isBrowserPort = (address: string): boolean => address.startsWith(PREFIX)
export const isBrowserBluetoothPort = (address: string): boolean => address === BLUETOOTH

const serial = (): Serial | undefined => globalThis.navigator?.serial
export const hasWebSerial = (): boolean => serial() !== undefined

/** The ports that the user has picked before. */
export async function grantedPorts(): Promise<BrowserPort[]> {
  return ((await serial()?.getPorts()) ?? []).map(describe)
}

/** Lets the user pick a port, right after a tap; undefined when they pick none. */
export async function choosePort(): Promise<BrowserPort | undefined> {
  try {
    const chosen = await serial()?.requestPort()
    if (!chosen) return undefined
    const description = describe(chosen)
    // Ports of a kind cannot be told apart later: only the newest is kept, so that no wrong receiver is opened.
    for (const port of (await serial()?.getPorts()) ?? []) {
      if (port !== chosen && describe(port).address === description.address) await port.forget()
    }
    return description
  } catch (error) {
    if ((error as DOMException).name === 'NotFoundError') return undefined
    throw error
  }
}

function describe(port: SerialPort): BrowserPort {
  const { bluetoothServiceClassId, usbVendorId, usbProductId } = port.getInfo()
  if (bluetoothServiceClassId !== undefined) return { address: BLUETOOTH, name: 'Bluetooth' }
  const ids = [usbVendorId, usbProductId].map((id = 0) => id.toString(16).padStart(4, '0')).join(':')
  return { address: `${PREFIX}usb:${ids}`, name: `USB ${ids}` }
}

/** Opens a port that was picked before; undefined when there is none. `lost` is told when it ends by itself. */
export async function openBrowserPort(
  address: string,
  onBytes: (bytes: Uint8Array) => void,
  onLost: () => void,
): Promise<OpenBrowserPort | undefined> {
  const ports = (await serial()?.getPorts()) ?? []
  const port = ports.find((known) => describe(known).address === address)
  if (!port) return undefined
  await port.open({ baudRate: BAUD_RATE, bufferSize: BUFFER_BYTES })
  const writer = port.writable?.getWriter()
  let reader: ReadableStreamDefaultReader<Uint8Array> | undefined
  let closing = false

  async function read(): Promise<void> {
    // A garbled byte ends the stream and the port brings a new one; a lost device brings none.
    while (port?.readable && !closing) {
      reader = port.readable.getReader() as ReadableStreamDefaultReader<Uint8Array>
      try {
        for (let part = await reader.read(); !part.done; part = await reader.read()) onBytes(part.value)
      } catch {
        // The loop decides whether it goes on.
      } finally {
        reader.releaseLock()
      }
    }
  }

  const reading = read().then(async () => {
    if (closing) return
    closing = true
    await end()
    onLost()
  })

  async function end(): Promise<void> {
    await writer?.abort().catch(() => undefined)
    writer?.releaseLock()
    await port?.close().catch(() => undefined)
  }

  return {
    async write(bytes) {
      await writer?.write(bytes as Uint8Array<ArrayBuffer>)
    },
    async close() {
      if (closing) return
      closing = true
      await reader?.cancel().catch(() => undefined)
      await reading
      await end()
    },
  }
}
