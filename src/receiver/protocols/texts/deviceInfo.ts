import { clamp } from '../../../app/numbers.ts'
import type { Text } from '../../../app/texts.ts'
import type { DeviceInfoSection } from '../driver.ts'
import { integerField } from '../fields.ts'
import { radioProtocolName } from './radioProtocols.ts'

/** A group of device information; a row without a value is shown all the same. */
export function infoSection(title: Text, ...rows: [label: Text, value: string][]): DeviceInfoSection {
  return { title, rows: rows.map(([label, value]) => ({ label, value })) }
}

/** "ROVER" becomes "Rover". */
export function capitalizeWord(text: string): string {
  return text.slice(0, 1).toUpperCase() + text.slice(1).toLowerCase()
}

/** The value with its unit; '' while there is none. */
export function withUnit(value: string, unit: string): string {
  return value === '' ? '' : value + unit
}

const datalinkNames = new Map([
  ['BLUE', 'Phone Internet'],
  ['NETWORK', 'Device Internet'],
  ['UHF', 'Internal Radio'],
  ['EXT', 'External'],
  ['NO_DATALINK', 'None'],
])

export function datalinkDisplayName(datalink: string): string {
  return datalinkNames.get(datalink.toUpperCase()) ?? datalink
}

const enableFlags = new Map([
  ['ENABLE', 'Yes'],
  ['DISABLE', 'No'],
])

/** "ENABLE" and "DISABLE" as "Yes" and "No"; any other text says it itself. */
export function enableFlagText(flag: string): string {
  return enableFlags.get(flag.toUpperCase()) ?? flag
}

export function yesNoText(flag: string): string {
  if (flag === '') return ''
  return ['ENABLE', 'YES', 'ON'].includes(flag.toUpperCase()) ? 'Yes' : 'No'
}

/** Percent of each battery, parted by "|"; undefined for an unreadable one, nothing when none is readable. */
export function batteryLevels(text: string): (number | undefined)[] {
  const levels = text.split('|').map((piece) => {
    const level = integerField(piece)
    return level === undefined ? undefined : clamp(level, 0, 100)
  })
  return levels.some((level) => level !== undefined) ? levels : []
}

export function batteryLevelsText(text: string): string {
  return batteryLevels(text)
    .map((level) => (level === undefined ? '—' : `${level}%`))
    .join(' / ')
}

/** The name of a protocol that is given by its code. */
export function radioProtocolText(text: string): string {
  const code = integerField(text)
  return code === undefined ? text : radioProtocolName(code)
}
