/*
 * Checks the calculation tools as a user meets them: typed text in, formatted text or a named
 * problem out. Tools are run through the `cogoTools` table, while angle reading, notations,
 * coordinate conversion, the shared grid, heights and name proposals are called directly. The
 * active project is state shared by all tests, and some expectations hold only while it has no UTM
 * zone.
 */
import { afterEach, expect, test } from 'vitest'
import { textIn } from '../app/texts.ts'
import { activeProject } from '../geodesy/activeProject.ts'
import { sourcePointOf } from '../map/sourcePoint.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { heightIn } from '../survey/heights.ts'
import { angleNotations, parseAngleInput } from './angleNotations.ts'
import { readAngleText } from './angleText.ts'
import { geographicToTarget, sourceToGeographic } from './coordinateKinds.ts'
import { freeResultName, nextResultNames } from './resultNames.ts'
import { gridForTool, type KnownPoint, toolPointFrom } from './toolPoint.ts'
import { type CogoToolName, cogoTools } from './tools.ts'

// The conversion test sets a UTM zone; left in place, it would reach whatever runs next.
afterEach(() => {
  activeProject.value = { id: '', zoneText: '' }
})

/**
 * Flattens a tool's result for comparing: either its rows by English label, or the English problem
 * with the blamed inputs joined, such as "O,A".
 */
function run(name: CogoToolName, points: [number, number, number?][], values: Record<string, number> = {}) {
  const known = points.map(([northM, eastM, elevationM]): KnownPoint => ({ northM, eastM, elevationM }))
  const result = cogoTools[name].compute({ points: known, values, side: 'left', parts: 2 })
  if ('problem' in result) return { problem: result.problem.en, at: result.at.join() }
  return Object.fromEntries(result.rows.map(([label, value]) => [textIn('en', label), value]))
}

// With 3 north, 4 east and 1 up, the plane distance is 5, the space distance √26 = 5.099 and the
// slope 1 / 5 = 20%.
test('the inverse knows heights only where both points have one', () => {
  expect(
    run('coordinateInverse', [
      [0, 0, 100],
      [3, 4, 101],
    ]),
  ).toEqual({
    'Azimuth α': '53°07\'48.37"',
    'Plane distance': '5.000',
    'Space distance': '5.099',
    'Height diff': '1.000',
    Slope: '20.00%',
  })
  expect(
    run('coordinateInverse', [
      [0, 0, 100],
      [3, 4],
    ]),
  ).toMatchObject({
    'Plane distance': '5.000',
    'Space distance': '—',
    'Height diff': '—',
    Slope: '—',
  })
  // Coinciding points have no direction, but their distance of 0 is still a result.
  expect(
    run('coordinateInverse', [
      [7, 7],
      [7, 7],
    ]),
  ).toMatchObject({
    'Azimuth α': '—',
    'Plane distance': '0.000',
  })
  // The distance includes the height: in the plane these points are only 3 apart.
  expect(
    run('vector', [
      [0, 0, 0],
      [3, 0, 4],
    ]),
  ).toMatchObject({ 'Distance AB': '5.000' })
})

test.each<[CogoToolName, [number, number][], string, string]>([
  [
    'angleCalculation',
    [
      [0, 0],
      [0, 0],
      [1, 1],
    ],
    'Points O and A coincide — no line defined.',
    'O,A',
  ],
  [
    'circleCenter',
    [
      [0, 0],
      [1, 1],
      [1, 1],
    ],
    'Points B and C coincide — no line defined.',
    'B,C',
  ],
  [
    'circleCenter',
    [
      [0, 0],
      [1, 1],
      [2, 2],
    ],
    'The three points are collinear — no circle exists.',
    'A,B,C',
  ],
  [
    'lineIntersection',
    [
      [0, 0],
      [1, 1],
      [5, 5],
      [5, 5],
    ],
    'Points C and D coincide — no line defined.',
    'C,D',
  ],
  [
    'resection',
    [
      [0, 0],
      [5, 0],
    ],
    'Invalid baseline or lengths.',
    'l2',
  ],
  [
    'extendPoint',
    [
      [5, 0],
      [5, 0],
    ],
    'Points A and B coincide — no direction defined.',
    'A,B',
  ],
])('%s says which inputs are to blame', (name, points, problem, at) => {
  // One set of values serves all rows; the `l2` of 0 is what the resection row is blamed for.
  expect(run(name, points, { l: 1, l1: 1, l2: 0 })).toEqual({ problem, at })
})

test('places on both sides of a zone edge share the zone of the first one', () => {
  const west = { latDeg: 35, lonDeg: 53.999 }
  const east = { latDeg: 35, lonDeg: 54.001 }
  // The inner call settles on the grid of the western place. The outer one gets it as already
  // chosen and so ignores the eastern place, which lies across the edge at 54° in the next zone.
  const grid = gridForTool(gridForTool(undefined, west), east)
  const [a, b] = [toolPointFrom(west, grid), toolPointFrom(east, grid)]
  // 0.002° of longitude at latitude 35° is about 182.6 m; in separate zones the eastings would
  // differ by hundreds of kilometres.
  expect(Number(b.east) - Number(a.east)).toBeCloseTo(182.6, 0)
})

