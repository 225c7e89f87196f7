import { deployment } from '../../app/deployment.ts'
import { wholeMillimetres } from '../protocols/commandText.ts'
import {
  radioFrequencyTableCommand,
  receiverNetworkSelectCommands,
} from '../protocols/dotted/receiverNetwork.ts'
import type { BasePlace } from '../settings/basePlace.ts'
import type { NetworkValues } from '../settings/networkRows.ts'
import type { SettingLine } from '../settings/settingsForm.ts'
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

/** The lines that make a dotted-key receiver a base. Nothing follows a work mode or a position that it did not take. */
export function dottedBaseCommands(values: DottedBaseValues): SettingLine[] {
  const { link, recordRaw, startup, antennaH = 0, baseId } = values
  const yesNo = (flag: boolean) => (flag ? 'YES' : 'NO')
  return [
    { line: `SET,GPS.BASE.DIFF_TYPE,${correctionFormats[values.diffMode] ?? 'RTCM32'}`, row: 'diffMode' },
    { line: `SET,DEVICE.RTK.RECORD_RAW,${yesNo(recordRaw)}`, row: 'recordRaw' },
    ...rawDataLines(values),
    { line: `SET,GPS.ELE_MASK,${values.cutoff}`, row: 'cutoff' },
    ...(startup === 'coords'
      ? [
          { line: `SET,DEVICE.ANT_HEIGHT,${wholeMillimetres(antennaH)}`, row: 'antennaH' },
          { line: 'SET,DEVICE.ANT_MEASURE,0', row: 'antennaH' },
        ]
      : []),
    { line: 'SET,DEVICE.SYS_MODE,BASE', row: 'mode', isVital: true },
    { line: basePositionCommand(values), row: startup === 'coords' ? 'lat' : 'startup', isVital: true },
    { line: `SET,GPS.BASE.PDOP_THRESHOLD,${values.pdop.toFixed(2)}`, row: 'pdop' },
    { line: `SET,GPS.BASE.DELAY_START,${values.delay}`, row: 'delay' },
    ...(baseId.trim() ? [{ line: `SET,GPS.BASE.SITE_ID,${baseId.trim()}`, row: 'baseId' }] : []),
    { line: `SET,GPS.BASE.AUTO_BASE,${yesNo(values.baseStartup)}`, row: 'baseStartup' },
    ...(baseLinkCode(link) === 'NETWORK'
      ? casterLines(values)
      : [{ line: `SET,DEVICE.CUR_DATALINK,${baseLinkCode(link)}`, row: 'link' }]),
    ...(link === 'internalRadio' ? radioLines(values) : []),
    { line: 'SET,DEVICE.STARTBASE', row: 'mode' },
    { line: 'GET,DEVICE.RTK.STATUS' },
    { line: 'GETALL' },
  ]
}

/** What names the file of raw data, while it is recorded. */
export function rawDataLines({ recordRaw, pointName, interval }: DottedCommonValues): SettingLine[] {
  if (!recordRaw) return []
  return [
    { line: `SET,DEVICE.RECORD.POINTNAME,${pointName}`, row: 'pointName', isExact: true },
    { line: `SET,DEVICE.RECORD.INTERVAL,${interval}`, row: 'interval' },
  ]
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

function casterLines(values: DottedBaseValues): SettingLine[] {
  const { host, port, mountpoint, pass } = baseCaster(values)
  const { netMode, wifiSsid, wifiPass } = values
  return [
    { line: 'SET,DEVICE.CUR_DATALINK,NETWORK', row: 'link' },
    { line: 'SET,NETWORK.DISCONNECT', row: 'link', mayFail: true },
    { line: 'SET,NETWORK.MODE,NTRIP', row: 'link' },
    ...networkLines(receiverNetworkSelectCommands(wifiSsid, wifiPass, netMode === 'WIFI')),
    ...(host ? [{ line: `SET,NETWORK.ADDR,${host}`, row: 'host' }] : []),
    ...(port ? [{ line: `SET,NETWORK.PORT,${port}`, row: 'port' }] : []),
    ...(mountpoint
      ? [{ line: `SET,NETWORK.MOUNTPOINT_BASE,${mountpoint}`, row: 'mountpoint', isExact: true }]
      : []),
    { line: `SET,NETWORK.MOUNTPOINTUSERPASS,${mountpoint}|${pass}`, row: 'pass', isExact: true },
    { line: 'SET,NETWORK.AUTO_CONNECT,YES', row: 'link' },
    { line: 'SET,NETWORK.RECONNECT', row: 'link' },
    { line: 'SET,NETWORK.RESET', row: 'link' },
  ]
}

const networkRowOf: Record<string, string> = {
  'DEVICE.WIFI.SSID': 'wifiSsid',
  'DEVICE.WIFI.PASS': 'wifiPass',
}

/** Names the rows of the lines that choose the receiver's network. */
function networkLines(lines: string[]): SettingLine[] {
  return lines.map((line) => {
    const row = networkRowOf[line.split(',')[1]]
    return { line, row: row ?? 'netMode', isExact: row !== undefined }
  })
}

function radioLines(values: DottedBaseValues): SettingLine[] {
  const { power, userFreq, freq, channel, protocolCode, reportedTable } = values
  const table = userFreq ? radioFrequencyTableCommand(reportedTable, freq) : undefined
  return [
    { line: `SET,RADIO.POWER,${power.toUpperCase()}`, row: 'power' },
    ...(table ? [{ line: table, row: 'freq' }] : []),
    { line: `SET,RADIO.CHANNEL,${channel}`, row: 'channel' },
    { line: `SET,RADIO.MODE,${protocolCode}`, row: 'protocolCode' },
  ]
}
