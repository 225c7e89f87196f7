import { expect, test } from 'vitest'
import { formatElapsedHms } from './dates.ts'

test.each([
  [3725.9, '01:02:05'],
  [360_000, '100:00:00'],
  // A receiver's clock can lie before the start of its recording.
  [-5, '00:00:00'],
])('%d seconds have passed: %s', (seconds, text) => {
  expect(formatElapsedHms(seconds)).toBe(text)
})
