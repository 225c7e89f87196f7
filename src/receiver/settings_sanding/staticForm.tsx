/*
 * Turns what a SANDING receiver has told, or the active saved profile, into form values, and turns
 * edited values back into command lines. Control runs through `sandingStaticForm`: its questions
 * fetch the answers, `readStaticValues` parses them, `staticSections` lays out the rows,
 * `confirmStaticMode` asks first, and `sandingStaticCommands` writes the lines. Applied values go
 * through `configurations` into the same profile store that reading consults. A field added to the
 * values therefore has to be carried through reading, both profile mappings, the commands and the
 * rows.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { clamp } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { formatReceiverNumber3, wholeMillimetres } from '../protocols/commandText.ts'
import { integerField, realField } from '../protocols/fields.ts'
import { keepApplied } from '../settings/applyForm.ts'
import { type SandingStaticProfile, sandingStaticConfigurations } from '../settings/savedConfigurations.ts'
import type { Configurations, Section, SettingsForm } from '../settings/settingsForm.ts'
import { buildDefaultConfigName } from '../settings/sharedBase.ts'
import { RecordingSection } from './RecordingSection.tsx'
import { recordingState, tellRecordingLine } from './recording.ts'
import { sandingList, sandingValue, sandingWord } from './sandingReceiver.ts'
import { cutoffRow, onOff, settingLines } from './sandingRows.ts'

export interface SandingStaticValues {
  /**
   * May be empty, in which case no name line is sent and the receiver is not told to change its
   * name.
   */
  pointName: string
  /** Seconds. */
  interval: number
  /**
   * Whole degrees from 0 to 89. Both sources are clamped to that range on reading, so 95 becomes
   * 89.
   */
  cutoff: number
  /**
   * Edited with one decimal but sent with two, so 3.5 goes out as 3.50.
   */
  pdop: number
  /** A recording begins with the static mode. */
  autoRecord: boolean
  /** The receiver's number for the way in which the antenna height was measured. */
  antennaMethod: number
  /**
   * Metres, while the receiver counts in millimetres: an answer of 1800 is read as 1.8.
   */
  antennaHeight: number
  /** The recording ends by itself after `duration` seconds. */
  hasDuration: boolean
  /**
   * Whole seconds. It is 0 when the receiver told none, though the row accepts nothing below 1.
   */
  duration: number
  /** The intervals that the receiver offers. */
  intervals: readonly number[]
}

/**
 * Offered in seconds while the receiver has told no readable list of its own.
 */
const usualIntervals = [0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10, 15, 30, 60, 300, 600]

/**
 * JavaScript walks integer keys in ascending order whatever order they are written in, so the
 * order on screen is set by `choices` in the antenna row instead.
 */
const antennaMethods: Record<number, Text> = {
  16: tr('Pole height', 'ارتفاع ژالن'),
  1: tr('Phase centre', 'مرکز فاز'),
  2: tr('Vertical', 'قائم'),
  8: tr('Slant', 'مایل'),
}

/**
 * Each key that `readStaticValues` looks up has its question here. Without one, a value could stay
 * at its fallback and look like the receiver's own setting.
 */
const questions = [
  'GET,DEVICE.RECORD.POINT_NAME',
  'GET,DEVICE.RECORD.INTERVAL',
  'GET,DEVICE.RECORD.AVAILABLE_INTERVAL',
  'GET,DEVICE.RECORD.AUTO_REC',
  'GET,DEVICE.RECORD.CONTINUOUS_ENABLE',
  'GET,DEVICE.RECORD.CONTINUOUS_TIME',
  'GET,GNSS.CUTANGLE',
  'GET,GNSS.PDOP',
  'GET,ANTENNA.MEASUREMENT.METHOD',
  'GET,ANTENNA.MEASUREMENT.HEIGHT',
]

/** The last session that was set up goes before what the receiver holds. */
function readStaticValues(): SandingStaticValues {
  // Kept apart because the division by 1000 must not run on a missing answer; the fallback of 1.8
  // is already in metres.
  const heightMm = realField(sandingValue('ANTENNA.MEASUREMENT.HEIGHT'))
  // Parts that don't parse as numbers are dropped. If none is left, the usual intervals are used,
  // so the choice is never empty.
  const offered = sandingList('DEVICE.RECORD.AVAILABLE_INTERVAL')
    .map(realField)
    .filter((seconds) => seconds !== undefined)
  const { active } = sandingStaticConfigurations
  // Order matters here. The profile is spread over the receiver's answers and replaces them all,
  // while `intervals` comes last because it belongs to the connected receiver and is not saved.
  // With no active profile the spread adds nothing. Missing answers differ by switch: `autoRecord`
  // is on unless the word is OFF, but `hasDuration` is off unless the word is ON.
  return {
    pointName: sandingValue('DEVICE.RECORD.POINT_NAME'),
    interval: realField(sandingValue('DEVICE.RECORD.INTERVAL')) ?? 1,
    cutoff: clamp(integerField(sandingValue('GNSS.CUTANGLE')) ?? 10, 0, 89),
    pdop: realField(sandingValue('GNSS.PDOP')) ?? 3.5,
    autoRecord: sandingWord('DEVICE.RECORD.AUTO_REC') !== 'OFF',
    antennaMethod: integerField(sandingValue('ANTENNA.MEASUREMENT.METHOD')) ?? 16,
    antennaHeight: heightMm === undefined ? 1.8 : heightMm / 1000,
    hasDuration: sandingWord('DEVICE.RECORD.CONTINUOUS_ENABLE') === 'ON',
    duration: integerField(sandingValue('DEVICE.RECORD.CONTINUOUS_TIME')) ?? 0,
    ...(active && valuesOf(active)),
    intervals: offered.length > 0 ? offered : usualIntervals,
  }
}

