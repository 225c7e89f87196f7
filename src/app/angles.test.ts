/*
 * Checks reading and writing of packed angles, in which the digits after the point are minutes and
 * seconds, and then that the two undo each other.
 */
import { expect, test } from 'vitest'
import { formatDegreesDmsWithHemisphere, formatDms, formatPackedDms, parsePackedDmsText } from './angles.ts'

// Missing digits count as zeros: 35.5 is 35°50'. 35.60 and 35.4475 are refused for their 60
// minutes and 75 seconds, and -0.3 keeps its sign although its degrees are 0.
test.each([
  ['35.4431', 35 + 44 / 60 + 31 / 3600],
  ['۳۵٫۴۴۳۱', 35 + 44 / 60 + 31 / 3600],
  ['35.5', 35 + 50 / 60],
  [' -0.3 ', -0.5],
  ['-35.4431', -(35 + 44 / 60 + 31 / 3600)],
  ['400', 400],
  ['35.60', undefined],
  ['35.4475', undefined],
  ['', undefined],
  ['abc', undefined],
  ['Infinity', undefined],
  ['1e21', undefined],
  ['1'.padEnd(30, '0'), undefined],
])('the packed angle "%s" reads as %s', (text, degrees) => {
  if (degrees === undefined) expect(parsePackedDmsText(text)).toBeUndefined()
  else expect(parsePackedDmsText(text)).toBeCloseTo(degrees, 9)
})

// 29.9999999999 lies far less than the last digit below 30, so its seconds round to 60 and must
// carry through to the degrees.
test.each([
  [35.742, '35.44312000', '35°44\'31.2000"', 'N35°44\'31.20"'],
  [51, '51.00000000', '51°00\'00.0000"', 'N51°00\'00.00"'],
  [-0.5, '-0.30000000', '-0°30\'00.0000"', 'S0°30\'00.00"'],
  [-0, '0.00000000', '0°00\'00.0000"', 'N0°00\'00.00"'],
  [0.1234, '0.07242400', '0°07\'24.2400"', 'N0°07\'24.24"'],
  [29.9999999999, '30.00000000', '30°00\'00.0000"', 'N30°00\'00.00"'],
  [35.6895, '35.41222000', '35°41\'22.2000"', 'N35°41\'22.20"'],
  [Number.POSITIVE_INFINITY, '', '—', '—'],
])('%s degrees are written with carried seconds and minutes', (degrees, packed, plain, withLetter) => {
  expect(formatPackedDms(degrees)).toBe(packed)
  expect(formatDegreesDmsWithHemisphere(degrees)).toBe(plain)
  expect(formatDms(degrees, 'N', 'S')).toBe(withLetter)
})

test('what is written packed reads back as the same angle', () => {
  for (let degrees = -180; degrees <= 180; degrees += 0.7331) {
    // Packed seconds have four decimals, so rounding costs up to 0.00005 seconds; the limit leaves
    // a little room for floating point.
    expect(Math.abs(parsePackedDmsText(formatPackedDms(degrees))! - degrees) * 3600).toBeLessThan(0.00006)
  }
})
