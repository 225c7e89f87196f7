/*
 * Tests when a calibration is warned about and when its parameters count as outdated. Benchmarks
 * are made by projecting grid coordinates to latitude and longitude, so known and measured halves
 * agree until a test spoils one of them on purpose. Each case then fits such points and looks at
 * the warnings, or holds fixed parameters against changed points.
 */
import { expect, test } from 'vitest'
import { siteCalibration } from '../../../test/calibration.ts'
import { textIn } from '../../app/texts.ts'
import { projectLocalGridToLatLon, type SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import { computeCalibrationResiduals, fitSiteCalibration } from '../../geodesy/siteCalibrationFit.ts'
import { calibrationWarnings, isUpToDate } from './calibrationChecks.ts'

const zone39 = { zone: 39, south: false }

/** A benchmark of a site in this zone, measured without an error. Its known coordinates are UTM ones. */
function benchmark(
  eastM: number,
  northM: number,
  changes: Partial<SiteCalibrationPoint> = {},
  utm_zone = 39,
): SiteCalibrationPoint {
  const grid = { eastM: 536_000 + eastM, northM: 3_950_000 + northM }
  // The measured position is computed from the known one with the same zone, so a zone of 40 gives
  // points that match their own grid but lie outside the zone used for fitting.
  const { latDeg, lonDeg } = projectLocalGridToLatLon(siteCalibration({ utm_zone }), grid)
  return {
    id: `${eastM}/${northM}`,
    name: `${eastM}/${northM}`,
    local_e: grid.eastM,
    local_n: grid.northM,
    local_h: 1180,
    lat: latDeg,
    lon: lonDeg,
    measured_h: 1180,
    use_h: true,
    use_v: true,
    ...changes,
  }
}

const corners = [benchmark(0, 0), benchmark(800, 0), benchmark(800, 600), benchmark(0, 600)]

/**
 * The patterns are English, so the texts are taken in that language whatever the app would show.
 */
function warningsOf(...points: SiteCalibrationPoint[]): string[] {
  const fit = fitSiteCalibration(points, zone39)!
  return calibrationWarnings(fit, points).map((text) => textIn('en', text))
}

test('a doubtful calibration is warned about, whatever its errors are', () => {
  expect(warningsOf(...corners)).toEqual([])

  const [first, second] = corners
  // Exchanging the axes of one point puts the known pair some 4,800 km apart against 800 m
  // measured, a scale of about 6,000.
  const swapped = { ...second, local_e: second.local_n, local_n: second.local_e }
  expect(warningsOf(first, swapped)).toEqual([expect.stringMatching(/^The scale is \d+/)])
  // Metres divided by 0.3048 become feet, and 1 / 0.3048 is 3.281 to three decimals.
  const feet = corners.map((point) => ({
    ...point,
    local_e: point.local_e / 0.3048,
    local_n: point.local_n / 0.3048,
  }))
  expect(warningsOf(...feet)).toEqual([expect.stringMatching(/^The scale is 3\.281/)])

  // Has the known coordinates of the first corner but the measured position of the second, so it
  // clashes with a different point in each half.
  const again = benchmark(800, 0, { id: 'again', local_e: first.local_e, local_n: first.local_n })
  expect(warningsOf(...corners, again).slice(1)).toEqual([
    expect.stringMatching(/^Points 1 \(.0\/0.\) and 5 \(.800\/0.\) have the same known coordinates/),
    expect.stringMatching(/^Points 2 .* and 5 .* were measured at the same place/),
  ])

  const eastern = [benchmark(0, 0, {}, 40), benchmark(800, 0, {}, 40), benchmark(800, 600, {}, 40)]
  expect(warningsOf(...eastern)).toContainEqual(
    expect.stringMatching(/lie in UTM zone 40, the calculation is in zone 39/),
  )

  // Along a road, 5 m beside the line: a centimetre makes a slope of 2 mm on each metre.
  const beside = benchmark(500, 5, { measured_h: 1180.01 })
  expect(warningsOf(first, beside, benchmark(1000, 0))).toEqual([expect.stringMatching(/steep plane/)])
  // With the middle point exactly on the line, the warning is about the line and no longer about a
  // steep plane.
  expect(warningsOf(first, benchmark(500, 0), benchmark(1000, 0))).toEqual([
    expect.stringMatching(/in a line/),
  ])
})

test('parameters are old as soon as a new calculation would change them, and not before', () => {
  // The 10 cm error matters: with perfect points, leaving one out would give the same parameters
  // and no change could be noticed.
  const wrong = { ...corners[0], local_e: corners[0].local_e + 0.1 }
  const points = [wrong, ...corners.slice(1)]
  const { params } = fitSiteCalibration(points, zone39)!
  // The parameters stay those of the first fit; only the points they are held against vary.
  const isCurrent = (...changed: SiteCalibrationPoint[]) =>
    isUpToDate(computeCalibrationResiduals(params, changed), changed)
  expect(isCurrent(...points)).toBe(true)
  expect(isCurrent({ ...wrong, name: 'renamed' }, ...corners.slice(1))).toBe(true)
  expect(isCurrent({ ...wrong, use_h: false }, ...corners.slice(1))).toBe(false)
  // All heights agree, so the other three corners give the same vertical fit, and the odd local_h
  // of 7 is not used.
  expect(isCurrent({ ...wrong, use_v: false, local_h: 7 }, ...corners.slice(1))).toBe(true)
  expect(isCurrent(...corners.slice(1))).toBe(false)
  // Its known northing is almost 4,000 km off, so including it would move the fit.
  expect(isCurrent(...points, benchmark(400, 300, { local_n: 0 }))).toBe(false)
  // With no point in use, the parameters can no longer be the outcome of these points.
  expect(isCurrent(...points.map((point) => ({ ...point, use_h: false, use_v: false })))).toBe(false)
  // A localization may come without its points.
  expect(isCurrent()).toBe(true)
})
