/**
 * What the Raymand driver publishes in the live data map beside the records that all families share.
 * Fields named `error` and `mode` hold the name that the receiver API gives the value, for example
 * "PPK_ERROR_NO_SPACE".
 */

/** Under `device_radio_config`. */
export interface RaymandRadioSettings {
  mode: string
  rxMhz?: number
  txMhz?: number
  /** In units of 10 Hz: 1250 is 12.5 kHz. */
  spacing?: 1250 | 2500
  fec: boolean
  /** Code in the protocol list of the fitted radio module. */
  protocol?: number
  highPower?: boolean
}

/** Under `device_serial_out`. A sentence's interval is in seconds, 0 is off. */
export interface RaymandSerialOutput {
  enabled: boolean
  baud: number
  ggaS: number
  zdaS: number
  rmcS: number
  gstS: number
  rtcm3: boolean
}

export const serialOutputOff: RaymandSerialOutput = {
  enabled: false,
  baud: 0,
  ggaS: 0,
  zdaS: 0,
  rmcS: 0,
  gstS: 0,
  rtcm3: false,
}

/** The raw data file being written, under `device_static_raw`. */
export interface RaymandPpkStatus {
  sizeBytes: number
  /** Of the point being occupied. */
  epochs: number
  error: string
}

export interface RaymandLogFile {
  /** A path that ends in "/" is a folder. */
  path: string
  sizeBytes: number
  onSdCard: boolean
  modifiedMs?: number
}

/** Under `device_log_files`. */
export interface RaymandLogFilesPage {
  files: RaymandLogFile[]
  /** Counted from 0. */
  pageIndex: number
  pageTotal: number
  totalFiles: number
  directory: string
}

/** Under `device_log_file_op`. */
export interface RaymandLogFileOpStatus {
  busy: boolean
  percent: number
  error: string
  /** The file being worked on. */
  path?: string
}

/** Under `device_baseline_info`. */
export interface RaymandBaselineInfo {
  baseId: number
  base?: { latDeg: number; lonDeg: number; heightM: number }
  correctionFormat: string
  lengthM?: number
  correctionAgeS: number
  /** Where the receiver says that its corrections come from, for example "ATLAS"; undefined: it says nothing. */
  correctionSource?: string
}

export interface RaymandFault {
  timeMs: number
  message: string
  isError: boolean
  /** Of an error; notices have none. */
  code?: number
}

/** Under `device_faults`, the newest first. */
export type RaymandFaultLog = readonly RaymandFault[]
