import type { GeodeticPosition } from '../geodesy/coordinates.ts'
import { ecefToGeodeticWgs84 } from '../geodesy/ecef.ts'

/** Where the base's antenna stands, from message 1005 or 1006. */
export interface RtcmBasePosition extends GeodeticPosition {
  messageType: number
  stationId: number
  /** Above the mark; 1005 does not tell it and counts as 0. */
  antennaHeightM: number
}

/** What an MSM message observed. */
export interface RtcmMsmSummary {
  constellation: string
  /** 1 to 64, ascending. */
  satellites: number[]
  /** How many satellites were observed on a signal, by its RINEX code such as "1C". */
  signalCounts: Map<string, number>
}

/** The message in a frame, without the frame's header and checksum. */
export function rtcmPayload(frame: Uint8Array): Uint8Array {
  return frame.subarray(3, -3)
}

/** Undefined for a payload that is too short to hold a type. */
export function rtcmMessageType(payload: Uint8Array): number | undefined {
  return payload.length < 2 ? undefined : bitReader(payload).unsigned(12)
}

/** Undefined for other messages. */
export function rtcmBasePosition(payload: Uint8Array): RtcmBasePosition | undefined {
  const messageType = rtcmMessageType(payload)
  if ((messageType !== 1005 && messageType !== 1006) || payload.length <= 18) return undefined
  const bits = bitReader(payload)
  bits.skip(12)
  const stationId = bits.unsigned(12)
  // The year of the frame, and which systems the base observes.
  bits.skip(6 + 4)
  const x = bits.signed(38)
  bits.skip(2)
  const y = bits.signed(38)
  bits.skip(2)
  const z = bits.signed(38)
  const antennaHeight = messageType === 1006 ? bits.unsigned(16) : 0
  const position = ecefToGeodeticWgs84(x / 10_000, y / 10_000, z / 10_000)
  return position && { ...position, messageType, stationId, antennaHeightM: antennaHeight / 10_000 }
}

/** What the operator of the base tells in message 1029; '' for other messages. */
export function rtcmText(payload: Uint8Array): string {
  if (rtcmMessageType(payload) !== 1029 || payload.length <= 9) return ''
  const length = payload[8]
  return payload.length < length + 9 ? '' : new TextDecoder().decode(payload.subarray(9, 9 + length)).trim()
}

/** Undefined for other messages, and for more cells than the message may hold. */
export function summariseMsm(payload: Uint8Array): RtcmMsmSummary | undefined {
  const messageType = rtcmMessageType(payload) ?? 0
  const system = signals[Math.floor(messageType / 10)]
  const level = messageType % 10
  if (!system || level < 1 || level > 7) return undefined
  const bits = bitReader(payload)
  bits.skip(12 + 61)
  const satellites = bits.positions(64)
  const signalIds = bits.positions(32)
  if (satellites.length * signalIds.length > 64) return undefined
  const cells = satellites.map(() => signalIds.map(() => bits.unsigned(1)))
  if (bits.isBeyondEnd()) return undefined
  const signalCounts = new Map<string, number>()
  for (const [index, id] of signalIds.entries()) {
    const code = system.codes[id]
    const count = cells.reduce((sum, cell) => sum + cell[index], 0)
    if (code && count > 0) signalCounts.set(code, (signalCounts.get(code) ?? 0) + count)
  }
  return { constellation: system.name, satellites, signalCounts }
}

/** Most significant bit first; bits beyond the end are 0. */
function bitReader(bytes: Uint8Array) {
  let at = 0
  function unsigned(count: number): number {
    let value = 0
    // 38 bits are too many for shifts.
    for (; count > 0; count--, at++) value = value * 2 + (((bytes[at >> 3] ?? 0) >> (7 - (at & 7))) & 1)
    return value
  }
  return {
    unsigned,
    signed(count: number): number {
      const value = unsigned(count)
      return value >= 2 ** (count - 1) ? value - 2 ** count : value
    },
    /** Which bits of a mask are set, counted from 1. */
    positions: (count: number) =>
      Array.from({ length: count }, (_, index) => (unsigned(1) ? index + 1 : 0)).filter(Boolean),
    skip(count: number): void {
      at += count
    },
    isBeyondEnd: () => at > bytes.length * 8,
  }
}

/** The signal tables of RTCM 10403.3 with its BeiDou amendment, by the tens of the message type. */
const signals: Record<number, { name: string; codes: Record<number, string> }> = {
  107: {
    name: 'GPS',
    codes: signalCodes(
      '2:1C 3:1P 4:1W 8:2C 9:2P 10:2W 15:2S 16:2L 17:2X 22:5I 23:5Q 24:5X 30:1S 31:1L 32:1X',
    ),
  },
  108: { name: 'GLO', codes: signalCodes('2:1C 3:1P 8:2C 9:2P') },
  109: {
    name: 'GAL',
    codes: signalCodes(
      '2:1C 3:1A 4:1B 5:1X 6:1Z 8:6C 9:6A 10:6B 11:6X 12:6Z 14:7I 15:7Q 16:7X 18:8I 19:8Q 20:8X 22:5I 23:5Q 24:5X',
    ),
  },
  110: { name: 'SBAS', codes: signalCodes('2:1C 22:5I 23:5Q 24:5X') },
  111: {
    name: 'QZSS',
    codes: signalCodes('2:1C 9:6S 10:6L 11:6X 15:2S 16:2L 17:2X 22:5I 23:5Q 24:5X 30:1S 31:1L 32:1X'),
  },
  112: {
    name: 'BDS',
    codes: signalCodes(
      '2:2I 3:2Q 4:2X 8:6I 9:6Q 10:6X 14:7I 15:7Q 16:7X 22:5D 23:5P 24:5X 25:7D 30:1D 31:1P 32:1X',
    ),
  },
  113: { name: 'NavIC', codes: signalCodes('22:5A') },
}

function signalCodes(table: string): Record<number, string> {
  return Object.fromEntries(table.split(' ').map((entry) => entry.split(':')))
}
