import { dottedRoverCommands } from '../protocols/dotted/dottedRover.ts'
import { integerField } from '../protocols/fields.ts'
import type { NetworkValues } from '../settings/networkRows.ts'
import type { Caster } from '../settings/roverCaster.ts'
import { rawDataCommands } from './baseCommands.ts'
import type { DottedCommonValues } from './dottedRows.ts'

/** How a rover gets its corrections, with the receiver's words. */
export const roverLinkCodes = {
  deviceInternet: 'NETWORK',
  phoneInternet: 'BLUE',
  internalRadio: 'UHF',
  externalRadio: 'EXT',
  none: 'NO_DATALINK',
}
export type RoverLink = keyof typeof roverLinkCodes

/** The receiver's word; a link that the app does not know is one already. */
export function roverLinkCode(link: string): string {
  return roverLinkCodes[link as RoverLink] ?? link
}

export function roverLinkOf(code: string): string {
  const word = code.trim().toUpperCase()
  return Object.entries(roverLinkCodes).find(([, known]) => known === word)?.[0] ?? code
}

/** The links that the receiver offers; all while it has not told, and always the one that it uses. */
export function offeredRoverLinks(available: string, datalink: string): string[] {
  const codes = available
    .split('|')
    .map((code) => code.trim())
    .filter(Boolean)
  return Object.keys(roverLinkCodes).filter(
    (link) =>
      codes.length === 0 ||
      codes.includes(roverLinkCode(link)) ||
      roverLinkCode(link) === datalink.toUpperCase(),
  )
}

export interface DottedRoverValues extends DottedCommonValues, NetworkValues, Caster {
  /** A `RoverLink`, or a word of the receiver that the app does not know. */
  link: string
  /** Where this device gets the corrections from that it hands on; receivers call casters only. */
  connectMode: 'NTRIP' | 'TCP Client'
  tcpHost: string
  tcpPort: string
  /** Seconds; 0 for never. */
  gga: number
  /** The receiver calls the caster whenever it is switched on. */
  autoConnect: boolean
  artk: boolean
  artkAge: number
  /** The radio channels that the receiver told, in MHz. */
  reportedTable: readonly number[]
}

/** The lines that make a dotted-key receiver a rover. */
export function dottedRoverFormCommands(values: DottedRoverValues): string[] {
  const { link, cutoff, recordRaw, netMode } = values
  if (link !== 'deviceInternet' && link !== 'phoneInternet' && link !== 'internalRadio') {
    return [
      'SET,DEVICE.SYS_MODE,ROVER',
      `SET,GPS.ELE_MASK,${cutoff}`,
      `SET,DEVICE.RTK.RECORD_RAW,${recordRaw ? 'YES' : 'NO'}`,
      ...rawDataCommands(values),
      `SET,DEVICE.CUR_DATALINK,${roverLinkCode(link)}`,
      'GET,DEVICE.SYS_MODE',
      'GET,DEVICE.CUR_DATALINK',
    ]
  }
  const viaWifi = netMode === 'WIFI'
  const commands = dottedRoverCommands(
    {
      cutoffDeg: cutoff,
      diffDelayS: 10,
      ppkRecording: recordRaw,
      datalink: link,
      ntripHost: values.host.trim(),
      ntripPort: integerField(values.port),
      ntripMountpoint: values.mountpoint.trim(),
      ntripUser: values.user.trim(),
      ntripPassword: values.pass,
      uploadGga: String(values.gga),
      autoConnect: values.autoConnect,
      networkKind: netMode,
      wifiSsid: viaWifi ? values.wifiSsid : undefined,
      wifiPassword: viaWifi ? values.wifiPass : undefined,
      radioChannel: values.channel,
      radioFrequencyMhz: values.freq,
      customFrequency: values.userFreq,
      radioProtocol: values.protocolCode,
    },
    values.reportedTable,
  )
  return [...commands, ...rawDataCommands(values)]
}
