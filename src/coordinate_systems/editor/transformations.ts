/*
 * Describes, as data, the pages for groups of a coordinate system that differ only in their
 * values. Each entry gives a title, the number rows and, for some groups, a choice above them. The
 * types tie the row keys to the definition, so a row for a value that its group doesn't hold as a
 * number fails to compile. Rows that share a form or a condition are built by mapping over a short
 * list.
 */
import { type Text, tr } from '../../app/texts.ts'
import {
  type CoordinateSystemDefinition,
  datumTransformModels,
  verticalAdjustTypes,
} from '../../geodesy/coordinateSystem.ts'

/**
 * These names are keys of the coordinate system definition as well, which is how a page finds the
 * group in the draft.
 */
type GroupName = 'seven' | 'four' | 'heightFit' | 'vertAdj' | 'offsets'
/**
 * The keys of T whose values fit V. For `{ use: boolean; dx: number }` and `number`, the mapped
 * type is `{ use: never; dx: 'dx' }`; indexing it with all keys leaves the union `'dx'`, since
 * `never` drops out.
 */
type KeysOf<T, V> = { [K in keyof T]: T[K] extends V ? K : never }[keyof T]

/** A value of a group that can be switched on and off. */
export interface ParameterRow<K> {
  /**
   * Names the value within its group, both for reading it and for writing it back.
   */
  key: K
  title: Text
  /**
   * Handed to the input dialog in any case but an angle, while the row itself shows it only if
   * `form` asks for that. Rows without a form therefore carry the unit in their title, as in
   * `Delta X (m)`.
   */
  unit?: string
  /** How the row writes it: in its shortest form, without or with the unit, with three decimals, as an angle. */
  form?: 'with-unit' | 'metres' | 'angle'
  /**
   * An exclusive bound: with 0, the dialog refuses 0 itself as well as negative numbers. Without
   * it no bound is checked.
   */
  above?: number
  /** Shown for this choice of the group only. */
  only?: string
}

/**
 * G is the type of the group. The keys of `labels` are the values that get stored, and `only` in a
 * row is compared with the stored value.
 */
interface Transformation<G> {
  title: Text
  /** One of several names that the group holds, above its numbers. */
  choice?: { key: KeysOf<G, string>; title: Text; labels: Record<string, Text> }
  /**
   * In the order in which the page draws them.
   */
  rows: ParameterRow<KeysOf<G, number>>[]
}

/**
 * Shared by the horizontal and the vertical adjustment, each of which stores an origin of its own.
 */
const ORIGINAL_NORTHING = tr('Original Northing', 'شمال مبدأ')
const ORIGINAL_EASTING = tr('Original Easting', 'شرق مبدأ')

/** The pages that differ in their values only. */
export const transformations: { [N in GroupName]: Transformation<CoordinateSystemDefinition[N]> } = {
  seven: {
    title: tr('7 Parameters', 'هفت پارامتر'),
    choice: { key: 'model', title: tr('Model', 'مدل'), labels: datumTransformModels },
    rows: [
      { key: 'dx', title: tr('Delta X (m)', 'دلتا X (m)'), unit: 'm' },
      { key: 'dy', title: tr('Delta Y (m)', 'دلتا Y (m)'), unit: 'm' },
      { key: 'dz', title: tr('Delta Z (m)', 'دلتا Z (m)'), unit: 'm' },
      { key: 'rx', title: tr('Rotation X (")', 'دوران X (")'), unit: '"' },
      { key: 'ry', title: tr('Rotation Y (")', 'دوران Y (")'), unit: '"' },
      { key: 'rz', title: tr('Rotation Z (")', 'دوران Z (")'), unit: '"' },
      { key: 'ppm', title: tr('Scale (PPM)', 'مقیاس (PPM)'), unit: 'ppm' },
    ],
  },
  four: {
    title: tr('4 Parameters / Horizontal Adjustment', 'چهار پارامتر / تصحیح افقی'),
    rows: [
      { key: 'tn', title: tr('Translate Northing', 'انتقال شمال'), unit: 'm', form: 'metres' },
      { key: 'te', title: tr('Translate Easting', 'انتقال شرق'), unit: 'm', form: 'metres' },
      { key: 'rot', title: tr('Rotation', 'دوران'), form: 'angle' },
      { key: 'k', title: tr('Scale', 'مقیاس'), above: 0 },
      { key: 'on', title: ORIGINAL_NORTHING, unit: 'm', form: 'metres' },
      { key: 'oe', title: ORIGINAL_EASTING, unit: 'm', form: 'metres' },
    ],
  },
  heightFit: {
    title: tr('Height Fitting Paras.', 'پارامترهای برازش ارتفاعی'),
    rows: [
      ...(['a0', 'a1', 'a2', 'a3', 'a4', 'a5'] as const).map((key) => ({ key, title: key.toUpperCase() })),
      { key: 'x0', title: 'X0', unit: 'm', form: 'with-unit' },
      { key: 'y0', title: 'Y0', unit: 'm', form: 'with-unit' },
    ],
  },
  vertAdj: {
    title: tr('Vertical Adjustment Paras.', 'پارامترهای تنظیم قائم'),
    choice: { key: 'type', title: tr('Type', 'نوع'), labels: verticalAdjustTypes },
    rows: [
      { key: 'c', title: tr('Adjustment Constant', 'ثابت تنظیم'), unit: 'm', form: 'with-unit' },
      ...(
        [
          { key: 'ns', title: tr('North Slope (ppm)', 'شیب شمالی (ppm)'), unit: 'ppm' },
          { key: 'es', title: tr('East Slope (ppm)', 'شیب شرقی (ppm)'), unit: 'ppm' },
          { key: 'on', title: ORIGINAL_NORTHING, unit: 'm' },
          { key: 'oe', title: ORIGINAL_EASTING, unit: 'm' },
        ] as const
      ).map((row) => ({ ...row, form: 'with-unit' as const, only: 'slope' })),
    ],
  },
  offsets: {
    title: tr('Local Offsets', 'آفست‌های محلی'),
    rows: [
      { key: 'n', title: tr('North Offset', 'آفست شمال'), unit: 'm', form: 'metres' },
      { key: 'e', title: tr('East Offset', 'آفست شرق'), unit: 'm', form: 'metres' },
      { key: 'z', title: tr('Elev. Offset', 'آفست ارتفاع'), unit: 'm', form: 'metres' },
    ],
  },
}
