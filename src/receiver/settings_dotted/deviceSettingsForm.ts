/*
 * Turns the receiver's live values into the device settings page and the page's values back into
 * SET lines. Reading gives undefined for what was not told; that value disables a switch and drops
 * its line, so an unknown option is neither shown as off nor overwritten. Each line carries the
 * row that it belongs to, by which changed options are picked out and refusals can be named. The
 * antenna height has two homes: a rover's goes through remember into the app's pole height, a
 * base's goes to the receiver as a line.
 */
import { fixedText } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { currentAntennaHeight, setAntennaHeight } from '../link/antennaHeight.ts'
import { liveValue } from '../link/liveData.ts'
import { normaliseWorkMode } from '../link/workMode.ts'
import { wholeMillimetres } from '../protocols/commandText.ts'
import { geNmeaLogListRates } from '../protocols/dotted/dottedOutputSettings.ts'
import { integerField } from '../protocols/fields.ts'
import type { AntennaRecord } from '../protocols/records.ts'
import { capitalizeWord } from '../protocols/texts/deviceInfo.ts'
import { phaseCentreHeight } from '../settings/phaseCentreHeight.ts'
import type { Row, Section, SettingLine, SettingsForm } from '../settings/settingsForm.ts'
import { dottedMetres, dottedValue, dottedWord } from './dottedReceiver.ts'

/** Satellite systems by the receiver's names, with those of the page. */
const systems = {
  GPS: 'GPS',
  GLONASS: 'GLONASS',
  BEIDOU: 'BEIDOU',
  GALILEO: 'GALILEO',
  SBAS: 'SBAS',
  QZSS: 'QZSS',
  NAVIC: 'IRNSS',
}
type System = keyof typeof systems
/**
 * The order of this list is the order of the switches on the page and of their lines.
 */
const systemNames = Object.keys(systems) as System[]

/** Undefined is what the receiver has not told. */
export interface DottedDeviceValues extends Partial<Record<System, boolean>> {
  fixMode?: string
  tilt?: boolean
  rateHz?: number
  simType?: string
  voice?: boolean
  baseAlarm?: boolean
  wifi?: boolean
  modemStaysOn?: boolean
  sharesNetwork?: boolean
  language?: string
  rtkTimeoutS?: number
  longNames?: boolean
  antennaH?: number
  /** A rover's antenna height is the app's one pole height. */
  isRover: boolean
  antenna?: AntennaRecord
}

/** What a key with two words says; undefined for any other word. */
function flag(key: string, on = 'YES', off = 'NO'): boolean | undefined {
  const word = dottedWord(key)
  return word === on ? true : word === off ? false : undefined
}

/** How often the position comes, of "GGA:200|GSA:1000|…" with its milliseconds. */
export function ggaRateFromLogList(list: string): number | undefined {
  for (const entry of list.split('|')) {
    const [name, text, ...more] = entry.split(':')
    // A missing or unreadable interval becomes 0, which the next line passes over, so nothing is
    // divided by zero.
    const intervalMs = integerField(text) ?? 0
    // "GGA:400" gives 1000 / 400 = 2.5, rounded to 3. An entry with a third part is not taken for
    // the position's rate.
    if (name === 'GGA' && more.length === 0 && intervalMs > 0) return Math.round(1000 / intervalMs)
  }
  return undefined
}

/**
 * Takes a fresh picture of the live data at each call and keeps nothing itself. Empty text stands
 * for a value that was not told and becomes undefined here. Satellite systems without a value are
 * left out of the result altogether, which has the same effect on their switches and lines.
 */
