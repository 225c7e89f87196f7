import { joinBytes } from '../src/receiver/protocols/bytes.ts'
import { crc24q } from '../src/receiver/protocols/checksums.ts'

/** An RTCM 3 frame around any payload of up to 1023 bytes. */
export function rtcmFrame(payload: Uint8Array): Uint8Array {
  const body = joinBytes([Uint8Array.of(0xd3, payload.length >> 8, payload.length), payload])
  const crc = crc24q(body)
  return joinBytes([body, Uint8Array.of(crc >> 16, crc >> 8, crc)])
}
