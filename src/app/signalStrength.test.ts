/*
 * Checks both sides of each threshold, where the bar count changes.
 */
import { expect, test } from 'vitest'
import { signalBarCount } from './signalStrength.ts'

test('a signal fills one bar more from each level on', () => {
  expect([-60, -61, -70, -71, -80, -81].map(signalBarCount)).toEqual([4, 3, 3, 2, 2, 1])
})
