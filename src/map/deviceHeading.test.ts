/*
 * Checks declination and smoothing with fixed inputs, so neither a compass nor today's date plays
 * a part.
 */
import { expect, test } from 'vitest'
import { magneticDeclination, smoothHeading } from './deviceHeading.ts'

test('the compass of a device is led to true north', () => {
  // In Tehran the needle points some five degrees east of it.
  const date = new Date('2026-01-01')
  expect(magneticDeclination({ latDeg: 35.7, lonDeg: 51.4 }, date)).toBeCloseTo(5, 0)
})

test('a heading settles the short way round, quickly after a turn', () => {
  expect(smoothHeading(undefined, 90, 16)).toBe(90)
  // The turn is +2°, not −358°; with 100 ms to settle, 16 ms lead to about 359.3.
  const step = smoothHeading(359, 1, 16)
  expect(step > 359 && step < 360).toBe(true)
  expect(smoothHeading(1, 359, 1000)).toBeCloseTo(359, 3)
  expect(smoothHeading(10, 100, 50)).toBeCloseTo(100, 3)
})
