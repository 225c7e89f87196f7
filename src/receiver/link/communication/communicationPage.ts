/*
 * Keeps the state of the communication screen and turns the user's choices into stored settings,
 * searches and connections. A choice of brand or connection type ends the classic search, writes
 * the settings and then starts the search that fits them. Connecting takes its target from those
 * settings, not from arguments, so a choice must be stored before `connect` is called. The link
 * state is shared with the rest of the app, and together with `busy` it decides whether the page
 * is idle.
 */
import type { WifiNetworkEntry } from '../../../../engine/wifiNetworks.ts'
import { showTextInputDialog } from '../../../app/dialogs.ts'
import { failureReason } from '../../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../../app/log.ts'
import { settingGet, watchSetting } from '../../../app/settings.ts'
import { joinTexts, type Text, tr } from '../../../app/texts.ts'
import { ValueHolder } from '../../../app/valueHolder.ts'
import { callEngine } from '../../../platform/engine.ts'
import { connectReceiver, disconnectReceiver, selectedTransportKind } from '../connect.ts'
import { btEnabledByRequestCount, receiverLinkState } from '../linkState.ts'
import { LinkError, loadTransport } from '../transport.ts'
import { bleTransport } from '../transports/bleTransport.ts'
import { ClassicDiscovery } from './classicDiscovery.ts'
import { type ConnectionType, needsNoLink } from './receiverModels.ts'
import {
  chooseBrand,
  chooseConnectionType,
  chooseDevice,
  chooseNetwork,
  choosePairedDevice,
  selectedConnectionType,
  selectedReceiver,
  updateStoredNames,
} from './selection.ts'

const WIFI = 'com.orvane.plovex/rtk_wifi'
/** Another choice under any of these is another receiver. */
const receiverSettings = ['comm_manufacturer', 'target_transport', 'target_bdaddr', 'target_wifi_ssid']

export interface WifiNetworks {
  networks: readonly WifiNetworkEntry[]
  scanning: boolean
  /** The device lists networks and joins them; without that the user joins them in the system's settings. */
  canJoin: boolean
}

/** The work behind the communication screen: it looks for receivers while it is open, and connects. */
export class CommunicationPage {
  /**
   * True from the start of `connect`, thus also while the transport is loaded and the radio is
   * asked, when the link state doesn't say 'Connecting' yet.
   */
  readonly busy = new ValueHolder(false)
  /** Why the last attempt to connect failed. */
  readonly problem = new ValueHolder<Text | undefined>(undefined)
  readonly wifi = new ValueHolder<WifiNetworks>({ networks: [], scanning: false, canJoin: true })
  readonly classic = new ClassicDiscovery(
    () => this.#isIdle(),
    async (address) => {
      // Stored first, because `connect` reads the address from the settings. With a link open or
      // being opened the receiver is only selected.
      await choosePairedDevice(address)
      if (this.#isIdle()) await this.connect()
    },
  )

  /** Looks for receivers from now on; answers the function that ends it. */
  open(): () => void {
    // Need not be awaited: `selectedReceiver` translates older names while reading, so the search
    // below already sees the present brand.
    void updateStoredNames()
    const refresh = () => void this.classic.refresh()
    const forgetProblem = () => {
      this.problem.value = undefined
    }
    const stops = [
      receiverLinkState.addListener(refresh),
      btEnabledByRequestCount.addListener(refresh),
      ...receiverSettings.map((key) => watchSetting(key, forgetProblem)),
    ]
    this.#startDiscovery()
    // Ends the listening and the classic search only; an open link outlives the screen.
    return () => {
      for (const stop of stops) stop()
      void this.classic.close()
    }
  }

  #isIdle(): boolean {
    return !this.busy.value && !['Connected', 'Connecting'].includes(receiverLinkState.value)
  }

