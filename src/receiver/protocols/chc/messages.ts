import { joinBytes } from '../bytes.ts'
import { uint8, uint16, uint32 } from './binary.ts'
import { type ChcSettingItem, SEQUENCE_NUMBERS } from './frameSplitter.ts'

/** One request: what the receiver answers as a whole. */
export interface ChcMessage {
  /** Says whether the items are written or read, and of which group they are. */
  commandCode: number
  /** Comes back in the answer. */
  reference: number
  items: ChcSettingItem[]
}

/** The code that writes items of a group, by the high byte of their ids; the next higher code reads them. */
const writeCodes: Record<number, number> = {
  1: 2,
  3: 10,
  4: 14,
  7: 22,
  8: 18,
  10: 34,
  11: 38,
  17: 46,
  20: 42,
  21: 50,
  22: 54,
  23: 58,
}

export function readCodeOfItem(id: number): number | undefined {
  const writeCode = writeCodes[id >>> 8]
  return writeCode === undefined ? undefined : writeCode + 1
}

export function isWriteCode(code: number): boolean {
  return Object.values(writeCodes).includes(code)
}

export function chcItem(id: number, ...data: Uint8Array[]): ChcSettingItem {
  return { id, data: joinBytes(data) }
}

const ITEM_HEADER_SIZE = 4
const COMMAND_ITEM_SIZE = 6
/** The most that one item can carry when it is alone in its message: the message counts its items in 16 bits. */
export const LARGEST_ITEM = 0xffff - COMMAND_ITEM_SIZE - ITEM_HEADER_SIZE

/** Undefined when the items are too long for one message. */
export function buildChcMessage({ commandCode, reference, items }: ChcMessage): Uint8Array | undefined {
  const all = [chcItem(0x0001, uint16(commandCode)), ...items]
  const body = joinBytes(all.flatMap(({ id, data }) => [uint16(id), uint16(data.length), data]))
  if (body.length > 0xffff) return undefined
  return joinBytes([
    uint8(0x04),
    uint8(0x11),
    uint8(0),
    uint32(reference),
    uint32(1),
    uint16(body.length),
    body,
    Uint8Array.of(0, 0, 0, 0, 0x09, 0x24),
  ])
}

const LONGEST_CHUNK = 250

/** Cuts messages into the frames of the link. Their numbers go on over reconnects. */
export class ChcFrameEncoder {
  #sequence = 0

  encode(message: Uint8Array): Uint8Array {
    const frames: Uint8Array[] = []
    for (let start = 0; start < message.length; start += LONGEST_CHUNK) {
      const chunk = message.subarray(start, start + LONGEST_CHUNK)
      frames.push(Uint8Array.of(0x24, 0x24, 1, this.#sequence, chunk.length), chunk, Uint8Array.of(13, 10))
      this.#sequence = (this.#sequence + 1) % SEQUENCE_NUMBERS
    }
    return joinBytes(frames)
  }
}
