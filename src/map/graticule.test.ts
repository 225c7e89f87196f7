/*
 * Covers the choice of a round grid step and then the grid built from it, including when a known
 * key makes the rebuild unnecessary.
 */
import { expect, test } from 'vitest'
import { buildGraticule, niceGridStep } from './graticule.ts'

// For 0.4 the base is 0.1 and the ratio 4, which gives 5 times 0.1 with every fourth line strong.
// Zero and NaN fall back to 1 m.
test.each([
  [100, 100, 5],
  [0.4, 0.5, 4],
  [1000, 1000, 5],
  [260, 200, 5],
  [8.1, 10, 5],
  [0, 1, 5],
  [Number.NaN, 1, 5],
])('a tenth of the span of %d m gives lines every %d m', (tenthM, stepM, major) => {
  expect(niceGridStep(tenthM)).toEqual({ stepM, major })
})

const box = (south: number, west: number, north: number, east: number) => ({
  southWest: { latDeg: south, lonDeg: west },
  northEast: { latDeg: north, lonDeg: east },
})

test('the grid is sent once, again in other colours, and reaches over the 180° meridian', () => {
  const view = box(35.7, 51.4, 35.71, 51.41)
  const grid = buildGraticule(view, false)
  expect(grid?.features.length).toBeGreaterThan(20)
  expect(buildGraticule(view, false, grid?.key)).toBeUndefined()
  expect(buildGraticule(view, true, grid?.key)?.features).toHaveLength(grid?.features.length ?? 0)

  const across = buildGraticule(box(-1, 179, 1, -179), false)?.features ?? []
  const longitudes = across.map(({ geometry }) =>
    geometry.type === 'LineString' ? geometry.coordinates[0][0] : 0,
  )
  // East becomes 181 and the span 2, so lines run on to about 183 instead of jumping to -179.
  expect(Math.max(...longitudes)).toBeGreaterThan(181)
  expect(Math.min(...longitudes)).toBeGreaterThan(176)

  // An empty view answers with an empty grid, not undefined, which would mean that the old lines
  // still hold.
  expect(buildGraticule(box(1, 5, 1, 5), false, grid?.key)).toEqual({ key: '', features: [] })
})
