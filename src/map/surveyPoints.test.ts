import { expect, test } from 'vitest'
import { nearestPlace, symbolZoom } from './surveyPoints.ts'

test('the nearest point within the distance is found, also across the 180° meridian', () => {
  const east = { latDeg: 60, lonDeg: 179.9999 }
  const west = { latDeg: 60, lonDeg: -179.9998 }
  const tap = { latDeg: 60, lonDeg: -179.99999 }
  expect(nearestPlace([west, east], tap, 20)).toBe(east)
  expect(nearestPlace([west, east], tap, 7)).toBe(east)
  expect(nearestPlace([west, east], tap, 6)).toBeUndefined()
})

test('symbols wait for the zoom at which the map can draw them, in a small project for none', () => {
  const grid = (count: number, stepDeg: number) =>
    Array.from({ length: count }, (_, index) => ({
      latDeg: 35 + stepDeg * Math.floor(index / 200),
      lonDeg: 51 + stepDeg * (index % 200),
    }))
  expect(symbolZoom(grid(1500, 0))).toBe(0)
  const wide = symbolZoom(grid(40_000, 0.001))
  expect(wide).toBeGreaterThan(8)
  // A tenth of the distance needs a bit more than three steps of the zoom.
  expect(symbolZoom(grid(40_000, 0.0001)) - wide).toBeGreaterThanOrEqual(3)
  expect(symbolZoom(grid(40_000, 0.0001)) - wide).toBeLessThanOrEqual(4)
})
