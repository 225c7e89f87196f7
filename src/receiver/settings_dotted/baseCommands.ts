import { deployment } from '../../app/deployment.ts'
import { wholeMillimetres } from '../protocols/commandText.ts'
import {
  radioFrequencyTableCommand,
  receiverNetworkSelectCommands,
} from '../protocols/dotted/receiverNetwork.ts'
import type { BasePlace } from '../settings/basePlace.ts'
import type { NetworkValues } from '../settings/networkRows.ts'
import type { DottedCommonValues } from './dottedRows.ts'

/** How a base sends its corrections, with the receiver's words; the first two differ in the caster. */
export const baseLinkCodes = {
  orvaneCors: 'NETWORK',
  deviceInternet: 'NETWORK',
  externalRadio: 'EXT',
  internalRadio: 'UHF',
  bluetooth: 'BLUE',
  wifi: 'WIFI',
}
export type BaseLink = keyof typeof baseLinkCodes

/** The receiver's word; a link that the app does not know is one already. */
export function baseLinkCode(link: string): string {
  return baseLinkCodes[link as BaseLink] ?? link
}

/** The link of a receiver's or a list's word. */
export function baseLinkOf(code: string, isMakersCaster: boolean): string {
  const word = code.trim().toUpperCase()
  if (word === 'NETWORK') return isMakersCaster ? 'orvaneCors' : 'deviceInternet'
  return Object.entries(baseLinkCodes).find(([, known]) => known === word)?.[0] ?? code
}

export interface DottedBaseValues extends DottedCommonValues, NetworkValues, BasePlace {
  /** A `BaseLink`, or a word of the receiver that the app does not know. */
  link: string
  baseId: string
  startup: 'single' | 'coords'
  diffMode: string
  pdop: number
  delay: number
  /** The base starts by itself when the receiver is switched on. */
  baseStartup: boolean
  /** From the entered point to the phase centre. */
  antennaH?: number
  power: string
  host: string
  port: string
  mountpoint: string
  pass: string
  /** The receiver's serial number: its mount point unless another one is entered. */
  serial: string
  /** The radio channels that the receiver told, in MHz. */
  reportedTable: readonly number[]
}

/** Correction formats by their names on the page, with the receiver's words. */
export const correctionFormats: Record<string, string> = {
  RTCM3: 'RTCM3',
  CMR: 'CMR',
  'CMR+': 'CMRPLUS',
  DGPS: 'DGPS',
  'RTCM3 MSM': 'RTCM32',
}

export interface BaseCaster {
  host: string
  port: string
  mountpoint: string
  pass: string
}

/** Where the base publishes. Its user name is always its mount point. */
export function baseCaster({ link, host, port, mountpoint, pass, serial }: DottedBaseValues): BaseCaster {
  const own = deployment.builtinCasters
  return link === 'orvaneCors'
    ? { host: own.orvaneCorsHost, port: '2101', mountpoint: serial, pass: own.orvaneCorsPassword }
    : { host: host.trim(), port: port.trim(), mountpoint: mountpoint.trim() || serial, pass }
}

/** The lines that make a dotted-key receiver a base. */
export function dottedBaseCommands(values: DottedBaseValues): string[] {
  const { link, startup, antennaH = 0, baseId } = values
  const yesNo = (flag: boolean) => (flag ? 'YES' : 'NO')
  return [
    `SET,GPS.BASE.DIFF_TYPE,${correctionFormats[values.diffMode] ?? 'RTCM32'}`,
    `SET,DEVICE.RTK.RECORD_RAW,${yesNo(values.recordRaw)}`,
    ...rawDataCommands(values),
    `SET,GPS.ELE_MASK,${values.cutoff}`,
    ...(startup === 'coords'
      ? [`SET,DEVICE.ANT_HEIGHT,${wholeMillimetres(antennaH)}`, 'SET,DEVICE.ANT_MEASURE,0']
      : []),
    'SET,DEVICE.SYS_MODE,BASE',
    basePositionCommand(values),
    `SET,GPS.BASE.PDOP_THRESHOLD,${values.pdop.toFixed(2)}`,
    `SET,GPS.BASE.DELAY_START,${values.delay}`,
    ...(baseId.trim() ? [`SET,GPS.BASE.SITE_ID,${baseId.trim()}`] : []),
    `SET,GPS.BASE.AUTO_BASE,${yesNo(values.baseStartup)}`,
    ...(baseLinkCode(link) === 'NETWORK'
      ? casterCommands(values)
      : [`SET,DEVICE.CUR_DATALINK,${baseLinkCode(link)}`]),
    ...(link === 'internalRadio' ? radioCommands(values) : []),
    'SET,DEVICE.STARTBASE',
    'GET,DEVICE.RTK.STATUS',
    'GETALL',
  ]
}

/** What names the file of raw data, while it is recorded. */
export function rawDataCommands({ recordRaw, pointName, interval }: DottedCommonValues): string[] {
  return recordRaw
    ? [`SET,DEVICE.RECORD.POINTNAME,${pointName}`, `SET,DEVICE.RECORD.INTERVAL,${interval}`]
    : []
}

/** The longitude comes first; the height is that of the antenna. */
export function basePositionCommand({
  startup,
  lat = 0,
  lon = 0,
  alt = 0,
  antennaH = 0,
}: DottedBaseValues): string {
  if (startup !== 'coords') return 'SET,GPS.BASE.POSITION,SINGLE'
  const degrees = (value: number) => `${value.toFixed(14)}00`
  return `SET,GPS.BASE.POSITION,REPEAT,${degrees(lon)}|${degrees(lat)}|${(alt + antennaH).toFixed(4)}`
}

function casterCommands(values: DottedBaseValues): string[] {
  const { host, port, mountpoint, pass } = baseCaster(values)
  const { netMode, wifiSsid, wifiPass } = values
  return [
    'SET,DEVICE.CUR_DATALINK,NETWORK',
    'SET,NETWORK.DISCONNECT',
    'SET,NETWORK.MODE,NTRIP',
    ...receiverNetworkSelectCommands(wifiSsid, wifiPass, netMode === 'WIFI'),
    ...(host ? [`SET,NETWORK.ADDR,${host}`] : []),
    ...(port ? [`SET,NETWORK.PORT,${port}`] : []),
    ...(mountpoint ? [`SET,NETWORK.MOUNTPOINT_BASE,${mountpoint}`] : []),
    `SET,NETWORK.MOUNTPOINTUSERPASS,${mountpoint}|${pass}`,
    'SET,NETWORK.AUTO_CONNECT,YES',
    'SET,NETWORK.RECONNECT',
    'SET,NETWORK.RESET',
  ]
}

function radioCommands(values: DottedBaseValues): string[] {
  const { power, userFreq, freq, channel, protocolCode, reportedTable } = values
  const table = userFreq ? radioFrequencyTableCommand(reportedTable, freq) : undefined
  return [
    `SET,RADIO.POWER,${power.toUpperCase()}`,
    ...(table ? [table] : []),
    // The own frequency lies in the last channel, whichever that was in the receiver before.
    `SET,RADIO.CHANNEL,${table ? reportedTable.length : channel}`,
    `SET,RADIO.MODE,${protocolCode}`,
  ]
}
