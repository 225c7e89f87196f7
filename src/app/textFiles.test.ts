/*
 * Checks `decodeTextFile` on short byte sequences, one for each way an encoding is found, and then
 * that `textDecodingOf` decides once for a whole file.
 */
import { expect, test } from 'vitest'
import { decodeTextFile, textDecodingOf } from './textFiles.ts'

const utf8 = (text: string) => new TextEncoder().encode(text)

// Columns: case name, file bytes, expected text and, where given, the encoding that the file
// names.
test.each<[string, number[] | Uint8Array, string, string?]>([
  ['UTF-8 with a byte-order mark', [0xef, 0xbb, 0xbf, 0xd9, 0xbe, 0xd9, 0x84], 'پل'],
  ['UTF-8 that names another encoding', utf8('پل'), 'پل', 'windows-1252'],
  ['UTF-8 cut within its last letter', utf8('پل چ').subarray(0, -1), 'پل \uFFFD'],
  ['UTF-16 of a spreadsheet', [0xff, 0xfe, 0x7e, 0x06, 0x44, 0x06], 'پل'],
  ['Windows-1256', [0x81, 0xe1], 'پل'],
  ['Windows-1256 after plain letters', [0x41, 0xc7], 'Aا'],
  ['Windows-1256 with letters that it has in Arabic only', [0xdf, 0xed], 'کی'],
  ['a named code page', [0xe9], 'é', 'ANSI 1252'],
  ['a code page that browsers do not know', [0x81, 0xe1], 'پل', 'OEM 720'],
  ['a file that calls itself UTF-8 and is not', [0x81, 0xe1], 'پل', '65001'],
])('text in %s', (_, bytes, text, named) => {
  expect(decodeTextFile(new Uint8Array(bytes), named)).toBe(text)
})

test('a short word is read like the file that it stands in', () => {
  // Valid as UTF-8 (U+01C1) and as Windows-1256.
  const word = new Uint8Array([0xc7, 0x81])
  expect(textDecodingOf(word)(word)).toBe('ǁ')
  // 0xe1 followed by a space isn't valid UTF-8, so Windows-1256 is chosen.
  expect(textDecodingOf(new Uint8Array([...word, 0x20, 0xe1, 0x20]))(word)).toBe('اپ')
})
