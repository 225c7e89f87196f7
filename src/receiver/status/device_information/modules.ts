/*
 * Turns the text of one live value into a list of fitted modules, each with a label, its state
 * and, for the GNSS board, its firmware.
 */
import { type Text, tr } from '../../../app/texts.ts'
import { parseDeviceTextPairs } from './deviceTexts.ts'

export interface ReceiverModule {
  key: string
  label: Text
  /** What is fitted; undefined: nothing is. */
  fitted?: string
  firmware?: string
}

/**
 * A key that is not listed here is shown under its own name.
 */
const labels = new Map<string, Text>([
  ['GNSS', tr('GNSS board', 'برد GNSS')],
  ['Radio', tr('UHF radio', 'رادیوی UHF')],
  ['SIM', tr('Cellular modem', 'مودم سیم‌کارت')],
  ['IMU', tr('Tilt sensor', 'سنسور تیلت')],
  ['Storage', tr('Internal storage', 'حافظه داخلی')],
  ['SD card', tr('SD card', 'کارت حافظه')],
])

/** The modules of `device_modules` in their order; undefined when it tells nothing. */
export function readReceiverModules(deviceModules: string): ReceiverModule[] | undefined {
  const pairs = parseDeviceTextPairs(deviceModules)
  if (pairs.length === 0) return undefined
  // The firmware comes as a pair of its own. It is taken out of the list and joined to the GNSS
  // entry; if it is told twice, the last one counts. Without a GNSS entry it is not shown.
  const gnssFirmware = pairs.findLast(([key]) => key === 'GNSS firmware')?.[1]
  return pairs
    .filter(([key]) => key !== 'GNSS firmware')
    .map(([key, state]) => ({
      key,
      label: labels.get(key) ?? key,
      fitted: state === 'None' ? undefined : state,
      firmware: key === 'GNSS' ? gnssFirmware : undefined,
    }))
}
