import { type Text, tr } from '../../app/texts.ts'
import { normaliseWorkMode } from '../link/workMode.ts'
import { receiverReplyStatusText } from '../protocols/dotted/replyCodes.ts'
import { integerField, parseFrequencyList } from '../protocols/fields.ts'
import { capitalizeWord } from '../protocols/texts/deviceInfo.ts'
import { radioProtocolName } from '../protocols/texts/radioProtocols.ts'
import { receiverText } from '../protocols/texts/receiverTexts.ts'
import type { RadioValues } from '../settings/radioRows.ts'
import type { Row, RowProblem } from '../settings/settingsForm.ts'
import { inFlag, inInteger, inReal, inText } from '../settings/storedValues.ts'
import { dottedValue } from './dottedReceiver.ts'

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

/**
 * The channels that the receiver told, if every one of them could be read. They are sent back with the user's own
 * frequency in the last one: with a gap, all behind it would move.
 */
export function reportedFrequencyTable(): readonly number[] {
  const text = dottedValue('RADIO.FREQUENCY').replace(/\|\s*$/, '')
  const table = parseFrequencyList(text)
  return table.length === text.split('|').length ? table : []
}

/** An own frequency can only be put into a table that is known. */
export function ownFrequencyProblem({ userFreq }: RadioValues): RowProblem | undefined {
  if (!userFreq || reportedFrequencyTable().length > 0) return undefined
  return {
    row: 'channel',
    text: tr(
      'The receiver has not told its channels yet: tap "Read Channels"',
      'گیرنده هنوز کانال‌های خود را اعلام نکرده است: «خواندن کانال‌ها» را بزنید',
    ),
  }
}

export function workModeText(mode: string): Text {
  const known = normaliseWorkMode(mode)
  return known === '' ? capitalizeWord(mode.trim()) : workModeTexts[known]
}

const workModeTexts = {
  ROVER: tr('Rover', 'روور'),
  BASE: tr('Base', 'بیس'),
  STATIC: tr('Static', 'استاتیک'),
}

/** What the receiver tells of its own radio. */
export function reportedRadioRows(isBase: boolean): [Text, Text][] {
  const value = (key: string) => dottedValue(key).trim()
  const channel = integerField(value('RADIO.CHANNEL'))
  const frequency = channel === undefined ? undefined : value('RADIO.FREQUENCY').split('|')[channel - 1]
  const protocol = integerField(value('RADIO.MODE'))
  const rows: [Text, Text][] = [
    [tr('Channel', 'کانال'), value('RADIO.CHANNEL')],
    [tr('Frequency', 'فرکانس'), frequency?.trim() ? `${frequency.trim()} MHz` : ''],
    [tr('Protocol', 'پروتکل'), protocol === undefined ? value('RADIO.MODE') : radioProtocolName(protocol)],
  ]
  if (isBase) rows.push([tr('Power', 'توان'), receiverText(capitalizeWord(value('RADIO.POWER')))])
  const status = value('RADIO.STATUS')
  if (status) rows.push([tr('Radio', 'رادیو'), receiverText(receiverReplyStatusText(status))])
  return rows
}
