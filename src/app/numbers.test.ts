import { expect, test } from 'vitest'
import { keepNumberSigns, readTypedNumber } from './numbers.ts'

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
