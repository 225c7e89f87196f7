import { showMessage } from '../../../app/messages.ts'
import { tr } from '../../../app/texts.ts'
import { ValueHolder } from '../../../app/valueHolder.ts'
import { hasWebSerial } from '../../../platform/webSerial.ts'
import { setBondedDevices } from '../linkCheck.ts'
import { receiverLinkState } from '../linkState.ts'
import {
  bondStates,
  chooseBrowserPort,
  fetchBondedDeviceMap,
  getClassicBondState,
  getClassicScanState,
  pairClassicDevice,
  startClassicScan,
  stopClassicScan,
} from '../transports/classicDevices.ts'

export interface ClassicDevices {
  /** Names by address, of paired devices too. */
  devices: ReadonlyMap<string, string>
  /** dBm by address, as far as known. */
  signalLevels: ReadonlyMap<string, number>
  scanning: boolean
  /** Neither the engine nor the browser can look for devices here. */
  unavailable: boolean
  /** The device that is just being paired; '' when none is. */
  pairingAddress: string
}

const nothingFound: ClassicDevices = {
  devices: new Map(),
  signalLevels: new Map(),
  scanning: false,
  unavailable: false,
  pairingAddress: '',
}

const POLL_MS = 1000
const BOND_CHECKS = 35
/** A bond state of "none" may be old for as many checks. */
const PATIENT_CHECKS = 3

/** Looks for devices of the classic serial link for as long as it is wanted, and pairs them. */
export class ClassicDiscovery {
  readonly found = new ValueHolder(nothingFound)
  readonly #mayScan: () => boolean
  readonly #onPaired: (address: string) => Promise<void>
  #poll: ReturnType<typeof setInterval> | undefined
  #open = false

  /** `mayScan`: nothing else is going on; `onPaired` takes the new device into use. */
  constructor(mayScan: () => boolean, onPaired: (address: string) => Promise<void>) {
    this.#mayScan = mayScan
    this.#onPaired = onPaired
  }

  open(): void {
    this.#open = true
    void this.refreshBondedDevices()
    void this.refresh()
  }

  async close(): Promise<void> {
    this.#open = false
    this.#change({ pairingAddress: '' })
    await this.stop()
  }

  async refreshBondedDevices(): Promise<void> {
    setBondedDevices(await fetchBondedDeviceMap())
  }

  /** Looks again whenever the last look has ended and nothing else goes on. */
  async refresh(): Promise<void> {
    const { scanning, pairingAddress } = this.found.value
    if (this.#open && this.#mayScan() && !pairingAddress && !scanning && !this.#poll) await this.#start()
  }

  /** The user's wish to look anew: also the browser shows its list, which it does only right after a tap. */
  async scan(): Promise<void> {
    if (receiverLinkState.value === 'Connected') return
    const choosing = hasWebSerial() ? chooseBrowserPort() : undefined
    this.#change({ devices: new Map(), signalLevels: new Map() })
    void this.#start()
    const chosen = await choosing
    if (!chosen || !this.#open) return
    await this.refreshBondedDevices()
    await this.#onPaired(chosen.address)
  }

  async #start(): Promise<void> {
    this.#change({ scanning: true })
    const scanning = await startClassicScan()
    if (!this.#open) return
    this.#change({ scanning, unavailable: !scanning && !hasWebSerial() })
    clearInterval(this.#poll)
    this.#poll = scanning ? setInterval(() => void this.#pollResults(), POLL_MS) : undefined
    if (scanning) await this.#pollResults()
  }

  async #pollResults(): Promise<void> {
    const { scanning, devices, rssi } = await getClassicScanState()
    if (!this.#open || !this.#poll) return
    this.#change({
      scanning,
      devices: new Map(Object.entries(devices)),
      signalLevels: new Map(Object.entries(rssi)),
    })
    if (scanning) return
    this.#endPoll()
    await this.refresh()
  }

  #endPoll(): void {
    clearInterval(this.#poll)
    this.#poll = undefined
  }

  async stop(): Promise<void> {
    this.#endPoll()
    if (!this.found.value.scanning) return
    this.#change({ scanning: false })
    await stopClassicScan()
  }

  /** Pairs a device and takes it into use. */
  async pair(address: string, name: string): Promise<void> {
    if (this.found.value.pairingAddress) return
    this.#change({ pairingAddress: address })
    await this.stop()
    const paired = (await pairClassicDevice(address)) && (await this.#waitForBond(address))
    // The page was closed, or looks for other devices by now.
    if (this.found.value.pairingAddress !== address) return
    this.#change({ pairingAddress: '' })
    if (paired) {
      await this.refreshBondedDevices()
      showMessage(tr(`Paired with ${name}`, `با ${name} جفت شد`))
      await this.#onPaired(address)
    } else {
      showMessage(tr(`Pairing with ${name} failed`, `جفت‌شدن با ${name} ناموفق بود`), { kind: 'error' })
      await this.refresh()
    }
  }

  async #waitForBond(address: string): Promise<boolean> {
    let bonding = false
    for (let check = 1; check <= BOND_CHECKS; check++) {
      await new Promise((resolve) => setTimeout(resolve, POLL_MS))
      if (this.found.value.pairingAddress !== address) return false
      const state = await getClassicBondState(address)
      if (state === bondStates.bonded) return true
      if (state === bondStates.bonding) bonding = true
      if (state === bondStates.none && (bonding || check > PATIENT_CHECKS)) return false
    }
    return false
  }

  #change(change: Partial<ClassicDevices>): void {
    this.found.value = { ...this.found.value, ...change }
  }
}

/** Devices with a signal first, the strongest on top, the others by name. */
export function sortDevices(
  devices: Iterable<[address: string, name: string]>,
  levels: ReadonlyMap<string, number>,
): [address: string, name: string][] {
  const level = (address: string) => levels.get(address) ?? Number.NEGATIVE_INFINITY
  return [...devices].sort(([a, nameA], [b, nameB]) =>
    level(a) === level(b) ? nameA.toLowerCase().localeCompare(nameB.toLowerCase()) : level(b) - level(a),
  )
}
