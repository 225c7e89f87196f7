/*
 * Turns the items of a receiver message into values published through the host and into the state
 * that the driver keeps. Each item is offered first to the radio plan, then to the decoder that a
 * table holds for its id; a container is unpacked and its contents take the same path. The
 * decoders return nothing: they change the shared state object, publish, or do both. They read at
 * fixed offsets, so the smallest sizes in the table must cover whatever a decoder reads without a
 * check of its own.
 */
import type { DriverHost } from '../driver.ts'
import { latin1 } from '../lineFramer.ts'
import type { AntennaRecord } from '../records.ts'
import { dataView, readChcText } from './binary.ts'
import { decodeChcCameraCalibration } from './cameraCalibration.ts'
import type { ChcSettingItem } from './frameSplitter.ts'
import {
  currentChannelNumber,
  decodeChcRadioItem,
  RADIO_FREQUENCY_TABLE,
  type RadioChannelPlan,
} from './radioPlan.ts'
import { decodeChcStaticParams } from './staticParams.ts'
import {
  type ChcTiltState,
  chcImuStateText,
  chcTiltAntennaHeight,
  decodeChcTiltItem,
  PHASE_CENTRE_OFFSET_MM,
  tiltCorrectedPosition,
} from './tilt.ts'

/** What the receiver told since the session began and the driver itself needs again. */
export interface ChcReceiverState {
  serialNumber: string
  partNumber: string
  machineType?: number
  firmware: string
  firmwareBuild: string
  firmwareSecond: string
  /** See `solutionStatusName`. */
  solutionStatus?: number
  differentialAge?: number
  /** GNSS time of the last position; PPK markers carry it. */
  gnssWeek?: number
  gnssSecondsOfWeek?: number
  /** A PPK marker is open, and the positions since its start. */
  ppkCounting: boolean
  /**
   * Grows by one with each position item while `ppkCounting` is true.
   */
  ppkEpochs: number
  radioPlan: RadioChannelPlan
  /** None until the receiver reported it. */
  tiltState?: ChcTiltState
}

/**
 * Gives a new object on each call, because the decoders change the state in place.
 */
export function emptyChcState(): ChcReceiverState {
  return {
    serialNumber: '',
    partNumber: '',
    firmware: '',
    firmwareBuild: '',
    firmwareSecond: '',
    ppkCounting: false,
    ppkEpochs: 0,
    radioPlan: { frequencyTableMhz: [] },
  }
}

type ItemDecoder = (state: ChcReceiverState, data: Uint8Array, host: DriverHost) => void

const REPLY = 0x0003
const CONTAINER = 0x0801
const POWER = 0x0304

/** By item: the smallest size that has a meaning, and that meaning. Other items are passed over. */
const decoders = new Map<number, [smallestSize: number, ItemDecoder]>([
  [REPLY, [8, decodeReply]],
  [POWER, [12, decodePower]],
  [0x0306, [28, decodeIdentity]],
  [0x0307, [20, decodeFirmware]],
  [0x0310, [0, decodeFirmwareParts]],
  [0x0318, [0, decodeTilt]],
  [0x0323, [1, decodeAntenna]],
  [0x0410, [64, decodeSolution]],
  [0x0430, [80, decodePosition]],
  [0x0b07, [2, decodeRecording]],
  [0x0b0a, [9, decodeStaticParams]],
  [0x1505, [12, decodeWorkMode]],
  [0x1605, [3, decodeCamera]],
])

/** Takes the items of one message into the state and publishes what they tell. */
export function applyChcSettingItems(
  state: ChcReceiverState,
  items: ChcSettingItem[],
  host: DriverHost,
): void {
  for (const item of items) {
    if (item.id === CONTAINER) {
      // A power item in a container is another record than the one that stands alone.
      const inner = containedItems(item.data).filter(({ id }) => id !== POWER && id !== CONTAINER)
      // Containers within the container were filtered out, so this call goes only one level deep.
      applyChcSettingItems(state, inner, host)
      continue
    }
    applyRadioItem(state, item, host)
    const [smallestSize, decode] = decoders.get(item.id) ?? []
    // A read past the end of a DataView throws, which would also lose the remaining items of the
    // message; a short item is skipped instead.
    if (decode && item.data.length >= smallestSize!) decode(state, item.data, host)
  }
}

/** A count, then that many items; the list ends at the first that does not fit. */
function containedItems(data: Uint8Array): ChcSettingItem[] {
  const view = dataView(data)
  const items: ChcSettingItem[] = []
  let offset = 2
  // The size test comes first, so data under 6 bytes gives an empty list without reading the
  // count. An item with 12 bytes of data at offset 2 ends at 2 + 4 + 12 = 18, where the next
  // begins.
  while (offset + 4 <= data.length && items.length < view.getUint16(0)) {
    const end = offset + 4 + view.getUint16(offset + 2)
    if (end > data.length) break
    items.push({ id: view.getUint16(offset), data: data.subarray(offset + 4, end) })
    offset = end
  }
  return items
}

