import { type TextPair, tr } from '../../../app/texts.ts'
import { normaliseReceiverBrand, normaliseReceiverModel } from '../../protocols/createDriver.ts'

/** Each brand with its models; the first one is the brand's default. */
export const receiverModelTable: Readonly<Record<string, readonly string[]>> = {
  General: ['RTK'],
  STONEX: ['Generic'],
  FOIF: ['A60 Pro'],
  VOREV: ['AP10', 'AP11', 'VOR1'],
  ATLAS: ['Generic'],
  SANDING: ['T7'],
  RAYMAND: ['Generic'],
  CHC: ['i-series'],
  ANDROID: ['Internal GPS'],
  DEMO: ['Simulator'],
}

export type ConnectionType = 'spp' | 'ble' | 'wifi'

export const connectionTypeLabels: Record<ConnectionType, TextPair> = {
  spp: tr('Bluetooth', 'بلوتوث'),
  ble: tr('Bluetooth LE', 'بلوتوث کم‌مصرف (BLE)'),
  wifi: tr('Wi-Fi', 'وای‌فای'),
}

/** The stored connection type; classic Bluetooth for any other text. */
export function shownConnectionType(stored: string | undefined): ConnectionType {
  return stored === 'ble' || stored === 'wifi' ? stored : 'spp'
}

export interface ReceiverChoice {
  brand: string
  model: string
}

/** The simulator and this device's own GNSS: nothing to connect by, no device to choose. */
export function needsNoLink(brand: string): boolean {
  return brand === 'DEMO' || brand === 'ANDROID'
}

/** What the table has for a stored choice; names of before are translated, and unknown ones become the default. */
export function shownReceiver(storedBrand = 'DEMO', storedModel = 'Simulator'): ReceiverChoice {
  const normalised = normaliseReceiverBrand(storedBrand)
  const brand = Object.hasOwn(receiverModelTable, normalised) ? normalised : 'General'
  return { brand, model: keptModel(brand, normaliseReceiverModel(brand, storedModel)) }
}

/** The model, when the brand has it, else the brand's first one. */
export function keptModel(brand: string, model: string): string {
  const models = receiverModelTable[brand]
  return models.includes(model) ? model : models[0]
}
