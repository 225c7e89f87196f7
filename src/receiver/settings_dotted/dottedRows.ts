import { fixedStoredText } from '../../app/numbers.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import { channelsUnknownText, wholeFrequencyTable } from '../protocols/dotted/receiverNetwork.ts'
import { integerField } from '../protocols/fields.ts'
import { capitalizeWord } from '../protocols/texts/deviceInfo.ts'
import { radioProtocolName } from '../protocols/texts/radioProtocols.ts'
import { firstRadioProtocol, type RadioValues, withSavedFrequency } from '../settings/radioRows.ts'
import type { Row, RowProblem } from '../settings/settingsForm.ts'
import { inFlag, inInteger, inReal, inText } from '../settings/storedValues.ts'
import { currentDottedValue, dottedValue } from './dottedReceiver.ts'

export const cutoffChoicesDeg = [0, 5, 10, 15, 20, 25, 30, 45]
export const recordIntervals = ['60s', '30s', '15s', '10s', '5s', '2s', '1Hz', '2Hz', '5Hz']
export const baudRates = [9600, 19200, 38400, 57600, 115200]

export const datalinkTexts = {
  deviceInternet: tr('Device Internet', 'اینترنت دستگاه'),
  externalRadio: tr('External Radio', 'رادیو خارجی'),
  internalRadio: tr('Internal Radio', 'رادیو داخلی'),
}

/** What base and rover have in common, in the app's settings too. */
export interface DottedCommonValues extends RadioValues {
  cutoff: number
  recordRaw: boolean
  pointName: string
  interval: string
  baud: number
}

export const commonFields = {
  cutoff: inInteger('rover_cutoff_deg', 5, cutoffChoicesDeg),
  recordRaw: inFlag('rover_ppk'),
  pointName: inText('esu_rover_point_name', '1500'),
  interval: inText('esu_rover_record_interval', '1Hz', recordIntervals),
  channel: inInteger('rover_radio_channel', 1),
  freq: inReal('rover_radio_freq', 438.125),
  userFreq: inFlag('rover_radio_user_freq'),
  baud: inInteger('esu_rover_ext_baud', 38400),
}

const PROTOCOL_KEY = 'rover_radio_protocol_code'

/** The protocol that was set last, else the first one of the receiver. */
export function readRadioProtocol(): number {
  return settingGet(PROTOCOL_KEY, 'integer') ?? firstRadioProtocol()
}

export function rememberRadioProtocol({ protocolCode }: RadioValues): Promise<boolean> {
  return settingSet(PROTOCOL_KEY, protocolCode)
}

export const asIs = (text: string): Text => text

export const cutoffRow: Row<DottedCommonValues> = {
  kind: 'choice',
  key: 'cutoff',
  title: tr('Cut-off angle', 'زاویه قطع'),
  choices: cutoffChoicesDeg,
  label: (degrees) => `${degrees}°`,
}

/** The switch for raw data, with name and interval of the file once it is on. */
export function rawDataRows({ recordRaw }: DottedCommonValues): (Row<DottedCommonValues> | false)[] {
  return [
    { kind: 'switch', key: 'recordRaw', title: tr('Record raw data', 'ثبت داده خام') },
    recordRaw && {
      kind: 'text',
      key: 'pointName',
      title: tr('Point name', 'نام نقطه'),
      required: tr('Enter a point name', 'نام نقطه را وارد کنید'),
    },
    recordRaw && {
      kind: 'choice',
      key: 'interval',
      title: tr('Collection Interval', 'فاصله ثبت'),
      choices: recordIntervals,
      label: asIs,
    },
  ]
}

export const baudRow: Row<DottedCommonValues> = {
  kind: 'choice',
  key: 'baud',
  title: tr('Baud Rate', 'نرخ باود'),
  subtitle: tr('Kept in the app, not sent', 'در برنامه می‌ماند و ارسال نمی‌شود'),
  choices: baudRates,
  label: String,
}

export const frequencyTableQuestion = 'GET,RADIO.FREQUENCY'

/** The channels that can go back to the receiver with the user's own frequency in the last one; none: not known. */
export function reportedFrequencyTable(): readonly number[] {
  return wholeFrequencyTable(dottedValue('RADIO.FREQUENCY'))
}

/** An own frequency can only be put into a table that is known. */
export function ownFrequencyProblem({ userFreq }: RadioValues): RowProblem | undefined {
  if (!userFreq || reportedFrequencyTable().length > 0) return undefined
  return { row: 'channel', text: channelsUnknownText }
}

/** The radio of a saved configuration, on the frequency that it was saved with. */
export function savedRadio({
  datalink,
  channel,
  freq,
  userFreq,
  protocolCode,
}: RadioValues & { datalink: string }): RadioValues {
  const radio = { channel, freq, userFreq, protocolCode }
  return datalink.trim().toUpperCase() === 'UHF' ? withSavedFrequency(radio, reportedFrequencyTable()) : radio
}

/** What the receiver tells of its own radio. */
export function reportedRadio() {
  const value = (key: string) => currentDottedValue(key).trim()
  const channel = value('RADIO.CHANNEL')
  const protocol = value('RADIO.MODE')
  const code = integerField(protocol)
  return {
    channel,
    frequencyMhz: fixedStoredText(
      value('RADIO.FREQUENCY').split('|')[(integerField(channel) ?? 0) - 1] ?? '',
      3,
    ),
    protocol: code === undefined ? protocol : radioProtocolName(code),
    power: capitalizeWord(value('RADIO.POWER')),
    status: value('RADIO.STATUS'),
  }
}
