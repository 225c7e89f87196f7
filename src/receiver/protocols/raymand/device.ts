/*
 * Turns the receiver's device info, antenna parameters and status into values that the host
 * publishes, and keeps in the shared state what a later report needs. Device info supplies the
 * model name, card size and antenna offsets; the status then uses the model to judge the battery
 * and the card size to describe health. The antenna is published from whichever report comes last,
 * once both offsets are known. Descriptive texts are "label=value" parts joined by bars.
 */
import type { DescEnum } from '@bufbuild/protobuf'
import type { DriverHost } from '../driver.ts'
import type { AntennaRecord } from '../records.ts'
import { shortEnumName } from './enumNames.ts'
import { publishRadioSettings, publishSerialOutput } from './links.ts'
import { RAYVISION, raymandModelName } from './model.ts'
import { productionDate } from './productionDate.ts'
import { publishPpkMarkerReady } from './rawData.ts'
import {
  type AntennaParams,
  type DeviceInfo,
  type DeviceStatus,
  GnssModuleType,
  GnssModuleTypeSchema,
  ImuModuleType,
  ImuModuleTypeSchema,
  RadioModuleSchema,
  SimModule,
  SimModuleSchema,
  UpdateError,
  type UpdateStatus,
} from './raymand_pb.ts'
import type { RaymandState } from './state.ts'

/**
 * Sizes are divided by binary units though labelled GB and MB: a card of 32,000,000,000 bytes
 * shows as 29.8 GB.
 */
const GIB = 1_073_741_824
const MIB = 1_048_576

/**
 * The publish calls get the whole state, so the fields that this report brings are stored before
 * them. Empty texts don't replace values that the host already has.
 */
export function applyDeviceInfo(state: RaymandState, host: DriverHost, info: DeviceInfo): void {
  state.deviceInfoReceived = true
  if (info.serialNumber !== '') {
    host.setDeviceStateValue('device_serial', info.serialNumber)
    state.serialNumber = info.serialNumber
    publishPpkMarkerReady(state, host)
  }
  if (info.firmwareVersion !== '') host.setDeviceStateValue('device_firmware', info.firmwareVersion)
  state.firmwareVersion = info.firmwareVersion
  if (info.partNumber !== '' || info.serialNumber !== '') {
    state.modelName = raymandModelName(info.serialNumber)
    host.setDeviceStateValue('device_model', state.modelName)
    publishSerialOutput(state, host)
  }
  const made = productionDate(info.productionDate)
  if (made) host.setDeviceStateValue('device_manufacture_date', made)
  state.hasImu = imuType(info) !== ImuModuleType.NONE
  state.radioModule = info.radioModule
  state.hasModem = info.simModule !== SimModule.NONE
  publishRadioSettings(state, host)
  // A negative total means that there is no card; the modules text and the health text both go by
  // the sign.
  state.sdCardTotal = Number(info.sdcardTotal)
  host.setDeviceStateValue('device_modules', describeModules(info))
  // An offset of zero or less counts as not reported and leaves the earlier one in place.
  if (info.l1Offset > 0) state.l1Offset = decimalOfFloat(info.l1Offset)
  if (info.l2Offset > 0) state.l2Offset = decimalOfFloat(info.l2Offset)
  publishAntenna(state, host)
}

/**
 * The sum is finite only if both numbers are, so one test drops the whole report if either is NaN
 * or infinite. The stored parameters matter beyond display: setAntennaHeight sends their offset
 * back to the receiver.
 */
export function applyAntennaParams(state: RaymandState, host: DriverHost, params: AntennaParams): void {
  if (!Number.isFinite(params.levelArpHeight + params.apcOffset)) return
  state.antennaParams = params
  host.setDeviceStateValue('device_antenna_height', decimalOfFloat(params.levelArpHeight))
  if (params.name !== '') state.antennaName = params.name.trim()
  publishAntenna(state, host)
}

/**
 * The status must be stored first, since publishHealth reads it from the state.
 */
export function applyDeviceStatus(state: RaymandState, host: DriverHost, status: DeviceStatus): void {
  state.deviceStatus = status
  const percent = batteryPercent(status, state.modelName === RAYVISION)
  host.setDeviceStateValue('device_battery_pct', Math.round(percent))
  host.setDeviceStateValue('device_battery_charging', status.batteryExternal)
  publishHealth(state, host)
}

