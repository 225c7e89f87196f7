/** Two upper-case hexadecimal digits. */
export function hexByte(value: number): string {
  return (value & 0xff).toString(16).toUpperCase().padStart(2, '0')
}

/** XOR of all character codes: the checksum of NMEA sentences, over the text between "$" and "*". */
export function nmeaChecksum(text: string): string {
  let sum = 0
  for (let i = 0; i < text.length; i++) sum ^= text.charCodeAt(i)
  return hexByte(sum)
}

/** "$" + text + "*" + checksum. */
export function wrapNmeaSentence(text: string): string {
  return `$${text}*${nmeaChecksum(text)}`
}

const crc8Table = Uint8Array.from({ length: 256 }, (_, byte) => {
  let crc = byte
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xe0 : crc >>> 1
  return crc
})

/** CRC-8/ROHC, the checksum of the "@" lines of the dotted-key dialect, "@" included. */
export function crc8Hex(text: string): string {
  let crc = 0xff
  for (let i = 0; i < text.length; i++) crc = crc8Table[(crc ^ text.charCodeAt(i)) & 0xff]
  return hexByte(crc)
}

const crc32Table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte
  for (let bit = 0; bit < 8; bit++) crc = crc & 1 ? (crc >>> 1) ^ 0xedb88320 : crc >>> 1
  return crc >>> 0
})

/** The CRC-32 behind "#...A" log lines: starts at 0, not inverted at the end. */
export function crc32Log(text: string): number {
  let crc = 0
  for (let i = 0; i < text.length; i++) crc = (crc >>> 8) ^ crc32Table[(crc ^ text.charCodeAt(i)) & 0xff]
  return crc >>> 0
}

const crc32BzipTable = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte << 24
  for (let bit = 0; bit < 8; bit++) crc = crc & 0x80000000 ? (crc << 1) ^ 0x04c11db7 : crc << 1
  return crc >>> 0
})

/** CRC-32/BZIP2, behind the frames of the Raymand receiver API. */
export function crc32Bzip2(bytes: Uint8Array): number {
  let crc = 0xffffffff
  for (const byte of bytes) crc = (crc << 8) ^ crc32BzipTable[((crc >>> 24) ^ byte) & 0xff]
  return ~crc >>> 0
}

const crc24Table = Uint32Array.from({ length: 256 }, (_, byte) => {
  let crc = byte << 16
  for (let bit = 0; bit < 8; bit++) crc = crc & 0x800000 ? (crc << 1) ^ 0x1864cfb : crc << 1
  return crc & 0xffffff
})

/** CRC-24Q, behind RTCM 3 frames. */
export function crc24q(bytes: Uint8Array): number {
  let crc = 0
  for (const byte of bytes) crc = ((crc << 8) & 0xffffff) ^ crc24Table[((crc >>> 16) ^ byte) & 0xff]
  return crc
}
