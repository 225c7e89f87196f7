import { deployment } from '../../app/deployment.ts'
import type { BasePlace } from '../settings/basePlace.ts'
import type { Caster } from '../settings/roverCaster.ts'
import type { SandingRadioValues } from './sandingRows.ts'

/** How a base sends its corrections, with the receiver's words; two differ in the caster alone. */
export const baseLinkCodes = {
  UHF: 'UHF',
  EXT: 'EXT',
  orvaneCors: 'WIFI',
  WIFI: 'WIFI',
  NO_DATALINK: 'NO_DATALINK',
}
export type BaseLink = keyof typeof baseLinkCodes

/** The receiver's word; a link that the app does not know is one already. */
export function baseLinkCode(link: string): string {
  return baseLinkCodes[link as BaseLink] ?? link
}

export interface SandingBaseValues extends SandingRadioValues, BasePlace {
  /** A `BaseLink`, or a word of the receiver that the app does not know. */
  link: string
  startMode: string
  /** The receiver's word for the correction format. */
  diffType: string
  /** Seconds. */
  interval: number
  pdop: number
  power: string
  airBaud: number
  wifiSsid: string
  wifiPass: string
  /** The correction formats that the receiver offers. */
  formats: readonly string[]
  /** The receiver's serial number: user and mount point at the maker's caster. */
  serial: string
}

/** At the maker's caster a base that is started by hand stops by itself. */
export function sentStartMode({ link, startMode }: SandingBaseValues): string {
  return link === 'orvaneCors' ? 'SINGLE' : startMode
}

export function makersCaster(serial: string): Caster {
  const own = deployment.builtinCasters
  return {
    host: own.orvaneCorsHost,
    port: '2101',
    user: serial,
    pass: own.orvaneCorsPassword,
    mountpoint: serial,
  }
}

/** The lines that make a SANDING receiver a base. It sends nothing before START_BASE. */
export function sandingBaseCommands(values: SandingBaseValues): string[] {
  const { link, wifiSsid } = values
  const usesMakersCaster = link === 'orvaneCors'
  return [
    'SET,DEVICE.CUR_SYSMODE,BASE',
    ...positionCommands(values),
    `SET,GNSS.BASE.START_MODE,${sentStartMode(values)}`,
    `SET,GNSS.BASE.DIFFTYPE,${values.diffType}`,
    `SET,GNSS.BASE.INTERVAL,${values.interval}`,
    `SET,GNSS.BASE.PDOP,${values.pdop.toFixed(2)}`,
    `SET,DEVICE.CUR_DATALINK,${baseLinkCode(link)}`,
    ...(link === 'UHF' ? radioCommands(values) : []),
    ...(usesMakersCaster ? internetCommands(values) : []),
    'GET,DEVICE.CUR_SYSMODE',
    'GET,DEVICE.CUR_DATALINK',
    ...(usesMakersCaster && wifiSsid ? ['GET,NETWORK.WIFI.CLIENT.WORKPARA'] : []),
    ...(usesMakersCaster ? ['GET,TRANSPORTATION.NTRIP.STATUS'] : []),
    'GET,GNSS.BASE.STATUS',
  ]
}

/** Latitude first. A base that looks for its own place gets none. */
function positionCommands({ startMode, lat, lon, alt }: SandingBaseValues): string[] {
  if (startMode === 'SMART' || lat === undefined || lon === undefined || alt === undefined) return []
  return [`SET,GNSS.BASE.START_POSITION,${lat.toFixed(10)}|${lon.toFixed(10)}|${alt.toFixed(4)}`]
}

function radioCommands({ channel, protocol, power, airBaud }: SandingBaseValues): string[] {
  return [
    `SET,UHF.CUR_CHANNEL,${channel}`,
    ...(protocol ? [`SET,UHF.PROTOCOL,${protocol}`] : []),
    ...(power ? [`SET,UHF.POWER,${power}`] : []),
    `SET,UHF.BAUDRATE.AIR,${airBaud}`,
  ]
}

/** Without a name the receiver keeps the Wi-Fi that it knows. */
function internetCommands({ wifiSsid, wifiPass, serial }: SandingBaseValues): string[] {
  const { host, port, user, pass, mountpoint } = makersCaster(serial)
  return [
    ...(wifiSsid
      ? [
          `SET,NETWORK.WIFI.CLIENT.WORKPARA,ON|0.0.0.0|255.255.255.0|0.0.0.0|${wifiSsid}|${wifiPass}|ON`,
          'SET,NETWORK.WIFI.ENABLE,OFF',
          'SET,NETWORK.WIFI.ENABLE,ON',
        ]
      : []),
    `SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|${[host, port, user, pass, mountpoint].join('|')}`,
    'SET,TRANSPORTATION.NTRIP.START_CONNECT',
  ]
}
