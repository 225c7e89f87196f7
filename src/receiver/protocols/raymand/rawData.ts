/*
 * Turns the receiver's raw data reports into device state values and keeps the recording part of
 * the driver's state. Whether a file is being written is derived from status reports: the first
 * one sets recordingSeenMs, later ones renew it, and silence or a switched-off configuration
 * clears it. The readiness for markers depends on that field, so it is worked out again after each
 * such change. Log file lists and operations pass straight to the host without touching the state.
 */
import type { DriverHost } from '../driver.ts'
import { enumName } from './enumNames.ts'
import { reportedMs } from './position.ts'
import {
  LogFileOperationsErrorSchema,
  type LogFileOperationsStatus,
  type LogFilesResponse,
  type PpkConfig,
  PpkErrorSchema,
  type PpkStatus,
} from './raymand_pb.ts'
import type { RaymandLogFileOpStatus, RaymandLogFilesPage, RaymandPpkStatus } from './records.ts'
import { publishChange, type RaymandState } from './state.ts'

/** The receiver reports its raw data file about once a second while it writes one. */
const RECORDING_SILENCE_MS = 5000

/**
 * The reported configuration replaces the stored one, including what a marker command put there
 * ahead of it. startedByMarker survives an active configuration, since endMarker needs it later.
 */
export function applyPpkConfig(state: RaymandState, host: DriverHost, config: PpkConfig): void {
  const { ppk } = state
  ppk.fileName = config.filename
  ppk.rateS = config.rate
  ppk.toSdCard = config.sdcard
  // A negative rate means stopped, so a file name with rate -1 is inactive.
  ppk.active = config.rate > 0 && config.filename !== ''
  host.setDeviceStateValue('device_ppk', ppk.active)
  if (!ppk.active) endRecording(state, host)
  publishPpkMarkerReady(state, host)
}

export function applyPpkStatus(state: RaymandState, host: DriverHost, status: PpkStatus): void {
  // A status that arrives late must not revive a stopped recording. Before the first
  // configuration, active isn't false yet and the status counts.
  if (state.ppk.active === false) return
  const started = state.recordingSeenMs === undefined
  state.recordingSeenMs = Date.now()
  if (started) {
    host.setDeviceStateValue('device_recording', true)
    publishPpkMarkerReady(state, host)
  }
  const error = enumName(PpkErrorSchema, status.error)
  host.setDeviceStateValue('device_static_raw', {
    sizeBytes: Number(status.filesize),
    epochs: status.markerEpochCount,
    error,
  } satisfies RaymandPpkStatus)
  host.setDeviceStateValue('device_record_status', error)
}

/**
 * Ends a recording whose last status is 5000 ms old or more; at 4999 ms it still runs.
 */
export function expireRecording(state: RaymandState, host: DriverHost): void {
  if (state.recordingSeenMs === undefined) return
  if (Date.now() - state.recordingSeenMs < RECORDING_SILENCE_MS) return
  endRecording(state, host)
  publishPpkMarkerReady(state, host)
}

function endRecording(state: RaymandState, host: DriverHost): void {
  state.recordingSeenMs = undefined
  state.ppk.startedByMarker = false
  host.setDeviceStateValue('device_recording', false)
  host.setDeviceStateValue('device_static_raw', '')
}

/** Points can be marked for post-processing while a rover records, or once it is set to. */
export function publishPpkMarkerReady(state: RaymandState, host: DriverHost): void {
  const ready =
    state.workMode === 'ROVER' && (state.recordingSeenMs !== undefined || canStartRecordingForMarker(state))
  publishChange(state, host, 'device_ppk_marker_ready', ready)
}

/** The serial number is part of the raw data file's name. */
export function canStartRecordingForMarker({ workMode, rawLogMode, serialNumber }: RaymandState): boolean {
  return (
    workMode === 'ROVER' &&
    serialNumber !== '' &&
    (rawLogMode === 'STATIC' || rawLogMode === 'STATIC_KINEMATIC')
  )
}

export function publishLogFiles(host: DriverHost, response: LogFilesResponse): void {
  host.setDeviceStateValue('device_log_files', {
    files: response.files.map((file) => ({
      path: file.path,
      sizeBytes: file.size,
      onSdCard: file.sdcard,
      modifiedMs: reportedMs(file.lastModified),
    })),
    pageIndex: response.pageIndex,
    pageTotal: response.pageTotal,
    totalFiles: response.totalFiles,
    directory: response.request?.dir ?? '',
  } satisfies RaymandLogFilesPage)
}

export function publishLogFileOperation(host: DriverHost, status: LogFileOperationsStatus): void {
  const { currentOperation } = status
  // The path stays undefined when nothing runs, and is empty when the running operation names no
  // file.
  host.setDeviceStateValue('device_log_file_op', {
    busy: currentOperation !== undefined,
    percent: status.progress,
    error: enumName(LogFileOperationsErrorSchema, status.error),
    path: currentOperation && (currentOperation.file?.path ?? ''),
  } satisfies RaymandLogFileOpStatus)
}