/**
 * The inverse of `toRecord` below; the two must name the same fields, or a setting is lost between
 * saving and reopening. The return type leaves out `intervals`, which no profile holds.
 */
function valuesOf(record: SandingStaticProfile): Omit<SandingStaticValues, 'intervals'> {
  return {
    pointName: record.pointName,
    interval: record.recordIntervalSec,
    cutoff: clamp(record.cutoffDeg, 0, 89),
    pdop: record.pdopLimit,
    autoRecord: record.autoRecord,
    antennaMethod: record.antennaMethod,
    antennaHeight: record.antennaHeightM,
    hasDuration: record.durationEnabled,
    duration: record.durationSec,
  }
}

const configurations: Pick<
  Configurations<SandingStaticValues, SandingStaticProfile>,
  'store' | 'toRecord' | 'defaultName'
> = {
  store: sandingStaticConfigurations,
  defaultName: () => buildDefaultConfigName('Static'),
  // Units pass through unchanged: seconds, degrees and metres. The identity and creation time come
  // from the caller, so only the settings are taken from the form.
  toRecord: (values, { id, name, createdAt }) => ({
    id,
    name,
    pointName: values.pointName,
    recordIntervalSec: values.interval,
    cutoffDeg: values.cutoff,
    pdopLimit: values.pdop,
    autoRecord: values.autoRecord,
    antennaMethod: values.antennaMethod,
    antennaHeightM: values.antennaHeight,
    durationEnabled: values.hasDuration,
    durationSec: values.duration,
    createdAt,
  }),
}

/** The lines that make a SANDING receiver record a static session. */
export function sandingStaticCommands(values: SandingStaticValues): string[] {
  // The mode goes first, and the settings of the session follow it. Optional lines are spread from
  // an empty array, so they vanish without leaving a blank command. With `hasDuration` off, the
  // OFF line is still sent but the time is not, so an old duration can't be mistaken for an active
  // one. The closing GET lines ask again for the mode, the name and the interval.
  const { pointName, hasDuration } = values
  return [
    'SET,DEVICE.CUR_SYSMODE,STATIC',
    tellRecordingLine,
    ...(pointName ? [`SET,DEVICE.RECORD.POINT_NAME,${pointName}`] : []),
    `SET,DEVICE.RECORD.INTERVAL,${formatReceiverNumber3(values.interval)}`,
    `SET,GNSS.CUTANGLE,${values.cutoff}`,
    `SET,GNSS.PDOP,${values.pdop.toFixed(2)}`,
    `SET,DEVICE.RECORD.AUTO_REC,${onOff(values.autoRecord)}`,
    `SET,DEVICE.RECORD.CONTINUOUS_ENABLE,${onOff(hasDuration)}`,
    ...(hasDuration ? [`SET,DEVICE.RECORD.CONTINUOUS_TIME,${values.duration}`] : []),
    `SET,ANTENNA.MEASUREMENT.METHOD,${values.antennaMethod}`,
    `SET,ANTENNA.MEASUREMENT.HEIGHT,${wholeMillimetres(values.antennaHeight)}`,
    'GET,DEVICE.CUR_SYSMODE',
    'GET,DEVICE.RECORD.POINT_NAME',
    'GET,DEVICE.RECORD.INTERVAL',
  ]
}

