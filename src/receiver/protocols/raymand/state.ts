import type { DriverHost } from '../driver.ts'
import {
  type AntennaParams,
  type Coords,
  type DeviceStatus,
  type GnssConfig,
  type GnssStatus,
  type ImuStatus,
  type NtripCastersConfig,
  type OutputStreamsConfig,
  type RadioConfig,
  RadioModule,
  type RtcmSourceConfig,
  type SimConfig,
  type UpdateStatus,
} from './raymand_pb.ts'
import type { RaymandFault } from './records.ts'

/** Configurations that commands change in part; the names are those of both envelopes of the receiver API. */
export interface RaymandConfigs {
  gnssConfig?: GnssConfig
  radioConfig?: RadioConfig
  ntripCastersConfig?: NtripCastersConfig
  outputStreamsConfig?: OutputStreamsConfig
  rtcmSourceConfig?: RtcmSourceConfig
  simConfig?: SimConfig
}

/** Everything that the driver knows of its receiver; a new one begins with each link. */
export interface RaymandState {
  /** As the receiver reported them last. */
  configs: RaymandConfigs
  /** What the app sent, until the receiver reports it. */
  sentConfigs: { [K in keyof RaymandConfigs]?: { config: NonNullable<RaymandConfigs[K]>; sentMs: number } }
  gnssStatus?: GnssStatus
  imuStatus?: ImuStatus
  deviceStatus?: DeviceStatus
  updateStatus?: UpdateStatus
  antennaParams?: AntennaParams
  antennaName: string
  /** Phase centres above the antenna reference point. */
  l1Offset?: number
  l2Offset?: number
  /** From the receiver's own GGA sentences. */
  geoidSeparationM?: number
  /** When the last of them went on, on `performance.now()`; none while they are withheld. */
  ownGgaMs?: number
  surveyPosition?: Coords

  deviceInfoReceived: boolean
  /** Name of the model, once the receiver told its serial or part number. */
  modelName?: string
  serialNumber: string
  firmwareVersion: string
  radioModule: RadioModule
  hasImu: boolean
  hasModem: boolean
  /** Bytes; negative without a card. */
  sdCardTotal?: number

  workMode: '' | 'ROVER' | 'BASE'
  /** The receiver's raw data mode: "DISABLE", "STATIC" or "STATIC_KINEMATIC". */
  rawLogMode?: string
  ppk: {
    fileName: string
    /** Seconds between epochs; 0 or less is off. */
    rateS: number
    toSdCard: boolean
    /** Undefined until the receiver reported its raw data settings. */
    active?: boolean
    /** The file was begun for a point being marked, and in static mode ends with it. */
    startedByMarker: boolean
  }
  /** When the last report of the raw data file came; undefined while nothing is recorded. */
  recordingSeenMs?: number

  syncRequests: number
  rawLogModeRequests: number
  radioTotals?: { sent: number; received: number }
  correctionCount?: number
  sourceTable: string
  /** The mount points of a caster were asked for: the next table that is a new answer holds them. */
  sourceTableRequest?: { tableBefore: string; otherStateSeen: boolean }

  /** The newest first. */
  faults: RaymandFault[]
  /** Last values of the keys that are published only when they change. */
  published: Map<string, unknown>
}

export function newRaymandState(): RaymandState {
  return {
    configs: {},
    sentConfigs: {},
    antennaName: '',
    deviceInfoReceived: false,
    serialNumber: '',
    firmwareVersion: '',
    radioModule: RadioModule.NONE,
    hasImu: false,
    hasModem: false,
    workMode: '',
    ppk: { fileName: '', rateS: 0, toSdCard: false, startedByMarker: false },
    syncRequests: 0,
    rawLogModeRequests: 0,
    sourceTable: '',
    faults: [],
    published: new Map(),
  }
}

/** True the first time and whenever the value differs from the time before. */
export function hasChanged(state: RaymandState, key: string, value: unknown): boolean {
  if (state.published.has(key) && state.published.get(key) === value) return false
  state.published.set(key, value)
  return true
}

export function publishChange(state: RaymandState, host: DriverHost, key: string, value: unknown): void {
  if (hasChanged(state, key, value)) host.setDeviceStateValue(key, value)
}
