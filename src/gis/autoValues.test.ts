/*
 * Checks the values that are proposed for a new feature and the rules by which typed ones are
 * accepted. The tests cover names counted on, lengths and coordinates from vertices, defaults that
 * follow the last value, and the pair of checking and storing from the attribute form. Last values
 * are read from the settings, so a test engine runs around each test and the tests write the
 * setting first.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { RecordReader } from '../app/recordReader.ts'
import { settingSet } from '../app/settings.ts'
import { attributeProblem, storedAttributeText } from './attributeForm.ts'
import { autoValues, defaultAttributeValue, nextFeatureNameForLayer, proposedValues } from './autoValues.ts'
import type { GisVertex } from './features.ts'
import { attributeFieldDefFromJson, gisLayerFromJson } from './layers.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestEngine()
})
afterEach(() => running.close())

/**
 * Only position and height are filled in; the cast hides the rest, so code under test that reads
 * more of a vertex would find undefined. An empty height means none.
 */
const vertex = (latDeg: number, lonDeg: number, h = '') => ({ latDeg, lonDeg, h }) as GisVertex
/**
 * Goes through the real reader, so keys that are left out get the defaults of the program.
 */
const field = (json: object) => attributeFieldDefFromJson(new RecordReader({ id: 'f', name: 'F', ...json }))
/** Ten metres to the north. */
const STEP = 10 / 110_942.7

// The highest number counts, not how many names there are: after 1 and 7 comes 8. Persian digits
// are read as well, so ۱۲ leads to 13.
test.each([
  [['Tree1', 'Tree 7', 'Old Tree'], 'Tree8'],
  [[], 'Tree1'],
  [['Tree ۱۲', 'Tree-5'], 'Tree13'],
])('behind %j comes %s', (names, next) => {
  const features = names.map((name) => ({ layerId: 'a', name }))
  // A higher number in another layer must not have an effect.
  const others = [{ layerId: 'b', name: 'Tree99' }]
  expect(nextFeatureNameForLayer({ id: 'a', name: ' Tree ' }, [...features, ...others])).toBe(next)
})

test('a part without a height counts flat, and an area closes its ring', () => {
  // The middle vertex has no height, so both parts count flat and the 3D length equals the 2D one.
  const line = [vertex(35.7, 51, '1200'), vertex(35.7 + STEP, 51), vertex(35.7 + 2 * STEP, 51, '1201')]
  // Months count from 0 here, so this is 2 January.
  const values = autoValues(line, Date.UTC(2026, 0, 2, 3, 4, 5))
  expect(Number(values.length2d())).toBeCloseTo(20, 1)
  expect(values.length3d()).toBe(values.length2d())
  // 10 + 10 along the line and 20 back to its start.
  expect(Number(values.perimeter2d())).toBeCloseTo(40, 1)
  // From the last vertex back to the first one, both with a height, it goes down by a metre.
  expect(Number(values.perimeter3d())).toBeCloseTo(20 + Math.hypot(20, 1), 1)
  expect([values.utcDate(), values.utcTime(), values.vertexCount()]).toEqual(['2026-01-02', '03:04:05', '3'])
  const empty = autoValues([], 0)
  expect([empty.northing(), empty.latitude(), empty.length2d(), empty.area()]).toEqual([
    '',
    '',
    '0.000',
    '0.000',
  ])
})

test('coordinates across the edge of a zone stay in the grid of the first vertex', () => {
  // The vertices lie on both sides of 54° east, where two UTM zones meet. Each in its own zone,
  // their eastings would differ by over 500 km and not by some 183 m.
  const { startEasting, endEasting } = autoValues([vertex(35, 53.999), vertex(35, 54.001)], 0)
  expect(Number(endEasting()) - Number(startEasting())).toBeCloseTo(182.6, 0)
})

// The 18-digit number is beyond what a JavaScript number holds exactly, so it must be counted on
// without becoming one. A step of 0 keeps the text with its trailing zero, and in a text only the
// last group of digits counts: A1.9 goes to A1.10.
test.each([
  ['decimal', '9.9', 1, '10.9'],
  ['decimal', '12.50', 0, '12.50'],
  ['integer', '-5', 1, '-4'],
  ['integer', '123456789012345678', 1, '123456789012345679'],
  ['text', 'A1.9', 1, 'A1.10'],
])(
  'behind the last value of a field of the type %s, %s, and the step %i comes %s',
  async (type, last, step, next) => {
    // Keyed by layer and field; "f" is the id that the helper above gives.
    await settingSet('gis_last_values_json', JSON.stringify({ 'a/f': last }))
    expect(defaultAttributeValue('a', field({ type, step, default_mode: 'last' }))).toBe(next)
  },
)

test('a new feature proposes the last value counted on, and whole numbers where only those fit', async () => {
  await settingSet('gis_last_values_json', JSON.stringify({ 'a/last': 'Pole-009' }))
  const fields = [
    { id: 'last', default_mode: 'last', step: 2 },
    { id: 'new', default_mode: 'last', default_value: 'T1' },
    { id: 'length', type: 'integer', default_mode: 'auto', auto_value: 'length2d' },
  ]
  const layer = gisLayerFromJson(new RecordReader({ id: 'a', fields }))
  // 12.6 m long, which the whole-number field takes as 13. The padding of 009 is kept at 011, and
  // a default with no last value behind it is proposed as it stands.
  const line = [vertex(35.7, 51), vertex(35.7 + 1.26 * STEP, 51)]
  expect([...proposedValues(layer, line, 0).values()]).toEqual(['Pole-011', 'T1', '13'])
})

// Undefined in the last column means refused. A comma is taken as a decimal sign in 12,5 but
// refused in 1,250, where it could also part the thousands.
test.each([
  [{ type: 'integer' }, '۱۲', '12'],
  [{ type: 'integer' }, '123456789012345678', '123456789012345678'],
  [{ type: 'integer' }, '12.345', undefined],
  [{ type: 'decimal' }, '۱۲٫۵', '12.5'],
  [{ type: 'decimal' }, '12,5', '12.5'],
  [{ type: 'decimal' }, '1,250', undefined],
  [{ type: 'decimal' }, 'FIXED', undefined],
  [{ input_limit: 'required' }, ' ', undefined],
  // What nobody can edit must not keep a feature from being stored.
  [{ type: 'decimal', default_mode: 'auto' }, 'FIXED', 'FIXED'],
  [{ input_limit: 'required', default_mode: 'auto' }, '', ''],
  [{ input_limit: 'hidden', type: 'integer' }, 'x', 'x'],
])('a field %j takes %j as %j', (json, typed, stored) => {
  const isRefused = attributeProblem(field(json), typed) !== undefined
  expect(isRefused ? undefined : storedAttributeText(field(json), typed)).toBe(stored)
})
