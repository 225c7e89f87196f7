/*
 * Checks when a value that the receiver tells counts as the one that was sent.
 */
import { expect, test } from 'vitest'
import { isHeldValue } from './heldValue.ts'

// "460.0500" matches 460.05, while "460" has too few decimals to be given any tolerance. The told
// 35.8 contradicts 35.7 for the same reason, but parts that are left out contradict nothing.
test.each([
  ['460.050', '460.0500', true],
  ['460.050', '460', false],
  ['3.50', '3.5', true],
  ['ROVER', 'rover', true],
  ['5', '0005', true],
  ['10', '5', false],
  // A position may come back with fewer digits, or only as the way in which it was set.
  [
    'REPEAT,51.3000000000000000|35.7000000000000000|1172.3000',
    'REPEAT,51.300000000|35.700000000|1172.300',
    true,
  ],
  ['REPEAT,51.3000000000000000|35.7000000000000000|1172.3000', 'REPEAT', true],
  ['REPEAT,51.3000000000000000|35.7000000000000000|1172.3000', 'REPEAT,51.3|35.8|1172.3', false],
  ['SINGLE', 'REPEAT', false],
  ['secret', '', true],
])('%s is held as %s: %s', (wanted, held, expected) => {
  expect(isHeldValue(wanted, held)).toBe(expected)
})

test('capitals count in names and passwords', () => {
  expect(isHeldValue('Site', 'SITE', true)).toBe(false)
  // The empty part after the bar is a password kept back, which passes even in an exact
  // comparison.
  expect(isHeldValue('ali|Secret', 'ali|', true)).toBe(true)
  expect(isHeldValue('ali|Secret', 'ali|secret', true)).toBe(false)
})
