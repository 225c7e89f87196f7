/*
 * Stores settings in a test engine, calls restoreCadSettings and checks what cadSettings then
 * holds. The holder is shared by the whole module, so the value it had at loading is put back
 * before each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { settingSet } from '../app/settings.ts'
import { cadSettings, restoreCadSettings } from './cadSettings.ts'

let engine: TestEngine
const initial = cadSettings.value
beforeEach(async () => {
  engine = await startTestEngine()
  cadSettings.value = initial
})
afterEach(() => engine.close())

// Names are split at the comma and not trimmed: " nearest" with its blank matches no kind.
test.each([
  ['endPoint,nearest,magnet', ['endPoint', 'nearest']],
  ['endPoint, nearest', ['endPoint']],
  ['', []],
])('snap kinds stored as %j', async (stored, kinds) => {
  await settingSet('cad_snap_kinds', stored)
  restoreCadSettings()
  expect([...cadSettings.value.snapKinds]).toEqual(kinds)
})

test('what is not stored, or by a name that nobody knows, keeps its value', async () => {
  await settingSet('cad_import_unit', 'furlong')
  await settingSet('cad_point_style', 'cross')
  restoreCadSettings()
  expect(cadSettings.value).toEqual({ ...initial, pointStyle: 'cross' })
})
