import { ByteQueue } from '../byteQueue.ts'
import { latin1 } from '../lineFramer.ts'

/**
 * The receiver's one byte stream mixes NMEA lines with binary frames. A frame is "$$", a flag (0 or 1), a sequence
 * number, a length up to 250, that many bytes, CR LF. The frames' contents joined give messages: 13 bytes of
 * header (04 11 first, the body's length last), the body, 4 bytes, 09 24.
 */
const DOLLAR = 0x24
const LONGEST_PAYLOAD = 250
const LONGEST_LINE = 512
/** Sequence numbers of frames with flag 1 run from 0 to 250. */
export const SEQUENCE_NUMBERS = 251

const HEADER_SIZE = 13
const TRAILER_SIZE = 6

/** One setting or status value of a message: all numbers in it are big-endian. */
export interface ChcSettingItem {
  id: number
  data: Uint8Array
}

/** What one piece of the stream held, in its order. */
export type ChcStreamPart = { line: string } | { items: ChcSettingItem[] }

export class ChcFrameSplitter {
  readonly #input = new ByteQueue()
  /** Contents of frames that do not make a whole message yet. */
  readonly #assembly = new ByteQueue()
  #lastSequence: number | undefined

  reset(): void {
    this.#input.clear()
    this.#assembly.clear()
    this.#lastSequence = undefined
  }

  splitChcStream(received: Uint8Array): ChcStreamPart[] {
    const parts: ChcStreamPart[] = []
    this.#input.append(received)
    const bytes = this.#input.bytes
    let position = 0
    while (position < bytes.length) {
      const step = this.#takePart(bytes, position, parts)
      if (step === 0) break
      position += step
    }
    this.#input.drop(position)
    return parts
  }

  /** The number of bytes dealt with at this position; 0 when more must come first. */
  #takePart(bytes: Uint8Array, position: number, parts: ChcStreamPart[]): number {
    if (bytes[position] !== DOLLAR) {
      const next = bytes.indexOf(DOLLAR, position)
      return (next < 0 ? bytes.length : next) - position
    }
    if (position + 1 === bytes.length) return 0
    return bytes[position + 1] === DOLLAR
      ? this.#takeFrame(bytes.subarray(position), parts)
      : takeLine(bytes.subarray(position, position + LONGEST_LINE + 1), parts)
  }

  #takeFrame(bytes: Uint8Array, parts: ChcStreamPart[]): number {
    if (bytes.length < 5) return 0
    const [, , flag, sequence, length] = bytes
    if (flag > 1) return 1
    if (length > LONGEST_PAYLOAD) return 2
    if (bytes.length < length + 7) return 0
    if (bytes[length + 5] !== 13 || bytes[length + 6] !== 10) return 2
    this.#appendChcChunk(flag, sequence, bytes.subarray(5, length + 5))
    for (let items = this.#nextMessage(); items; items = this.#nextMessage()) parts.push({ items })
    return length + 7
  }

  #appendChcChunk(flag: number, sequence: number, payload: Uint8Array): void {
    const last = this.#lastSequence
    const follows =
      flag === 1
        ? last === undefined || sequence === (last + 1) % SEQUENCE_NUMBERS
        : sequence !== 0 && last !== undefined && sequence === last + 1
    if (!follows) this.#assembly.clear()
    this.#lastSequence = sequence
    this.#assembly.append(payload)
  }

  /** The items of the next whole message; damaged messages are passed over. */
  #nextMessage(): ChcSettingItem[] | undefined {
    for (;;) {
      this.#assembly.drop(bytesBeforeMessage(this.#assembly.bytes))
      const bytes = this.#assembly.bytes
      if (bytes.length < HEADER_SIZE) return undefined
      const end = HEADER_SIZE + bytes[11] * 256 + bytes[12]
      const isWhole = bytes.length >= end + TRAILER_SIZE
      const endsWell = !isWhole || (bytes[end + 4] === 0x09 && bytes[end + 5] === 0x24)
      if (!endsWell || !itemsFit(bytes.subarray(HEADER_SIZE, end), end - HEADER_SIZE)) {
        this.#assembly.drop(2)
        continue
      }
      if (!isWhole) return undefined
      const items = parseChcItems(bytes.slice(HEADER_SIZE, end))
      this.#assembly.drop(end + TRAILER_SIZE)
      if (items) return items
    }
  }
}

/** A line is "$", printable characters and a line feed; a "$" within it begins anew. */
function takeLine(bytes: Uint8Array, parts: ChcStreamPart[]): number {
  for (let i = 1; i < bytes.length; i++) {
    const byte = bytes[i]
    if (byte === 10) {
      parts.push({ line: latin1(bytes.subarray(0, i)).trim() })
      return i + 1
    }
    if (byte === DOLLAR || (byte !== 13 && (byte < 0x20 || byte > 0x7e))) return i
  }
  return bytes.length > LONGEST_LINE ? bytes.length : 0
}

/** A last byte 04 may begin a message. */
function bytesBeforeMessage(bytes: Uint8Array): number {
  for (let i = bytes.indexOf(0x04); i >= 0; i = bytes.indexOf(0x04, i + 1)) {
    if (i + 1 === bytes.length || bytes[i + 1] === 0x11) return i
  }
  return bytes.length
}

/**
 * Whether the items that came so far stay within their body. A false start would otherwise hold up all messages
 * until the 64 kB that it may announce have come.
 */
function itemsFit(received: Uint8Array, bodySize: number): boolean {
  let offset = 0
  while (offset + 4 <= received.length) offset += 4 + received[offset + 2] * 256 + received[offset + 3]
  return offset <= bodySize
}

/** Undefined when the body does not split into whole items. */
export function parseChcItems(body: Uint8Array): ChcSettingItem[] | undefined {
  const items: ChcSettingItem[] = []
  let offset = 0
  while (offset + 4 <= body.length) {
    const end = offset + 4 + body[offset + 2] * 256 + body[offset + 3]
    if (end > body.length) return undefined
    items.push({ id: body[offset] * 256 + body[offset + 1], data: body.subarray(offset + 4, end) })
    offset = end
  }
  return offset === body.length ? items : undefined
}
