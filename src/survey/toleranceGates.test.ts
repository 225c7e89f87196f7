/*
 * Seeds the settings with the table's defaults and publishes a set of live values, then reads back
 * the gates that the two make together. The gates are flattened to text, so an expectation shows
 * label, status and verdict at once. The other tests call the table's functions and the fix check
 * directly and need no live data.
 */
import { beforeEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../test/receiverSession.ts'
import { settingSet } from '../app/settings.ts'
import { clearLiveData, publishLiveValue } from '../receiver/link/liveData.ts'
import { buildSurveyToleranceGates, fixQualitySatisfies } from './toleranceGates.ts'
import { buildSurveyToleranceDefaults, type PointSurveyMode, solutionPreset } from './toleranceTable.ts'

beforeEach(async () => {
  useSilentEngine()
  clearLiveData()
  for (const [key, value] of buildSurveyToleranceDefaults()) await settingSet(key, value)
  // VRMS stands exactly on its limit of 0.1 and still passes, as the comparison is "at most"
  // although the label reads "<". The age arrives as text and is shown without decimals: '1.0'
  // becomes "1 s".
  const live = { ANY_fix_quality: 4, ANY_hrms_m: 0.012, ANY_vrms_m: 0.1, pdop: 1.4, ANY_dgps_age_s: '1.0' }
  for (const [key, value] of Object.entries(live)) publishLiveValue(key, value)
})

/** "label: status", with a cross before what fails. */
const gates = (mode: PointSurveyMode = 'quick') =>
  buildSurveyToleranceGates(mode).map(
    ({ label, status, passed }) => `${passed ? '' : '✗ '}${label}: ${status}`,
  )

test('the conditions of a mode against the live values', async () => {
  const good = ['HRMS < 0.050: 0.012', 'VRMS < 0.100: 0.100', 'PDOP < 3.000: 1.400', 'AGE < 5 s: 1 s']
  expect(gates()).toEqual(['GPS Data: Normal', 'FIXED: FIXED', ...good])
  publishLiveValue('ANY_fix_quality', 5)
  expect(gates()).toEqual(['GPS Data: Normal', '✗ FIXED: FLOAT', ...good])
  expect(gates('ppk')).toEqual([
    'GPS Data: Normal',
    'AUTONOMOUS: FLOAT',
    'HRMS < 10.000: 0.012',
    'VRMS < 20.000: 0.100',
    'PDOP < 10.000: 1.400',
  ])

  // Zero, unreadable and empty limits all count as 0, which drops their rows. An empty solution
  // falls back to the mode's default, FIXED. HRMS keeps its limit, so without a value it fails as
  // N/A.
  await settingSet('tol_vrms', '0')
  await settingSet('tol_pdop', 'abc')
  await settingSet('tol_age', '')
  await settingSet('tol_solution', '')
  clearLiveData()
  expect(gates()).toEqual(['✗ GPS Data: No Signal', '✗ FIXED: No Fix', '✗ HRMS < 0.050: N/A'])
})

test('which fixes are good enough for a solution', () => {
  const codes = (solution: string) =>
    [undefined, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9].filter((code) => fixQualitySatisfies(solution, code)).join('')
  // The lookup is exact: 'fixed' in small letters has no list, so no code satisfies it.
  expect(['AUTONOMOUS', 'DGNSS', 'FLOAT', 'FIXED', 'fixed'].map(codes)).toEqual([
    '123456789',
    '2459',
    '45',
    '4',
    '',
  ])
})

test('a chosen solution brings its limits; control points keep their own accuracy', () => {
  expect(solutionPreset('FLOAT', 'topo')).toContainEqual(['tol_hrms_topo', '0.5'])
  // DGNSS alone would allow 3 and 5 m; the control overrides are spread after it and win. PDOP and
  // age have no override and stay at 10.
  expect(Object.fromEntries(solutionPreset('DGNSS', 'control'))).toEqual({
    tol_hrms_control: '0.03',
    tol_vrms_control: '0.05',
    tol_pdop_control: '10',
    tol_age_control: '10',
    tol_tilt_angle_control: '0',
  })
})
