import { joinBytes } from './bytes.ts'
import { crc24q } from './checksums.ts'

const PREAMBLE = 0xd3
/** Header of 3 bytes, up to 1023 bytes of payload, CRC of 3 bytes. */
const HEADER_AND_CRC = 6

/**
 * Cuts complete RTCM 3 frames (header, payload and CRC) out of a stream that comes in pieces of any size.
 * Bytes between frames and frames with a wrong CRC are left out.
 */
export function rtcmFramer(): { push(bytes: Uint8Array): Uint8Array[]; reset(): void } {
  let rest = new Uint8Array(0)
  return {
    push(bytes) {
      const buffer = new Uint8Array(rest.length + bytes.length)
      buffer.set(rest)
      buffer.set(bytes, rest.length)
      const frames: Uint8Array[] = []
      let at = buffer.indexOf(PREAMBLE)
      while (at >= 0 && at + 3 <= buffer.length) {
        // The six bits before the length are always 0: most stray preambles end here.
        const length = buffer[at + 1] & 0xfc ? 0 : ((buffer[at + 1] << 8) | buffer[at + 2]) + HEADER_AND_CRC
        if (at + length > buffer.length) break
        const frame = buffer.subarray(at, at + length)
        const good = length > 0 && crc24q(frame.subarray(0, -3)) === crcOf(frame)
        if (good) frames.push(frame)
        at = buffer.indexOf(PREAMBLE, at + (good ? length : 1))
      }
      rest = at < 0 ? new Uint8Array(0) : buffer.slice(at)
      return frames
    },
    reset() {
      rest = new Uint8Array(0)
    },
  }
}

/** Joins frames to blocks that are no longer than a receiver can take at once. */
export function rtcmBlocks(frames: Uint8Array[], longestBlock: number): Uint8Array[] {
  const blocks: Uint8Array[][] = []
  let length = longestBlock
  for (const frame of frames) {
    if (length + frame.length > longestBlock) {
      blocks.push([])
      length = 0
    }
    blocks.at(-1)!.push(frame)
    length += frame.length
  }
  return blocks.map(joinBytes)
}

function crcOf(frame: Uint8Array): number {
  const [high, middle, low] = frame.subarray(-3)
  return (high << 16) | (middle << 8) | low
}
