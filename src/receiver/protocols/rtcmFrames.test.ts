/*
 * Checks that the framer gives back the same four frames however the stream is cut, and that
 * noise, a stray preamble and a frame with a wrong CRC leave no trace in the result.
 */
import { expect, test } from 'vitest'
import { noiseBytes } from '../../../test/recordingHost.ts'
import { rtcmFrame } from '../../../test/rtcmFrame.ts'
import { joinBytes } from './bytes.ts'
import { rtcmFramer } from './rtcmFrames.ts'

const frame = (payloadLength: number) => rtcmFrame(noiseBytes(payloadLength))

test('good frames come out of a stream with noise, in pieces of any size', () => {
  const frames = [frame(20), frame(1023), frame(0), frame(300)]
  const damaged = frame(40)
  // One changed bit makes the CRC fail, so this frame is missing from `frames`.
  damaged[10] ^= 1
  // A stray preamble that promises a long frame must not swallow the good ones behind it.
  const stray = Uint8Array.of(0xd3, 0x01, 0xff)
  const stream = joinBytes([noiseBytes(50), frames[0], stray, frames[1], damaged, frames[2], frames[3]])
  // Pieces of 1 byte split even the header, while the last length hands over the whole stream at
  // once.
  for (const pieceLength of [1, 7, 512, stream.length]) {
    const framer = rtcmFramer()
    const found: Uint8Array[] = []
    for (let at = 0; at < stream.length; at += pieceLength) {
      found.push(...framer.push(stream.subarray(at, at + pieceLength)))
    }
    expect(found).toEqual(frames)
  }
})
