/*
 * Checks the fit of a site's grid and heights with control points derived from known parameters.
 * Each test places its points through `at`, which works backwards from `site`, so without a change
 * they agree with it and a misfit comes from what the test altered. The points then go through the
 * fit, the residuals or the fits that leave one out. The zone passed in has to be that of `site`,
 * since the parameters hold for UTM coordinates of that zone only.
 */
import { expect, test } from 'vitest'
import { activeProject } from './activeProject.ts'
import type { GridPosition } from './coordinates.ts'
import {
  calibratedHeight,
  geographicToLocalGrid,
  projectLocalGridToLatLon,
  removeVerticalPlaneAdjustment,
  type SiteCalibrationParams,
  type SiteCalibrationPoint,
} from './siteCalibration.ts'
import {
  calibrationUtmZone,
  computeCalibrationResiduals,
  fitSiteCalibration,
  fitsWithoutEach,
} from './siteCalibrationFit.ts'

const zone = { zone: 39, south: false }

/** A site turned by 30 degrees, 20 mm for each 100 m too long, its heights on a sloping plane. */
const site: SiteCalibrationParams = {
  utm_zone: 39,
  utm_south: false,
  has_h: true,
  a: 1.0002 * Math.cos(Math.PI / 6),
  b: 1.0002 * Math.sin(Math.PI / 6),
  tx: 1_500_000,
  ty: -3_690_000,
  has_v: true,
  v0: 21.3,
  ve: 2e-5,
  vn: -1e-5,
  ve0: 536_200,
  vn0: 3_950_700,
}

/** The control point at these coordinates, measured without an error. */
function controlPoint(
  eastM: number,
  northM: number,
  changes: Partial<SiteCalibrationPoint> = {},
): SiteCalibrationPoint {
  // Going from the grid back to WGS 84 makes the pair consistent: the site's own parameters lead
  // from lat, lon and measured_h to these coordinates and to 1200. The changes are spread last and
  // nothing is derived again, so a changed local_e leaves the measured place where it was.
  const { latDeg, lonDeg } = projectLocalGridToLatLon(site, { eastM, northM })
  return {
    id: `${eastM}/${northM}`,
    name: '',
    local_e: eastM,
    local_n: northM,
    local_h: 1200,
    lat: latDeg,
    lon: lonDeg,
    measured_h: removeVerticalPlaneAdjustment(site, 1200, { eastM, northM }),
    use_h: true,
    use_v: true,
    ...changes,
  }
}

const corner: GridPosition = geographicToLocalGrid(site, { latDeg: 35.7, lonDeg: 51.4 })
const at = (east: number, north: number, changes?: Partial<SiteCalibrationPoint>) =>
  controlPoint(corner.eastM + east, corner.northM + north, changes)

test('the fit finds a known site again, and its grid and heights lead there and back', () => {
  const fit = fitSiteCalibration([at(0, 0), at(400, 0), at(0, 300), at(400, 300)], zone)!
  expect(fit.hrms).toBeLessThan(1e-6)
  expect(fit.vrms).toBeLessThan(1e-6)
  const place = { latDeg: 35.702, lonDeg: 51.403 }
  // The two are compared by what they compute, not field by field: the fit puts ve0 and vn0 at the
  // middle of its points, so its v0 may differ from the site's for the same sloping plane.
  const [fitted, known] = [fit.params, site].map((params) => geographicToLocalGrid(params, place))
  expect(Math.hypot(fitted.eastM - known.eastM, fitted.northM - known.northM)).toBeLessThan(1e-5)
  const elevation = calibratedHeight(fit.params, 1180, place)
  expect(elevation).toBeCloseTo(calibratedHeight(site, 1180, place), 5)
  expect(removeVerticalPlaneAdjustment(fit.params, elevation, fitted)).toBeCloseTo(1180, 6)
  const back = projectLocalGridToLatLon(fit.params, fitted)
  expect(Math.hypot(back.latDeg - place.latDeg, back.lonDeg - place.lonDeg)).toBeLessThan(1e-10)
})

test('the fit runs in the zone of the project, else in that of the points', () => {
  expect(calibrationUtmZone([at(0, 0), at(9, 9)])).toEqual(zone)
  activeProject.value = { id: '', zoneText: 'UTM 38S' }
  expect(calibrationUtmZone([at(0, 0)])).toEqual({ zone: 38, south: true })
  // The active project is shared by the whole module; left at 38S, it would decide the zone of
  // later calls too.
  activeProject.value = { id: '', zoneText: '' }
})

