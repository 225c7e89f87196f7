/*
 * Checks how names become file names: what is replaced, cut or numbered.
 */
import { expect, test } from 'vitest'
import { distinctFileNames, safeFileName } from './fileNames.ts'

test.each([
  ['Site A/1', 'Site_A_1'],
  ['../../etc/passwd', 'etc_passwd'],
  ['شبکه آب، فاز ۲', 'شبکه_آب_فاز_۲'],
  ['خانه‌ها', 'خانه‌ها'],
  ['?!', 'layer'],
])('"%s" lies in a file named "%s"', (name, fileName) => {
  expect(safeFileName(name, 'layer')).toBe(fileName)
})

test('a long name is cut between letters', () => {
  // This letter takes two bytes in UTF-8, so 180 bytes hold 90.
  expect(safeFileName('ب'.repeat(200), 'layer')).toBe('ب'.repeat(90))
})

test('equal names get a number, also beside files that are there', () => {
  // "A b" becomes A_b, which equals a_b once case is ignored, hence the number.
  expect(distinctFileNames(['a/b', 'A b', 'لوله', '؟', '!'], 'layer', ['لوله'])).toEqual([
    'a_b',
    'A_b_2',
    'لوله_2',
    'layer',
    'layer_2',
  ])
})
