/*
 * Checks the scale bar's texts; 999.999 stays in metres because the unit is chosen before
 * rounding.
 */
import { expect, test } from 'vitest'
import { formatScaleDistance } from './scaleBar.ts'

test.each([
  [1500, '1.5 km'],
  [2000, '2 km'],
  [999.999, '1000 m'],
  [12.5, '12.5 m'],
  [0.5, '0.50 m'],
])('a bar of %d m', (metres, text) => {
  expect(formatScaleDistance(metres)).toBe(text)
})
