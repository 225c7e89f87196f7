/*
 * Spreads each status message of the receiver over the driver's state, the live data map and the
 * standard sentences that go out. The parts of a message are optional: one that is absent leaves
 * the state and the live values from earlier messages as they were. Most parts are handed to
 * helpers of the neighbouring modules, and many of these get only the state and the host, so a
 * part has to be stored before its helper runs. The small tables translate the receiver's enum
 * values into the names used in the live data map, each with a fallback at the place of use.
 */
import { isFieldSet } from '@bufbuild/protobuf'
import type { DriverHost } from '../driver.ts'
import { storeReport } from './configs.ts'
import { applyAntennaParams, applyDeviceInfo, applyDeviceStatus, publishHealth } from './device.ts'
import { logFaults } from './faults.ts'
import {
  applyCastersStatus,
  applyRadioStatus,
  applyRtcmSourceStatus,
  applySimStatus,
  publishImuStatus,
  publishRadioSettings,
  publishSerialOutput,
} from './links.ts'
import { IRO_G3B } from './model.ts'
import { passGgaOn, publishReference, sendAccuracyAsGst, sendMarkAsGga } from './position.ts'
import {
  applyPpkConfig,
  applyPpkStatus,
  expireRecording,
  publishLogFileOperation,
  publishLogFiles,
  publishPpkMarkerReady,
} from './rawData.ts'
import {
  type ApiOutput,
  ApiOutputSchema,
  DiffSource,
  type GnssConfig,
  GnssMode,
  LinkType,
  RtcmSource,
  SimNetworkMode,
} from './raymand_pb.ts'
import { sendSatellites } from './satellites.ts'
import type { RaymandState } from './state.ts'
import { publishTiltSolution } from './tilt.ts'

/** Key of the receiver's own store that holds its raw data mode. */
export const RAW_LOG_MODE_KEY = 1001

/**
 * Also the filter for excluded signals below: a code that is not in this list does not count as a
 * constellation switched off.
 */
export const constellationCodes = ['GPS', 'GLO', 'BDS', 'GAL', 'QZS', 'NAVIC', 'GEO']

/**
 * A mode without an entry is published as "off".
 */
const simModes: Record<number, string> = {
  [SimNetworkMode.SIM_NETWORK_MODE_AUTO]: 'auto',
  [SimNetworkMode.SIM_NETWORK_MODE_4G]: '4g',
  [SimNetworkMode.SIM_NETWORK_MODE_3G]: '3g',
  [SimNetworkMode.SIM_NETWORK_MODE_2G]: '2g',
}
const linkTypes: Record<number, string> = {
  [LinkType.RADIO_INTERNAL]: 'RADIO_INTERNAL',
  [LinkType.RADIO_EXTERNAL]: 'RADIO_EXTERNAL',
  [LinkType.NTRIP_CASTER]: 'NTRIP_CASTER',
}
const diffSources: Record<number, string> = {
  [DiffSource.AUTO]: 'AUTO',
  [DiffSource.LBAND]: 'LBAND',
  [DiffSource.SBAS]: 'SBAS',
  [DiffSource.B2BPPP]: 'B2BPPP',
}
/**
 * Named from the app's side: corrections that come in through the API are shown as BLUETOOTH. A
 * source without an entry becomes NO_DATALINK.
 */
const datalinks: Record<number, string> = {
  [RtcmSource.API]: 'BLUETOOTH',
  [RtcmSource.RADIO]: 'RADIO',
  [RtcmSource.NTRIP]: 'NETWORK',
}

/**
 * Takes over one status message: what it holds goes into the live data map or out as standard sentences.
 * The order matters, since later parts build on what earlier ones have stored.
 */
