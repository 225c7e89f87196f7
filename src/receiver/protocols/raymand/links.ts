/*
 * Turns the receiver's configurations and status messages about its links into device state values
 * for the host. The status functions compare a message with what the state remembers of earlier
 * ones: byte totals, the correction count and the last source table. They store the new values for
 * the next comparison, so messages have to be handled in the order they arrive. The settings of
 * radio and serial port are read from the stored configurations instead, and the IMU status needs
 * no memory at all.
 */
import { isFieldSet } from '@bufbuild/protobuf'
import { clamp } from '../../../app/numbers.ts'
import type { DriverHost } from '../driver.ts'
import { enumName, shortEnumName } from './enumNames.ts'
import { IRO_G3B } from './model.ts'
import {
  ConnectionStateSchema,
  ImuCompensationStatus,
  type ImuStatus,
  type NtripCastersStatus,
  NtripState,
  type OutputStream,
  OutputStreamType,
  type RadioConfig,
  RadioConfigSchema,
  RadioModule,
  RadioOperationModeSchema,
  RadioSpacing,
  type RadioStatus,
  type RtcmSourceStatus,
  SimPowerState,
  SimPowerStateSchema,
  type SimStatus,
} from './raymand_pb.ts'
import { type RaymandRadioSettings, type RaymandSerialOutput, serialOutputOff } from './records.ts'
import { publishChange, type RaymandState } from './state.ts'

/** A caster that has taken the base's corrections this long counts as steadily connected. */
const LONGEST_SHOWN_STATE_S = 130

/**
 * These are field names of the radio configuration itself, used to index it here and to write it
 * in setRadio.
 */
type RadioProtocolField = 'satelProtocol' | 'geoProtocol' | 'harxonProtocol'

/** Where the protocol of each radio module stands in the radio settings. */
export const protocolFieldOfRadio: Record<number, RadioProtocolField | undefined> = {
  [RadioModule.SATEL]: 'satelProtocol',
  [RadioModule.GEO_TRM201]: 'geoProtocol',
  [RadioModule.GEO_TRM230]: 'geoProtocol',
  [RadioModule.HARXON]: 'harxonProtocol',
}

/**
 * Nothing is published until a radio configuration is known. The module must be known too for the
 * protocol to show.
 */
export function publishRadioSettings(state: RaymandState, host: DriverHost): void {
  const config = state.configs.radioConfig
  if (config) host.setDeviceStateValue('device_radio_config', radioSettings(config, state.radioModule))
}

function radioSettings(config: RadioConfig, module: RadioModule): RaymandRadioSettings {
  const field = protocolFieldOfRadio[module]
  const spacings: Record<number, 1250 | 2500> = {
    [RadioSpacing.RADIO_SPACING_1250]: 1250,
    [RadioSpacing.RADIO_SPACING_2500]: 2500,
  }
  // Zero frequencies and protocols count as not set and become undefined, as does a spacing other
  // than the two listed. An unset highPower would read as a plain default, so its presence is
  // tested to tell "off" from "not reported".
  return {
    mode: enumName(RadioOperationModeSchema, config.mode),
    rxMhz: config.frequencyRx > 0 ? config.frequencyRx : undefined,
    txMhz: config.frequencyTx > 0 ? config.frequencyTx : undefined,
    spacing: spacings[config.spacing],
    fec: config.fec,
    protocol: field && config[field] >= 1 ? config[field] : undefined,
    highPower: isFieldSet(config, RadioConfigSchema.field.highPower) ? config.highPower : undefined,
  }
}

export function applyRadioStatus(state: RaymandState, host: DriverHost, status: RadioStatus): void {
  const totals = { sent: Number(status.totalTransmitted), received: Number(status.totalReceived) }
  // The first report is compared with itself. Both differences are then 0, and bytes counted
  // before the connection do not pass for new traffic.
  const before = state.radioTotals ?? totals
  state.radioTotals = totals
  // Totals of 1000 and then 1400 give 400 new bytes. If a counter starts again, the difference is
  // negative: no bytes are published, and the lower total is already stored as the next starting
  // point.
  const [sent, received] = [totals.sent - before.sent, totals.received - before.received]
  host.setDeviceStateValue('device_corr_tx_total', totals.sent)
  if (sent > 0) host.setDeviceStateValue('device_corr_tx_bytes', sent)
  if (received > 0) host.setDeviceStateValue('device_corr_rx_bytes', received)
  // Sending takes precedence when both totals have grown.
  const activity = sent > 0 ? 'SENDING' : received > 0 ? 'RECEIVING' : 'WAITING'
  publishChange(state, host, 'device_radio_activity', activity)
}

