/*
 * Checks the geometry of curves from definition to guidance: layout, clothoids, projection, drawn
 * line, pegs, heights and validation. Most tests fill an empty definition with a few fields,
 * compute it, and compare the result with values worked out by hand or by a second method. North
 * comes before east throughout, and a positive offset lies to the right of the direction of the
 * curve.
 */
import { expect, test } from 'vitest'
import type { GridPosition } from '../../geodesy/coordinates.ts'
import { localPlane } from '../../geodesy/localPlane.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import {
  type ComputedCurve,
  curveAzimuthAtChainage,
  curvePointAtChainage,
  curvePolyline,
  projectPointOntoCurve,
} from './computedCurve.ts'
import { type CurveDefinition, emptyCurveDefinition, validateCurveDefinition } from './curveDefinition.ts'
import { guideToCurve } from './curveGuidance.ts'
import { computeAlignmentCurve, curveHeightAtChainage } from './curveLayout.ts'
import { formatChainage, generateCurvePegs, type PegSettings } from './curvePegs.ts'

const at = (northM: number, eastM: number, heightM?: number) => ({ label: '', northM, eastM, heightM })
/**
 * Fields that are not given keep the defaults of the empty definition. Tests that name no kind
 * therefore get a line, and those without a start chainage begin at 0.
 */
const define = (fields: Partial<CurveDefinition>) => ({ ...emptyCurveDefinition('R1'), ...fields })
const compute = (fields: Partial<CurveDefinition>) => computeAlignmentCurve(define(fields))
const round = (value: number, decimals = 4) => Number(value.toFixed(decimals))
const marks = ({ keyPoints }: ComputedCurve) =>
  keyPoints.map(({ label, chainage, point }) => [
    label,
    round(chainage),
    round(point.northM),
    round(point.eastM),
  ])

/**
 * For the kinds built on a corner, the start chainage belongs to the corner and not to the start
 * of the curve: an arc with a tangent of 100 m begins at 500 - 100 = 400.
 */
const corner = { middlePoint: at(1000, 1000), startChainage: 500 }
const spiral = define({
  ...corner,
  kind: 'spiral',
  radiusM: 200,
  transitionLengthM: 40,
  cornerAngleDeg: 30,
})

test('a corner is joined by an arc, with or without clothoids', () => {
  // The tangent is 100 × tan 45° = 100 m and the arc 100 × π/2 = 157.0796 m, so it ends at 400 +
  // 157.0796. The external distance is 100 × (√2 - 1) = 41.4214 m.
  const arc = compute({ ...corner, kind: 'circleByAzimuth', radiusM: 100, cornerAngleDeg: 90 })
  expect(marks(arc)).toEqual([
    ['ZY', 400, 900, 1000],
    ['QZ', 478.5398, 970.7107, 1029.2893],
    ['YZ', 557.0796, 1000, 1100],
  ])
  expect([arc.tangentLengthM, arc.externalDistanceM, arc.shiftM].map((value) => round(value))).toEqual([
    100, 41.4214, 0,
  ])

  // The whole length is 200 × π/6 + 40 = 144.7198 m, from 426.3275 to 571.0473, with QZ halfway.
  // The clothoids move the arc inwards by about 40² / (24 × 200) = 0.333 m.
  const curve = computeAlignmentCurve(spiral)
  expect(marks(curve)).toEqual([
    ['ZH', 426.3275, 926.3275, 1000],
    ['HY', 466.3275, 966.2876, 1001.3324],
    ['QZ', 498.6874, 998.0847, 1007.148],
    ['YH', 531.0473, 1028.5296, 1018.0101],
    ['HZ', 571.0473, 1063.8022, 1036.8362],
  ])
  expect([curve.tangentLengthM, curve.externalDistanceM, curve.shiftM].map((value) => round(value))).toEqual([
    73.6725, 7.4002, 0.3332,
  ])
  // The incoming tangent runs north along east 1000, so a left turn mirrors each point there: east
  // becomes 2000 - east.
  const left = computeAlignmentCurve({ ...spiral, turnsRight: false })
  expect(marks(left).map(([, , , east]) => east)).toEqual(marks(curve).map((mark) => 2000 - Number(mark[3])))
  // A transition of 0.05 mm counts as none, which gives the three key points of a plain arc
  // instead of five.
  const bare = computeAlignmentCurve({ ...spiral, transitionLengthM: 0.00005 })
  expect(marks(bare).map(([label]) => label)).toEqual(['ZY', 'QZ', 'YZ'])
})

