/*
 * Checks the settings of the survey modes through the rows that the page would show. Most tests
 * write to the settings store, build the groups again and compare the English text of a row, so
 * keys, fallbacks, units and the reading of 0 are covered together. The defaults are written
 * before each test, so that a limit changed in one does not carry over into the next.
 */
import { beforeEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { registerSettingDefaults, settingGet, settingSet } from '../../app/settings.ts'
import { textIn } from '../../app/texts.ts'
import { measurementDefaults } from '../measurementSettings.ts'
import { buildSurveyToleranceDefaults, type PointSurveyMode, surveyModes } from '../toleranceTable.ts'
import {
  type ChoiceSetting,
  chooseSetting,
  modeSettingGroups,
  type NumberSetting,
  numberSettingText,
  restoreModeDefaults,
} from './modeSettings.ts'

beforeEach(async () => {
  useSilentEngine()
  for (const [key, value] of defaults) await settingSet(key, value)
})

/**
 * Declared below the hook that reads it, which works because the hook runs only after the whole
 * module has been evaluated.
 */
const defaults = [...buildSurveyToleranceDefaults(), ...measurementDefaults]

function settingsOf(mode: PointSurveyMode) {
  return modeSettingGroups(mode).flatMap(({ settings }) => settings)
}

/** How a setting's row reads. */
function shown(mode: PointSurveyMode, key: string): string {
  // The cast hides a key that the mode lacks; find then gives undefined, and numberSettingText
  // throws, which fails the test.
  return textIn('en', numberSettingText(settingsOf(mode).find((row) => row.key === key) as NumberSetting))
}

test('each setting that measuring reads stands on a page, with the default that it has at start-up', async () => {
  await registerSettingDefaults(defaults)
  const rows = surveyModes.flatMap(settingsOf)
  // The check goes one way: a default without a row fails, but a row without a default here, such
  // as a flag, goes unnoticed.
  for (const [key, value] of defaults)
    expect(rows).toContainEqual(expect.objectContaining({ key, fallback: value }))
})

// The stored text is compared as a number, so "0.0" switches a limit off just as "0" does.
test.each<[key: string, stored: string, text: string]>([
  ['tol_hrms', '0.05', '0.05m'],
  ['tol_age', '5', '5s'],
  ['tol_age', '0', 'Unlimited'],
  ['tol_dist_to_ref', '', 'Unlimited'],
  ['tol_tilt_angle', '0.3', '0.3°'],
  ['tol_pdop', '0.0', 'Unlimited'],
])('%s %j reads %s', async (key, stored, text) => {
  await settingSet(key, stored)
  expect(shown('quick', key)).toBe(text)
})

test('a solution brings its limits, also when it is chosen again; control points keep their accuracy', async () => {
  // Index 0 is the solution, because toleranceSettings puts that choice before the limits.
  const choose = (mode: PointSurveyMode, solution: string) =>
    chooseSetting(settingsOf(mode)[0] as ChoiceSetting, solution)
  // Both values are changed by hand first: the solution must bring 0.05 back, while the satellite
  // count, which its preset does not touch, stays 12.
  await settingSet('tol_hrms', '0.2')
  await settingSet('tol_used_satellites', '12')
  await choose('quick', 'FIXED')
  expect([shown('quick', 'tol_hrms'), shown('quick', 'tol_used_satellites')]).toEqual(['0.05m', '12'])
  await choose('control', 'FLOAT')
  expect(
    ['tol_hrms', 'tol_pdop', 'tol_tilt_angle'].map((name) => shown('control', `${name}_control`)),
  ).toEqual(['0.03m', '5', 'Unlimited'])
  // Choosing FLOAT for control points wrote to keys ending in _control, so the quick limit is
  // unchanged.
  expect(shown('quick', 'tol_pdop')).toBe('3')
})

test('the interval of automatic recording is in metres when the way counts', async () => {
  expect(shown('auto', 'ps_auto_step')).toBe('5s')
  // The rows are built again by the next call of shown, which is when the trigger is read.
  await settingSet('ps_auto_trigger', 'distance')
  expect(shown('auto', 'ps_auto_step')).toBe('5m')
})

test('"Default" restores one mode, and leaves fast coding as it is', async () => {
  await settingSet('tol_hrms', '9')
  await settingSet('tol_hrms_control', '9')
  await settingSet('cp_sessions', '7')
  await settingSet('cp_surpad_nearest_four', true)
  await settingSet('ps_fast_coding', true)
  await restoreModeDefaults('control')
  expect([shown('control', 'tol_hrms_control'), shown('control', 'cp_sessions')]).toEqual(['0.03m', '2'])
  // The quick limit keeps its 9 because the control mode stores its tolerances under other keys;
  // the flag, not marked as kept, goes back to false.
  expect([shown('quick', 'tol_hrms'), settingGet('cp_surpad_nearest_four', 'flag')]).toEqual(['9m', false])
  await restoreModeDefaults('quick')
  expect([shown('quick', 'tol_hrms'), settingGet('ps_fast_coding', 'flag')]).toEqual(['0.05m', true])
})
