/*
 * Turns rover settings into the text commands for a receiver. sicRoverSettings puts the common
 * choices into the receiver's words, and sicRoverCommands makes the command list from the result.
 * The SET lines come first, with caster details only for WIFI and radio details only for UHF; GET
 * queries for mode, datalink and cutoff close the list.
 */
import { clamp } from '../../../app/numbers.ts'
import type { DatalinkKind, RoverDatalinkOptions } from '../capabilities.ts'
import type { RoverSetupSettings } from '../driver.ts'

export const sicRoverOptions: RoverDatalinkOptions = {
  datalinks: ['phoneInternet', 'deviceInternet', 'internalRadio'],
  cutoffChoicesDeg: [],
  diffDelayChoicesS: [],
  ppkRecordingOffered: true,
  radioFrequenciesMhz: [],
  customFrequencyAllowed: false,
  radioProtocols: [],
  channelSpacings: [],
  pppTypes: [],
}

export interface SicRoverSettings {
  /** The receiver's word: BLUETOOTH, WIFI, UHF, EXT or NO_DATALINK. */
  datalink: string
  cutoffDeg: number
  /**
   * Also gates pointName and recordIntervalS: while this is false, neither is sent.
   */
  recordStatic: boolean
  pointName?: string
  recordIntervalS?: number
  /**
   * Three cases: undefined sends no SICAAT line, true sends ONCHANGED, false sends OFF.
   */
  initialiseImu?: boolean
  host?: string
  port?: number
  user?: string
  password?: string
  mountpoint?: string
  radioChannel?: number
  radioProtocol?: string
}

/** The lines that make a SANDING receiver a rover. */
export function sicRoverCommands(settings: SicRoverSettings): string[] {
  const { datalink, recordStatic, pointName, recordIntervalS, initialiseImu } = settings
  // An angle outside the range goes out as the nearest limit: 95 is sent as 89.
  const cutoffDeg = clamp(settings.cutoffDeg, 0, 89)
  return [
    'SET,DEVICE.CUR_SYSMODE,ROVER',
    `SET,GNSS.CUTANGLE,${cutoffDeg}`,
    `SET,DEVICE.RECORD.RTK_RECORD,${recordStatic ? 'ON' : 'OFF'}`,
    ...(recordStatic && pointName ? [`SET,DEVICE.RECORD.POINT_NAME,${pointName}`] : []),
    ...(recordStatic && recordIntervalS !== undefined
      ? [`SET,DEVICE.RECORD.INTERVAL,${recordIntervalS}`]
      : []),
    ...(initialiseImu === undefined ? [] : [`SET,GNSS.PSIC.SICAAT,${initialiseImu ? 'ONCHANGED' : 'OFF'}`]),
    `SET,DEVICE.CUR_DATALINK,${datalink}`,
    ...(datalink === 'WIFI' ? casterCommands(settings) : []),
    ...(datalink === 'UHF' ? radioCommands(settings) : []),
    'GET,DEVICE.CUR_SYSMODE',
    'GET,DEVICE.CUR_DATALINK',
    'GET,GNSS.CUTANGLE',
  ]
}

/** Without a host the receiver keeps the caster that it has. */
function casterCommands({
  host,
  port,
  user = '',
  password = '',
  mountpoint = '',
}: SicRoverSettings): string[] {
  if (!host) return []
  // An absent port becomes 2101. Empty fields keep their place between the bars, so host h alone
  // gives h|2101|||.
  const caster = [host, port ?? 2101, user, password, mountpoint].join('|')
  return [`SET,TRANSPORTATION.NTRIP.WORKPARA,NTRIP|${caster}`, 'SET,TRANSPORTATION.NTRIP.START_CONNECT,1']
}

function radioCommands({ radioChannel, radioProtocol }: SicRoverSettings): string[] {
  // Channel 0 is still sent, because only undefined leaves the line out; an empty protocol is
  // dropped like an absent one.
  return [
    ...(radioChannel === undefined ? [] : [`SET,UHF.CUR_CHANNEL,${radioChannel}`]),
    ...(radioProtocol ? [`SET,UHF.PROTOCOL,${radioProtocol}`] : []),
  ]
}

/**
 * The Record type demands a word for each DatalinkKind, so ppp stands here although
 * sicRoverOptions does not offer it.
 */
const datalinkWords: Record<DatalinkKind, string> = {
  phoneInternet: 'BLUETOOTH',
  deviceInternet: 'WIFI',
  internalRadio: 'UHF',
  ppp: 'NO_DATALINK',
}

/** What the common rover page chooses, in the receiver's terms. */
export function sicRoverSettings(settings: RoverSetupSettings): SicRoverSettings {
  // pointName, recordIntervalS, initialiseImu and radioProtocol stay undefined, so the commands
  // built from this have no lines for them.
  return {
    datalink: datalinkWords[settings.datalink],
    cutoffDeg: settings.cutoffDeg,
    recordStatic: settings.ppkRecording,
    host: settings.ntripHost,
    port: settings.ntripPort,
    user: settings.ntripUser,
    password: settings.ntripPassword,
    mountpoint: settings.ntripMountpoint,
    radioChannel: settings.radioChannel,
  }
}