/** The static page of SANDING receivers, with the recording that runs. */
export const sandingStaticForm: SettingsForm<SandingStaticValues> = {
  family: 'sanding',
  sends: 'all',
  title: () => tr('Static', 'استاتیک'),
  questions: () => [tellRecordingLine, ...questions],
  read: readStaticValues,
  sections: staticSections,
  confirm: confirmStaticMode,
  // `settingLines` ties each command to a row by key, so the height command points to
  // `antennaHeight`. Renaming a row here means renaming it in that table too. The mode line is the
  // vital one, to which `vitalText` belongs.
  commands: (values) => settingLines(sandingStaticCommands(values)),
  vitalText: tr('The receiver did not switch to static mode', 'گیرنده به حالت استاتیک نرفت'),
  doneText({ autoRecord }) {
    // The reported state is looked at before the switch: a recording that is already running is
    // announced even if `autoRecord` is off.
    if (recordingState()?.isActive) {
      return tr(
        'Static mode configured — logging to the receiver',
        'حالت استاتیک تنظیم شد — در حال ثبت در گیرنده',
      )
    }
    // Nothing is known to be running at this point, so the switch only decides between a recording
    // still awaited and none at all.
    return autoRecord
      ? tr(
          'Static mode configured — the receiver has not begun to record yet',
          'حالت استاتیک تنظیم شد — گیرنده هنوز ثبت را شروع نکرده است',
        )
      : tr('Static mode configured — nothing is recorded', 'حالت استاتیک تنظیم شد — چیزی ثبت نمی‌شود')
  },
  remember: (values) => keepApplied(configurations, values),
}

/**
 * Resolves to the user's answer. The warning depends on `autoRecord` because with it on, applying
 * also starts writing to the receiver's storage.
 */
function confirmStaticMode({ autoRecord }: SandingStaticValues): Promise<boolean> {
  const logging = autoRecord
    ? tr(
        "Auto Record is on, so applying will START LOGGING to the receiver's internal storage straight away.",
        'ثبت خودکار روشن است و با «اعمال»، ثبت در حافظه داخلی گیرنده بلافاصله شروع می‌شود.',
      )
    : tr(
        'Auto Record is off, so applying does not start a recording.',
        'ثبت خودکار خاموش است و با «اعمال» ثبتی شروع نمی‌شود.',
      )
  return showConfirmDialog({
    title: tr('Switch to Static mode?', 'به حالت استاتیک برود؟'),
    text: joinTexts(
      tr(
        'The receiver will stop working as a rover. A static session has no correction link, so RTK positioning stops.',
        'گیرنده دیگر به‌عنوان روور کار نمی‌کند. در حالت استاتیک لینک تصحیحات وجود ندارد و موقعیت‌یابی RTK متوقف می‌شود.',
      ),
      '\n\n',
      logging,
    ),
    confirm: tr('Confirm', 'تأیید'),
  })
}

/**
 * Built from the current values, since the duration row exists only while `hasDuration` is true;
 * otherwise the expression leaves `false` in its place. Hiding the row does not clear `duration`,
 * so the number is still there when the switch is turned on again.
 */
function staticSections(values: SandingStaticValues): Section<SandingStaticValues>[] {
  return [
    { content: <RecordingSection /> },
    {
      title: tr('Recording', 'ثبت'),
      rows: [
        {
          kind: 'text',
          key: 'pointName',
          title: tr('Static File Name', 'نام فایل استاتیک'),
          separators: ',',
        },
        {
          kind: 'choice',
          key: 'interval',
          title: tr('Record Interval (s)', 'فاصله ثبت (ثانیه)'),
          choices: values.intervals,
          label: formatReceiverNumber3,
        },
        { kind: 'switch', key: 'hasDuration', title: tr('Record Duration Setting', 'مدت ثبت معین') },
        values.hasDuration && {
          kind: 'number',
          key: 'duration',
          title: tr('Duration (s)', 'مدت (ثانیه)'),
          decimals: 0,
          min: 1,
          whole: true,
          required: tr('Enter the duration', 'مدت را وارد کنید'),
        },
      ],
    },
    {
      title: tr('Antenna', 'آنتن'),
      rows: [
        {
          kind: 'choice',
          key: 'antennaMethod',
          title: tr('Antenna Height Type', 'نوع ارتفاع آنتن'),
          // In the order of the list, which is not that of the numbers.
          choices: [16, 1, 2, 8],
          // A number without a name is still readable: 4 would give "Method 4".
          label: (method) => antennaMethods[method] ?? tr(`Method ${method}`, `روش ${method}`),
        },
        {
          kind: 'number',
          key: 'antennaHeight',
          title: tr('Antenna Height', 'ارتفاع آنتن'),
          decimals: 3,
          unit: 'm',
          min: 0,
          max: 100,
          required: tr('Enter the antenna height', 'ارتفاع آنتن را وارد کنید'),
        },
      ],
    },
    {
      title: tr('Quality', 'کیفیت'),
      rows: [
        cutoffRow,
        {
          kind: 'number',
          key: 'pdop',
          title: 'PDOP',
          decimals: 1,
          min: 0,
          max: 99,
          required: tr('Enter the PDOP limit', 'حد PDOP را وارد کنید'),
        },
      ],
    },
    { rows: [{ kind: 'switch', key: 'autoRecord', title: tr('Auto Record', 'ثبت خودکار') }] },
  ]
}