test('clothoids agree with many small steps', () => {
  const clothoid = (startRadiusM: number, endRadiusM: number, lengthM: number) =>
    compute({ kind: 'clothoid', startPoint: at(0, 0), startRadiusM, endRadiusM, lengthM })
  // An independent sum to compare with: each small step goes in the direction that the curve has
  // at the middle of the step. Curvature changes evenly along the length, so the turn after u
  // metres is its integral, k0·u + (k1 - k0)·u² / 2L.
  const stepped = (curve: ComputedCurve, s: number): GridPosition => {
    const [{ startCurvature, endCurvature, lengthM }] = curve.elements
    const steps = 200_000
    let [northM, eastM] = [0, 0]
    for (let step = 0; step < steps; step++) {
      const u = ((step + 0.5) * s) / steps
      const turn = startCurvature * u + ((endCurvature - startCurvature) * u * u) / (2 * lengthM)
      northM += (Math.cos(turn) * s) / steps
      eastM += (Math.sin(turn) * s) / steps
    }
    return { northM, eastM }
  }
  // The last case turns through 180 / (2 × 30) = 3 radians, about 172°, where a short series for
  // small angles would no longer be good enough.
  for (const [curve, s] of [
    [clothoid(0, 200, 100), 50],
    [clothoid(500, 100, 80), 80],
    [clothoid(0, 30, 180), 180],
  ] as const) {
    const [found, exact] = [curvePointAtChainage(curve, s), stepped(curve, s)]
    expect(found.northM).toBeCloseTo(exact.northM, 6)
    expect(found.eastM).toBeCloseTo(exact.eastM, 6)
  }
  // The mean curvature (1/500 + 1/100) / 2 over 80 m turns 0.48 radians, which is 27.502°.
  expect(curveAzimuthAtChainage(clothoid(500, 100, 80), 80)).toBeCloseTo(27.502, 4)
})

test('one arc has the same pegs whichever way it is described', () => {
  // At the size of real coordinates.
  const [north, east] = [3950412.862, 536187.417]
  const center = at(north, east + 100)
  // The angle is measured at the centre, which lies 100 m east of the start. At 0° this is the
  // start point, where the curve heads north, and growing angles turn it to the right. The 60° up
  // to the end make an arc of 100 × π/3 = 104.72 m.
  const onArc = (degrees: number) => {
    const angle = (degrees * Math.PI) / 180
    return at(center.northM + 100 * Math.sin(angle), center.eastM - 100 * Math.cos(angle))
  }
  const lengthM = (100 * Math.PI) / 3
  const [startPoint, middlePoint, endPoint] = [onArc(0), onArc(20), onArc(60)]
  const described = [
    { kind: 'circleByPoints', startPoint, middlePoint, endPoint },
    { kind: 'circleByRadius', startPoint, endPoint, radiusM: 100 },
    { kind: 'arcByLength', startPoint, radiusM: 100, lengthM },
    { kind: 'clothoid', startPoint, startRadiusM: 100, endRadiusM: 100, lengthM },
  ] as const
  const pegsOf = (fields: Partial<CurveDefinition>) =>
    (generateCurvePegs(compute(fields), { byStation: false, intervalM: 10, offsetM: 2 }) ?? [])
      // Some kinds have a point in the middle, each somewhere else.
      .filter(({ label }) => label !== 'MP')
      .map(({ point }) => point)
  // The first description is the reference. Pegs are compared by index, so one extra peg in the
  // middle would shift all that follow.
  const [expected, ...others] = described.map(pegsOf)
  for (const points of others) {
    expect(points).toHaveLength(expected.length)
    for (const [index, { northM, eastM }] of points.entries()) {
      const off = Math.hypot(northM - expected[index].northM, eastM - expected[index].eastM)
      expect(off).toBeLessThan(1e-4)
    }
  }
})

test('a position is projected onto every kind of element', () => {
  const curve = computeAlignmentCurve(spiral)
  // Two chainages for each element: the entry clothoid ends at 466.33 and the arc at 531.05. The
  // first and the last lie close to the ends of the curve, where a search could slip past them.
  for (const chainage of [426.5, 450, 470, 500, 540, 571]) {
    for (const offsetM of [-12, 0, 3.5]) {
      const found = projectPointOntoCurve(curve, curvePointAtChainage(curve, chainage, offsetM))
      expect(found.chainage).toBeCloseTo(chainage, 5)
      expect(found.lateralOffsetM).toBeCloseTo(offsetM, 5)
    }
  }
  // Positions before the start or beyond the end are held at the end itself, and the chainage does
  // not run on along the tangent.
  expect(projectPointOntoCurve(curve, at(0, 1000)).chainage).toBeCloseTo(curve.startChainage, 5)
  expect(projectPointOntoCurve(curve, at(2000, 1600)).chainage).toBeCloseTo(
    curve.startChainage + curve.lengthM,
    5,
  )
})