/** The receiver's answer to a setting that was written. */
function decodeReply(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const view = dataView(data)
  // The bytes 0b 08 00 00 00 00 00 00 become "CHC setting 0x0b08 result 0 err 0".
  const reply = `${chcReplyStart(view.getUint16(0))}result ${view.getUint16(2)} err ${view.getUint32(4)}`
  host.setDeviceStateValue('device_last_reply', reply)
  host.replyReceived(reply)
}

export function chcReplyStart(id: number): string {
  return `CHC setting 0x${id.toString(16).padStart(4, '0')} `
}
/**
 * The leading space is the one that ends `chcReplyStart`, so this text matches the rest of a
 * successful reply exactly.
 */
export const CHC_REPLY_OK = ' result 0 err 0'

function decodePower(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  // The table only sets a minimum; longer records are passed over here.
  if (data.length !== 12) return
  const view = dataView(data)
  // NaN, infinite and negative levels drop out, the others are rounded and capped: 87.5 gives 88
  // and 104.2 gives 100. If the first level drops out, the second takes its place as the battery
  // percentage.
  const levels = [view.getFloat32(4), view.getFloat32(8)]
    .filter((level) => Number.isFinite(level) && level >= 0)
    .map((level) => Math.min(100, Math.floor(level + 0.5)))
  if (levels.length > 0) host.setDeviceStateValue('device_battery_pct', levels[0])
  // With one level left, its place in the list would no longer tell its slot, so the list is
  // published only when both are usable.
  if (levels.length === 2) host.setDeviceStateValue('device_battery_slots', levels)
  const source = view.getUint32(0)
  if (source !== 1 && source !== 2) return
  host.setDeviceStateValue('device_power_source', source === 1 ? 'BATTERY' : 'EXTERNAL')
  host.setDeviceStateValue('device_battery_charging', source === 2)
}

function decodeIdentity(state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  state.machineType = dataView(data).getUint32(0)
  state.serialNumber = readChcText(data, 4, 24)
  // The part number ends at 28 + 24 = 52; a shorter item leaves the one known before.
  if (data.length >= 52) state.partNumber = readChcText(data, 28, 24)
  if (state.serialNumber) host.setDeviceStateValue('device_serial', state.serialNumber)
  if (state.partNumber) host.setDeviceStateValue('device_model', state.partNumber)
}

function decodeFirmware(state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  state.firmware = readChcText(data, 0, 20)
  if (state.firmware) host.setDeviceStateValue('device_firmware', state.firmware)
}

/** Texts behind their 16-bit lengths; the second and the third are known. */
function decodeFirmwareParts(state: ChcReceiverState, data: Uint8Array): void {
  const view = dataView(data)
  const texts: string[] = []
  for (let offset = 0; offset + 2 <= data.length; ) {
    const size = view.getUint16(offset)
    // A zero length or a text that runs past the data ends the list; the texts before it still
    // count.
    if (size === 0 || offset + 2 + size > data.length) break
    texts.push(readChcText(data, offset + 2, size))
    offset += 2 + size
  }
  state.firmwareBuild = texts[1] ?? state.firmwareBuild
  state.firmwareSecond = texts[2] ?? state.firmwareSecond
}

function decodeTilt(state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const tilt = decodeChcTiltItem(state.tiltState ?? { imuOn: false }, data)
  if (!tilt) return
  state.tiltState = tilt
  host.setDeviceStateValue('device_chc_tilt', tilt)
  host.setDeviceStateValue('device_imu_ready', tilt.imuOn && tilt.statusCode === 0)
  host.setDeviceStateValue('device_imu_state', chcImuStateText(tilt))
  // The 17-byte item carries the pole height but no position. The state may still hold an older
  // position at that point, so a corrected one is worked out only from the longer item.
  const isSwitch = data.length === 17
  const height = isSwitch ? chcTiltAntennaHeight(tilt) : undefined
  if (height !== undefined) host.setDeviceStateValue('device_antenna_height', height)
  const solution = isSwitch ? undefined : tiltCorrectedPosition(tilt)
  if (solution) host.setDeviceStateValue('device_ins', solution)
}

function decodeAntenna(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const nameSize = data[0]
  // One length byte, the name and 24 more bytes are needed: a name of 10 puts the radius at offset
  // 11 and asks for at least 35 bytes.
  if (data.length < nameSize + 25) return
  const radiusMm = dataView(data).getFloat64(1 + nameSize) * 1000
  if (!Number.isFinite(radiusMm)) return
  const name = latin1(data.subarray(1, 1 + nameSize)).trim()
  const antenna: AntennaRecord = {
    name,
    lowerOffsetMm: 0,
    upperOffsetMm: PHASE_CENTRE_OFFSET_MM,
    upperOffsetL2Mm: PHASE_CENTRE_OFFSET_MM,
    radiusMm,
  }
  const offset = PHASE_CENTRE_OFFSET_MM.toFixed(1)
  host.setDeviceStateValue('device_antenna', `${name},${radiusMm.toFixed(1)},0.0,${offset},${offset}`)
  host.setDeviceStateValue('device_antenna_mm', antenna)
}