/** State of the caster that a base uploads to: the first profile that is switched on. */
export function applyCastersStatus(
  state: RaymandState,
  host: DriverHost,
  { statusList }: NtripCastersStatus,
): void {
  const profiles = state.configs.ntripCastersConfig?.profiles ?? []
  // Statuses stand in the order of the profiles, so the index of the enabled profile finds its
  // status. With none enabled the index is -1, which finds nothing, and the first status is used.
  const status = statusList[profiles.findIndex((profile) => profile.enabled)] ?? statusList[0]
  // A state unknown to the enum still shows its number, as in "STATE_9"; an empty status list
  // gives an empty name.
  const name = status ? (shortEnumName(ConnectionStateSchema, status.state) ?? `STATE_${status.state}`) : ''
  // The count stops at 130, so 500 seconds are published as 130 and a steady connection no longer
  // changes the value. In other states it is 0.
  const seconds = name === 'CONNECTED' ? clamp(status.stateSecs, 0, LONGEST_SHOWN_STATE_S) : 0
  publishChange(state, host, 'device_caster_state_secs', seconds)
  publishChange(state, host, 'device_caster_status', name)
  publishChange(state, host, 'device_caster_error', status?.error.trim() ?? '')
}

/**
 * States not listed here are shown as INVALID.
 */
const ntripStates: Record<number, string> = {
  [NtripState.PENDING]: 'PENDING',
  [NtripState.REQUEST_SENT]: 'REQUEST_SENT',
  [NtripState.ESTABLISHED]: 'ESTABLISHED',
  [NtripState.SOURCETABLE]: 'SOURCETABLE',
  [NtripState.ERROR]: 'ERROR',
}

/** Corrections that the rover fetches or gets, and how its own caster connection is doing. */
export function applyRtcmSourceStatus(state: RaymandState, host: DriverHost, status: RtcmSourceStatus): void {
  const counts = Object.values(status.rtcmCount)
  const count = counts.reduce((sum, messages) => sum + messages, 0)
  // A report without any counts leaves the remembered count alone; otherwise its sum of 0 would
  // make the next report look like new corrections.
  if (counts.length > 0) {
    // The first count has only itself to compare with and is not announced. After 40, a count of
    // 45 is published; a lower one is just remembered.
    if (count > (state.correctionCount ?? count)) host.setDeviceStateValue('device_corr_ack', count)
    state.correctionCount = count
  }
  const ntripState = ntripStates[status.ntripState] ?? 'INVALID'
  // An established connection counts as receiving once the message count is above 0. The source
  // table check below gets the plain state, not this one.
  const shown = ntripState === 'ESTABLISHED' && count > 0 ? 'RECEIVING' : ntripState
  publishChange(state, host, 'device_rover_ntrip_state', shown)
  publishChange(state, host, 'device_rover_ntrip_error', status.ntripError.trim())
  takeSourceTable(state, host, status.sourceTable.trim(), ntripState)
}

/** Receivers repeat their last table: the same one answers the request only when it was fetched again. */
function takeSourceTable(state: RaymandState, host: DriverHost, table: string, ntripState: string): void {
  const request = state.sourceTableRequest
  if (request) {
    // Once the table has been seen empty, the next one that is filled must be new, even if its
    // text is the same as before.
    if (table === '') request.tableBefore = ''
    if (ntripState !== 'SOURCETABLE') request.otherStateSeen = true
    // With "A;B" known at the request, "A;B" in state SOURCETABLE may be a repeat and is passed
    // over. If PENDING was seen in between, the same text counts as the answer.
    const fetchedAgain = request.otherStateSeen && ntripState === 'SOURCETABLE'
    if (table !== '' && (table !== request.tableBefore || fetchedAgain)) {
      // Closing the request makes sure that it is answered once. The names are then trimmed and
      // empty ones dropped: "A; B;" is published as "A|B".
      state.sourceTableRequest = undefined
      const mountpoints = table.split(';').map((name) => name.trim())
      host.setDeviceStateValue('device_mountpoint_list', mountpoints.filter(Boolean).join('|'))
    }
  }
  // Kept without a request too, because the next request notes it as the table to compare with.
  state.sourceTable = table
}