function readDeviceValues(): DottedDeviceValues {
  // Tilt has no key of its own here: a sensor rate of 0 means off, and 1 or more means on.
  const sensorRate = integerField(dottedValue('SENSOR.FREQUENCY'))
  const mode = normaliseWorkMode(dottedValue('DEVICE.SYS_MODE'))
  // A receiver that has not told its mode counts as a rover, so the app's own height is shown and
  // no height line is made for it.
  const isRover = mode === 'ROVER' || mode === ''
  return {
    fixMode: dottedWord('GPS.RTKFIXMODE') || undefined,
    tilt: sensorRate === undefined ? undefined : sensorRate >= 1,
    rateHz: ggaRateFromLogList(dottedValue('DEVICE.LOGLIST')),
    simType: dottedWord('NETWORK.SIMTYPE') || undefined,
    voice: flag('DEVICE.ENABLE_TTS'),
    baseAlarm: flag('DEVICE.ENABLE_BASE_POSTURE_ALERT'),
    wifi: flag('DEVICE.ENABLE_WIFI'),
    modemStaysOn: flag('DEVICE.NETWORK', 'ON', 'OFF'),
    sharesNetwork: flag('NETWORK.SHARE_NET'),
    language: dottedValue('DEVICE.CUR_LANGUAGE') || undefined,
    rtkTimeoutS: integerField(dottedValue('GPS.RTKTIMEOUT')),
    longNames: flag('DEVICE.RECORD.LONG_FILENAME'),
    antennaH: isRover ? currentAntennaHeight.value : reportedHeightToBottom(),
    isRover,
    antenna: (liveValue('device_antenna_mm') as AntennaRecord | '') || undefined,
    ...Object.fromEntries(
      systemNames
        .filter((name) => dottedValue(`GPS.${name}`) !== '')
        .map((name) => [name, dottedWord(`GPS.${name}`) === 'ENABLE']),
    ),
  }
}

/** None while the receiver holds a height that was measured in another way, as a base on entered coordinates does. */
function reportedHeightToBottom(): number | undefined {
  // Without a told way the height is taken as measured to the bottom. With way 0 and 1900 the
  // result is undefined: showing 1.9 m under a title that says "to the bottom" would be wrong by
  // the antenna's own size.
  const way = integerField(dottedValue('DEVICE.ANT_MEASURE')) ?? TO_BOTTOM
  return way === TO_BOTTOM ? dottedMetres('DEVICE.ANT_HEIGHT') : undefined
}

/** The receiver's word for a height up to its bottom. */
const TO_BOTTOM = 4

/** The lines of all options that are known; the page sends those that were changed. */
export function dottedDeviceCommands(values: DottedDeviceValues): SettingLine[] {
  const { tilt, rateHz, sharesNetwork, antennaH, isRover } = values
  // Keeps undefined apart from false. Were the two mixed, an option that the receiver never told
  // would be switched off.
  const word = (on: boolean | undefined, yes = 'YES', no = 'NO') =>
    on === undefined ? undefined : on ? yes : no
  // A rover's height gets no line, since remember passes it to the app. For a base, 1.5 m becomes
  // 1500, and 0 m stays a real height because the test is for undefined, not for an empty value.
  const heightMm = isRover || antennaH === undefined ? undefined : wholeMillimetres(antennaH)
  // One entry for each key, in the order of sending. A row may have two keys, and both carry its
  // name so that they are sent together: the height goes with the way it was measured, or the
  // receiver would read the number by its old way. A rate of 5 Hz is turned into 200 ms; tilt is
  // written as 5 or 0, although any rate from 1 up reads as on.
  const settings: (readonly [row: keyof DottedDeviceValues, key: string, value?: string | number])[] = [
    ['fixMode', 'GPS.RTKFIXMODE', values.fixMode],
    ['tilt', 'SENSOR.FREQUENCY', word(tilt, '5', '0')],
    ['rateHz', 'DEVICE.LOGLIST', rateHz && geNmeaLogListRates(Math.trunc(1000 / rateHz))],
    ['voice', 'DEVICE.ENABLE_TTS', word(values.voice)],
    ['baseAlarm', 'DEVICE.ENABLE_BASE_POSTURE_ALERT', word(values.baseAlarm)],
    ['wifi', 'DEVICE.ENABLE_WIFI', word(values.wifi)],
    ['simType', 'NETWORK.SIMTYPE', values.simType],
    ['modemStaysOn', 'DEVICE.NETWORK', word(values.modemStaysOn, 'ON', 'OFF')],
    ['sharesNetwork', 'NETWORK.SHARE_NET', word(sharesNetwork)],
    ['sharesNetwork', OTHER_SHARE_KEY, word(sharesNetwork)],
    ['language', 'DEVICE.CUR_LANGUAGE', values.language],
    ...systemNames.map((name) => [name, `GPS.${name}`, word(values[name], 'ENABLE', 'DISABLE')] as const),
    ['antennaH', 'DEVICE.ANT_HEIGHT', heightMm],
    ['antennaH', 'DEVICE.ANT_MEASURE', heightMm === undefined ? undefined : TO_BOTTOM],
    ['rtkTimeoutS', 'GPS.RTKTIMEOUT', values.rtkTimeoutS],
    ['longNames', 'DEVICE.RECORD.LONG_FILENAME', word(values.longNames)],
  ]
  // Unknown options drop out here; 0 and an empty text would not. The mayFail mark goes to the
  // second sharing key alone, so a receiver that refuses that name has still taken the setting
  // under the first.
  return settings
    .filter(([, , value]) => value !== undefined)
    .map(([row, key, value]) => ({ line: `SET,${key},${value}`, row, mayFail: key === OTHER_SHARE_KEY }))
}