export function applyRaymandStatus(state: RaymandState, host: DriverHost, message: ApiOutput): void {
  // Bound to the host, because a method called as a plain function would lose its `this`.
  const publish = host.setDeviceStateValue.bind(host)

  // An empty string is the default of a protobuf text field, so it means that the message brought
  // no sentence.
  if (message.gga !== '') passGgaOn(state, host, message.gga)
  if (message.radioConfig) {
    // Stored first, since publishRadioSettings is not given the new configuration and can find it
    // only in the state.
    storeReport(state, 'radioConfig', message.radioConfig)
    publish('device_radio_bwopt', message.radioConfig.bandwidthOptimization)
    publishRadioSettings(state, host)
  }
  if (message.radioStatus) applyRadioStatus(state, host, message.radioStatus)
  if (message.ntripCastersConfig) storeReport(state, 'ntripCastersConfig', message.ntripCastersConfig)
  if (message.ntripCastersStatus) applyCastersStatus(state, host, message.ntripCastersStatus)
  if (message.simStatus) applySimStatus(state, host, message.simStatus)
  if (message.simConfig) {
    storeReport(state, 'simConfig', message.simConfig)
    publish('device_sim_mode', simModes[message.simConfig.networkMode] ?? 'off')
  }
  // For a plain enum or boolean the value alone does not tell whether it was sent, so presence is
  // asked of the schema.
  if (isFieldSet(message, ApiOutputSchema.field.linkType)) {
    publish('device_base_link_type', linkTypes[message.linkType] ?? '')
  }
  if (message.updateStatus) {
    state.updateStatus = message.updateStatus
    publishHealth(state, host)
  }
  // A truth test would lose a reported false, which has to be published to show that the setting
  // is off.
  if (isFieldSet(message, ApiOutputSchema.field.deleteOnLowStorage)) {
    publish('device_low_storage', message.deleteOnLowStorage)
  }
  if (message.outputStreamsConfig) {
    storeReport(state, 'outputStreamsConfig', message.outputStreamsConfig)
    // On other models a new stream configuration is only stored here; the serial output is
    // published again with the next GNSS configuration.
    if (state.modelName === IRO_G3B) publishSerialOutput(state, host)
  }
  if (message.imuStatus) {
    // Kept before the survey mark is handled: the tilt solution reads its status from here, so
    // both can come from the same message.
    state.imuStatus = message.imuStatus
    publishImuStatus(host, message.imuStatus)
  }
  if (message.gnssConfig) applyGnssConfig(state, host, message.gnssConfig)
  if (message.rtcmSourceStatus) applyRtcmSourceStatus(state, host, message.rtcmSourceStatus)
  if (message.errors.length || message.systemEvents.length) {
    logFaults(state, host, message.errors, message.systemEvents)
  }
  if (message.logFilesResponse) publishLogFiles(host, message.logFilesResponse)
  if (message.logFileOperationsStatus) publishLogFileOperation(host, message.logFileOperationsStatus)
  if (message.ppkConfig) applyPpkConfig(state, host, message.ppkConfig)
  // The store may be absent or lack this key, and both give undefined; an empty text is still
  // taken over as a value.
  const rawLogMode = message.kvStore?.pairs[RAW_LOG_MODE_KEY]
  if (rawLogMode !== undefined) {
    state.rawLogMode = rawLogMode
    publish('device_raw_log_mode', rawLogMode)
    // Follows the store of the mode, because readiness is worked out from the state alone.
    publishPpkMarkerReady(state, host)
  }
  if (message.ppkStatus) applyPpkStatus(state, host, message.ppkStatus)
  if (message.gnssStatus) {
    // The satellites come first, then the accuracy, then the reference station, all from the same
    // status.
    state.gnssStatus = message.gnssStatus
    sendSatellites(host, message.gnssStatus)
    sendAccuracyAsGst(host, message.gnssStatus)
    publishReference(state, host, message.gnssStatus)
  }
  // A mark without coordinates sends no GGA and leaves the last survey position standing, but it
  // can still carry a tilt solution.
  if (message.surveyMark?.coords) {
    sendMarkAsGga(state, host, message.surveyMark)
    state.surveyPosition = message.surveyMark.coords
  }
  if (message.surveyMark && state.hasImu) publishTiltSolution(state, host, message.surveyMark)
  // Comes after the parts above, so what it stores serves them only from the next message on.
  if (message.deviceInfo) applyDeviceInfo(state, host, message.deviceInfo)
  if (message.antennaParams) applyAntennaParams(state, host, message.antennaParams)
  if (message.rtcmSourceConfig) {
    storeReport(state, 'rtcmSourceConfig', message.rtcmSourceConfig)
    publish('device_datalink', datalinks[message.rtcmSourceConfig.source] ?? 'NO_DATALINK')
  }
  if (message.deviceStatus) applyDeviceStatus(state, host, message.deviceStatus)
  // Runs for every message, whatever it holds, so that a recording can expire even when reports of
  // its file stop coming. It follows applyPpkStatus, so a report in this very message is counted
  // first.
  expireRecording(state, host)
}

function applyGnssConfig(state: RaymandState, host: DriverHost, config: GnssConfig): void {
  storeReport(state, 'gnssConfig', config)
  publishSerialOutput(state, host)
  const { tracking } = config
  // Only whole constellations are listed: GLO, BDS and a code outside the list give "GLO,BDS".
  // Without tracking settings the result is empty, which reads as nothing switched off.
  const off = tracking?.excludeSignals.filter((code) => constellationCodes.includes(code)) ?? []
  host.setDeviceStateValue('device_constellations_off', off.join())
  host.setDeviceStateValue('device_cutoff_angle', tracking?.cutOffAngle ?? 0)
  host.setDeviceStateValue('device_diff_delay', tracking?.maxDiffAge ?? 0)
  // Without tracking settings the entry for enum value 0 is used; a value without an entry gives
  // an empty text.
  host.setDeviceStateValue('device_diff_source', diffSources[tracking?.preferredDiffSource ?? 0] ?? '')
  // Any other mode leaves the last known work mode in place, both in the state and in the live
  // data map.
  if (config.gnssMode === GnssMode.ROVER || config.gnssMode === GnssMode.BASE) {
    state.workMode = config.gnssMode === GnssMode.ROVER ? 'ROVER' : 'BASE'
    host.setDeviceStateValue('device_work_mode', state.workMode)
  }
  // Last, so that it sees the configuration and the work mode just stored.
  publishPpkMarkerReady(state, host)
}