test('the drawn line stays within 3 mm of the curve', () => {
  const curve = computeAlignmentCurve(spiral)
  const points = curvePolyline(curve, -10)
  expect(points.length).toBeLessThan(80)
  const along = points.map((point) => projectPointOntoCurve(curve, point).chainage)
  for (let index = 1; index < points.length; index++) {
    // A chord strays furthest from an arc near its middle, so that is where the offset is
    // measured. The limit leaves a tenth of a millimetre above the 3 mm.
    const [a, b] = [points[index - 1], points[index]]
    const middle = { northM: (a.northM + b.northM) / 2, eastM: (a.eastM + b.eastM) / 2 }
    expect(Math.abs(projectPointOntoCurve(curve, middle).lateralOffsetM + 10)).toBeLessThan(0.0031)
    expect(along[index]).toBeGreaterThan(along[index - 1])
  }
  // From 0, 0 to real coordinates is about 3,985 km, and the number of points must stay bounded
  // even then.
  const line = compute({ startPoint: at(0, 0), endPoint: at(3_950_000, 530_000) })
  expect(curvePolyline(line).length).toBeLessThan(20_100)
})

test.each<[string, Partial<PegSettings>, number, number, (string | number)[]]>([
  ['by station', {}, 0, 100, ['BP', 20, 40, 60, 80, 'EP']],
  ['by station from an odd start', {}, 13.5, 50, ['BP', 20, 40, 60, 'EP']],
  ['by distance', { byStation: false }, 13.5, 50, ['BP', 33.5, 53.5, 'EP']],
  ['of a line that rounding makes a little short', {}, 0, 99.99999999, ['BP', 20, 40, 60, 80, 'EP']],
])('pegs %s', (_, settings, startChainage, lengthM, labels) => {
  const line = compute({ startPoint: at(0, 0), endPoint: at(lengthM, 0), startChainage })
  const pegs = generateCurvePegs(line, { byStation: true, intervalM: 20, offsetM: 1.5, ...settings }) ?? []
  expect(pegs.map(({ label }) => label)).toEqual(
    labels.map((label) => (typeof label === 'number' ? formatChainage(label) : label)),
  )
  // The line runs north, so 1.5 m to the right is simply east 1.5.
  expect(pegs.every(({ point }) => round(point.eastM) === 1.5)).toBe(true)
})

test('too many pegs are not made', () => {
  const line = compute({ startPoint: at(0, 0), endPoint: at(3_950_000, 530_000) })
  // 3,985 km at 20 m would be some 199,000 pegs, far above MOST_PEGS, and the answer is undefined
  // instead of a shortened list.
  expect(generateCurvePegs(line, { byStation: true, intervalM: 20, offsetM: 0 })).toBeUndefined()
})

// Rounding to whole millimetres comes before the split into kilometres. Otherwise 999.9999 would
// read K0+1000.000.
test.each([
  [1234.5, 'K1+234.500'],
  [5.25, 'K0+005.250'],
  [-12.3, '-K0+012.300'],
  [999.9999, 'K1+000.000'],
  [12345.6789, 'K12+345.679'],
])('the chainage %s is %s', (chainage, text) => {
  expect(formatChainage(chainage)).toBe(text)
})

test('the design height runs evenly between the points that have one', () => {
  const line = compute({ startPoint: at(0, 0, 1200), endPoint: at(100, 0, 1202) })
  // 2 m over 100 m gives 1200.5 at 25. Outside the ends the nearest height holds, with no
  // extrapolation.
  expect([-5, 0, 25, 100, 130].map((chainage) => curveHeightAtChainage(line, chainage))).toEqual([
    1200, 1200, 1200.5, 1202, 1202,
  ])
  expect(curveHeightAtChainage(computeAlignmentCurve(spiral), 500)).toBeUndefined()
  // A single height applies to the whole curve. Here it sits on the start point, which otherwise
  // serves only to give the azimuth.
  const towards = { ...spiral, azimuthSource: 'fromStartPoint' as const, startPoint: at(0, 1000, 12.5) }
  expect(curveHeightAtChainage(computeAlignmentCurve(towards), 500)).toBe(12.5)
  // A line has no middle point, though it may keep one from another kind.
  const stale = compute({ startPoint: at(0, 0), endPoint: at(100, 0), middlePoint: at(50, 0, 7) })
  expect(curveHeightAtChainage(stale, 50)).toBeUndefined()
})