/** The same setting under its other name, which not every receiver knows. */
const OTHER_SHARE_KEY = 'NETWORK.SHARE_NETWORK'

/** The device settings page of dotted-key receivers. */
export const dottedDeviceForm: SettingsForm<DottedDeviceValues> = {
  family: 'dotted',
  sends: 'changes',
  title: () => tr('Device Settings', 'تنظیمات دستگاه'),
  questions: () => ['GETALL'],
  read: readDeviceValues,
  commands: dottedDeviceCommands,
  // Does for a rover what the height line does for a base. A height that is unknown or equal to
  // the app's is left alone, and a base's never reaches the pole height.
  async remember({ isRover, antennaH }) {
    if (isRover && antennaH !== undefined && antennaH !== currentAntennaHeight.value) {
      setAntennaHeight(antennaH)
    }
  },
  sections: (values) => [
    { rows: optionRows(values) },
    { rows: switchRows(values) },
    { rows: recordingRows() },
    antennaSection(values),
    {
      title: tr('Satellites System', 'سامانه‌های ماهواره‌ای'),
      rows: systemNames.map((name) => reportedSwitch(values, name, systems[name])),
    },
  ],
}

/** A switch that the receiver has not told can't be changed: nobody knows whether it has it. */
function reportedSwitch(
  values: DottedDeviceValues,
  key: System | 'voice' | 'baseAlarm' | 'wifi' | 'modemStaysOn' | 'sharesNetwork',
  title: Text,
  subtitle?: Text,
): Row<DottedDeviceValues> {
  // The test is for undefined, so a switch that was told to be off can still be turned on.
  return { kind: 'switch', key, title, subtitle, disabled: values[key] === undefined }
}

/**
 * Asked anew whenever the rows are built, as the model may be told only after connecting. Until
 * then the SIM and network rows are absent.
 */
const hasModem = () => dottedWord('DEVICE.AVAILABLE_MODEL').includes('NETWORK')

/**
 * The keys are also the list of modes for a receiver that does not tell which ones it offers.
 */
const fixModeTexts: Record<string, Text> = {
  NORMAL: tr('Normal Mode', 'حالت عادی'),
  SUREFIX: tr('Surefix Mode', 'حالت Surefix'),
  SURVEY: tr('Survey Mode', 'حالت نقشه‌برداری'),
}

