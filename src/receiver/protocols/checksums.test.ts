/*
 * Pins the five checksum functions to known results for one short text; two of them take its
 * encoded bytes instead of the string.
 */
import { expect, test } from 'vitest'
import { crc8Hex, crc24q, crc32Bzip2, crc32Log, nmeaChecksum } from './checksums.ts'

test('published check values of the text 123456789', () => {
  const text = '123456789'
  const bytes = new TextEncoder().encode(text)
  expect(nmeaChecksum(text)).toBe('31')
  expect(crc8Hex(text)).toBe('D0')
  expect(crc32Log(text)).toBe(0x2dfd2d88)
  expect(crc32Bzip2(bytes)).toBe(0xfc891918)
  expect(crc24q(bytes)).toBe(0xcde703)
})
