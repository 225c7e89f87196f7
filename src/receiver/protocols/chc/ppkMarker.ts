import { joinBytes } from '../bytes.ts'
import { uint8, uint32, zeros } from './binary.ts'
import { type ChcMessage, chcItem } from './messages.ts'

/** GNSS time of the position that a marker belongs to. */
export interface ChcGnssTime {
  week: number
  secondsOfWeek: number
}

export type ChcPpkMarker =
  | { kind: 'name'; name: string }
  | { kind: 'height'; antennaHeightM: number }
  | { kind: 'end'; epochs: number }

const kindCodes = { name: 6, end: 7, height: 12 }

/** The record counts its length in one byte. */
const LONGEST_NAME = 0xff - 39

/** A marker in the receiver's raw data. Unlike all else it is little-endian. Undefined when the name is too long. */
export function buildChcPpkMarkerMessage(marker: ChcPpkMarker, time: ChcGnssTime): ChcMessage | undefined {
  const content = markerContent(marker)
  if (!content) return undefined
  const body = joinBytes([
    Uint8Array.of(0x01, 0x0b, 0xf4, 0, kindCodes[marker.kind]),
    uint32(time.week).reverse(),
    littleFloat64(time.secondsOfWeek),
    zeros(24),
    content,
  ])
  body[3] = body.length - 4
  const sum = body.reduce((total, byte) => total + byte, 0)
  const record = joinBytes([body, Uint8Array.of(sum, sum >>> 8)])
  return {
    commandCode: 38,
    reference: 0x0b08,
    items: [chcItem(0x0b08, uint32(record.length), record)],
  }
}

function markerContent(marker: ChcPpkMarker): Uint8Array | undefined {
  switch (marker.kind) {
    case 'end':
      return uint32(marker.epochs).reverse()
    case 'height':
      return joinBytes([uint8(0), littleFloat64(marker.antennaHeightM), zeros(8)])
    case 'name': {
      const name = new TextEncoder().encode(marker.name)
      return name.length > LONGEST_NAME ? undefined : joinBytes([uint8(name.length), name, uint8(0)])
    }
  }
}

function littleFloat64(value: number): Uint8Array {
  const bytes = new Uint8Array(8)
  new DataView(bytes.buffer).setFloat64(0, value, true)
  return bytes
}
