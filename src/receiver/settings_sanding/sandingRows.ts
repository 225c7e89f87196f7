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

export const asIs = (text: string): Text => text
export const secondChoices = [1, 2, 5, 10, 15, 30, 60]

/** Command lines of SANDING receivers with the rows at which a refusal is said. */
export const settingLines = linesWithRows({
  'DEVICE.CUR_SYSMODE': { row: 'mode', isVital: true },
  'DEVICE.CUR_DATALINK': { row: 'link' },
  'DEVICE.RECORD.RTK_RECORD': { row: 'recordStatic' },
  'DEVICE.RECORD.POINT_NAME': { row: 'pointName', isExact: true },
  'DEVICE.RECORD.INTERVAL': { row: 'interval' },
  'GNSS.CUTANGLE': { row: 'cutoff' },
  'GNSS.BASE.START_POSITION': { row: 'lat', isVital: true },
  'GNSS.BASE.START_MODE': { row: 'startMode' },
  'GNSS.BASE.DIFFTYPE': { row: 'diffType' },
  'GNSS.BASE.INTERVAL': { row: 'interval' },
  'GNSS.BASE.PDOP': { row: 'pdop' },
  // With the addresses that the network gave it.
  'NETWORK.WIFI.CLIENT.WORKPARA': { row: 'wifiSsid', isNotReadBack: true },
  'NETWORK.WIFI.ENABLE': { row: 'wifiSsid' },
  // What it sends by itself can't be asked for.
  'GNSS.PSIC.SICAAT': { row: 'initImu', isNotReadBack: true },
  'TRANSPORTATION.NTRIP.WORKPARA': { row: 'host' },
  'TRANSPORTATION.NTRIP.START_CONNECT': { row: 'link', isNotReadBack: true },
  'UHF.CUR_CHANNEL': { row: 'channel' },
  'UHF.PROTOCOL': { row: 'protocol' },
  'UHF.POWER': { row: 'power' },
  'UHF.BAUDRATE.AIR': { row: 'airBaud' },
})

export interface SandingRadioValues {
  /** From 1. */
  channel: number
  /** The receiver's word; '' while nobody has chosen one. */
  protocol: string
}

export const radioQuestions = [
  'GET,UHF.AVAILABLE_PROTOCOL',
  'GET,UHF.PROTOCOL',
  'GET,UHF.CHANNEL_NUM',
  'GET,UHF.FREQUENCY',
  'GET,UHF.INFO.MODEL',
  'GET,UHF.BASE_ID',
]

const usualProtocols = ['TRIMTALK', 'SOUTH', 'HUACE', 'SATEL', 'HI-TARGET', 'FarLink', 'KOLIDA']
export const radioProtocols = () => sandingList('UHF.AVAILABLE_PROTOCOL', usualProtocols)

/** The radio's channels in MHz, as far as the receiver tells them; one that it does not tell keeps its place. */
export const radioFrequencies = () => sandingValue('UHF.FREQUENCY').split('|').map(realField)

/** Channel and protocol of the receiver's own radio. `usualCount`: channels while it has not told how many. */
export function radioRows(usualCount: number): Row<SandingRadioValues>[] {
  const told = integerField(sandingValue('UHF.CHANNEL_NUM')) ?? 0
  const frequencies = radioFrequencies()
  return [
    {
      kind: 'choice',
      key: 'channel',
      title: tr('Channel', 'کانال'),
      choices: Array.from({ length: told > 0 ? told : usualCount }, (_, index) => index + 1),
      label(channel) {
        const mhz = frequencies[channel - 1]
        return mhz === undefined ? String(channel) : `\u2066${channel}  ·  ${mhz.toFixed(3)} MHz\u2069`
      },
    },
    {
      kind: 'choice',
      key: 'protocol',
      title: tr('Protocol', 'پروتکل'),
      choices: radioProtocols(),
      label: asIs,
    },
  ]
}

/** What the receiver tells of its radio. */
export function radioModuleRows(): ValueRowSpec[] {
  return [
    { kind: 'value', title: tr('Radio module', 'ماژول رادیو'), value: sandingValue('UHF.INFO.MODEL') },
    { kind: 'value', title: tr('Base ID', 'شناسه بیس'), value: sandingValue('UHF.BASE_ID') },
  ]
}
