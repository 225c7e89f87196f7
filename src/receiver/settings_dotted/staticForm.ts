/*
 * Defines the page that puts a dotted-key receiver into static recording. `readStaticValues` takes
 * the current settings from the receiver's reports and replaces what is missing or not on offer
 * with a default. `dottedStaticCommands` turns the edited values into SET lines, and `staticLines`
 * ties each line to the row where a refusal is shown. The antenna section also works out the
 * height of the phase centre, which is for display only: the receiver is sent the measured height
 * and the code of the measuring method.
 */
import { type Text, tr } from '../../app/texts.ts'
import { liveValue } from '../link/liveData.ts'
import { wholeMillimetres } from '../protocols/commandText.ts'
import { integerField, realField } from '../protocols/fields.ts'
import type { AntennaRecord } from '../protocols/records.ts'
import { linesWithRows } from '../settings/linesWithRows.ts'
import { type AntennaMeasure, phaseCentreHeight } from '../settings/phaseCentreHeight.ts'
import type { Section, SettingsForm } from '../settings/settingsForm.ts'
import { dottedMetres, dottedValue, dottedWord } from './dottedReceiver.ts'
import { asIs } from './dottedRows.ts'
import { dottedSettings } from './settingLines.ts'

export interface DottedStaticValues {
  pointName: string
  pdop: number
  cutoff: number
  interval: string
  autoRecord: boolean
  /**
   * In metres, and undefined while no height is known. Zero is a real height and must not be
   * treated as missing.
   */
  antennaH?: number
  /** Index of `antennaMeasures`: the receiver's code. */
  measure: number
  /**
   * Needed to work out the phase centre height; without it that row stays blank.
   */
  antenna?: AntennaRecord
}

/**
 * A reported limit has to equal one of these exactly, or the page shows 3.5. Labels have one
 * decimal, so a finer choice such as 2.25 would be shown rounded.
 */
const pdopChoices = [0.5, 1, 2, 3, 3.5, 5, 10, 15, 20, 50, 99.9]
const cutoffChoicesDeg = [5, 10, 15, 20, 25, 30, 35, 40, 45]
/**
 * These spellings go into the command line unchanged.
 */
const intervals = ['60s', '30s', '15s', '10s', '5s', '2s', '1Hz', '2Hz', '5Hz', '10Hz']

/**
 * The position in this list is the code sent to the receiver, so entries must not be reordered. An
 * entry without `way` can be chosen and sent, but no phase centre height can be worked out for it.
 * A new entry also needs its code in the list in `readStaticValues`.
 */
const antennaMeasures: { title: Text; way?: AntennaMeasure }[] = [
  { title: tr('Height from Phase Center', 'ارتفاع تا مرکز فاز'), way: 'phaseCentre' },
  { title: tr('Slant height from measuring line', 'ارتفاع مایل تا خط اندازه‌گیری'), way: 'slantToLine' },
  { title: tr('Vertical height from measuring line', 'ارتفاع قائم تا خط اندازه‌گیری'), way: 'verticalToLine' },
  // It runs to a plate under the receiver whose size nobody tells.
  { title: tr('Slant height from altimetry', 'ارتفاع مایل تا صفحه ارتفاع‌سنج') },
  { title: tr('Vertical height', 'ارتفاع قائم'), way: 'bottom' },
]
/**
 * Index of the last entry above, used when the receiver reports no usable code; it has to move
 * along with that entry.
 */
const TO_BOTTOM = 4

function readStaticValues(): DottedStaticValues {
  // Guards against absent and unlisted reports alike, because a choice row can only show what it
  // offers. A reported mask of 15 stays 15, while 12 is not among the choices and becomes 5.
  const oneOf = <T>(choices: readonly T[], value: T | undefined, fallback: T): T =>
    value !== undefined && choices.includes(value) ? value : fallback
  // The choices are upper-cased for the comparison, so "60S" finds '60s', and the value kept is
  // the spelling from the list.
  const interval = dottedWord('DEVICE.RECORD.INTERVAL')
  return {
    pointName: dottedValue('DEVICE.RECORD.POINTNAME'),
    pdop: oneOf(pdopChoices, realField(dottedValue('DEVICE.RECORD.PDOP_THRESHOLD')), 3.5),
    cutoff: oneOf(cutoffChoicesDeg, integerField(dottedValue('GPS.ELE_MASK')), 5),
    interval: intervals.find((choice) => choice.toUpperCase() === interval) ?? '1Hz',
    autoRecord: dottedWord('DEVICE.RECORD.AUTO_REC') === 'YES',
    antennaH: dottedMetres('DEVICE.ANT_HEIGHT'),
    measure: oneOf([0, 1, 2, 3, 4], integerField(dottedValue('DEVICE.ANT_MEASURE')), TO_BOTTOM),
    antenna: (liveValue('device_antenna_mm') as AntennaRecord | '') || undefined,
  }
}

