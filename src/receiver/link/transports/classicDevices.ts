import type { ClassicScanState, bondStates as engineBondStates } from '../../../../engine/serial.ts'
import { engineDebugLog, errorText } from '../../../app/log.ts'
import { textNow, tr } from '../../../app/texts.ts'
import { callEngine } from '../../../platform/engine.ts'
import {
  type BrowserPort,
  choosePort,
  grantedPorts,
  isBrowserBluetoothPort,
} from '../../../platform/webSerial.ts'

/**
 * The engine's devices for the classic serial link. No failure leaves these functions: it is logged, and the answer
 * is that of a device without any.
 */
const ENGINE = 'com.orvane.plovex/engine'

/** True when the engine looks for devices now. */
export async function startClassicScan(): Promise<boolean> {
  return orLog('startClassicScan', callEngine(ENGINE, 'bt_classic_scan_start'), false)
}

export async function getClassicScanState(): Promise<ClassicScanState> {
  const nothing = { scanning: false, devices: {}, rssi: {} }
  return orLog('getClassicScanState', callEngine(ENGINE, 'bt_classic_get_scan_results'), nothing)
}

export async function stopClassicScan(): Promise<void> {
  await orLog('stopClassicScan', callEngine(ENGINE, 'bt_classic_scan_stop'), undefined)
}

/** Names by address: the engine's paired devices, and the ports that the user has picked in the browser. */
export async function fetchBondedDeviceMap(): Promise<Map<string, string>> {
  const [ofEngine, ofBrowser] = await Promise.all([
    orLog('get_bd_map', callEngine(ENGINE, 'get_bd_map'), {}),
    orLog('getPorts', grantedPorts(), []),
  ])
  // The browser tells no names.
  const browserName = ({ address, name }: BrowserPort) =>
    isBrowserBluetoothPort(address) ? textNow(tr('Bluetooth receiver', 'گیرنده بلوتوث')) : name
  return new Map([
    ...ofBrowser.map((port) => [port.address, browserName(port)] as const),
    ...Object.entries(ofEngine),
  ])
}

/** Lets the user pick a port in the browser's list, right after a tap; undefined when they pick none. */
export async function chooseBrowserPort(): Promise<BrowserPort | undefined> {
  return orLog('requestPort', choosePort(), undefined)
}

/** True when the pairing was started; `getClassicBondState` tells how it goes. */
export async function pairClassicDevice(address: string): Promise<boolean> {
  return orLog('pairClassicDevice', callEngine(ENGINE, 'bt_classic_pair', { bdaddr: address }), false)
}

/** How far a pairing is. */
export const bondStates: typeof engineBondStates = { none: 10, bonding: 11, bonded: 12 }

/** One of `bondStates`. */
export async function getClassicBondState(address: string): Promise<number> {
  const state = callEngine(ENGINE, 'bt_classic_bond_state', { bdaddr: address })
  return orLog('getClassicBondState', state, bondStates.none)
}

async function orLog<T>(name: string, call: Promise<T>, fallback: T): Promise<T> {
  try {
    return await call
  } catch (error) {
    engineDebugLog(`${name} exception: ${errorText(error)}`)
    return fallback
  }
}
