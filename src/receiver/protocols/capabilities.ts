/** What a receiver model can do; pages offer only what stands here as true. */
export interface ReceiverCapabilities {
  powerOff: boolean
  batteryStatus: boolean
  /** The common rover set-up page works. */
  roverSettings: boolean
  /** The receiver has a modem of its own. */
  deviceInternet: boolean
  internalRadio: boolean
  /** The receiver reports tilt data (`device_ins`). */
  tiltData: boolean
  /** Tilt survey is offered in the menus. */
  tiltSurvey: boolean
  staticMenu: boolean
  baseMenu: boolean
  deviceInfoMenu: boolean
  deviceSettings: boolean
  rtkReset: boolean
  /** The mount-point list can be fetched through the receiver. */
  mountpointList: boolean
  ppkMarkers: boolean
  poleCalibration: boolean
  rawData: boolean
  nmeaSettings: boolean
  satelliteSettings: boolean
}

export const noCapabilities: ReceiverCapabilities = {
  powerOff: false,
  batteryStatus: false,
  roverSettings: false,
  deviceInternet: false,
  internalRadio: false,
  tiltData: false,
  tiltSurvey: false,
  staticMenu: false,
  baseMenu: false,
  deviceInfoMenu: false,
  deviceSettings: false,
  rtkReset: false,
  mountpointList: false,
  ppkMarkers: false,
  poleCalibration: false,
  rawData: false,
  nmeaSettings: false,
  satelliteSettings: false,
}

/** Capabilities from the names of those that a model has. */
export function withCapabilities(...names: (keyof ReceiverCapabilities)[]): ReceiverCapabilities {
  return { ...noCapabilities, ...Object.fromEntries(names.map((name) => [name, true])) }
}

export type DatalinkKind = 'phoneInternet' | 'deviceInternet' | 'internalRadio' | 'ppp'

export interface RadioProtocolOption {
  name: string
  code: number
}

/** Choices that the rover set-up page offers. */
export interface RoverDatalinkOptions {
  datalinks: DatalinkKind[]
  cutoffChoicesDeg: number[]
  diffDelayChoicesS: number[]
  ppkRecordingOffered: boolean
  /** The default channel table. */
  radioFrequenciesMhz: number[]
  customFrequencyAllowed: boolean
  minFrequencyMhz?: number
  maxFrequencyMhz?: number
  radioProtocols: RadioProtocolOption[]
  /** In units of 10 Hz: 1250 is 12.5 kHz. */
  channelSpacings: number[]
  pppTypes: string[]
}

export const phoneInternetOnly: RoverDatalinkOptions = {
  datalinks: ['phoneInternet'],
  cutoffChoicesDeg: [],
  diffDelayChoicesS: [],
  ppkRecordingOffered: false,
  radioFrequenciesMhz: [],
  customFrequencyAllowed: false,
  radioProtocols: [],
  channelSpacings: [],
  pppTypes: [],
}