/** The modes that the receiver offers, and always the one that it is in. */
export function fixModeChoices(offered: string, current = ''): string[] {
  // "normal| surefix |" becomes NORMAL and SUREFIX: blanks go, and so does the empty piece after
  // the last bar.
  const told = offered
    .toUpperCase()
    .split('|')
    .map((mode) => mode.trim())
    .filter(Boolean)
  const modes = told.length > 0 ? told : Object.keys(fixModeTexts)
  // With SURVEY in use and only those two offered, the list is SURVEY, NORMAL, SUREFIX. Without it
  // the row could not show the present mode.
  return current === '' || modes.includes(current) ? modes : [current, ...modes]
}

const simTypes = ['AUTO', 'SIM', 'ESIM']
const simTypeTexts: Record<string, Text> = { AUTO: tr('Auto', 'خودکار'), ESIM: 'eSIM' }

function optionRows({ fixMode }: DottedDeviceValues): (Row<DottedDeviceValues> | false)[] {
  // Taken from the receiver and not from the page's values, so an unusual type stays in the list
  // after the user has picked another.
  const reportedSim = dottedWord('NETWORK.SIMTYPE')
  return [
    {
      kind: 'choice',
      key: 'fixMode',
      title: tr('Solution Mode', 'حالت محاسبه موقعیت'),
      choices: fixModeChoices(dottedValue('GPS.INFO.SUPP_RTKFIXMODE'), fixMode),
      // A mode without a text of its own is shown by the receiver's word rather than hidden.
      label: (mode) => fixModeTexts[mode] ?? capitalizeWord(mode),
    },
    {
      kind: 'choice',
      key: 'tilt',
      title: tr('Tilt Survey', 'نقشه‌برداری با تیلت'),
      choices: [false, true],
      label: (on) => (on ? tr('Pole Tilt Correction', 'تصحیح انحراف ژالون') : tr('Disable', 'غیرفعال')),
    },
    {
      kind: 'choice',
      key: 'rateHz',
      title: tr('Positioning data output frequency', 'نرخ خروجی داده موقعیت'),
      choices: [1, 2, 5, 10],
      label: (rate) => tr(`${rate} Hz`, `${rate} هرتز`),
    },
    hasModem() && {
      kind: 'choice',
      key: 'simType',
      title: tr('SIM Type', 'نوع سیم‌کارت'),
      choices: reportedSim === '' || simTypes.includes(reportedSim) ? simTypes : [reportedSim, ...simTypes],
      label: (type) => simTypeTexts[type] ?? type,
    },
  ]
}

/** Languages in their own script, by the receiver's names. */
const languages: Record<string, string> = {
  CHINESE: '中文',
  ENGLISH: 'English',
  JAPANESE: '日本語',
  KOREA: '한국어',
  PORTUGUESE: 'Português',
  RUSSIAN: 'Русский',
  TURKISH: 'Türkçe',
}

function switchRows(values: DottedDeviceValues): (Row<DottedDeviceValues> | false)[] {
  // Splitting an empty text gives one empty piece; the filter removes it, so that the fallback to
  // ENGLISH below works.
  const offered = dottedValue('DEVICE.SUPP_LANG_LIST').split('|').filter(Boolean)
  return [
    reportedSwitch(values, 'voice', tr('Enable Voice', 'فعال‌سازی صدا')),
    reportedSwitch(
      values,
      'baseAlarm',
      tr('Base station alarm', 'هشدار ایستگاه مبنا'),
      tr('Alert when the base station moves or tilts', 'هشدار هنگام جابه‌جایی یا کج شدن ایستگاه مبنا'),
    ),
    reportedSwitch(values, 'wifi', tr('Enable WIFI', 'فعال‌سازی وای‌فای')),
    hasModem() &&
      reportedSwitch(
        values,
        'modemStaysOn',
        tr('Long-term open network', 'اتصال شبکهٔ دائمی'),
        tr("Keeps the receiver's cellular module powered", 'ماژول سیم‌کارت گیرنده روشن می‌ماند'),
      ),
    hasModem() &&
      reportedSwitch(
        values,
        'sharesNetwork',
        tr('WiFi share network', 'اشتراک اینترنت از وای‌فای'),
        tr(
          "Shares the receiver's mobile data over its WiFi",
          'اینترنت سیم‌کارت گیرنده از وای‌فای آن به اشتراک گذاشته می‌شود',
        ),
      ),
    {
      kind: 'choice',
      key: 'language',
      title: tr('Host Language', 'زبان دستگاه'),
      choices: offered.length > 0 ? offered : ['ENGLISH'],
      // Capitals serve the lookup alone. The choice itself keeps the receiver's spelling, which is
      // what goes back in the SET line.
      label: (code) => languages[code.toUpperCase()] ?? code,
    },
  ]
}

