import { expect, test } from 'vitest'
import { readPickedFileAsText } from './textFiles.ts'

test.each([
  ['UTF-8 with a byte-order mark', [0xef, 0xbb, 0xbf, 0xd9, 0xbe, 0xd9, 0x84], 'پل'],
  ['Windows-1256', [0x81, 0xe1], 'پل'],
])('Persian text in %s', async (_, bytes, text) => {
  expect(await readPickedFileAsText(new Blob([new Uint8Array(bytes)]))).toBe(text)
})