test('a measured height and one from a plan are counted from the same, whichever way the point is picked', () => {
  const place = { latDeg: 35.7, lonDeg: 51.4, name: '1', code: '', comment: '' }
  const measured = { ...place, elevation: '1170.500', orthometricHeight: '1180.000', type: 'SURVEY' }
  const given = { ...place, elevation: '1181', type: 'IMPORT' }
  // No separation is passed, so the measured point must supply its height above the geoid by
  // itself: 1180, not its elevation of 1170.5.
  const heightOf = (point: SurveyPointListEntry) => heightIn('orthometric', point, undefined)
  expect([measured, given].map((point) => sourcePointOf(point, heightOf).heightM)).toEqual([1180, 1181])
  expect(sourcePointOf({ latDeg: 35.7, lonDeg: 51.4 }, heightOf).heightM).toBeUndefined()
})

// Minutes and seconds add up as fractions: 30 + 15/60 + 36/3600 = 30.26, and 12°75' is 12 + 1.25.
// In -0°30' the sign must be taken from the text, because a degree number of zero would lose it.
test.each([
  ["30°30'", 30.5],
  ['۳۰ ۱۵ ۳۶', 30.26],
  ['30°15′36″', 30.26],
  ["-0°30'", -0.5],
  ["12°75'", 13.25],
  ['30°', 30],
  ['', null],
  ['30 15 3 6', undefined],
  ['12-30', undefined],
  ['°', undefined],
])('the angle %s is %s', (text, value) => {
  const read = readAngleText(text)
  // The exact comparison keeps null, for nothing typed, apart from undefined, for unreadable text.
  if (typeof value === 'number') expect(read).toBeCloseTo(value, 10)
  else expect(read).toBe(value)
})

test('an angle in every notation', () => {
  expect(parseAngleInput('35.30', 'packedDms')).toBe(35.5)
  // The digits after the point are read in pairs, so .7 means 70 minutes: 10 + 70/60 = 11.1667.
  expect(parseAngleInput('10.7', 'packedDms')).toBeCloseTo(11.16666667, 8)
  expect(parseAngleInput('10000', 'centesimal')).toBe(90)
  expect(parseAngleInput('12a', 'gon')).toBeUndefined()
  const notations = (degrees: number) => angleNotations(degrees).map(([, value]) => value)
  expect(notations(-30.5)).toEqual([
    '-30.50000000',
    '-30.30000000',
    '-30:30:00.0000',
    '-30°30\'00.0000"',
    '-0.5323254219',
    '-33.88888889',
    '-33g88c88.8889cc',
    '-3388.888889',
  ])
  // 59.99996 seconds round up to 60, which must carry through the minutes into the degrees.
  expect(notations(10.99999999).slice(1, 3)).toEqual(['11.00000000', '11:00:00.0000'])
  // About 99.9999999999 gon; rounding before splitting gives 100g0c instead of a part that reads
  // 100.
  expect(notations(89.9999999999)[6]).toBe('100g0c0.0000cc')
})

test('coordinates are converted between all kinds; what cannot be is said', () => {
  // Both steps can answer with a message, and its `en` key is what tells it from a position or
  // values.
  const convert = (from: 'blh' | 'xyz' | 'nez', texts: string[], to: 'blh' | 'xyz' | 'nez') => {
    const position = sourceToGeographic(from, texts)
    const target = 'en' in position ? position : geographicToTarget(to, position)
    return 'en' in target ? target.en : target.values
  }
  expect(convert('blh', ['35.7', '51.4', '1200'], 'xyz')).toEqual([
    '3235731.700',
    '4053331.091',
    '3701911.185',
  ])
  // No project zone is set yet, so the zone comes from the longitude.
  expect(convert('blh', ['35.7', '51.4', '1200'], 'nez')).toEqual(['3950748.613', '536187.189', '1200.000'])
  expect(convert('blh', ['-33.9', '18.4', ''], 'nez')).toEqual(['6245888.045', '259583.222', '—'])
  // Z is the ellipsoid's polar half-axis, so this is the pole at height 0; X and Y of 0 must count
  // as typed values.
  expect(convert('xyz', ['0', '0', '6356752.314245179'], 'blh')).toEqual([
    '90.00000000',
    '0.00000000',
    '0.000',
  ])
  expect(convert('blh', ['35.7', '51.4', ''], 'xyz')).toMatch(/needs the height/)
  expect(convert('blh', ['95', '51.4', '0'], 'nez')).toBe('Enter valid values for BLH.')
  // This must run before the project gets its zone below.
  expect(convert('nez', ['3950748.613', '536187.189', ''], 'blh')).toMatch(/needs a UTM project/)
  activeProject.value = { id: 'a', zoneText: 'UTM 39N' }
  // The last digit of the longitude is off because the input was rounded to millimetres, and 1 mm
  // is about 0.00000001°.
  expect(convert('nez', ['3950748.613', '536187.189', ''], 'blh')).toEqual([
    '35.70000000',
    '51.39999999',
    '—',
  ])
})

test('proposed names are free', () => {
  // "P7a" has more than digits after the P and "CIRCLE_P" does not begin with it, so 7 is the
  // highest number in use. A single free name takes the first gap instead, P3.
  const taken = new Set(['P', 'P2', 'P7', 'P7a', 'CIRCLE_P'])
  expect(freeResultName('P', taken)).toBe('P3')
  expect(nextResultNames('P', 2, taken)).toEqual(['P8', 'P9'])
})
