import { ByteQueue } from '../byteQueue.ts'
import { crc32Bzip2 } from '../checksums.ts'

/**
 * A frame: "$RY2", the payload's length as a varint, the payload, and the CRC-32 of length and payload with its
 * highest byte first. Receivers read at most two length bytes and refuse payloads above 8000 bytes.
 */
const MARKER = [0x24, 0x52, 0x59, 0x32]
export const LONGEST_PAYLOAD = 8000

export function raymandFrame(payload: Uint8Array): Uint8Array {
  const length =
    payload.length < 128 ? [payload.length] : [(payload.length & 0x7f) | 0x80, payload.length >> 7]
  const frame = new Uint8Array(MARKER.length + length.length + payload.length + 4)
  frame.set(MARKER)
  frame.set(length, MARKER.length)
  frame.set(payload, MARKER.length + length.length)
  const end = frame.length - 4
  new DataView(frame.buffer).setUint32(end, crc32Bzip2(frame.subarray(MARKER.length, end)))
  return frame
}

/** Cuts received bytes into payloads. What lies between frames, and frames that are damaged, is dropped. */
export function raymandFrameSplitter(): { push(bytes: Uint8Array): Uint8Array[]; reset(): void } {
  const queue = new ByteQueue()
  return {
    push(bytes) {
      queue.append(bytes)
      const waiting = queue.bytes
      const payloads: Uint8Array[] = []
      let at = 0
      for (;;) {
        const marker = findMarker(waiting, at)
        if (marker < 0) {
          // The last three bytes may be the beginning of a marker.
          at = Math.max(at, waiting.length - 3)
          break
        }
        const frame = readFrame(waiting, marker)
        at = frame === 'damaged' ? marker + 1 : frame === 'incomplete' ? marker : frame.end
        if (frame === 'incomplete') break
        if (frame !== 'damaged') payloads.push(frame.payload.slice())
      }
      queue.drop(at)
      return payloads
    },
    reset: () => queue.clear(),
  }
}

function findMarker(bytes: Uint8Array, from: number): number {
  for (let at = bytes.indexOf(MARKER[0], from); at >= 0; at = bytes.indexOf(MARKER[0], at + 1)) {
    if (MARKER.every((byte, i) => bytes[at + i] === byte)) return at
  }
  return -1
}

function readFrame(
  bytes: Uint8Array,
  marker: number,
): { payload: Uint8Array; end: number } | 'damaged' | 'incomplete' {
  const lengthAt = marker + MARKER.length
  const lengthBytes = bytes[lengthAt] < 128 ? 1 : 2
  if (bytes.length < lengthAt + lengthBytes) return 'incomplete'
  const length = (bytes[lengthAt] & 0x7f) | (lengthBytes === 2 ? (bytes[lengthAt + 1] & 0x7f) << 7 : 0)
  if (length > LONGEST_PAYLOAD) return 'damaged'
  const start = lengthAt + lengthBytes
  const crcAt = start + length
  if (bytes.length < crcAt + 4) return 'incomplete'
  const crc = new DataView(bytes.buffer, bytes.byteOffset + crcAt, 4).getUint32(0)
  if (crc !== crc32Bzip2(bytes.subarray(lengthAt, crcAt))) return 'damaged'
  return { payload: bytes.subarray(start, crcAt), end: crcAt + 4 }
}
