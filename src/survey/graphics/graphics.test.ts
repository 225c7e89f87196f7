/*
 * Checks the pure calculations behind the drawings with numbers that can be followed by hand:
 * offsets and ranges of scatter plots, sparkline points, byte rings, tilt bins and arc paths.
 * Nothing is rendered.
 */
import { expect, test } from 'vitest'
import { sparklinePoints } from '../../app/ui/Sparkline.tsx'
import { arcPath, byteRingValue, collectedTiltBins } from './gauges.ts'
import { epochOffset, scatterRangeM } from './scatter.ts'

test('epochs lie in metres around their mean, and a plot has room for its limit and for all of them', () => {
  const mean = { latDeg: 35.7, lonDeg: 51.3 }
  // 1 cm at this latitude, from the ellipsoid's two radii.
  const epoch = { latDeg: 35.7 + 0.01 / 110_955.7, lonDeg: 51.3 - 0.01 / 90_501.7 }
  const offset = epochOffset(epoch, mean)
  expect(offset.northM).toBeCloseTo(0.01, 6)
  expect(offset.eastM).toBeCloseTo(-0.01, 6)
  expect(scatterRangeM([offset], 0.03)).toBeCloseTo(0.039)
  // The offset is 0.1 m long, and 1.15 times that outweighs 1.3 times the limit. In the other two
  // cases the limit decides.
  expect(scatterRangeM([{ eastM: 0.06, northM: 0.08 }], 0.03)).toBeCloseTo(0.115)
  expect(scatterRangeM([], 0.03)).toBeCloseTo(0.039)
})

test('the last value of a sparkline stands at the right, one beyond full scale on the upper edge', () => {
  expect(sparklinePoints([0, 500, 2000], 1000, 92, 30)).toEqual([
    { x: 0, y: 29 },
    { x: 46, y: 15 },
    { x: 92, y: 1 },
  ])
})

test('a byte ring turns once for every 10 KB', () => {
  expect([0, 5120, 10_240, 12_800].map(byteRingValue)).toEqual([0, 0.5, 0, 0.25])
})

test.each([
  ['1', [0]],
  ['8', [3]],
  ['10', [4]],
  ['A0x1', [0, 13, 15]],
  ['', []],
])('tilt bins of %j', (mask, bins) => {
  // In "A0x1" the last digit gives bin 0; the unreadable x gives none but keeps its place, so A,
  // the fourth from the right, gives 12 + 1 and 12 + 3.
  expect(collectedTiltBins(mask)).toEqual(bins)
})

test('three quarters of a ring take the long way round', () => {
  // The first flag is 1 because 270° is more than half a turn. The pattern ends before the last y,
  // which is only nearly 0.
  expect(arcPath(10, 0, 270)).toMatch(/^M0 -10A10 10 0 1 1 -10 /)
})
