/*
 * Checks the plane figures against small examples that can be worked out by hand, once at the
 * origin and once shifted to the size of real UTM coordinates, where lost precision would show. A
 * second test feeds coordinates rounded to millimetres in many directions, to prove that the
 * tolerance catches straight and parallel lines but spares slight bends.
 */
import { expect, test } from 'vitest'
import type { GridPosition } from '../geodesy/coordinates.ts'
import {
  angleBetweenDegrees,
  circleThroughThreePoints,
  distanceIntersection,
  dividingPoints,
  extendedPoint,
  forwardIntersection,
  gridAzimuthDegrees,
  gridDistance,
  lineIntersection,
  offsetPoint,
  perpendicularFoot,
} from './planeGeometry.ts'

type Pair = [northM: number, eastM: number]

test.each<[string, Pair]>([
  ['at the origin', [0, 0]],
  ['in a UTM grid', [3950412.862, 536187.417]],
])('figures %s', (_, [northM, eastM]) => {
  const at = ([n, e]: Pair) => ({ northM: northM + n, eastM: eastM + e })
  // A missing point fails here too, because undefined is not close to any number.
  const expectAt = (found: GridPosition | undefined, [n, e]: Pair) => {
    expect(found?.northM).toBeCloseTo(northM + n, 4)
    expect(found?.eastM).toBeCloseTo(eastM + e, 4)
  }
  const [o, a, b] = [at([0, 0]), at([100, 0]), at([0, 100])]
  // The base runs north, so left is west. AP = 100 · sin 45° / sin 90° = 70.71, which gives 50
  // along the base and 50 beside it.
  expectAt(forwardIntersection(o, a, 45, 45, 'left'), [50, -50])
  expectAt(forwardIntersection(o, a, 45, 45, 'right'), [50, 50])
  expectAt(forwardIntersection(o, b, 90, 45, 'left'), [100, 0])
  expectAt(forwardIntersection(o, b, 90, 45, 'right'), [-100, 0])

  const five = at([5, 0])
  // The foot lies (9 - 16 + 25) / 10 = 1.8 along AB, and the point √(9 - 3.24) = 2.4 beside it.
  expectAt(distanceIntersection(o, five, 3, 4, 'left'), [1.8, -2.4])
  expectAt(distanceIntersection(o, five, 3, 4, 'right'), [1.8, 2.4])
  // The circles miss each other by 1 mm, within the 2 mm tolerance. The root would be of a
  // negative number, is held at 0, and the point lands on AB.
  expectAt(distanceIntersection(o, five, 2, 2.999, 'left'), [2.0006, 0])
  // One circle touches the other from inside, so the point lies beyond B.
  expectAt(distanceIntersection(o, at([1, 0]), 3, 2, 'left'), [3, 0])
  expect(distanceIntersection(o, five, 1, 1, 'left')).toBeUndefined()
  expect(distanceIntersection(o, at([1, 0]), 5, 1, 'left')).toBeUndefined()

  const ten = at([10, 0])
  expectAt(offsetPoint(o, ten, 5, 2, 'left'), [5, -2])
  expectAt(offsetPoint(o, ten, 5, 2, 'right'), [5, 2])
  // A negative offset to the left goes to the right, and the station may lie beyond B.
  expectAt(offsetPoint(o, ten, 12, -2, 'left'), [12, 2])

  expectAt(extendedPoint(o, at([0, 10]), 5), [0, 15])
  expectAt(extendedPoint(o, at([0, 10]), -15), [0, -5])
  expectAt(perpendicularFoot(o, ten, at([12, 5])), [12, 0])
  expectAt(dividingPoints(o, at([10, 20]), 4)[2], [7.5, 15])

  expectAt(lineIntersection(o, at([1, 1]), at([0, 10]), at([1, 9])), [5, 5])
  const circle = circleThroughThreePoints(o, at([0, 10]), ten)
  expectAt(circle?.center, [5, 5])
  expect(circle?.radiusM).toBeCloseTo(7.0711, 4)

  expect(gridAzimuthDegrees(o, at([3, 4]))).toBeCloseTo(53.130102, 5)
  expect(gridAzimuthDegrees(o, at([0, -1]))).toBe(270)
  // The directions lie on both sides of north; subtracting their azimuths would give about 348.6
  // instead of 11.4.
  expect(angleBetweenDegrees(o, at([1, -0.1]), at([1, 0.1]))).toBeCloseTo(11.421186, 5)
  expect(gridDistance(o, at([3, 4]))).toBeCloseTo(5, 8)
})

test('points on one line and parallel lines are recognised although their coordinates are rounded', () => {
  const rounded = (northM: number, eastM: number) => ({
    northM: Number((3950412.8624 + northM).toFixed(3)),
    eastM: Number((536187.4171 + eastM).toFixed(3)),
  })
  for (let degrees = 1; degrees < 180; degrees += 3.7) {
    const [n, e] = [Math.cos((degrees * Math.PI) / 180), Math.sin((degrees * Math.PI) / 180)]
    // A point so far along a line in the current direction, and so far to its right.
    const on = (alongM: number, besideM = 0) => rounded(alongM * n - besideM * e, alongM * e + besideM * n)
    expect(circleThroughThreePoints(on(0), on(37.123), on(181.7))).toBeUndefined()
    expect(lineIntersection(on(0), on(61.7), on(3.3, 5), on(80.9, 5))).toBeUndefined()
    // 5 cm beside a line of 100 m is a curve, and a crossing.
    expect(circleThroughThreePoints(on(0), on(50, 0.05), on(100))?.radiusM).toBeGreaterThan(20_000)
    // The lines part by 5 cm in 100 m and so cross about 10 km behind A.
    expect(lineIntersection(on(0), on(100), on(0, 5), on(100, 5.05))).toBeDefined()
  }
})
