/*
 * Feeds byte streams to the line framer in pieces and checks which lines come out.
 */
import { expect, test } from 'vitest'
import { lineFramer, toBytes } from './lineFramer.ts'

test('lines come whole, whatever the pieces and line ends', () => {
  const stream = toBytes('$A,1\r\n\r\n  $B,\u0080\u00e9\u00ff \n$C\r\r\nrest')
  for (const length of [1, 3, stream.length]) {
    const framer = lineFramer()
    const lines: string[] = []
    for (let at = 0; at < stream.length; at += length)
      lines.push(...framer.push(stream.subarray(at, at + length)))
    expect(lines).toEqual(['$A,1', '$B,\u0080\u00e9\u00ff', '$C'])
  }
})

test('an endless line is dropped, and the next one is read', () => {
  const framer = lineFramer()
  // 100,000 bytes without a line end pass the limit of 65,536 at the 66th piece; from then on
  // everything up to the next "\n" is skipped.
  for (let i = 0; i < 100; i++) expect(framer.push(new Uint8Array(1000).fill(65))).toEqual([])
  expect(framer.push(toBytes('tail of it\n$A\n'))).toEqual(['$A'])
})