function recordingRows(): Row<DottedDeviceValues>[] {
  // "6|8100" gives 6 and 8100, also used when nothing was told. A single number would be both
  // ends, and an unreadable end gets its usual value.
  const bounds = (dottedValue('GPS.RTKTIMEOUT_THR') || '6|8100').split('|').map(integerField)
  const [low, high] = [bounds[0] ?? 6, bounds.at(-1) ?? 8100]
  return [
    {
      kind: 'choice',
      key: 'rtkTimeoutS',
      title: tr(`RTK TimeOut [${low},${high}]`, `مهلت RTK \u2066[${low},${high}]\u2069`),
      choices: [6, 15, 30, 60, 120, 300, 600, 1200],
      label: (seconds) => tr(`${seconds} s`, `${seconds} ثانیه`),
    },
    {
      kind: 'choice',
      key: 'longNames',
      title: tr('Static file naming convention', 'قالب نام‌گذاری فایل استاتیک'),
      choices: [true, false],
      label: (long) => (long ? 'RINEX 3.02' : 'RINEX 2.11'),
    },
  ]
}

function antennaSection({ antennaH, isRover, antenna }: DottedDeviceValues): Section<DottedDeviceValues> {
  const sizes = (...values: (number | undefined)[]): string =>
    `\u2066${values.map((mm) => fixedText(mm, 1) || '—').join(' / ')} mm\u2069`
  // Needs both the antenna's sizes and a height, of which 0 is one. With 1.5 m, 41.6 mm and 37.7
  // mm it is 1.579 m; otherwise the last row is left out.
  const height =
    antenna && antennaH !== undefined ? phaseCentreHeight(antennaH, 'bottom', antenna) : undefined
  return {
    title: tr('Antenna Parameters', 'پارامترهای آنتن'),
    rows: [
      {
        kind: 'number',
        key: 'antennaH',
        title: tr('Antenna Measured Height', 'ارتفاع اندازه‌گیری‌شده آنتن'),
        subtitle: joinTexts(
          tr('To the bottom of the receiver', 'تا کف گیرنده'),
          isRover ? tr('; the pole height of the app', '؛ همان ارتفاع ژالن برنامه') : '',
        ),
        decimals: 3,
        unit: 'm',
        min: 0,
        max: 100,
      },
      { kind: 'value', title: tr('Antenna Type', 'نوع آنتن'), value: antenna?.name ?? '' },
      { kind: 'value', title: 'R / H', value: sizes(antenna?.radiusMm, antenna?.lowerOffsetMm) },
      { kind: 'value', title: 'HL1 / HL2', value: sizes(antenna?.upperOffsetMm, antenna?.upperOffsetL2Mm) },
      height !== undefined && {
        kind: 'value',
        title: tr('Antenna Height (to phase centre)', 'ارتفاع آنتن (تا مرکز فاز)'),
        value: `${height.toFixed(3)} m`,
      },
    ],
  }
}
