/*
 * Checks the bytes of built frames, and that the splitter recovers payloads from streams with
 * noise, damage and arbitrary cuts. Each call of split uses a new splitter, so no bytes carry over
 * between cases.
 */
import { expect, test } from 'vitest'
import { LONGEST_PAYLOAD, raymandFrame, raymandFrameSplitter } from './frames.ts'

const text = (bytes: Uint8Array) => new TextDecoder().decode(bytes)
const bytes = (content: string) => new TextEncoder().encode(content)
const hex = (content: Uint8Array) => Buffer.from(content).toString('hex').toUpperCase()
const split = (...chunks: Uint8Array[]) => {
  const splitter = raymandFrameSplitter()
  return chunks.flatMap((chunk) => splitter.push(chunk)).map(text)
}

test('frames have the form that receivers expect', () => {
  expect(hex(raymandFrame(new Uint8Array(0)))).toBe('2452593200B1F7404B')
  // 200 needs two length bytes: its low seven bits with the top bit set give C8, the rest 01.
  expect(hex(raymandFrame(new Uint8Array(200)).subarray(4, 6))).toBe('C801')
})

test('payloads come out whole whatever lies between frames and however the stream is cut', () => {
  const damaged = raymandFrame(bytes('damaged'))
  damaged[8] ^= 1
  // These length bytes mean 65 + 62 * 128 = 8001, one above the limit.
  const tooLong = Uint8Array.from([...bytes('$RY2'), 0xc1, 0x3e])
  const stream = Buffer.concat([
    bytes('$GNGGA,1*00\r\n$SYNC$RY'),
    raymandFrame(bytes('one')),
    damaged,
    tooLong,
    raymandFrame(new Uint8Array(0)),
    bytes('$RY$R'),
    raymandFrame(bytes('x'.repeat(LONGEST_PAYLOAD))),
    raymandFrame(bytes('last')),
  ])
  const payloads = ['one', '', 'x'.repeat(LONGEST_PAYLOAD), 'last']
  expect(split(stream)).toEqual(payloads)
  expect(split(...Array.from(stream, (byte) => Uint8Array.of(byte)))).toEqual(payloads)
})

test('a frame inside one that was announced but never came is found', () => {
  const announced = Uint8Array.from([...bytes('$RY2'), 60])
  const frame = raymandFrame(bytes('live'))
  // The spaces complete the announced 60 bytes and checksum; only then does the check fail and the
  // search resume inside.
  expect(split(announced, frame, bytes(' '.repeat(60)))).toEqual(['live'])
})
