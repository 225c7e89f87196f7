import { numberFromText, shortestNumberText } from '../../app/numbers.ts'
import {
  type CurveDefinition,
  type CurveElementType,
  type CurvePoint,
  curveElementTypes,
  neededPoints,
} from './curveDefinition.ts'

/**
 * The library as text, one element a line, as field controllers exchange it ("CurveLibrary.csv"). Nothing is quoted,
 * so that a comma in a name would shift the columns behind it.
 *
 * The app's own text has all digits, and empty columns for what is not known; the exchanged one has four decimals,
 * and 0 for that.
 */
export function curveToCsvLine(curve: CurveDefinition, isOwn = false): string {
  const number = (value: number | undefined) =>
    isOwn ? (value === undefined ? '' : shortestNumberText(value)) : (value ?? 0).toFixed(4)
  const point = (given: CurvePoint | undefined) => [
    given?.label ?? '',
    ...[given?.northM, given?.eastM, given?.heightM].map(number),
  ]
  return [
    curve.name,
    number(curve.startChainage),
    curveElementTypes[curve.kind],
    ...point(curve.startPoint),
    ...point(curve.middlePoint),
    ...point(curve.endPoint),
    ...[curve.radiusM, curve.transitionLengthM, curve.cornerAngleDeg].map(number),
    curve.turnsRight ? 1 : 0,
    curve.azimuthSource === 'fromStartPoint' ? 1 : 0,
    ...[curve.startAzimuthDeg, curve.lengthM, curve.startRadiusM, curve.endRadiusM].map(number),
  ].join()
}

const FEWEST_COLUMNS = 21

/** An element from its line; undefined for any other line. Older controllers leave out the last three columns. */
export function parseCurveCsvLine(line: string, isOwn = false): CurveDefinition | undefined {
  const columns = line.split(',').map((text) => text.trim())
  if (columns.length < FEWEST_COLUMNS) return undefined
  const number = (column: number) => numberFromText(columns[column]) ?? 0
  const integer = (column: number) => (/^[+-]?\d+$/.test(columns[column]) ? Number(columns[column]) : 0)
  const kinds = Object.keys(curveElementTypes) as CurveElementType[]
  const curve: CurveDefinition = {
    name: columns[0],
    startChainage: number(1),
    kind: kinds.find((kind) => curveElementTypes[kind] === integer(2)) ?? 'line',
    radiusM: number(15),
    transitionLengthM: number(16),
    cornerAngleDeg: number(17),
    turnsRight: integer(18) !== 0,
    azimuthSource: integer(19) === 1 ? 'fromStartPoint' : 'azimuth',
    startAzimuthDeg: number(20),
    lengthM: number(21),
    startRadiusM: number(22),
    endRadiusM: number(23),
  }
  const needed = neededPoints(curve)
  for (const [index, field] of (['startPoint', 'middlePoint', 'endPoint'] as const).entries()) {
    const [label, ...texts] = columns.slice(3 + 4 * index, 7 + 4 * index)
    const [northM, eastM, heightM] = texts.map(numberFromText)
    if (isOwn) {
      if (northM !== undefined && eastM !== undefined) curve[field] = { label, northM, eastM, heightM }
      continue
    }
    // Zeros stand for what is not there, unless the element can't do without it.
    if (!northM && !eastM && !needed.includes(field)) continue
    curve[field] = { label, northM: northM ?? 0, eastM: eastM ?? 0, heightM: heightM || undefined }
  }
  return curve
}

/** What a name or a label becomes in a text without quotes. */
export function csvSafeName(name: string): string {
  return name.replace(/[,\r\n]+/g, ' ').trim()
}