function decodeSolution(state: ChcReceiverState, data: Uint8Array): void {
  if (data.length !== 64) return
  const view = dataView(data)
  state.solutionStatus = view.getUint32(24)
  state.differentialAge = view.getUint32(60)
}

function decodePosition(state: ChcReceiverState, data: Uint8Array): void {
  const view = dataView(data)
  state.solutionStatus = view.getUint32(24)
  state.gnssWeek = view.getUint32(28)
  state.gnssSecondsOfWeek = view.getUint32(32)
  state.differentialAge = view.getUint32(76)
  // Only this item counts an epoch; the solution item updates status and age alone.
  if (state.ppkCounting) state.ppkEpochs++
}

function decodeRecording(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const status = dataView(data).getUint16(0)
  host.setDeviceStateValue('device_record_status', String(status))
  host.setDeviceStateValue('device_recording', status === 1)
}

function decodeStaticParams(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const params = decodeChcStaticParams(data)
  // The 9 bytes that the table asks for reach only to the end of the name's length; the decoder
  // gives undefined when the name or the height is cut off.
  if (!params) return
  host.setDeviceStateValue('device_chc_static_params', params)
}

/** Bits of the datalink byte, the first match wins. */
const datalinks: [mask: number, name: string][] = [
  [0x10, 'BLUETOOTH'],
  [0x09, 'RADIO'],
  [0xc6, 'NETWORK'],
  [0x20, 'WIFI'],
]

function decodeWorkMode(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const mode = dataView(data).getUint32(8)
  if (mode === 1) host.setDeviceStateValue('device_work_mode', 'ROVER')
  if (mode === 2 || mode === 3) host.setDeviceStateValue('device_work_mode', 'BASE')
  // Byte 3 is the low byte of the first big-endian number. A value of 0x12 matches both 0x10 and
  // 0xc6 and gives BLUETOOTH. The masks together cover all eight bits, so only 0 finds no entry.
  const datalink = datalinks.find(([mask]) => data[3] & mask)
  if (datalink) host.setDeviceStateValue('device_datalink', datalink[1])
}

function decodeCamera(_state: ChcReceiverState, data: Uint8Array, host: DriverHost): void {
  const port = dataView(data).getUint16(1)
  if (port !== 0) host.setDeviceStateValue('device_chc_camera_port', port)
  const calibration = decodeChcCameraCalibration(data)
  if (calibration) host.setDeviceStateValue('device_chc_camera_calibration', calibration)
}

function applyRadioItem(state: ChcReceiverState, item: ChcSettingItem, host: DriverHost): void {
  const plan = decodeChcRadioItem(state.radioPlan, item)
  // Undefined means that the item is none of the radio's. A radio item with an unusable value
  // still gives a plan, with the earlier values in it.
  if (!plan) return
  state.radioPlan = plan
  host.setDeviceStateValue('device_radio_config', plan)
  if (item.id === RADIO_FREQUENCY_TABLE)
    host.setDeviceStateValue('device_radio_freq_table', plan.frequencyTableMhz)
  if (plan.protocolCode !== undefined) host.setDeviceStateValue('device_radio_protocol', plan.protocolCode)
  // The frequency and the table come in separate items, so the channel is looked up after each
  // radio item and appears once both are known, in either order.
  const channel = currentChannelNumber(plan)
  if (channel > 0) host.setDeviceStateValue('device_radio_channel', channel)
}

/**
 * Several numbers share a name, such as 4, 12, 13 and 14 for SINGLE, so a name does not lead back
 * to one number.
 */
const solutionStatusNames: Record<number, string> = {
  0: 'NONE',
  1: 'BASE_RIGHT',
  2: 'SEARCH_SAT',
  3: 'NONE',
  4: 'SINGLE',
  5: 'RTD',
  6: 'FLOAT',
  7: 'WAAS',
  8: 'WIDE',
  9: 'COS',
  10: 'DIFF',
  11: 'FIX',
  12: 'SINGLE',
  13: 'SINGLE',
  14: 'SINGLE',
  15: 'STAR_TIMEOUT',
  16: 'STAR_OUTAREA',
  17: 'STAR_SERVER_ERR',
  18: 'STAR_SINGLE_2D',
  19: 'REQUEST_STAR',
}

export function solutionStatusName(status: number): string {
  return solutionStatusNames[status] ?? `UNKNOWN(${status})`
}