/**
 * Rebuilds the health text from the stored status, card size and update status, so it can be
 * called when any of them changes. Before the first status it does nothing.
 */
export function publishHealth(state: RaymandState, host: DriverHost): void {
  if (!state.deviceStatus) return
  host.setDeviceStateValue(
    'device_health',
    describeHealth(state.deviceStatus, state.sdCardTotal, state.updateStatus),
  )
}

/** The decimal number that a 32-bit float was made from: 1.8, not 1.7999999523162842. */
function decimalOfFloat(value: number): number {
  // toPrecision gives "1.800000", and Number drops the zeros. Seven digits are about what a 32-bit
  // float holds.
  return Number(value.toPrecision(7))
}

/**
 * A missing imuModule, or one whose type is 0, falls back to bcImuModule.
 */
function imuType({ imuModule, bcImuModule }: DeviceInfo): ImuModuleType {
  return imuModule?.moduleType || bcImuModule
}

/** The text holds the offsets as the receiver reports them, in metres. */
function publishAntenna({ l1Offset, l2Offset, antennaName }: RaymandState, host: DriverHost): void {
  if (l1Offset === undefined || l2Offset === undefined) return
  const name = antennaName || 'RAYMAND'
  // Offsets of 0.12 and 0.1 under the default name give "RAYMAND,0,0,0.12,0.1".
  host.setDeviceStateValue('device_antenna', [name, 0, 0, offsetText(l1Offset), offsetText(l2Offset)].join())
  host.setDeviceStateValue('device_antenna_mm', {
    name,
    lowerOffsetMm: 0,
    upperOffsetMm: offsetMm(l1Offset),
    upperOffsetL2Mm: offsetMm(l2Offset),
  } satisfies AntennaRecord)
}

/** No phase centre lies a metre above its antenna: such a number can only be millimetres. */
function offsetMm(offset: number): number {
  // 0.0853 becomes 85.3, while 85.3 stays as it is. Rounding again removes the tail that the
  // multiplication may leave.
  return offset < 1 ? decimalOfFloat(offset * 1000) : offset
}

/** At most two decimals, at least one. */
function offsetText(value: number): string {
  return value.toFixed(2).replace(/0$/, '')
}

/**
 * The GNSS part prefers the product name to the module type and is left out if neither is known.
 * Radio, SIM and IMU are listed even when absent, as "None".
 */
function describeModules(info: DeviceInfo): string {
  const { gnssModule } = info
  const parts: string[] = []
  if (gnssModule?.productName) parts.push(`GNSS=${gnssModule.productName}`)
  else if (gnssModule && gnssModule.moduleType !== GnssModuleType.INVALID) {
    parts.push(`GNSS=${moduleName(GnssModuleTypeSchema, gnssModule.moduleType)}`)
  }
  if (gnssModule?.firmwareVersion) parts.push(`GNSS firmware=${gnssModule.firmwareVersion}`)
  const fitted: [label: string, schema: DescEnum, module: number][] = [
    ['Radio', RadioModuleSchema, info.radioModule],
    ['SIM', SimModuleSchema, info.simModule],
    ['IMU', ImuModuleTypeSchema, imuType(info)],
  ]
  for (const [label, schema, module] of fitted) {
    parts.push(`${label}=${module === 0 ? 'None' : moduleName(schema, module)}`)
  }
  const [storage, card] = [Number(info.storageTotal), Number(info.sdcardTotal)]
  if (storage > 0) parts.push(`Storage=${(storage / GIB).toFixed(1)} GB`)
  parts.push(card < 0 ? 'SD card=None' : `SD card=${(card / GIB).toFixed(1)} GB`)
  return parts.join('|')
}

/** "GEO TRM201" of RADIO_MODULE_GEO_TRM201. */
function moduleName(schema: DescEnum, value: number): string {
  return (shortEnumName(schema, value) ?? String(value)).replaceAll('_', ' ')
}

