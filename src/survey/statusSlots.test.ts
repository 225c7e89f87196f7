/*
 * Checks the texts of the status slots against published live values, and how a stored choice of
 * slots is read back. Live data is cleared before each test, so a key that a row does not name is
 * missing.
 */
import { beforeEach, expect, test } from 'vitest'
import { useSilentEngine } from '../../test/receiverSession.ts'
import { settingSet } from '../app/settings.ts'
import { clearLiveData, publishLiveValue } from '../receiver/link/liveData.ts'
import { loadStatusSlotsConfig, type SurveyStatusField, statusSlotText } from './statusSlots.ts'

beforeEach(() => {
  useSilentEngine()
  clearLiveData()
})

// Rows with incomplete values show which parts may be missing: satellites in use leave a dash,
// while a base without coordinates leaves no distance at all.
test.each<[field: SurveyStatusField, live: Record<string, unknown>, text: string]>([
  ['easting', {}, '----'],
  ['satellites', { n_sats: 12, ANY_sats_tracked: '20' }, '12/20'],
  ['satellites', { ANY_sats_tracked: 20 }, '-/20'],
  ['satellites', { n_sats: 12 }, '12'],
  ['fix', { ANY_fix_quality: 4, n_sats: 12, ANY_sats_tracked: 20 }, 'FIXED (12/20)'],
  ['ellipsoidHeight', { alt: 1177.9, ANY_geoid_sep_m: -9.5 }, '1168.400'],
  ['age', { ANY_dgps_age_s: 1.2 }, '1 s'],
  // A hundredth of a degree of latitude near 35.7° is 1109.5 m long.
  ['baseDist', { lat: 35.7, lon: 51.4, ntrip_base_lat: 35.71, ntrip_base_lon: 51.4 }, '1.110 km'],
  ['baseDist', { lat: 35.7, lon: 51.4, ntrip_base_lat: 35.701, ntrip_base_lon: 51.4 }, '110.95 m'],
  ['baseDist', { lat: 35.7, lon: 51.4 }, '----'],
])('%s of %j reads %s', (field, live, text) => {
  // Values are published as they stand, so the text '20' in one row shows that numbers in text
  // form are read too.
  for (const [key, value] of Object.entries(live)) publishLiveValue(key, value)
  expect(statusSlotText(field)).toBe(text)
})

test('a stored choice is taken as far as it can be read', async () => {
  const defaults = ['easting', 'northing', 'project', 'elevation', 'pdop', 'baseDist', 'hrms', 'vrms']
  expect(loadStatusSlotsConfig()).toEqual({ fields: defaults, rows: 3 })
  // An unknown name gives way to the default of its own place, here northing. The five names
  // missing at the end are filled from the defaults in the same way.
  await settingSet('ps_status_slots', 'fix,nothing,satellites')
  // Above the limit, so it is read as 4; the 0 further down becomes 1.
  await settingSet('ps_status_rows', 9)
  expect(loadStatusSlotsConfig()).toEqual({
    fields: ['fix', 'northing', 'satellites', ...defaults.slice(3)],
    rows: 4,
  })
  await settingSet('ps_status_rows', 0)
  expect(loadStatusSlotsConfig().rows).toBe(1)
})
