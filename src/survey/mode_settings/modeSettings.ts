/*
 * Describes the settings of each survey mode as data: label, storage key, default and bounds.
 * modeSettingGroups joins the tolerances, the recording settings and, for some modes, a further
 * group. The page draws its rows from that result and restoreModeDefaults walks the same one, so a
 * setting added here is both shown and restored, unless it is a flag marked as kept. Current
 * values are not held here but read from the settings store when they are needed.
 */
import { numberFromText } from '../../app/numbers.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { type MeasurementSetting, measurementDefault } from '../measurementSettings.ts'
import {
  type PointSurveyMode,
  type SolutionName,
  solutionNames,
  solutionPreset,
  type ToleranceName,
  toleranceDefault,
  toleranceKey,
} from '../toleranceTable.ts'

/**
 * What number and choice settings share. A flag stands apart, having no fallback: restoring it
 * writes false.
 */
interface ModeSetting {
  key: string
  /**
   * Shown while the store holds nothing or blanks, and written out by restoreModeDefaults.
   */
  fallback: string
  label: Text
}

export interface NumberSetting extends ModeSetting {
  kind: 'number'
  /** Of the dialog, where it says more than the label. */
  title?: Text
  /**
   * Appended to the stored text in a row, so 0.05 with m reads 0.05m; empty where the value has no
   * unit.
   */
  unit: string
  presets?: readonly number[]
  whole?: boolean
  /**
   * The bounds are handed to the input dialog; a stored value outside them is neither corrected
   * nor hidden by numberSettingText.
   */
  min: number
  max?: number
  /** 0 switches the limit off. */
  zeroIsUnlimited?: boolean
}

export interface ChoiceSetting extends ModeSetting {
  kind: 'choice'
  options: { value: string; label: Text }[]
  /** Other settings that follow a choice. */
  alsoSet?: (value: string) => [key: string, value: string][]
}

export interface FlagSetting {
  kind: 'flag'
  key: string
  label: Text
  note: Text
  /** "Default" leaves it as it is. */
  isKept?: boolean
}

export interface ModeSettingGroup {
  title: Text
  settings: (NumberSetting | ChoiceSetting | FlagSetting)[]
}

/**
 * Offers for quick entry, not bounds: HRMS and VRMS take other values from 0 up as well.
 */
const accuraciesM = [0.02, 0.05, 0.1, 0.2, 0.5, 1, 2, 5, 10]
const limitsM = [0.02, 0.03, 0.05, 0.08, 0.1, 0.2]

/**
 * How a number is labelled and entered, without its identity. Kind, key and fallback are added by
 * toleranceSettings or measurementSetting, as the key and default of a tolerance depend on the
 * mode.
 */
type NumberFields = Omit<NumberSetting, 'kind' | 'key' | 'fallback'>

/**
 * The type demands an entry for each tolerance except the solution, which is a choice and not a
 * number. The order of the entries is the order of the rows, because toleranceSettings walks them
 * with Object.entries.
 */
const toleranceFields: Record<Exclude<ToleranceName, 'tol_solution'>, NumberFields> = {
  tol_hrms: { label: 'HRMS', title: 'HRMS (m)', unit: 'm', min: 0, presets: accuraciesM },
  tol_vrms: { label: 'VRMS', title: 'VRMS (m)', unit: 'm', min: 0, presets: accuraciesM },
  tol_pdop: { label: 'PDOP', unit: '', min: 0, presets: [2, 3, 5, 10, 30, 50, 100] },
  tol_age: {
    label: 'AGE',
    title: 'AGE (s)',
    unit: 's',
    min: 0,
    presets: [5, 10, 15, 20, 30, 60],
  },
  tol_used_satellites: {
    label: tr('Used Satellites', 'ماهواره‌های استفاده‌شده'),
    title: tr('Used Satellites (0 = Unlimited)', 'ماهواره‌های استفاده‌شده (0 = نامحدود)'),
    unit: '',
    whole: true,
    min: 0,
  },
  tol_tilt_angle: {
    label: tr('Tilt Angle', 'زاویه انحراف'),
    title: tr('Tilt Angle (°, 0 = Unlimited)', 'زاویه انحراف (درجه، 0 = نامحدود)'),
    unit: '°',
    min: 0,
    max: 90,
  },
  tol_dist_to_ref: {
    label: tr('Dist. to Ref', 'فاصله تا مرجع'),
    title: tr('Dist. to Ref (m, 0 = Unlimited)', 'فاصله تا مرجع (متر، 0 = نامحدود)'),
    unit: 'm',
    min: 0,
  },
}