/** Charge of the battery pack by its voltage: up to this many volts, this many percent. */
const chargeByVoltage: [upToV: number, percent: number][] = [
  [6.0, 0],
  [6.2, 1],
  [6.4, 2],
  [6.6, 3],
  [6.8, 13],
  [6.9, 17],
  [7.0, 22],
  [7.1, 30],
  [7.2, 39],
  [7.3, 46],
  [7.4, 53],
  [7.5, 57],
  [7.6, 62],
  [7.7, 68],
  [7.8, 74],
  [7.9, 79],
  [8.0, 84],
  [8.1, 89],
  [8.2, 94],
  [8.3, 97],
]

/** The receiver's own percentage counts while the voltage bears it out. */
function batteryPercent({ voltage, battery }: DeviceStatus, isRayvision: boolean): number {
  // Without rounding, 7.4 V would arrive as 7.400000095 and fall into the 7.5 V row, 57 % instead
  // of 53 %.
  const volts = decimalOfFloat(voltage)
  // Written as a negation so that a NaN voltage also leaves the receiver's percentage in use.
  if (isRayvision || !(volts > 0)) return battery
  const row = chargeByVoltage.find(([upToV]) => volts <= upToV)
  if (!row) return 100
  // At 7.4 V the table says 53: a reported 60 is kept, but 63 or 90 is replaced by 53. Above 8.3 V
  // no row fits and the result is 100.
  return Math.abs(battery - row[1]) < 10 ? battery : row[1]
}

/**
 * Readings that are zero, such as voltage or current, are left out instead of being shown as
 * measurements. Without a known card size the default of -1 hides the card too.
 */
function describeHealth(status: DeviceStatus, sdCardTotal = -1, update?: UpdateStatus): string {
  const { current, uptimeSecs } = status
  const parts = [`Temperature=${status.temperature.toFixed(1)} °C`]
  if (status.voltage > 0) parts.push(`Battery voltage=${status.voltage.toFixed(2)} V`)
  if (current !== 0) parts.push(`Current=${current.toFixed(2)} A${current < 0 ? ' (discharging)' : ''}`)
  if (status.chargeCurrent > 0) parts.push(`Charge current=${status.chargeCurrent.toFixed(2)} A`)
  if (status.auxVoltage > 0) {
    parts.push(
      `Aux battery=${Math.round(status.auxBattery)} %`,
      `Aux voltage=${status.auxVoltage.toFixed(2)} V`,
    )
  }
  parts.push(`Internal storage free=${storageSize(status.storageAvailable)}`)
  if (sdCardTotal >= 0) parts.push(`SD card free=${storageSize(status.sdcardAvailable)}`)
  parts.push(`CPU=${status.cpuUsage.toFixed(1)} %`, `Memory free=${Math.round(status.memoryFree)} %`)
  // 3725 seconds give "1 h 2 min"; below an hour only the minutes are shown.
  const [hours, minutes] = [Math.floor(uptimeSecs / 3600), Math.floor((uptimeSecs % 3600) / 60)]
  parts.push(`Uptime=${hours > 0 ? `${hours} h ` : ''}${minutes} min`)
  const updateText = update && describeUpdate(update)
  if (updateText) parts.push(`Firmware update=${updateText}`)
  return parts.join('|')
}

const updateErrors: Record<number, string> = {
  [UpdateError.CHECKSUM]: 'checksum',
  [UpdateError.EXTRACT]: 'could not extract',
  [UpdateError.NO_SPACE]: 'no space',
}

/**
 * The order decides: an error hides everything else, and a waiting installation hides the
 * transfer. With none of these the result is undefined, and the health text has no update part.
 */
function describeUpdate({ error, willInstall, busy, size }: UpdateStatus): string | undefined {
  if (error !== UpdateError.NONE) return `Failed: ${updateErrors[error] ?? 'unknown error'}`
  if (willInstall) return 'Installs on next restart'
  return busy || size > 0 ? `Receiving (${storageSize(size)})` : undefined
}

/**
 * Half a GiB gives "512 MB", one and a half "1.5 GB". Number() is needed because a bigint can't be
 * divided by a number.
 */
function storageSize(size: number | bigint): string {
  const bytes = Number(size)
  return bytes < GIB ? `${(bytes / MIB).toFixed(0)} MB` : `${(bytes / GIB).toFixed(1)} GB`
}
