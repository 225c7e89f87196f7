import { expect, test } from 'vitest'
import { formatByteSize, keepNumberSigns, readTypedNumber } from './numbers.ts'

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
])('a typed "%s" is read as %s', (text, value) => {
  expect(readTypedNumber(text)).toBe(value)
})

test('no decimal sign gets lost while a height is typed key by key', () => {
  for (const typed of ['1.8', '1,8', '1/8', '۱/۸', '۱٫۸']) {
    const shown = [...typed].reduce((before, key) => keepNumberSigns(before + key), '')
    expect(shown).toBe('1.8')
  }
})

test('the size of a file', () => {
  expect([1023, 1024, 1048575, 1048576].map((bytes) => formatByteSize(bytes))).toEqual([
    '1023 B',
    '1 KB',
    '1024 KB',
    '1.0 MB',
  ])
  expect(formatByteSize(1536, 1)).toBe('1.5 KB')
})
