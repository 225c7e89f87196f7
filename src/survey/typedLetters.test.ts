import { expect, test } from 'vitest'
import { acceptTypedName } from './typedLetters.ts'

test.each([
  ['P1', '', 'P1'],
  ['۱۲', '', '12'],
  ['نقطه 1', '', '1'],
  // One character is corrected, the rest came from elsewhere.
  ['برج 5', 'برج 4', 'برج 5'],
  ['BM 9', 'BM 8', 'BM 9'],
  ['BM 8.', 'BM 8', 'BM 8'],
  ['۱3', '۱', '۱۳'],
])('"%s" typed over "%s" gives "%s"', (text, before, accepted) => {
  expect(acceptTypedName(text, before)).toBe(accepted)
})
