import { clamp } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { integerField, realField } from '../protocols/fields.ts'
import { linesWithRows } from '../settings/linesWithRows.ts'
import type { Row, ValueRowSpec } from '../settings/settingsForm.ts'
import { sandingList, sandingValue } from './sandingReceiver.ts'

/** The ways of corrections, by the receiver's words. */
export const datalinkTexts: Record<string, Text> = {
  BLUETOOTH: tr('Controller Internet', 'اینترنت کنترلر'),
  WIFI: tr('Receiver Wi-Fi', 'وای‌فای گیرنده'),
  UHF: tr('Internal Radio UHF', 'رادیو داخلی UHF'),
  EXT: tr('External Radio UHF', 'رادیو خارجی UHF'),
  NO_DATALINK: tr('No Datalink', 'بدون لینک داده'),
}

export function datalinkText(code: string): Text {
  return datalinkTexts[code.trim().toUpperCase()] ?? code
}

export const onOff = (flag: boolean | undefined): string => (flag ? 'ON' : 'OFF')
export const asIs = (text: string): Text => text
export const secondChoices = [1, 2, 5, 10, 15, 30, 60]

export const cutoffRow: Row<{ cutoff: number }> = {
  kind: 'number',
  key: 'cutoff',
  title: tr('Mask Angle', 'زاویه قطع'),
  decimals: 0,
  unit: '°',
  min: 0,
  max: 89,
  whole: true,
  required: tr('Enter the mask angle', 'زاویه قطع را وارد کنید'),
}

/** Command lines of SANDING receivers with the rows at which a refusal is said. */
export const settingLines = linesWithRows({
  'DEVICE.CUR_SYSMODE': { row: 'mode', isVital: true },
  'DEVICE.CUR_DATALINK': { row: 'link' },
  'ANTENNA.MEASUREMENT.HEIGHT': { row: 'antennaHeight' },
  'ANTENNA.MEASUREMENT.METHOD': { row: 'antennaMethod' },
  'DEVICE.RECORD.AUTO_REC': { row: 'autoRecord' },
  'DEVICE.RECORD.CONTINUOUS_ENABLE': { row: 'hasDuration' },
  'DEVICE.RECORD.CONTINUOUS_TIME': { row: 'duration' },
  'DEVICE.RECORD.RTK_RECORD': { row: 'recordStatic' },
  'DEVICE.RECORD.POINT_NAME': { row: 'pointName', isExact: true },
  'DEVICE.RECORD.INTERVAL': { row: 'interval' },
  'DEVICE.VOICE_ENABLE': { row: 'voice' },
  'ELECFENCE.ALARM_ENABLE': { row: 'fence' },
  'GNSS.BDSPPP_ENABLE': { row: 'ppp' },
  'GNSS.CUTANGLE': { row: 'cutoff' },
  'GNSS.BASE.START_POSITION': { row: 'lat', isVital: true },
  'GNSS.BASE.START_MODE': { row: 'startMode' },
  'GNSS.BASE.DIFFTYPE': { row: 'diffType' },
  'GNSS.BASE.INTERVAL': { row: 'interval' },
  'GNSS.BASE.PDOP': { row: 'pdop' },
  'GNSS.PDOP': { row: 'pdop' },
  // With the addresses that the network gave it.
  'NETWORK.WIFI.CLIENT.WORKPARA': { row: 'wifiSsid', isNotReadBack: true },
  'NETWORK.WIFI.ENABLE': { row: 'wifiSsid' },
  // What it sends by itself can't be asked for.
  'GNSS.PSIC.SICAAT': { row: 'initImu', isNotReadBack: true },
  'GNSS.PSIC.SICREC': { mayFail: true, isNotReadBack: true },
  'TRANSPORTATION.NTRIP.WORKPARA': { row: 'host', isExact: true },
  'TRANSPORTATION.NTRIP.START_CONNECT': { row: 'link', isNotReadBack: true },
  'UHF.CUR_CHANNEL': { row: 'channel' },
  'UHF.PROTOCOL': { row: 'protocol' },
  'UHF.POWER': { row: 'power' },
  'UHF.BAUDRATE.AIR': { row: 'airBaud' },
})

/** What the receiver tells of its own radio. */
export interface ReportedRadio {
  protocols: readonly string[]
  /** 0 while it has not told how many. */
  channelCount: number
  /** By channel, in MHz; one that it does not tell keeps its place. */
  frequencies: readonly (number | undefined)[]
  module: string
  baseId: string
}

export interface SandingRadioValues {
  /** From 1. */
  channel: number
  /** The receiver's word; '' while nobody has chosen one. */
  protocol: string
  radio: ReportedRadio
}

export const radioQuestions = [
  'GET,UHF.CUR_CHANNEL',
  'GET,UHF.AVAILABLE_PROTOCOL',
  'GET,UHF.PROTOCOL',
  'GET,UHF.CHANNEL_NUM',
  'GET,UHF.FREQUENCY',
  'GET,UHF.INFO.MODEL',
  'GET,UHF.BASE_ID',
]

/** No radio has more; a garbled number is no reason for an endless list. */
const MOST_CHANNELS = 256

const usualProtocols = ['TRIMTALK', 'SOUTH', 'HUACE', 'SATEL', 'HI-TARGET', 'FarLink', 'KOLIDA']

export const reportedRadio = (): ReportedRadio => ({
  protocols: sandingList('UHF.AVAILABLE_PROTOCOL', usualProtocols),
  channelCount: clamp(integerField(sandingValue('UHF.CHANNEL_NUM')) ?? 0, 0, MOST_CHANNELS),
  frequencies: sandingValue('UHF.FREQUENCY').split('|').map(realField),
  module: sandingValue('UHF.INFO.MODEL'),
  baseId: sandingValue('UHF.BASE_ID'),
})

/** The channel that the radio is on, for a form that was never applied: it should not move the radio unasked. */
export const reportedChannel = (): number => integerField(sandingValue('UHF.CUR_CHANNEL')) || 1

/** Channel and protocol. `usualCount`: channels while the receiver has not told how many. */
export function radioRows({ radio }: SandingRadioValues, usualCount: number): Row<SandingRadioValues>[] {
  const { protocols, channelCount, frequencies } = radio
  const count = channelCount > 0 ? channelCount : usualCount
  return [
    {
      kind: 'choice',
      key: 'channel',
      title: tr('Channel', 'کانال'),
      choices: Array.from({ length: count }, (_, index) => index + 1),
      label(channel) {
        const mhz = frequencies[channel - 1]
        return mhz === undefined ? String(channel) : `\u2066${channel}  ·  ${mhz.toFixed(3)} MHz\u2069`
      },
    },
    {
      kind: 'choice',
      key: 'protocol',
      title: tr('Protocol', 'پروتکل'),
      choices: protocols,
      label: asIs,
    },
  ]
}

export function radioModuleRows({ module, baseId }: ReportedRadio): ValueRowSpec[] {
  return [
    { kind: 'value', title: tr('Radio module', 'ماژول رادیو'), value: module },
    { kind: 'value', title: tr('Base ID', 'شناسه بیس'), value: baseId },
  ]
}
