import { joinBytes } from '../bytes.ts'
import { bytesToHex, float32, uint8, uint16, uint32, zeros } from './binary.ts'
import type { RadioChannelPlan } from './radioPlan.ts'

/** Protocols of the internal radio, in the order in which they are offered. */
export const chcRadioProtocols = [
  { code: 1, name: 'CHC' },
  { code: 2, name: 'Transparent' },
  { code: 3, name: 'TT450' },
  { code: 4, name: 'SATEL 3AS' },
  { code: 5, name: 'PCC 4FSK' },
  { code: 6, name: 'PCC GMSK' },
  { code: 7, name: 'GMSK' },
  { code: 9, name: 'SOUTH' },
  { code: 10, name: 'ZHD' },
  { code: 11, name: 'CHC-N' },
  { code: 12, name: 'CHC-BCH' },
  { code: 13, name: 'CHC-X' },
  { code: 14, name: 'CHC HX-LoRa' },
]

/** A complete setting of the internal radio. */
export interface HcRadioSettings {
  frequencyMhz: number
  protocolCode: number
  outputPowerCode: number
  value0709: number
  baudRate: number
  byte0716: number
  byte0717: number
}

/** What was chosen, else what the receiver reported, else what a new receiver has. */
export function hcRadioSettingsFromReport(
  report: RadioChannelPlan,
  chosen: Partial<Pick<HcRadioSettings, 'frequencyMhz' | 'protocolCode' | 'outputPowerCode'>> = {},
): HcRadioSettings {
  return {
    frequencyMhz: chosen.frequencyMhz ?? report.frequencyMhz ?? 456.05,
    protocolCode: chosen.protocolCode ?? report.protocolCode ?? 1,
    outputPowerCode: chosen.outputPowerCode ?? report.outputPowerCode ?? 10,
    value0709: report.value0709 ?? 250,
    baudRate: report.baudRate ?? 9600,
    byte0716: report.byte0716 ?? 3,
    byte0717: report.byte0717 ?? 0,
  }
}

/** An "hc:pkt:" line: any items, for settings that have no command of their own. */
export function buildHcPacketCommand(
  commandCode: number,
  reference: number,
  items: [id: number, value: Uint8Array][],
): string {
  const entries = items.map(([id, value]) => `${id.toString(16)}=${bytesToHex(value)}`)
  return `hc:pkt:${commandCode.toString(16)}:${reference.toString(16)}:${entries.join(';')}`
}

/** The lines that set the radio up. Only a base sends, so only a base sets the output power. */
export function buildHcRadioParameterPackets(settings: HcRadioSettings, isBase: boolean): string[] {
  const items: [id: number, value: Uint8Array][] = [
    [0x070e, zeros(0)],
    [0x0710, uint8(1)],
    [0x070c, uint16(settings.protocolCode)],
    [0x0726, uint32(0)],
    [0x0709, uint32(settings.value0709)],
    [0x0703, float32(settings.frequencyMhz)],
    [0x070b, uint32(settings.baudRate)],
    [0x0704, uint32(settings.outputPowerCode)],
    [0x0716, uint8(settings.byte0716)],
    [0x0717, uint8(settings.byte0717)],
    [0x0710, uint8(1)],
    [0x070d, joinBytes([zeros(11), Uint8Array.of(1, 2)])],
  ]
  return items
    .filter(([id]) => isBase || id !== 0x0704)
    .map(([id, value]) => buildHcPacketCommand(0x16, id, [[id, value]]))
}

/** Makes the receiver a rover or a base that uses its internal radio. */
export function buildHcRadioRolePacket(role: 'rover' | 'base'): string {
  const block = joinBytes([uint32(1), uint32(8), uint32(role === 'base' ? 2 : 1), zeros(28)])
  return buildHcPacketCommand(0x32, 0x1505, [[0x1505, block]])
}

/** The lines that start a base at its own position, sending over the internal radio. */
export function buildHcBaseRadioStartCommands(settings: HcRadioSettings, elevationMaskDeg: number): string[] {
  return [
    buildHcPacketCommand(0xe, 0x0451, [[0x0451, uint8(elevationMaskDeg)]]),
    buildHcPacketCommand(0xe, 0x0405, [[0x0405, uint16(1)]]),
    ...buildHcRadioParameterPackets(settings, true),
    buildHcRadioRolePacket('base'),
  ]
}
