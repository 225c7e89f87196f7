/*
 * Checks `readCsvLines` on quoting, mixed line endings and empty fields.
 */
import { expect, test } from 'vitest'
import { readCsvLines } from './csv.ts'

test('delimited lines keep quoted delimiters and line breaks, and are not swallowed by an open quote', () => {
  // The quote before z cannot close the one before open, as no delimiter follows it.
  expect(readCsvLines('a,"b, ""c""\nd"\r\n5" pipe,\n"open,1\n\n"z"')).toEqual([
    ['a', 'b, "c"\nd'],
    ['5" pipe', ''],
    ['"open', '1'],
    [''],
    ['z'],
  ])
  expect(readCsvLines('1\t\tb c\t', '\t')).toEqual([['1', '', 'b c', '']])
})
