/*
 * Checks how picked points and typed text become the two halves of a control point: which fields
 * are filled, when a note comes with them, and which forms are refused. The tests share the active
 * project, which decides whether a grid exists to compute known coordinates with.
 */
import { afterEach, expect, test } from 'vitest'
import { activeProject } from '../../geodesy/activeProject.ts'
import type { SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import { projectLatLonToGrid } from '../../geodesy/utm.ts'
import { controlPointForm, knownHalfOf, measuredHalfOf, readControlPoint } from './controlPointForm.ts'

// The active project outlives a test: a zone left behind would give the next one a grid.
afterEach(() => {
  activeProject.value = { id: '', zoneText: '' }
})

const place = { latDeg: 35.7, lonDeg: 51.4 }
const entered = { local_n: '2000.5', local_e: '5000', local_z: '' }

test('known coordinates are those that a point was entered with; others are no benchmark', () => {
  const half = { north: '2000.500', east: '5000.000', elevation: '' }
  expect(knownHalfOf({ ...place, heightM: 9, entered, type: 'MANUAL' })).toEqual({
    fields: half,
    note: undefined,
  })
  expect(knownHalfOf({ ...place, entered, type: 'COGO' })).toEqual({ fields: half, note: expect.anything() })

  // With no zone there is no grid, so a point that was not entered has no known half.
  expect(knownHalfOf(place)).toBeUndefined()
  activeProject.value = { id: '', zoneText: 'UTM 39N' }
  const { northM, eastM } = projectLatLonToGrid({ zone: 39, south: false }, place)
  expect(knownHalfOf({ ...place, heightM: 1180 })).toEqual({
    fields: { north: northM.toFixed(3), east: eastM.toFixed(3), elevation: '1180.000' },
    note: expect.anything(),
  })
})

test('a measured place brings its height or leaves the field empty; a tapped one leaves it alone', () => {
  expect(measuredHalfOf({ ...place, name: 'A', heightM: 1180 }).fields.height).toBe('1180.000')
  expect(measuredHalfOf({ ...place, name: 'A' }).fields.height).toBe('')
  // A place without a name counts as tapped, so an empty height would already fail here.
  expect(measuredHalfOf(place).fields).toEqual({ lat: '35.70000000', lon: '51.40000000' })
  expect(measuredHalfOf({ ...place, name: 'A', entered }).note).toBeDefined()
  const notes = ['SURVEY', 'Import', 'MANUAL'].map(
    (type) => measuredHalfOf({ ...place, name: 'A', heightM: 1180, type }).note,
  )
  expect(notes).toEqual([undefined, expect.anything(), expect.anything()])
})

test('a form becomes a control point, or says what is missing', () => {
  const edited: SiteCalibrationPoint = {
    id: '7',
    name: 'BM1',
    local_n: 2000.00049,
    local_e: 5000,
    local_h: null,
    lat: 35.123456789123,
    lon: 51,
    measured_h: 1180.1234,
    use_h: true,
    use_v: true,
  }
  // The fields show fewer decimals than the point has, 2000.000 for 2000.00049, so equality proves
  // that untouched numbers are not read back from their text.
  const form = controlPointForm(edited)
  expect(readControlPoint({ ...form, use_h: false }, edited)).toEqual({ point: { ...edited, use_h: false } })
  expect(readControlPoint({ ...form, lat: '90', height: '۱۲', name: ' ' }, edited)).toEqual({
    point: { ...edited, lat: 90, measured_h: 12, name: expect.stringMatching(/^CAL\d{1,4}$/) },
  })
  // Zero for both latitude and longitude is refused although each alone is in range.
  const wrong = [
    { north: '' },
    { east: '500,187' },
    { lat: '90.001' },
    { lat: '0', lon: '0' },
    { elevation: '12 m' },
  ]
  for (const change of wrong) {
    expect(readControlPoint({ ...form, ...change }, edited)).toEqual({ problem: expect.anything() })
  }
})
