import { latin1 } from '../lineFramer.ts'

/** All numbers of the receiver's items are big-endian; offsets are bytes. */
export function dataView(data: Uint8Array): DataView {
  return new DataView(data.buffer, data.byteOffset, data.byteLength)
}

/** A text field of fixed size: it ends at its first zero byte or with the data. */
export function readChcText(data: Uint8Array, offset: number, size: number): string {
  const field = data.subarray(offset, offset + size)
  const end = field.indexOf(0)
  return latin1(end < 0 ? field : field.subarray(0, end)).trim()
}

export function uint8(value: number): Uint8Array {
  return Uint8Array.of(value)
}

export function uint16(value: number): Uint8Array {
  return Uint8Array.of(value >>> 8, value)
}

export function uint32(value: number): Uint8Array {
  return Uint8Array.of(value >>> 24, value >>> 16, value >>> 8, value)
}

export function float32(value: number): Uint8Array {
  const bytes = new Uint8Array(4)
  dataView(bytes).setFloat32(0, value)
  return bytes
}

export function float64(value: number): Uint8Array {
  const bytes = new Uint8Array(8)
  dataView(bytes).setFloat64(0, value)
  return bytes
}

export function zeros(count: number): Uint8Array {
  return new Uint8Array(count)
}

export function bytesToHex(bytes: Uint8Array): string {
  return Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
}

/** Undefined when the text is not made of whole pairs of hexadecimal digits. */
export function hexToBytes(text: string): Uint8Array | undefined {
  if (!/^([0-9a-f]{2})*$/i.test(text)) return undefined
  return Uint8Array.from(text.match(/../g) ?? [], (pair) => Number.parseInt(pair, 16))
}
