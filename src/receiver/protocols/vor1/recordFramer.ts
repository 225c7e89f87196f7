import { ByteQueue } from '../byteQueue.ts'
import { toBytes } from '../lineFramer.ts'

/** Raw observations of a static recording, as the receiver streams them. */
export interface StaticRawRecord {
  /** Counts up from record to record: a gap means lost records. */
  number: number
  payload: Uint8Array
}

/**
 * Records stand within the text: "$sta-s," number "," length "," and as many bytes as the length says. All other
 * bytes are text.
 */
export type StreamPart = { text: Uint8Array } | { record: StaticRawRecord }

const MARKER = toBytes('$sta-s,')
const COMMA = 0x2c
const LONGEST_FIELD = 9
const LONGEST_PAYLOAD = 65_535

export class DecimalRecordFramer {
  readonly #buffer = new ByteQueue()

  reset(): void {
    this.#buffer.clear()
  }

  push(received: Uint8Array): StreamPart[] {
    const parts: StreamPart[] = []
    this.#buffer.append(received)
    for (;;) {
      const bytes = this.#buffer.bytes
      const marker = findRecordMarker(bytes)
      const textLength = marker < 0 ? bytes.length - partialRecordMarkerLength(bytes) : marker
      if (textLength > 0) parts.push({ text: bytes.slice(0, textLength) })
      this.#buffer.drop(textLength)
      if (marker < 0) return parts
      const taken = readDecimalFramedRecord(this.#buffer.bytes)
      if (!taken) return parts
      if (taken.record) parts.push({ record: taken.record })
      this.#buffer.drop(taken.length)
    }
  }
}

/** The record at the front of the buffer, or only the length of its damaged header; undefined: more must come. */
function readDecimalFramedRecord(
  bytes: Uint8Array,
): { record?: StaticRawRecord; length: number } | undefined {
  const fields: number[] = []
  let offset = MARKER.length
  while (fields.length < 2) {
    const start = offset
    let value = 0
    while (offset - start < LONGEST_FIELD && bytes[offset] >= 0x30 && bytes[offset] <= 0x39) {
      value = value * 10 + bytes[offset++] - 0x30
    }
    if (offset === bytes.length) return undefined
    if (offset === start || bytes[offset] !== COMMA) return { length: offset }
    fields.push(value)
    offset++
  }
  const [number, length] = fields
  if (length < 1 || length > LONGEST_PAYLOAD) return { length: offset }
  const end = offset + length
  return bytes.length < end
    ? undefined
    : { record: { number, payload: bytes.slice(offset, end) }, length: end }
}

function findRecordMarker(bytes: Uint8Array): number {
  for (let i = bytes.indexOf(MARKER[0]); i >= 0; i = bytes.indexOf(MARKER[0], i + 1)) {
    if (i + MARKER.length > bytes.length) return -1
    if (MARKER.every((byte, k) => bytes[i + k] === byte)) return i
  }
  return -1
}

/** How many bytes at the end may begin a marker. */
function partialRecordMarkerLength(bytes: Uint8Array): number {
  const start = bytes.lastIndexOf(MARKER[0])
  const length = bytes.length - start
  if (start < 0 || length >= MARKER.length) return 0
  return bytes.subarray(start).every((byte, k) => byte === MARKER[k]) ? length : 0
}
