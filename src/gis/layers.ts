import { withOwnIds } from '../app/ids.ts'
import type { RecordReader } from '../app/recordReader.ts'
import { type Text, tr } from '../app/texts.ts'

export const gisFeatureTypes = ['point', 'polyline', 'polygon'] as const
export type GisFeatureType = (typeof gisFeatureTypes)[number]

export const gisFieldTypes = [
  'integer',
  'decimal',
  'text',
  'dropdown',
  'checkbox',
  'date',
  'time',
  'file',
] as const
export type GisFieldType = (typeof gisFieldTypes)[number]

/** "required" must not be empty, "disabled" is shown only, "hidden" not even that. */
export const gisInputLimits = ['normal', 'required', 'disabled', 'hidden'] as const
export type GisInputLimit = (typeof gisInputLimits)[number]

/** What a new feature proposes: nothing, `default_value`, the value entered last, or what `auto_value` names. */
export const gisDefaultValues = ['empty', 'fixed', 'last', 'auto'] as const
export type GisDefaultValue = (typeof gisDefaultValues)[number]

export const gisAutoValues = [
  'none',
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
  'length2d',
  'length3d',
  'startNorthing',
  'startEasting',
  'startElevation',
  'startLatitude',
  'startLongitude',
  'startAltitude',
  'endNorthing',
  'endEasting',
  'endElevation',
  'endLatitude',
  'endLongitude',
  'endAltitude',
  'perimeter2d',
  'perimeter3d',
  'area',
  'localDate',
  'localTime',
  'utcDate',
  'utcTime',
  'vertexCount',
] as const
export type GisAutoValue = (typeof gisAutoValues)[number]

/** An attribute of a layer's features. Stored as it stands. */
export interface AttributeFieldDef {
  id: string
  /** The key of the value in a feature's attributes; `attributeValue` finds it also under `earlier_names`. */
  name: string
  remark: string
  type: GisFieldType
  /** The choices of a "dropdown". */
  options: readonly string[]
  /** The value may be read from a barcode or QR code. */
  scan_code: boolean
  input_limit: GisInputLimit
  text_length: number
  default_mode: GisDefaultValue
  default_value: string
  /** What the number at the end of the last value grows by. */
  step: number
  auto_value: GisAutoValue
  /** Names that the field had, the newest first; missing when there are none. Stored features use them. */
  earlier_names?: readonly string[]
}

/** A kind of features that are collected with the same attributes. Stored as it stands. */
export interface GisLayer {
  id: string
  name: string
  note: string
  type: GisFeatureType
  /** 0xAARRGGBB. */
  color: number
  fields: readonly AttributeFieldDef[]
  /** Ids of the fields whose values stand beside a feature on the map and in lists; empty for none. */
  label1: string
  label2: string
  created_at: number
  updated_at: number
}

export const DEFAULT_LAYER_COLOR = 0xff1e88e5

/** Other words for a stored value, in lower case; the values themselves need none. */
type Synonyms<T extends string> = Partial<Record<string, T>>

const featureTypeWords: Synonyms<GisFeatureType> = {
  line: 'polyline',
  linestring: 'polyline',
  area: 'polygon',
}
const fieldTypeWords: Synonyms<GisFieldType> = {
  int: 'integer',
  double: 'decimal',
  float: 'decimal',
  list: 'dropdown',
  menu: 'dropdown',
  bool: 'checkbox',
  photo: 'file',
}
const inputLimitWords: Synonyms<GisInputLimit> = { mandatory: 'required', hide: 'hidden' }
const defaultModeWords: Synonyms<GisDefaultValue> = {
  custom: 'fixed',
  enter: 'fixed',
  lastused: 'last',
  now: 'auto',
  real: 'auto',
  current: 'auto',
}

function wordIn<T extends string>(text: string, values: readonly T[], synonyms: Synonyms<T>, fallback: T): T {
  const word = text.toLowerCase()
  return values.find((value) => value === word) ?? new Map(Object.entries(synonyms)).get(word) ?? fallback
}

/** Layers of other programs and older versions say "LineString" or "area". */
export function parseGisFeatureType(text: string): GisFeatureType {
  return wordIn(text, gisFeatureTypes, featureTypeWords, 'point')
}

export function gisLayerFromJson(json: RecordReader): GisLayer {
  const createdAt = json.integer('created_at', Date.now())
  return {
    id: json.text('id'),
    name: json.text('name'),
    note: json.text('note'),
    type: parseGisFeatureType(json.text('type')),
    color: json.integer('color', DEFAULT_LAYER_COLOR),
    fields: withOwnIds(json.list('fields', attributeFieldDefFromJson)),
    label1: json.text('label1'),
    label2: json.text('label2'),
    created_at: createdAt,
    updated_at: json.integer('updated_at', createdAt),
  }
}

export function attributeFieldDefFromJson(json: RecordReader): AttributeFieldDef {
  const earlierNames = json.texts('earlier_names')
  return {
    id: json.text('id'),
    name: json.text('name'),
    remark: json.text('remark'),
    type: wordIn(json.text('type'), gisFieldTypes, fieldTypeWords, 'text'),
    options: json.texts('options'),
    scan_code: json.isTrue('scan_code'),
    input_limit: wordIn(json.text('input_limit'), gisInputLimits, inputLimitWords, 'normal'),
    text_length: json.integer('text_length', 50),
    default_mode: wordIn(json.text('default_mode'), gisDefaultValues, defaultModeWords, 'empty'),
    default_value: json.text('default_value'),
    step: json.integer('step', 0),
    auto_value: json.oneOf('auto_value', gisAutoValues, 'none'),
    ...(earlierNames.length > 0 && { earlier_names: earlierNames }),
  }
}

export function gisLayerDisplayName({ name }: Pick<GisLayer, 'name'>): Text {
  return name.trim() || tr('Unnamed layer', 'لایه بی‌نام')
}

export const gisFeatureTypeLabels: Record<GisFeatureType, Text> = {
  point: tr('Point', 'نقطه'),
  polyline: tr('Polyline', 'خط'),
  polygon: tr('Polygon', 'پلیگون'),
}

/** How many vertices a feature needs at least. */
export const minimumVertices: Record<GisFeatureType, number> = { point: 1, polyline: 2, polygon: 3 }

export function visibleAttributeFields({ fields }: GisLayer): AttributeFieldDef[] {
  return fields.filter(({ input_limit }) => input_limit !== 'hidden')
}