function toleranceSettings(mode: PointSurveyMode): ModeSettingGroup['settings'] {
  // The mode decides both parts: for control points tol_hrms is stored as tol_hrms_control and
  // defaults to 0.03, against 0.05 for quick points.
  const place = (name: ToleranceName) => ({
    key: toleranceKey(name, mode),
    fallback: toleranceDefault(name, mode),
  })
  return [
    {
      kind: 'choice',
      ...place('tol_solution'),
      label: tr('Solution', 'نوع جواب'),
      options: solutionNames.map((name) => ({ value: name, label: name })),
      // The cast holds as long as the value comes from the options above, which are made from
      // solutionNames.
      alsoSet: (solution) => solutionPreset(solution as SolutionName, mode),
    },
    ...Object.entries(toleranceFields).map(([name, fields]): NumberSetting => {
      // Set for each limit in the table, so 0 reads "Unlimited" also for those whose dialog title
      // does not mention it, such as HRMS.
      return { kind: 'number', ...place(name as ToleranceName), ...fields, zeroIsUnlimited: true }
    }),
  ]
}

/**
 * Leaves zeroIsUnlimited unset, so an epoch interval of 0 reads 0s and not "Unlimited".
 */
function measurementSetting(key: MeasurementSetting, fields: NumberFields): NumberSetting {
  return { kind: 'number', key, fallback: measurementDefault(key), ...fields }
}

/**
 * Shared by the quick and ppk modes, each of which stores its duration under a key of its own.
 */
const durationFields: NumberFields = {
  label: tr('Duration(s)', 'مدت (ثانیه)'),
  unit: 's',
  presets: [1, 3, 5, 10, 30],
  whole: true,
  min: 1,
  max: 3600,
}

function autoSettings(): ModeSettingGroup['settings'] {
  // Anything but "distance" counts as time. The stored step is not converted when the trigger
  // changes: 5 reads 5s before and 5m after.
  const byDistance = settingGet('ps_auto_trigger', 'text') === 'distance'
  return [
    {
      kind: 'choice',
      key: 'ps_auto_trigger',
      fallback: measurementDefault('ps_auto_trigger'),
      label: tr('Record by', 'ثبت بر اساس'),
      options: [
        { value: 'time', label: tr('Time', 'زمان') },
        { value: 'distance', label: tr('Distance', 'فاصله') },
      ],
    },
    measurementSetting('ps_auto_step', {
      label: byDistance ? tr('Interval (m)', 'بازه (متر)') : tr('Interval (s)', 'بازه (ثانیه)'),
      unit: byDistance ? 'm' : 's',
      presets: [1, 2, 3, 5, 10],
      min: 0.1,
    }),
  ]
}

/**
 * Functions instead of finished lists, because the rows of the auto mode depend on a stored
 * setting. Built once at load, they would keep the unit of that moment.
 */
const recordingSettings: Record<PointSurveyMode, () => ModeSettingGroup['settings']> = {
  quick: () => [measurementSetting('ps_duration_sec', durationFields)],
  topo: () => [
    measurementSetting('ps_occupation_epochs', {
      label: tr('Epochs', 'تعداد اپک'),
      unit: '',
      presets: [3, 5, 10, 20, 30],
      whole: true,
      min: 1,
      max: 3600,
    }),
  ],
  ppk: () => [measurementSetting('ps_duration_sec_ppk', durationFields)],
  // The counts start at 1, since a session without epochs would measure nothing, while the
  // interval and the fixed age may be 0.
  control: () => [
    measurementSetting('cp_epochs_per_session', {
      label: tr('Epochs per session', 'تعداد اپک در هر دور'),
      unit: '',
      presets: [1, 2, 5, 10, 15, 20, 30],
      whole: true,
      min: 1,
      max: 3600,
    }),
    measurementSetting('cp_sessions', {
      label: tr('Sessions', 'تعداد دور'),
      unit: '',
      presets: [1, 2, 3, 5, 10],
      whole: true,
      min: 1,
      // Each has a letter.
      max: 26,
    }),
    measurementSetting('cp_interval_sec', {
      label: tr('Epoch interval', 'فاصله بین اپک‌ها'),
      unit: 's',
      presets: [0, 1, 2, 3, 5, 10, 30],
      whole: true,
      min: 0,
      max: 3600,
    }),
    measurementSetting('cp_fixed_age_sec', {
      label: tr('Fixed age', 'مدت پایداری حل ثابت'),
      unit: 's',
      presets: [0, 5, 10, 15, 20, 30],
      whole: true,
      min: 0,
      max: 3600,
    }),
  ],
  auto: autoSettings,
}

