/*
 * Holds the words shown for field properties, and works out which survey values a field may offer
 * and how its default reads in a list. The label tables are keyed by the full set of each kind, so
 * the type check fails when a new kind has no label. The choices are put together from a list per
 * feature type plus a shared list, then narrowed for number fields.
 */
import { joinTexts, ltrText, type Text, tr } from '../../app/texts.ts'
import type {
  AttributeFieldDef,
  GisAutoValue,
  GisDefaultValue,
  GisFeatureType,
  GisFieldType,
  GisInputLimit,
} from '../layers.ts'

export const gisFieldTypeLabels: Record<GisFieldType, Text> = {
  integer: tr('Integer value', 'عدد صحیح'),
  decimal: tr('Decimal value', 'عدد اعشاری'),
  text: tr('Text value', 'متن'),
  dropdown: tr('Drop-down menu', 'فهرست کشویی'),
  checkbox: tr('Check box', 'کادر انتخاب'),
  date: tr('Date', 'تاریخ'),
  time: tr('Time', 'زمان'),
  file: tr('File / photo', 'فایل / عکس'),
}

export const gisInputLimitLabels: Record<GisInputLimit, Text> = {
  normal: tr('Normal', 'عادی'),
  required: tr('Required', 'اجباری'),
  disabled: tr('Disabled', 'غیرفعال'),
  hidden: tr('Hidden', 'پنهان'),
}

/**
 * These name the mode only. The summary below replaces two of them with the actual value or
 * source.
 */
export const gisDefaultValueLabels: Record<GisDefaultValue, Text> = {
  empty: tr('Empty', 'خالی'),
  fixed: tr('Custom value', 'مقدار دلخواه'),
  last: tr('Last value', 'آخرین مقدار'),
  auto: tr('From survey', 'از برداشت'),
}

/**
 * Abbreviations that read the same in both languages are plain strings.
 */
export const gisAutoValueLabels: Record<GisAutoValue, Text> = {
  none: tr('None', 'هیچ‌کدام'),
  northing: tr('Northing', 'طول شمالی (N)'),
  easting: tr('Easting', 'طول شرقی (E)'),
  elevation: tr('Elevation', 'ارتفاع'),
  latitude: tr('Latitude', 'عرض جغرافیایی'),
  longitude: tr('Longitude', 'طول جغرافیایی'),
  ellipsoidHeight: tr('Ellipsoidal height', 'ارتفاع بیضوی'),
  antennaHeight: tr('Antenna height', 'ارتفاع آنتن'),
  baseDistance: tr('Base distance', 'فاصله تا بیس'),
  hrms: 'HRMS',
  vrms: 'VRMS',
  pdop: 'PDOP',
  hdop: 'HDOP',
  vdop: 'VDOP',
  solution: tr('Solution type', 'نوع حل'),
  satellites: tr('Satellites used', 'ماهواره‌های استفاده‌شده'),
  length2d: tr('Length', 'طول'),
  length3d: tr('Length (3D)', 'طول (سه‌بعدی)'),
  startNorthing: tr('Start northing', 'N ابتدا'),
  startEasting: tr('Start easting', 'E ابتدا'),
  startElevation: tr('Start elevation', 'ارتفاع ابتدا'),
  startLatitude: tr('Start latitude', 'عرض جغرافیایی ابتدا'),
  startLongitude: tr('Start longitude', 'طول جغرافیایی ابتدا'),
  startAltitude: tr('Start ellipsoidal height', 'ارتفاع بیضوی ابتدا'),
  endNorthing: tr('End northing', 'N انتها'),
  endEasting: tr('End easting', 'E انتها'),
  endElevation: tr('End elevation', 'ارتفاع انتها'),
  endLatitude: tr('End latitude', 'عرض جغرافیایی انتها'),
  endLongitude: tr('End longitude', 'طول جغرافیایی انتها'),
  endAltitude: tr('End ellipsoidal height', 'ارتفاع بیضوی انتها'),
  perimeter2d: tr('Perimeter', 'محیط'),
  perimeter3d: tr('Perimeter (3D)', 'محیط (سه‌بعدی)'),
  area: tr('Area', 'مساحت'),
  localDate: tr('Local date', 'تاریخ محلی'),
  localTime: tr('Local time', 'زمان محلی'),
  utcDate: tr('UTC date', 'تاریخ UTC'),
  utcTime: tr('UTC time', 'زمان UTC'),
  vertexCount: tr('Vertex count', 'تعداد رأس'),
}

/**
 * The first entry of each list matters: it lands second among the choices, right after "none", and
 * is therefore the usual wish. That makes it northing for points, 2D length for lines and 2D
 * perimeter for polygons.
 */
const measuredValues: Record<GisFeatureType, readonly GisAutoValue[]> = {
  point: [
    'northing',
    'easting',
    'elevation',
    'latitude',
    'longitude',
    'ellipsoidHeight',
    'antennaHeight',
    'baseDistance',
    'hrms',
    'vrms',
    'pdop',
    'hdop',
    'vdop',
    'solution',
    'satellites',
  ],
  polyline: [
    'length2d',
    'length3d',
    'startNorthing',
    'startEasting',
    'startElevation',
    'startLongitude',
    'startLatitude',
    'startAltitude',
    'endNorthing',
    'endEasting',
    'endElevation',
    'endLongitude',
    'endLatitude',
    'endAltitude',
  ],
  polygon: ['perimeter2d', 'perimeter3d', 'area'],
}

/**
 * A new automatic value that yields words, a date or a time has to be added here too, or number
 * fields would offer it.
 */
const notNumbers: readonly GisAutoValue[] = ['solution', 'localDate', 'localTime', 'utcDate', 'utcTime']

/** What a field can take from the survey, for number fields only numbers; the second one is the usual wish. */
export function gisAutoValueChoices(type: GisFeatureType, fieldType: GisFieldType = 'text'): GisAutoValue[] {
  // A point has 15 measured values, so with "none" and the five shared ones a text field gets 21
  // choices. A number field loses the solution type and the four dates and times, which leaves 16,
  // "none" among them.
  const isNumber = fieldType === 'integer' || fieldType === 'decimal'
  const always = ['localDate', 'localTime', 'utcDate', 'utcTime', 'vertexCount'] as const
  return (['none', ...measuredValues[type], ...always] as const).filter(
    (value) => !(isNumber && notNumbers.includes(value)),
  )
}

/** What a field begins with in a new feature, in a few words. */
export function fieldDefaultSummary(field: AttributeFieldDef): Text {
  // A fixed default is shown as the value itself, which may be empty, and an automatic one by the
  // name of its source. The step counts only for "last": 2 reads "Last value +2", -1 reads "Last
  // value -1", and 0 leaves just the label. The plus is added by hand because numbers print only a
  // minus.
  const { default_mode, default_value, step, auto_value } = field
  const label = gisDefaultValueLabels[default_mode]
  if (default_mode === 'fixed') return default_value
  if (default_mode === 'auto') return gisAutoValueLabels[auto_value]
  if (default_mode !== 'last' || step === 0) return label
  return joinTexts(label, ' ', ltrText(step > 0 ? `+${step}` : String(step)))
}

/** "3 fields". */
export function fieldCountText(count: number): Text {
  // Zero gets words of its own, and one takes the singular in English.
  if (count === 0) return tr('no fields', 'بدون فیلد')
  return count === 1 ? tr('1 field', '۱ فیلد') : tr(`${count} fields`, `${count} فیلد`)
}