/** What the modem tells of its SIM card counts only while it is ready. */
export function applySimStatus(state: RaymandState, host: DriverHost, status: SimStatus): void {
  const power = shortEnumName(SimPowerStateSchema, status.powerState) ?? `STATE_${status.powerState}`
  publishChange(state, host, 'device_sim_power_state', power)
  const ready = status.powerState === SimPowerState.READY
  // A modem that was never ready has no card values to take back. Once they have been published,
  // losing readiness replaces them with empty texts.
  if (!ready && !state.published.has('device_sim_inserted')) return
  publishChange(state, host, 'device_sim_inserted', ready ? status.inserted : '')
  publishChange(state, host, 'device_sim_rssi', ready ? status.rssi : '')
  publishChange(
    state,
    host,
    'device_sim_tech',
    ready ? status.accessTechnology.replaceAll('"', '').trim() : '',
  )
}

const compensationTexts: Record<number, string> = {
  [ImuCompensationStatus.AVAILABLE]: 'Available',
  [ImuCompensationStatus.STATIONARY]: 'Stationary for over 150 s — move the pole',
  [ImuCompensationStatus.ANGLE]: 'Tilted past 70°',
  [ImuCompensationStatus.NOT_RTK]: 'Not RTK for over 30 s',
  [ImuCompensationStatus.NOT_AVAILABLE]: 'Not available',
}

export function publishImuStatus(host: DriverHost, status: ImuStatus): void {
  host.setDeviceStateValue('device_imu_ready', status.compensationAvailable)
  // A progress of 0 is not sent, so it does not overwrite the last value.
  if (status.calibrationProgress > 0) {
    host.setDeviceStateValue('device_imu_cal_progress', status.calibrationProgress)
  }
  const initialised = status.attitudeInitialized ? 'Initialised' : 'Not initialised'
  // A compensation status without a text of its own falls back to whether the attitude is
  // initialised.
  host.setDeviceStateValue('device_imu_state', compensationTexts[status.compensationStatus] ?? initialised)
}

export function publishSerialOutput(state: RaymandState, host: DriverHost): void {
  const output = state.modelName === IRO_G3B ? serialStreamOutput(state) : serialPortOutput(state)
  // Undefined means that the settings are not known yet, which differs from a port known to be
  // off.
  if (!output) return
  host.setDeviceStateValue('device_serial_out', output)
  // The separate baud value is 0 for a port that is off, though the output above may still hold
  // the stream's rate.
  host.setDeviceStateValue('device_serial_baud', output.enabled ? output.baud : 0)
}

/** The iRo G3B's serial port is the output stream at "A:" and the baud rate. */
export function isSerialPort({ outputType, addr }: OutputStream): boolean {
  return outputType === OutputStreamType.SERIAL && addr.startsWith('A:')
}

function serialStreamOutput({ configs }: RaymandState): RaymandSerialOutput {
  const stream = configs.outputStreamsConfig?.outputStreams.find(isSerialPort)
  if (!stream) return serialOutputOff
  // "A:115200" gives 115200. An address with anything but one to nine digits after the colon gives
  // 0.
  const baud = /^A:(\d{1,9})$/.exec(stream.addr)?.[1] ?? 0
  return {
    enabled: stream.enabled,
    baud: Number(baud),
    ...intervals(stream),
    rtcm3: stream.rtcm3Ids.length > 0,
  }
}

function serialPortOutput({ configs }: RaymandState): RaymandSerialOutput | undefined {
  // Without a GNSS configuration nothing can be said; a configuration without a port means that
  // the output is off.
  if (!configs.gnssConfig) return undefined
  const port = configs.gnssConfig.outputPort
  return port
    ? { enabled: true, baud: port.baudrate, ...intervals(port), rtcm3: port.rtcm3 }
    : serialOutputOff
}

function intervals(output: Record<'ggaRate' | 'zdaRate' | 'rmcRate' | 'gstRate', number>) {
  // Rounds to thousandths: 0.2 held in single precision reads as about 0.200000003 and becomes 0.2
  // again.
  const [ggaS, zdaS, rmcS, gstS] = [output.ggaRate, output.zdaRate, output.rmcRate, output.gstRate].map(
    (seconds) => Math.round(seconds * 1000) / 1000,
  )
  return { ggaS, zdaS, rmcS, gstS }
}
