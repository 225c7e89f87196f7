/*
 * Pins how an element's fields turn into texts and back without losing digits. The form tests
 * start from `exact` or a variant of it, lay typed texts over the form and compare what reading it
 * gives, with a detour through the other way of writing angles where that matters. The last test
 * covers the names offered for new elements.
 */
import { expect, test } from 'vitest'
import { emptyCurveDefinition } from './curveDefinition.ts'
import {
  fieldText,
  newCurveForm,
  nextFreeCurveName,
  pointTexts,
  readCurveForm,
  withAngleMode,
} from './curveForm.ts'

/**
 * The azimuth is 30.33611…° and the radius has six decimals, so neither survives the four decimals
 * that a field shows; a value reread from its shown text would fail the comparison.
 */
const exact = {
  ...emptyCurveDefinition('JD1'),
  startAzimuthDeg: 30 + 20 / 60 + 10 / 3600,
  radiusM: 123.456789,
  startPoint: { label: 'A', northM: 3950412.86249, eastM: 0, heightM: undefined },
}

test('what nobody has touched keeps its exact value', () => {
  const form = newCurveForm(exact)
  expect(readCurveForm(form)).toEqual(exact)
  expect(readCurveForm(withAngleMode(withAngleMode(form, 'dms'), 'decimal'))).toEqual(exact)
  expect(pointTexts(form, 'startPoint')).toEqual({ north: '3950412.862', east: '0.000', height: '' })
  // Only the east text differs from the shown one, so north has to come back as 3950412.86249 and
  // not as the 3950412.862 on show.
  const texts = { ...pointTexts(form, 'startPoint'), east: '12,5' }
  expect(readCurveForm({ ...form, typedPoints: { startPoint: texts } })?.startPoint).toEqual({
    ...exact.startPoint,
    eastM: 12.5,
  })
})

test('angles are typed in either way; what can not be read is not taken for 0', () => {
  const form = { ...newCurveForm(exact), typed: { cornerAngleDeg: '30.5' } }
  const packed = withAngleMode(form, 'dms')
  expect(fieldText(packed, 'cornerAngleDeg')).toBe('30.30000000')
  expect(fieldText(withAngleMode(packed, 'decimal'), 'cornerAngleDeg')).toBe('30.5')
  // As a packed angle, 45.7500 would have 75 minutes, which no angle has.
  expect(readCurveForm({ ...packed, typed: { cornerAngleDeg: '45.7500' } })).toBeUndefined()
  expect(readCurveForm({ ...form, typed: { radiusM: '12 5' } })).toBeUndefined()
})

test('an arc from a point goes in the direction that its form shows', () => {
  const towards = {
    ...exact,
    kind: 'arcByLength' as const,
    azimuthSource: 'fromStartPoint' as const,
    middlePoint: { label: 'B', northM: exact.startPoint.northM, eastM: -5 },
  }
  const form = newCurveForm(towards)
  // B lies 5 m due west of A.
  expect(fieldText(form, 'startAzimuthDeg')).toBe('270')
  expect(readCurveForm(form)).toMatchObject({ azimuthSource: 'azimuth', startAzimuthDeg: 270 })
  // The choice was made for a corner, whose form asks for it.
  const changed = { ...form, curve: { ...towards, startAzimuthDeg: 45 } }
  expect(readCurveForm(changed)).toMatchObject({ azimuthSource: 'azimuth', startAzimuthDeg: 45 })
})

test('a point without one of its coordinates is none', () => {
  const typedPoints = { endPoint: { north: '5', east: '', height: '12' } }
  expect(readCurveForm({ ...newCurveForm(exact), typedPoints })?.endPoint).toBeUndefined()
})

test('new elements get the next free name', () => {
  const named = (...names: string[]) => nextFreeCurveName(names.map((name) => ({ ...exact, name })))
  // Counting starts behind the number of elements: three with JD4 taken give JD5, and the gap at
  // JD3 stays open.
  expect([named(), named('JD1', 'JD2', 'JD4'), named('a', 'b', 'c')]).toEqual(['JD1', 'JD5', 'JD4'])
})