test('a wrong control point shows in its residual, also after the fit', () => {
  const points = [at(0, 0), at(400, 0), at(0, 300)]
  const { params } = fitSiteCalibration(points, zone)!
  // Nothing is fitted again here. Residuals are measured minus known, so 0.05 taken from local_e
  // gives dE = +0.05, and 0.03 added to local_h gives dH = -0.03.
  const moved = { ...points[1], local_e: points[1].local_e - 0.05, local_h: 1200.03 }
  const { residuals, hrms } = computeCalibrationResiduals(params, [points[0], moved])
  expect(residuals[1].dE).toBeCloseTo(0.05, 5)
  expect(residuals[1].dH).toBeCloseTo(-0.03, 5)
  expect(hrms).toBeCloseTo(Math.sqrt(0.05 ** 2 / 2), 5)
})

test('without the wrong point the others fit, though their residuals are hardly smaller than its own', () => {
  const [first, ...others] = [at(0, 0), at(800, 0), at(800, 600), at(0, 600)]
  const wrong = { ...first, local_e: first.local_e + 0.1, local_h: 1200.1 }
  const points = [wrong, ...others]
  const fit = fitSiteCalibration(points, zone)!
  // Each corner lies 500 m from the middle, so a point has a weight of 1/4 + 500² / (4 · 500²) =
  // 1/2 in its own fitted place, and an error of 0.1 leaves only 0.05 at the wrong point. The
  // sloping plane leaves a quarter of the height error, 0.025, at each corner.
  const lengths = fit.residuals.map(({ dE = 0, dN = 0 }) => Math.hypot(dE, dN).toFixed(3))
  expect(lengths).toEqual(['0.050', '0.030', '0.000', '0.040'])
  expect(fit.hrms).toBeCloseTo(0.0354, 4)
  expect(fit.residuals.map(({ dH = 0 }) => Math.abs(dH).toFixed(3))).toEqual(Array(4).fill('0.025'))
  const without = [...fitsWithoutEach(points, zone).values()]
  expect(without.map(({ hrms }) => hrms?.toFixed(4))).toEqual(['0.0000', '0.0327', '0.0408', '0.0245'])
  // Three heights lie in a plane whatever they are.
  expect(without.map(({ vrms }) => vrms)).toEqual(Array(4).fill(undefined))
  // Three places are enough for the plane to show an error, but a sloping height plane needs a
  // fourth. Two heights get only a constant difference, which the second one already checks.
  expect(fitSiteCalibration(others, zone)).toMatchObject({ missingForPlane: 0, missingForHeights: 1 })
  expect(fitSiteCalibration(others.slice(1), zone)).toMatchObject({
    missingForPlane: 1,
    missingForHeights: 0,
  })
})

test('too little geometry gives a shift, never a wild slope or scale', () => {
  const solve = (...points: SiteCalibrationPoint[]) => fitSiteCalibration(points, zone)
  const none = { use_h: false, use_v: false }
  expect(solve(at(0, 0, none), at(1, 1, { use_h: false, local_h: null }))).toBeUndefined()

  const heightsOnly = solve(at(0, 0, { use_h: false }), at(9, 9, { use_h: false }))!
  expect(heightsOnly.params).toMatchObject({ has_h: false, a: 1, b: 0, tx: 0, ty: 0, has_v: true, ve: 0 })
  expect(heightsOnly.hrms).toBeUndefined()

  const single = solve(at(0, 0, { measured_h: null }))!
  expect(single.params).toMatchObject({ has_h: true, a: 1, b: 0, has_v: false })
  expect(single.hrms).toBeUndefined()

  const place = at(0, 0)
  const onePlace = solve(place, { ...place, id: 'b', local_e: place.local_e + 2 })!
  expect(onePlace.params).toMatchObject({ a: 1, b: 0 })
  // Both points share one measured place, so the shift goes to the mean of the two known ones, 1 m
  // east of the first.
  expect(onePlace.residuals[0].dE).toBeCloseTo(1, 6)

  // Known coordinates typed twice: the whole site would shrink to one point.
  const { local_e, local_n } = place
  // The sums along and across are 0 here; taken as they are they would give a = b = 0, and the way
  // back from the grid divides by a² + b².
  expect(solve(place, at(400, 300, { local_e, local_n }))!.params).toMatchObject({ a: 1, b: 0 })

  // Bench marks along a road, the middle one 1 cm beside the line and 5 mm too high, whichever way the road runs.
  for (const turn of [0, 30, 60, 90]) {
    const [east, north] = [Math.cos((turn * Math.PI) / 180), Math.sin((turn * Math.PI) / 180)]
    const [first, last] = [at(0, 0), at(1000 * east, 1000 * north)]
    const middle = at(500 * east - 0.01 * north, 500 * north + 0.01 * east)
    const { params } = solve(first, { ...middle, measured_h: middle.measured_h! + 0.005 }, last)!
    // Taken as a plane, 5 mm over 1 cm would be a slope of 0.5 m for each metre beside the road.
    // The determinant is about 500,000 · 0.000067 = 33, far below the limit of 1e-6 · 250,000² =
    // 62,500, and turning the road does not change either.
    expect([params.ve, params.vn]).toEqual([0, 0])
  }
})
