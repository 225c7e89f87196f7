/*
 * Checks which grid coordinates and heights are given in, and the scale factors of projections.
 * The active project and the calibration library are module-wide state read afresh at each call,
 * so the first test is one sequence in which each step builds on the state left by the last. The
 * second test sets neither.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { siteCalibration } from '../../test/calibration.ts'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { activeProject } from './activeProject.ts'
import { activeGridConverter, gridConverterToGrid, localPointsToGeographic } from './gridConverter.ts'
import { formatElevation, formatGridCoordinates } from './positionTexts.ts'
import { combinedScaleFactors, makeScaleFactorCalculator } from './scaleFactors.ts'
import { siteCalibrationLibrary } from './siteCalibrationLibrary.ts'
import { utmProjection } from './utm.ts'

let engine: TestEngine

beforeEach(async () => {
  engine = await startTestEngine()
})
afterEach(async () => {
  // The library outlives the test: a calibration left in force would shift the grid of the next
  // one.
  await siteCalibrationLibrary.clearSiteCalibration()
  await engine.close()
})

/** Beyond the western edge of zone 39. */
const place = { latDeg: 35.6895, lonDeg: 45.2 }

test('coordinates follow the calibration, else the project, else the place', async () => {
  activeProject.value = { id: 'p', zoneText: 'Geographic (WGS84)' }
  expect(activeGridConverter()).toBeUndefined()
  expect(activeGridConverter(place).zone).toEqual({ zone: 38, south: false })

  activeProject.value = { id: 'p', zoneText: 'UTM 39N' }
  // The project's zone 39 wins over the place's own 38. Its central meridian, 51, is 5.8 degrees
  // to the east, farther than the false easting of 500 km reaches, hence the negative easting.
  expect(formatGridCoordinates(place)).toEqual({ east: '-25069.648', north: '3965045.737' })
  expect(formatElevation(place, 1180)).toBe('1180.000')

  const shift = siteCalibration({ tx: 100_000, has_v: true, v0: 20 })
  await siteCalibrationLibrary.setCalculatedCalibration(shift)
  // Calculated parameters change nothing until they are applied; then 100 km is added to the
  // easting and 20 m to the height.
  expect(formatGridCoordinates(place).east).toBe('-25069.648')
  await siteCalibrationLibrary.setCalibrationApplied(true)
  expect(formatGridCoordinates(place).east).toBe('74930.352')
  expect(formatElevation(place, 1180)).toBe('1200.000')
  expect([formatGridCoordinates(undefined).east, formatElevation(place, undefined)]).toEqual(['----', '----'])

  const converter = activeGridConverter()!
  const grid = gridConverterToGrid(converter, place)
  const texts = { local_e: String(grid.eastM), local_n: String(grid.northM) }
  const placed = localPointsToGeographic(
    [
      { id: 1, ...texts, local_z: '1200' },
      { id: 2, ...texts, local_z: '' },
      { id: 3, local_e: '5', local_n: '', local_z: '7' },
      { id: 4, local_e: '1e9', local_n: '0', local_z: '' },
    ],
    converter,
  )
  // Row 1 loses the 20 m again, 1200 to 1180. Row 3 has no northing and row 4 lies a million
  // kilometres out, so both are dropped.
  expect(placed.map(({ id, heightM }) => [id, heightM])).toEqual([
    [1, 1180],
    [2, undefined],
  ])
  expect(placed[0].latDeg).toBeCloseTo(place.latDeg, 10)
  expect(placed[0].lonDeg).toBeCloseTo(place.lonDeg, 10)
})

test('scale factors of a UTM zone, and of a projection that cannot be computed', () => {
  const utm = utmProjection({ zone: 39, south: false })
  const factors = combinedScaleFactors(utm, { latDeg: 35.7, lonDeg: 51, heightM: 1000 })
  expect(factors.gridFactor).toBeCloseTo(0.9996, 8)
  // This is R / (R + 1000) with R about 6371276 m, the geometric mean of the two radii of
  // curvature at 35.7 degrees.
  expect(factors.elevationFactor).toBeCloseTo(0.9998430702, 10)
  expect(factors.combinedFactor).toBeCloseTo(0.9996 * 0.9998430702, 8)
  expect(combinedScaleFactors(utm, { latDeg: 89.9995, lonDeg: 51, heightM: 0 }).gridFactor).toBe(1)

  const wgs84 = '+a=6378137.0 +rf=298.257223563 +units=m +no_defs'
  expect(makeScaleFactorCalculator(`+proj=lcc +lat_1=30.0 +lat_2=36.0 +lon_0=54.0 ${wgs84}`)).toBeDefined()
  // Both standard parallels on the equator make the cone constant 0, and below a scale of 0
  // shrinks the grid to a point.
  expect(makeScaleFactorCalculator(`+proj=lcc +lat_1=0.0 +lat_2=0.0 +lon_0=54.0 ${wgs84}`)).toBeUndefined()
  expect(makeScaleFactorCalculator(`+proj=tmerc +k_0=0.0 +lon_0=54.0 ${wgs84}`)).toBeUndefined()
  expect(makeScaleFactorCalculator('+proj=none')).toBeUndefined()
})