/** The lines that make a dotted-key receiver record raw data for a static session. */
export function dottedStaticCommands(values: DottedStaticValues): string[] {
  // A height that is still undefined would go out as 0; the antenna row therefore marks the height
  // as required.
  const { pointName, pdop, cutoff, interval, autoRecord, antennaH = 0, measure } = values
  // The mode is set first, and GETALL comes last so that the receiver's answer reflects the
  // settings sent before it. A blank point name sends no line at all, which leaves the receiver's
  // own name alone. The PDOP limit has two decimals, so 3.5 goes out as 3.50.
  return [
    'SET,DEVICE.SYS_MODE,STATIC',
    `SET,GPS.ELE_MASK,${cutoff}`,
    `SET,DEVICE.RECORD.PDOP_THRESHOLD,${pdop.toFixed(2)}`,
    ...(pointName.trim() ? [`SET,DEVICE.RECORD.POINTNAME,${pointName.trim()}`] : []),
    `SET,DEVICE.ANT_HEIGHT,${wholeMillimetres(antennaH)}`,
    `SET,DEVICE.ANT_MEASURE,${measure}`,
    `SET,DEVICE.RECORD.INTERVAL,${interval}`,
    `SET,DEVICE.RECORD.AUTO_REC,${autoRecord ? 'YES' : 'NO'}`,
    'SET,DEVICE.CUR_DATALINK,NO_DATALINK',
    'GETALL',
  ]
}

/**
 * The spread comes first so that the entries below win. The shared table puts the measuring method
 * at the height row, but this page has a separate row for it.
 */
const staticLines = linesWithRows({
  ...dottedSettings,
  'DEVICE.ANT_MEASURE': { row: 'measure' },
  'DEVICE.RECORD.PDOP_THRESHOLD': { row: 'pdop' },
  'DEVICE.RECORD.AUTO_REC': { row: 'autoRecord' },
})

/** The static page of dotted-key receivers. */
export const dottedStaticForm: SettingsForm<DottedStaticValues> = {
  family: 'dotted',
  sends: 'all',
  title: () => tr('Static', 'استاتیک'),
  questions: () => ['GETALL'],
  read: readStaticValues,
  commands: (values) => staticLines(dottedStaticCommands(values)),
  vitalText: tr('The receiver did not go into static mode', 'گیرنده به حالت استاتیک نرفت'),
  sections: (values) => [
    {
      title: tr('Options Settings', 'گزینه‌های ثبت'),
      rows: [
        { kind: 'text', key: 'pointName', title: tr('Point name', 'نام نقطه') },
        {
          kind: 'choice',
          key: 'pdop',
          title: tr('PDOP limit', 'حد PDOP'),
          choices: pdopChoices,
          label: (limit) => limit.toFixed(1),
        },
        {
          kind: 'choice',
          key: 'cutoff',
          title: tr('Cut-off angle', 'زاویه قطع'),
          choices: cutoffChoicesDeg,
          label: (degrees) => `${degrees}°`,
        },
        {
          kind: 'choice',
          key: 'interval',
          title: tr('Collection Interval', 'فاصله ثبت'),
          choices: intervals,
          label: asIs,
        },
        {
          kind: 'switch',
          key: 'autoRecord',
          title: tr('Auto Record Static Data', 'ثبت خودکار داده استاتیک'),
        },
      ],
    },
    antennaSection(values),
  ],
}

function antennaSection({ antennaH, measure, antenna }: DottedStaticValues): Section<DottedStaticValues> {
  // `measure` must be a valid index, since taking `way` from a missing entry would throw. Both the
  // reading and the choice row keep it within 0 to 4.
  const { way } = antennaMeasures[measure]
  // All three parts are needed. The height is compared with undefined and not tested for truth, so
  // that a height of 0 still gives a result.
  const height =
    way && antenna && antennaH !== undefined ? phaseCentreHeight(antennaH, way, antenna) : undefined
  return {
    title: tr('Antenna Parameters', 'پارامترهای آنتن'),
    rows: [
      {
        kind: 'number',
        key: 'antennaH',
        title: tr('Antenna Measured Height', 'ارتفاع اندازه‌گیری‌شده آنتن'),
        decimals: 3,
        unit: 'm',
        min: 0,
        max: 100,
        required: tr('Enter the antenna height', 'ارتفاع آنتن را وارد کنید'),
      },
      {
        kind: 'choice',
        key: 'measure',
        title: tr('Antenna Measurement Type', 'روش اندازه‌گیری ارتفاع آنتن'),
        choices: antennaMeasures.map((_measure, code) => code),
        label: (code) => antennaMeasures[code].title,
      },
      {
        kind: 'value',
        title: tr('Antenna Height', 'ارتفاع آنتن'),
        subtitle: phaseCentreText(way, antenna),
        value: height === undefined ? '' : `${height.toFixed(3)} m`,
      },
    ],
  }
}

/** How the height of the phase centre comes from the measured one. */
function phaseCentreText(way: AntennaMeasure | undefined, antenna: AntennaRecord | undefined): Text {
  // Tested before the antenna, because no antenna data helps when the measuring method itself has
  // no known geometry.
  if (way === undefined) {
    return tr('Not known for this way of measuring', 'برای این روش اندازه‌گیری نامعلوم است')
  }
  if (way === 'phaseCentre') return tr('As measured', 'همان مقدار اندازه‌گیری‌شده')
  if (!antenna) {
    return tr(
      "Measured height + the receiver's phase-centre offset",
      'مقدار اندازه‌گیری‌شده + آفست مرکز فاز گیرنده',
    )
  }
  if (way === 'slantToLine') {
    return tr('Slant height reduced with the radius of the antenna', 'ارتفاع مایل، تبدیل‌شده با شعاع آنتن')
  }
  // A measured height of 0 leaves just the offset. This works only for the methods that add a
  // fixed amount, which is why the slant height, reduced with the antenna radius, has returned
  // above.
  const offset = phaseCentreHeight(0, way, antenna)?.toFixed(4)
  return tr(
    `Measured + ${offset} m phase-centre offset`,
    `مقدار اندازه‌گیری‌شده + \u2066${offset} m\u2069 آفست مرکز فاز`,
  )
}