/** Groups that only one mode has. */
const ownGroups: Partial<Record<PointSurveyMode, ModeSettingGroup>> = {
  control: {
    title: tr('Acceptance', 'پذیرش'),
    settings: [
      measurementSetting('cp_plane_limit', {
        label: tr('Plane limit', 'حد مجاز مسطح'),
        unit: 'm',
        presets: limitsM,
        min: 0.001,
      }),
      measurementSetting('cp_elev_limit', {
        label: tr('Elevation limit', 'حد مجاز ارتفاع'),
        unit: 'm',
        presets: limitsM,
        min: 0.001,
      }),
      measurementSetting('cp_qualify_rate', {
        label: tr('Pass rate', 'درصد قبولی'),
        unit: '%',
        presets: [50, 60, 70, 80, 90, 100],
        whole: true,
        min: 1,
        max: 100,
      }),
      {
        kind: 'flag',
        key: 'cp_surpad_nearest_four',
        label: tr('SurPad-compatible averaging', 'میانگین‌گیری سازگار با SurPad'),
        note: tr(
          "Store the mean of the four epochs nearest the average, as SurPad does. Matches the vendor's coordinate, but discards every epoch past the fourth.",
          'میانگین چهار اپک نزدیک به میانگین ذخیره می‌شود، مانند SurPad. با مختصات برنامه سازنده مطابقت دارد، اما همه اپک‌های بعد از چهارم را دور می‌ریزد.',
        ),
      },
    ],
  },
  quick: {
    title: tr('Fast Coding', 'کدگذاری سریع'),
    settings: [
      {
        kind: 'flag',
        key: 'ps_fast_coding',
        label: tr('Fast coding sampling point', 'برداشت نقطه با کدگذاری سریع'),
        note: tr(
          'Show a row of codes over the map. Tapping one records a quick point under that code.',
          'یک ردیف کد روی نقشه نشان داده می‌شود؛ با زدن هر کد، یک نقطه سریع با همان کد ثبت می‌شود.',
        ),
        isKept: true,
      },
    ],
  },
}

/** All that the measuring of a mode is tuned by, as its settings page shows it. */
export function modeSettingGroups(mode: PointSurveyMode): ModeSettingGroup[] {
  // Undefined for topo, ppk and auto, which then have two groups instead of three.
  const own = ownGroups[mode]
  return [
    { title: tr('Tolerance Setting', 'تنظیم رواداری'), settings: toleranceSettings(mode) },
    { title: tr('Recording', 'برداشت'), settings: recordingSettings[mode]() },
    ...(own ? [own] : []),
  ]
}

export function storedText({ key, fallback }: ModeSetting): string {
  // Blanks are trimmed to an empty text, which gives way to the fallback. The text "0" is not
  // empty and stays, which "Unlimited" relies on.
  return settingGet(key, 'text')?.trim() || fallback
}

export function numberSettingText(setting: NumberSetting): Text {
  // Apart from a zero that means no limit, the text is shown as stored and not reformatted, so
  // 0.30 stays 0.30.
  const text = storedText(setting)
  if (setting.zeroIsUnlimited && numberFromText(text) === 0) return tr('Unlimited', 'نامحدود')
  return joinTexts(text, setting.unit)
}

/** Stores a choice and what follows from it; also the current one again, which takes its own values back. */
export async function chooseSetting(setting: ChoiceSetting, value: string): Promise<void> {
  // The writes run one after another, the choice first. Should one of them reject, those after it
  // are not made.
  await settingSet(setting.key, value)
  // Limits set by hand are overwritten: with FIXED for quick points an HRMS of 0.2 returns to
  // 0.05. Settings that the preset does not name are left alone.
  for (const [key, text] of setting.alsoSet?.(value) ?? []) await settingSet(key, text)
}

/** Gives the settings of a mode their defaults. */
export async function restoreModeDefaults(mode: PointSurveyMode): Promise<void> {
  // The list is built once, before the first write. For the auto mode its labels may still follow
  // the old trigger, but the keys and fallbacks used here are the same for either.
  for (const setting of modeSettingGroups(mode).flatMap(({ settings }) => settings)) {
    // Written directly and not through chooseSetting, so restoring the solution does not apply its
    // preset; each limit gets its own fallback.
    if (setting.kind !== 'flag') await settingSet(setting.key, setting.fallback)
    else if (!setting.isKept) await settingSet(setting.key, false)
  }
}