  #startDiscovery(): void {
    if (needsNoLink(selectedReceiver().brand)) return
    const type = selectedConnectionType()
    // Wi-Fi is scanned once here, and for BLE only known devices are listed; a new BLE device
    // needs the user's call of `scanBle`.
    if (type === 'wifi') void this.scanWifiNetworks()
    else if (type === 'ble') void bleTransport.listKnownDevices()
    else this.classic.open()
  }

  async chooseBrand(brand: string): Promise<void> {
    await this.classic.close()
    // This is the imported function that writes the settings, not this method again. It has to
    // finish before the search starts, which reads brand and type anew.
    await chooseBrand(brand)
    this.#startDiscovery()
  }

  async chooseConnectionType(type: ConnectionType): Promise<void> {
    await this.classic.close()
    await chooseConnectionType(type)
    this.#startDiscovery()
  }

  async scanWifiNetworks(): Promise<void> {
    // There is no `await` between this check and setting `scanning`, so two calls can't both start
    // a scan.
    if (this.wifi.value.scanning || receiverLinkState.value === 'Connected') return
    this.wifi.value = { ...this.wifi.value, scanning: true }
    try {
      // Both answers are needed: if either call fails, the networks and `canJoin` of before stay.
      const [{ supported }, networks] = await Promise.all([
        callEngine(WIFI, 'status'),
        callEngine(WIFI, 'scan'),
      ])
      this.wifi.value = { networks, scanning: false, canJoin: supported }
    } catch (error) {
      engineDebugLog(`CommunicationScreen: Wi-Fi scan failed: ${errorText(error)}`)
      this.wifi.value = { ...this.wifi.value, scanning: false }
    }
  }

  async chooseNetwork({ ssid, secured }: WifiNetworkEntry): Promise<void> {
    let password: string | undefined = ''
    if (secured) {
      // The stored password is offered only for the network it was stored with; any other starts
      // with an empty field.
      const known = settingGet('target_wifi_ssid', 'text') === ssid
      password = await showTextInputDialog({
        title: joinTexts(tr('Wi-Fi password', 'رمز وای‌فای'), ': ', ssid),
        initial: known ? settingGet('target_wifi_password', 'text') : '',
        hidden: true,
      })
    }
    // `undefined` means that no password was given, and the earlier choice stays; an empty text is
    // a password like any other and is stored.
    if (password !== undefined) await chooseNetwork(ssid, password)
  }

  /** Lets the user pick a Bluetooth LE device in the browser's list. */
  async scanBle(): Promise<void> {
    const device = await bleTransport.startScan()
    if (device) await chooseDevice(device.id, device.name)
  }

  /** Waits for a pairing: its receiver is the one to connect. */
  async connect(): Promise<void> {
    if (this.busy.value || this.classic.found.value.pairingAddress) return
    // Set before the first `await`, so a second tap finds it and returns.
    this.busy.value = true
    this.problem.value = undefined
    await this.classic.stop()
    try {
      const transport = await loadTransport(selectedTransportKind())
      // With the radio off this attempt ends at the request to switch it on, without a problem
      // shown. A transport that could not be loaded goes on to `connectReceiver`, which fails with
      // the text for it.
      if (transport?.isRadioOn && !(await transport.isRadioOn())) await transport.requestRadioOn?.()
      else await connectReceiver()
    } catch (error) {
      engineDebugLog(`CommunicationScreen connect exception: ${errorText(error)}`)
      // An attempt ended by `disconnect` doesn't come here, since `connectReceiver` then returns
      // without an error.
      this.problem.value = error instanceof LinkError ? error.text : failureReason(error)
    }
    // Cleared before the refresh, so that `#isIdle` goes by the link state alone.
    this.busy.value = false
    await this.classic.refresh()
  }

  /** Ends a link, also one that is just being opened. */
  async disconnect(): Promise<void> {
    await disconnectReceiver()
    // Frees the page at once, without waiting for the cancelled `connect` to reach its own end.
    this.busy.value = false
    await this.classic.refresh()
  }
}
