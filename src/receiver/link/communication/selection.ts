import { settingGet, settingSet } from '../../../app/settings.ts'
import {
  createReceiverDriver,
  normaliseReceiverBrand,
  normaliseReceiverModel,
} from '../../protocols/createDriver.ts'
import { bondedDevices } from '../linkState.ts'
import { restoreReceiverSelection } from '../receiver.ts'
import {
  type ConnectionType,
  keptModel,
  needsNoLink,
  type ReceiverChoice,
  receiverModelTable,
  shownConnectionType,
  shownReceiver,
} from './receiverModels.ts'

/**
 * Which receiver to use and how to reach it. The settings hold it, so that connecting works without the screen;
 * every choice is written at once.
 */
export function selectedReceiver(): ReceiverChoice {
  return shownReceiver(settingGet('comm_manufacturer', 'text'), settingGet('comm_model_type', 'text'))
}

export function selectedConnectionType(): ConnectionType {
  return shownConnectionType(settingGet('target_transport', 'text'))
}

/** Stores the present names for a choice made under older ones; what the table doesn't know stays as it is. */
export async function updateStoredNames(): Promise<void> {
  const brand = normaliseReceiverBrand(settingGet('comm_manufacturer', 'text') ?? '')
  const models = receiverModelTable[brand]
  if (!models) return
  await settingSet('comm_manufacturer', brand)
  const model = normaliseReceiverModel(brand, settingGet('comm_model_type', 'text') ?? '')
  if (models.includes(model)) await settingSet('comm_model_type', model)
}

/** The brand that the chosen device is of; the simulator and this device's own GNSS leave it as it is. */
const DEVICE_BRAND = 'target_manufacturer'

/** A device belongs to the brand that it was chosen for: another brand would speak to it in a wrong dialect. */
export async function chooseBrand(brand: string): Promise<void> {
  const before = selectedReceiver()
  if (!needsNoLink(before.brand)) await settingSet(DEVICE_BRAND, before.brand)
  const deviceBrand = settingGet(DEVICE_BRAND, 'text') ?? brand
  if (!needsNoLink(brand) && brand !== deviceBrand) {
    await chooseDevice('', '')
    await chooseNetwork('', '')
  }
  const model = keptModel(brand, before.model)
  await settingSet('comm_manufacturer', brand)
  await settingSet('comm_model_type', model)
  await restoreReceiverSelection()
}

export async function chooseModel(model: string): Promise<void> {
  await settingSet('comm_model_type', model)
  await restoreReceiverSelection()
}

/** The device belongs to its connection type: another type begins without one. */
export async function chooseConnectionType(type: ConnectionType): Promise<void> {
  await settingSet('target_transport', type)
  await chooseDevice('', '')
}

export async function chooseDevice(address: string, name: string): Promise<void> {
  await settingSet('target_bdaddr', address)
  await settingSet('target_bdname', name)
}

export function choosePairedDevice(address: string): Promise<void> {
  return chooseDevice(address, bondedDevices.value.get(address) ?? '')
}

export async function chooseNetwork(ssid: string, password: string): Promise<void> {
  await settingSet('target_wifi_ssid', ssid)
  await settingSet('target_wifi_password', password)
}

/** Whether receivers of this kind serve their data over a Wi-Fi of their own. */
export async function hasWifiLink({ brand, model }: ReceiverChoice): Promise<boolean> {
  return (await createReceiverDriver(brand, model)).wifiLink() !== undefined
}