test('the rover is led to the offset line, and compared with the height there', () => {
  const line = compute({ startPoint: at(0, 0, 1200), endPoint: at(100, 0, 1202), startChainage: 1000 })
  const plane = localPlane({ latDeg: 35.7, lonDeg: 51.4 })
  // The rover stands 3 m left of the line, abreast of chainage 1050. Only position and height are
  // filled in; the cast covers the rest of the epoch.
  const rover = { ...plane.toLatLon({ northM: 50, eastM: -3 }), orthometricHeightM: 1201.5 } as PositionEpoch
  const settings = { offsetM: 2, crossSlope: 2 }
  // The distance of 5 m leads to the offset line, 2 m to the right, while side and besideM refer
  // to the curve itself. The design height is 1201 plus 2 % of the 2 m offset, 1201.04, which
  // leaves a cut of 0.46.
  expect(guideToCurve(line, plane, settings)(rover)).toMatchObject({
    distanceM: expect.closeTo(5, 4),
    eastM: expect.closeTo(5, 4),
    side: 'left',
    besideM: expect.closeTo(3, 4),
    stationM: expect.closeTo(1050, 4),
    cutM: expect.closeTo(0.46, 4),
  })
  // The second peg is at 1020, the first being the start. With a peg the target is that point, 30
  // m back, and its height of 1200.4 + 0.04 gives the cut of 1.06.
  const [, peg] = generateCurvePegs(line, { ...settings, byStation: true, intervalM: 20 }) ?? []
  expect(guideToCurve(line, plane, settings, peg)(rover)).toMatchObject({
    northM: expect.closeTo(-30, 4),
    stationM: 1020,
    cutM: expect.closeTo(1.06, 4),
  })
})

// Several rows sit right at a limit. Two points 20 m apart can just be joined with radius 10, as a
// half circle, but 20.1 m cannot. The spiral turns 60 / 100 radians = 34.3775° in its two
// clothoids alone, more than the corner has. Radii 10 and 20 over 100 m turn 7.5 radians = 429.7°.
// The collinear points have the size of real coordinates, where rounding can hide that they are in
// line.
test.each<[Partial<CurveDefinition>, string | undefined]>([
  [{ endPoint: at(1, 1) }, 'Enter the start point.'],
  [{ startPoint: at(1, 1), endPoint: at(1, 1.00005) }, 'Start and end points coincide.'],
  [
    { kind: 'circleByRadius', startPoint: at(0, 0), endPoint: at(0, 20.1), radiusM: 10 },
    'Radius is too small to join the start and end points.',
  ],
  [{ kind: 'circleByRadius', startPoint: at(0, 0), endPoint: at(0, 20), radiusM: 10 }, undefined],
  [
    {
      kind: 'circleByPoints',
      startPoint: at(3950412.862, 536187.417),
      middlePoint: at(3950443.162, 536194.718),
      endPoint: at(3950473.462, 536202.019),
    },
    'The three points are collinear.',
  ],
  [
    { ...spiral, radiusM: 100, transitionLengthM: 60 },
    'Spiral length is too long for this radius and corner angle (2×β = 34.3775° exceeds the 30.0000° corner angle).',
  ],
  [{ ...spiral, cornerAngleDeg: 180 }, 'Corner angle must be less than 180°.'],
  [{ ...spiral, azimuthSource: 'fromStartPoint' }, 'Enter the start point.'],
  [
    { kind: 'arcByLength', startPoint: at(0, 0), radiusM: 10, lengthM: 63 },
    'Arc length exceeds the full circle at this radius (62.832 m).',
  ],
  [
    { kind: 'clothoid', startPoint: at(0, 0), lengthM: 10, endRadiusM: -5 },
    'A radius cannot be negative — leave it blank for a straight end.',
  ],
  [
    { kind: 'clothoid', startPoint: at(0, 0), lengthM: 100, startRadiusM: 10, endRadiusM: 20 },
    'These radii over this length turn through 429.7°, more than a full circle.',
  ],
])('%o: %s', (fields, problem) => {
  // No problem gives undefined, which the optional chaining passes on for the row that is valid.
  expect(validateCurveDefinition(define(fields))?.en).toBe(problem)
})
