/*
 * Checks the way, station, side and cut that the guides for points and lines give a rover. Places
 * are written as metres east and north of one origin, turned into latitude and longitude by a
 * local plane, and handed to a guide as points or epochs. A guide obtains its plane, and for a
 * line also its height reference, when it is made and not for each epoch, so a test that needs a
 * calibration sets it before making the guide.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { siteCalibration } from '../../test/calibration.ts'
import { useSilentEngine } from '../../test/receiverSession.ts'
import { distanceMeters } from '../geodesy/distance.ts'
import { localPlane } from '../geodesy/localPlane.ts'
import type { SiteCalibrationParams } from '../geodesy/siteCalibration.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { type Guidance, guideToLine, guideToPoint } from './guidance.ts'
import { lineTexts } from './LineStakeoutScreen.tsx'

const origin = { latDeg: 35.7, lonDeg: 51.4 }
const around = localPlane(origin)

beforeEach(useSilentEngine)
// The library is shared by the whole module, so a calibration left in it would change the metres
// and heights of the next test.
afterEach(() => siteCalibrationLibrary.clearSiteCalibration())

async function calibrate(changes: Partial<SiteCalibrationParams>): Promise<void> {
  await siteCalibrationLibrary.setCalculatedCalibration(siteCalibration(changes))
  await siteCalibrationLibrary.setCalibrationApplied(true)
}

/** 1180 m above the geoid, 1170.5 m above the ellipsoid. */
function epochAt(eastM: number, northM: number): PositionEpoch {
  // The cast hides that the other fields of an epoch are absent; a guide that came to read one of
  // them would get undefined here.
  return {
    ...around.toLatLon({ eastM, northM }),
    orthometricHeightM: 1180,
    geoidSeparationM: -9.5,
  } as PositionEpoch
}

function pointAt(
  eastM: number,
  northM: number,
  heights: Partial<SurveyPointListEntry>,
): SurveyPointListEntry {
  // Without heights from the caller the elevation stays blank, which counts as unknown and not as
  // 0.
  const texts = { name: '1', code: '', comment: '', elevation: '' }
  return { ...texts, ...around.toLatLon({ eastM, northM }), ...heights }
}

test('the way to a point is counted in true metres, or in the grid of the site', async () => {
  const rover = epochAt(-300, 400)
  expect(guideToPoint(origin)(rover)).toMatchObject({
    to: origin,
    distanceM: expect.closeTo(500, 4),
    northM: expect.closeTo(-400, 4),
    eastM: expect.closeTo(300, 4),
  })
  // The grid of the site is turned by a right angle, and its metres are two long.
  await calibrate({ a: 0, b: 0.5 })
  // The true way is 300 m east and 400 m south. Turned and halved, north becomes 0.5 * 300 = 150
  // and east 0.5 * 400 = 200, so the distance is 250. A precision of -1 allows 5 m, one of 0 half
  // a metre.
  expect(guideToPoint(origin)(rover)).toMatchObject({
    distanceM: expect.closeTo(250, 0),
    northM: expect.closeTo(150, -1),
    eastM: expect.closeTo(200, -1),
  })
  // Heights alone leave the metres as they are.
  await calibrate({ has_h: false, has_v: true })
  expect(guideToPoint(origin)(rover)?.distanceM).toBeCloseTo(500, 4)
})

test('a line is guided to at its nearest place, with the station and the side', () => {
  const points = [pointAt(0, 0, {}), pointAt(0, 1000, {})]
  const { guide, places } = guideToLine({ points, startStation: 500, offsetM: 2 })
  expect(places.map((place, index) => distanceMeters(place, points[index]))).toEqual([
    expect.closeTo(2, 6),
    expect.closeTo(2, 6),
  ])
  // The line runs north and was moved 2 m to the right, so it lies at 2 m east. From 1 m west that
  // leaves 3 m to go, with the rover on the left. The station is 500 + 1000, and no cut exists
  // because neither end has a height.
  expect(guide(epochAt(-1, 1000))).toMatchObject({
    distanceM: expect.closeTo(3, 5),
    eastM: expect.closeTo(3, 5),
    northM: expect.closeTo(0, 5),
    side: 'left',
    stationM: expect.closeTo(1500, 5),
    cutM: undefined,
  })
})

/**
 * Both heights describe one place: 1180 - 9.5 = 1170.5, the same separation that `epochAt` gives
 * the rover.
 */
const measured = { elevation: '1170.500', orthometricHeight: '1180.000', type: 'SURVEY' }

// The same elevation field holds 1170.5 in some rows and 1180 in others, so type and `entered`
// have to tell which reference it is in. A wrong choice would show as a cut of 9.5 m.
test.each<[what: string, point: Partial<SurveyPointListEntry>]>([
  ['measured', measured],
  ['measured, of which only the height above the ellipsoid is known', { ...measured, orthometricHeight: '' }],
  ['typed from a plan', { elevation: '1180', type: 'MANUAL' }],
  [
    'averaged from typed points',
    { elevation: '1180', type: 'COGO', entered: { local_e: '0', local_n: '0', local_z: '1180' } },
  ],
  ['averaged from measured points', { elevation: '1170.5', type: 'COGO' }],
  ['of a feature, known above the geoid only', { orthometricHeight: '1180' }],
])('whoever stands on a point reads no cut: %s', (_what, heights) => {
  const points = [pointAt(0, 0, heights), pointAt(0, 10, heights)]
  expect(guideToLine({ points, startStation: 0, offsetM: 0 }).guide(epochAt(0, 5))?.cutM).toBeCloseTo(0, 9)
})

test('heights are compared as the site counts them, and between the ends of the line', async () => {
  const points = [pointAt(0, 0, measured), pointAt(0, 100, { ...measured, elevation: '1172.5' })]
  // The correction grows by 0.01 m for each metre north. It applies to ground and design alike, so
  // between the ends it cancels out.
  await calibrate({ has_v: true, v0: 100, vn: 0.01, vn0: 3_950_000 })
  const { guide } = guideToLine({ points, startStation: 0, offsetM: 0 })
  expect(guide(epochAt(0, 0))?.cutM).toBeCloseTo(0, 9)
  // Halfway, the design is 1171.5 above the ellipsoid and the ground 1170.5. The orthometric texts
  // are equal at both ends and would give 0 instead.
  expect(guide(epochAt(0, 50))?.cutM).toBeCloseTo(-1, 3)
  // Beyond the end, its height counts.
  expect(guide(epochAt(0, 200))?.cutM).toBeCloseTo(-1, 1)
  // One end without a height is enough to leave the cut undefined, even though the other end and
  // the ground are known.
  const unknown = guideToLine({ points: [points[0], pointAt(0, 9, {})], startStation: 0, offsetM: 0 })
  expect(unknown.guide(epochAt(0, 5))?.cutM).toBeUndefined()
})

test('a station before the start of the line keeps its sign', () => {
  const { guide } = guideToLine({
    points: [pointAt(0, 0, {}), pointAt(0, 10, {})],
    startStation: 0,
    offsetM: 0,
  })
  // The rover stands 2.5 m south of the first point. The line goes on straight there, so the
  // station is -2.5 instead of being held at 0.
  const values = lineTexts.values(guide(epochAt(0, -2.5)) as Guidance)
  expect(values.map(({ value }) => value)).toContain('-2.500 m')
})
