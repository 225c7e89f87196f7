import { formatPackedDms, parsePackedDmsText } from '../../app/angles.ts'
import { fixedText, readTypedCoordinate, readTypedNumber } from '../../app/numbers.ts'
import {
  type CurveDefinition,
  type CurvePoint,
  curveStartAzimuth,
  emptyCurveDefinition,
  type PointField,
} from './curveDefinition.ts'

/** The numbers that are typed, beside the points. */
export const numberFields = [
  'startChainage',
  'radiusM',
  'transitionLengthM',
  'cornerAngleDeg',
  'startAzimuthDeg',
  'lengthM',
  'startRadiusM',
  'endRadiusM',
] as const
export type NumberFieldName = (typeof numberFields)[number]

export type AngleMode = 'decimal' | 'dms'
export type PointTexts = Record<'north' | 'east' | 'height', string>

/**
 * An element while it is edited. What nobody has touched keeps its exact value; `typed` holds the texts of the other
 * fields.
 */
export interface CurveForm {
  curve: CurveDefinition
  angleMode: AngleMode
  typed: Partial<Record<NumberFieldName, string>>
  typedPoints: Partial<Record<PointField, PointTexts>>
  /** Ends of a clothoid that are straight. */
  isStraight: { startRadiusM: boolean; endRadiusM: boolean }
}

export function newCurveForm(given: CurveDefinition): CurveForm {
  const curve = hasTypedAzimuth(given)
    ? { ...given, azimuthSource: 'azimuth' as const, startAzimuthDeg: curveStartAzimuth(given) }
    : given
  const isStraight = { startRadiusM: curve.startRadiusM === 0, endRadiusM: curve.endRadiusM === 0 }
  return { curve, angleMode: 'decimal', typed: {}, typedPoints: {}, isStraight }
}

/**
 * Arcs and clothoids from a point are entered with an azimuth only. Files may also give them the direction to another
 * point, and so does a kind that was chosen before.
 */
function hasTypedAzimuth({ kind, azimuthSource }: CurveDefinition): boolean {
  return azimuthSource === 'fromStartPoint' && (kind === 'arcByLength' || kind === 'clothoid')
}

/** A new element is the one that roads need most. */
export function newCurveDefinition(name: string): CurveDefinition {
  return { ...emptyCurveDefinition(name), kind: 'spiral', turnsRight: false }
}

const isAngle = (field: NumberFieldName) => field === 'cornerAngleDeg' || field === 'startAzimuthDeg'

export function fieldText({ curve, typed, angleMode }: CurveForm, field: NumberFieldName): string {
  const text = typed[field]
  if (text !== undefined) return text
  const value = curve[field]
  if (value === 0) return ''
  return isAngle(field) && angleMode === 'dms'
    ? formatPackedDms(value)
    : value.toFixed(4).replace(/\.?0+$/, '')
}

/** The value of a field; undefined when its text is no number, or no angle in the chosen way of writing. */
export function fieldValue(
  { curve, typed, angleMode }: CurveForm,
  field: NumberFieldName,
): number | undefined {
  const text = typed[field]
  if (text === undefined) return curve[field]
  if (text.trim() === '') return 0
  const value = isAngle(field) && angleMode === 'dms' ? parsePackedDmsText(text) : readTypedNumber(text)
  return value ?? undefined
}

export function pointTexts({ curve, typedPoints }: CurveForm, field: PointField): PointTexts {
  const point = curve[field]
  return (
    typedPoints[field] ?? {
      north: fixedText(point?.northM, 3),
      east: fixedText(point?.eastM, 3),
      height: fixedText(point?.heightM, 3),
    }
  )
}

/** A typed coordinate replaces that one; the others keep their exact values. */
export function readPoint(
  { curve, typedPoints }: CurveForm,
  field: PointField,
): CurvePoint | undefined | 'unreadable' {
  const texts = typedPoints[field]
  const point = curve[field]
  if (!texts) return point
  const shown = pointTexts({ curve, typedPoints: {} } as CurveForm, field)
  const read = (key: keyof PointTexts, exact: number | undefined) =>
    texts[key] === shown[key] ? exact : readTypedCoordinate(texts[key])
  const northM = read('north', point?.northM)
  const eastM = read('east', point?.eastM)
  const heightM = read('height', point?.heightM)
  const isUnreadable = (value: number | null | undefined, text: string) =>
    value === undefined && text.trim() !== ''
  if (
    isUnreadable(northM, texts.north) ||
    isUnreadable(eastM, texts.east) ||
    isUnreadable(heightM, texts.height)
  ) {
    return 'unreadable'
  }
  // Without both coordinates there is no point.
  if (northM == null || eastM == null) return undefined
  return { label: point?.label ?? '', northM, eastM, heightM: heightM ?? undefined }
}

/** The element as the fields say it; undefined while one of them can't be read. */
export function readCurveForm(form: CurveForm): CurveDefinition | undefined {
  const curve = { ...form.curve, name: form.curve.name.trim() }
  for (const field of numberFields) {
    const isStraight = (field === 'startRadiusM' || field === 'endRadiusM') && form.isStraight[field]
    const value = isStraight ? 0 : fieldValue(form, field)
    if (value === undefined) return undefined
    curve[field] = value
  }
  for (const field of ['startPoint', 'middlePoint', 'endPoint'] as const) {
    const point = readPoint(form, field)
    if (point === 'unreadable') return undefined
    curve[field] = point
  }
  if (hasTypedAzimuth(curve)) curve.azimuthSource = 'azimuth'
  return curve
}

/** Writes the angles in the other way; one that can't be read stays as it was typed. */
export function withAngleMode(form: CurveForm, angleMode: AngleMode): CurveForm {
  const next = { ...form, angleMode, curve: { ...form.curve }, typed: { ...form.typed } }
  for (const field of ['cornerAngleDeg', 'startAzimuthDeg'] as const) {
    const value = fieldValue(form, field)
    if (value === undefined) continue
    next.curve[field] = value
    delete next.typed[field]
  }
  return next
}

/** Puts a point in place of what its fields held. */
export function withPoint(form: CurveForm, field: PointField, point: CurvePoint): CurveForm {
  const { [field]: _, ...typedPoints } = form.typedPoints
  return { ...form, curve: { ...form.curve, [field]: point }, typedPoints }
}

/** "JD" and the next number that no element has. */
export function nextFreeCurveName(curves: readonly CurveDefinition[]): string {
  let number = curves.length + 1
  while (curves.some(({ name }) => name === `JD${number}`)) number++
  return `JD${number}`
}
