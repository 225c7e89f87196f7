import { joinBytes } from '../bytes.ts'
import { latin1, toBytes } from '../lineFramer.ts'
import { dataView, float32, uint8, uint16 } from './binary.ts'

/** Settings of a static recording in the receiver. The bytes without a known meaning go back as they came. */
export interface ChcStaticParams {
  leadByte: number
  /** 6 = 10 Hz, 7 = 5 Hz, 8 = 2 Hz, 9 = 1 Hz, 10 = 2 s, 11 = 5 s, 12 = 10 s, 13 = 15 s, 14 = 30 s, 15 = 60 s. */
  intervalCode: number
  elevationMaskDeg: number
  sessionMinutes: number
  stationName: string
  /** Up to the phase centre; single precision in the receiver. */
  antennaHeightM: number
  tailBytes: Uint8Array
}

export function decodeChcStaticParams(data: Uint8Array): ChcStaticParams | undefined {
  if (data.length < 9) return undefined
  const view = dataView(data)
  const nameEnd = 9 + view.getUint16(7)
  if (data.length < nameEnd + 4) return undefined
  return {
    leadByte: data[0],
    intervalCode: view.getUint16(1),
    elevationMaskDeg: view.getUint16(3),
    sessionMinutes: view.getUint16(5),
    stationName: latin1(data.subarray(9, nameEnd)),
    antennaHeightM: view.getFloat32(nameEnd),
    tailBytes: data.slice(nameEnd + 4),
  }
}

export function encodeChcStaticParams(params: ChcStaticParams): Uint8Array {
  const name = toBytes(params.stationName)
  return joinBytes([
    uint8(params.leadByte),
    uint16(params.intervalCode),
    uint16(params.elevationMaskDeg),
    uint16(params.sessionMinutes),
    uint16(name.length),
    name,
    float32(params.antennaHeightM),
    params.tailBytes,
  ])
}
