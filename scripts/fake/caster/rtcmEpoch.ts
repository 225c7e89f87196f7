import { geodeticToEcef } from '../../../src/geodesy/ecef.ts'
import { joinBytes } from '../../../src/receiver/protocols/bytes.ts'
import { rtcmFrame } from '../../../test/rtcmFrame.ts'
import { place } from '../epoch.ts'

/** The base stands 2.2 km north of the fake receivers. */
export const basePosition = {
  latDeg: place.latDeg + 0.02,
  lonDeg: place.lonDeg,
  heightM: place.heightM,
}
export const BASE_ID = 1234

type Field = [value: number, bits: number]

/** A payload from its fields, most significant bit first; negative values as two's complement. */
export function rtcmPayloadOf(fields: Field[]): Uint8Array {
  const bits = fields
    .map(([value, count]) =>
      BigInt.asUintN(count, BigInt(Math.round(value)))
        .toString(2)
        .padStart(count, '0'),
    )
    .join('')
  return Uint8Array.from(bits.match(/.{1,8}/g) ?? [], (byte) => Number.parseInt(byte.padEnd(8, '0'), 2))
}

/** Message 1006: the base's position and the height of its antenna. */
export function baseMessage(stationId = BASE_ID): Uint8Array {
  const [x, y, z] = geodeticToEcef(basePosition).map((metres) => metres * 10_000)
  return rtcmPayloadOf([
    [1006, 12],
    [stationId, 12],
    [0, 6 + 4],
    [x, 38],
    [0, 2],
    [y, 38],
    [0, 2],
    [z, 38],
    [15_000, 16],
  ])
}

/** An MSM message: every satellite on every signal. Its epoch field carries any number of up to 30 bits. */
export function msmMessage(
  type: number,
  epoch: number,
  satellites: number[],
  signalIds: number[],
): Uint8Array {
  const mask = (size: number, positions: number[]): Field[] =>
    Array.from({ length: size }, (_, index) => [positions.includes(index + 1) ? 1 : 0, 1])
  const cells = satellites.length * signalIds.length
  return rtcmPayloadOf([
    [type, 12],
    [BASE_ID, 12],
    [epoch, 30],
    [0, 19],
    ...mask(64, satellites),
    ...mask(32, signalIds),
    ...Array.from({ length: cells }, (): Field => [1, 1]),
    // Ranges and phases, about as long as real ones. Their bits are those of a frame's first byte.
    ...Array.from({ length: cells * 5 }, (): Field => [0xd3, 8]),
  ])
}

/** The corrections of one second; each brings its number, so that a lost or doubled one is noticed. */
export function rtcmEpoch(number: number): Uint8Array {
  const messages = [
    msmMessage(1074, number, [2, 5, 12, 25, 29], [2, 16]),
    msmMessage(1084, number, [1, 7, 24], [2]),
    msmMessage(1094, number, [4, 11, 36], [2, 15]),
    msmMessage(1124, number, [19, 22, 35, 44], [2, 14]),
  ]
  if (number % 5 === 0) messages.unshift(baseMessage())
  return joinBytes(messages.map(rtcmFrame))
}

/** The number in a frame of `rtcmEpoch`; undefined for the base's position. */
export function epochNumber(frame: Uint8Array): number | undefined {
  const payload = frame.subarray(3, -3)
  const type = (payload[0] << 4) | (payload[1] >> 4)
  if (type !== 1074) return undefined
  return ((payload[3] << 22) | (payload[4] << 14) | (payload[5] << 6) | (payload[6] >> 2)) >>> 0
}
