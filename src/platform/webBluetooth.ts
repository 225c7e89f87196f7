/** Bluetooth LE as the app uses it; the browser's is behind `browserBle`, tests bring their own. */
export interface BleClient {
  isSupported(): boolean
  /** Whether Bluetooth is switched on; true where the browser does not tell. */
  isOn(): Promise<boolean>
  /** Calls back once when Bluetooth is switched on. */
  whenSwitchedOn(listener: () => void): void
  /** The devices that the user has picked before, as far as the browser remembers them. */
  knownDevices(): Promise<BleDevice[]>
  /** Lets the user pick one of the devices in range, right after a tap; undefined when they pick none. */
  chooseDevice(name?: string): Promise<BleDevice | undefined>
}

export interface BleDevice {
  id: string
  name: string
  /** Connects and answers the services, in the device's order. */
  connect(): Promise<BleService[]>
  disconnect(): void
  onDisconnected(listener: () => void): () => void
}

export interface BleService {
  uuid: string
  characteristics: BleCharacteristic[]
}

export interface BleCharacteristic {
  uuid: string
  canNotify: boolean
  canWrite: boolean
  canWriteWithoutResponse: boolean
  /** Switches notifications on; answers the function that ends them. */
  listen(listener: (bytes: Uint8Array) => void): Promise<() => void>
  write(bytes: Uint8Array, withResponse: boolean): Promise<void>
}

export const UART_SERVICE = '6e400001-b5a3-f393-e0a9-e50e24dcca9e'

/** A browser shows only the services that a page names: those that carry a serial stream. */
const serialServices = [
  UART_SERVICE,
  0xffe0,
  0xfff0,
  '49535343-fe7d-4ae5-8fa9-9fafd205e455',
  '2456e1b9-26e2-8f83-e744-f34f01e9d701',
]

const bluetooth = (): Bluetooth | undefined => globalThis.navigator?.bluetooth
/** Not every browser remembers devices beyond a page. */
const devicesOfThisPage = new Map<string, BluetoothDevice>()

export const browserBle: BleClient = {
  isSupported: () => bluetooth() !== undefined,
  isOn: async () => (await bluetooth()?.getAvailability()) ?? true,
  whenSwitchedOn(listener) {
    const onChange = async () => {
      if (!(await browserBle.isOn())) return
      bluetooth()?.removeEventListener('availabilitychanged', onChange)
      listener()
    }
    bluetooth()?.addEventListener('availabilitychanged', onChange)
  },
  async knownDevices() {
    const remembered = (await bluetooth()?.getDevices?.()) ?? []
    const devices = new Map([
      ...remembered.map((device) => [device.id, device] as const),
      ...devicesOfThisPage,
    ])
    return [...devices.values()].map(describe)
  },
  async chooseDevice(name) {
    try {
      const which = name ? { filters: [{ name }] } : { acceptAllDevices: true }
      const device = await bluetooth()?.requestDevice({ ...which, optionalServices: serialServices })
      if (device) devicesOfThisPage.set(device.id, device)
      return device && describe(device)
    } catch (error) {
      if ((error as DOMException).name === 'NotFoundError') return undefined
      throw error
    }
  },
}

function describe(device: BluetoothDevice): BleDevice {
  return {
    id: device.id,
    name: device.name?.trim() ?? '',
    async connect() {
      const server = await device.gatt?.connect()
      const services = (await server?.getPrimaryServices()) ?? []
      return Promise.all(
        services.map(async (service) => ({
          uuid: service.uuid,
          characteristics: (await service.getCharacteristics()).map(describeCharacteristic),
        })),
      )
    },
    disconnect: () => device.gatt?.disconnect(),
    onDisconnected(listener) {
      device.addEventListener('gattserverdisconnected', listener)
      return () => device.removeEventListener('gattserverdisconnected', listener)
    },
  }
}

function describeCharacteristic(characteristic: BluetoothRemoteGATTCharacteristic): BleCharacteristic {
  const { notify, indicate, write, writeWithoutResponse } = characteristic.properties
  return {
    uuid: characteristic.uuid,
    canNotify: notify || indicate,
    canWrite: write || writeWithoutResponse,
    canWriteWithoutResponse: writeWithoutResponse,
    async listen(listener) {
      const onValue = () => {
        const value = characteristic.value
        if (value) listener(new Uint8Array(value.buffer, value.byteOffset, value.byteLength).slice())
      }
      characteristic.addEventListener('characteristicvaluechanged', onValue)
      await characteristic.startNotifications()
      return () => characteristic.removeEventListener('characteristicvaluechanged', onValue)
    },
    async write(bytes, withResponse) {
      const value = bytes as Uint8Array<ArrayBuffer>
      if (withResponse) await characteristic.writeValueWithResponse(value)
      else await characteristic.writeValueWithoutResponse(value)
    },
  }
}
