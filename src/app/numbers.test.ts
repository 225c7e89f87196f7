import { expect, test } from 'vitest'
import {
  formatByteSize,
  numberFieldText,
  numberFromText,
  readTypedCoordinate,
  readTypedNumber,
  typedNumberProblem,
} from './numbers.ts'

test.each([
  ['1,8', 1.8],
  ['۱٫۸', 1.8],
  ['۱/۸', 1.8],
  ['-۰٫۵', -0.5],
  ['', null],
  // A fraction, thousands or a date: refused rather than guessed.
  ['1/8', undefined],
  ['1,234.5', undefined],
  ['۱۴۰۵/۱۰/۰۹', undefined],
  ['5.30597E+05', undefined],
])('a typed "%s" is read as %s', (text, value) => {
  expect(readTypedNumber(text)).toBe(value)
})

test('a field keeps what is typed key by key, whichever decimal sign the keyboard has', () => {
  const shown = (typed: string) => [...typed].reduce((before, key) => numberFieldText(before + key), '')
  for (const typed of ['1.8', '1,8', '1/8', '۱/۸', '۱٫۸']) expect(readTypedNumber(shown(typed))).toBe(1.8)
  expect(shown('5.30597E+05')).toBe('5.30597E+05')
})

test('a comma that may part thousands is refused in a coordinate, and both readings are named', () => {
  expect(typedNumberProblem('-۵۳۶،۱۸۷', true)).toMatchObject({
    en: expect.stringContaining('-536187 or -536.187?'),
  })
  expect(readTypedCoordinate('536,187')).toBeUndefined()
  expect(['536.187', '۵۳۶٫۱۸۷', '3950748,613', '0,125', '536,18'].map(readTypedCoordinate)).toEqual([
    536.187, 536.187, 3950748.613, 0.125, 536.18,
  ])
  expect(readTypedNumber('1,800')).toBe(1.8)
})

test('stored numbers may have an exponent', () => expect(numberFromText('1e-7')).toBe(1e-7))

test('the size of a file', () => {
  expect([1023, 1024, 1048575, 1048576].map((bytes) => formatByteSize(bytes))).toEqual([
    '1023 B',
    '1 KB',
    '1024 KB',
    '1.0 MB',
  ])
  expect(formatByteSize(1536, 1)).toBe('1.5 KB')
})
