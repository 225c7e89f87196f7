export interface DbfField {
  /** At most 10 characters. */
  name: string
  /** C: text, N: number written as text. */
  type: 'C' | 'N'
  /** Bytes in each row. */
  length: number
  decimals?: number
}

const encoder = new TextEncoder()
const LONGEST_TEXT_BYTES = 254
const ROWS_IN_A_PIECE = 2000

/** Text columns as wide as their longest value; the format takes names of 10 characters and texts of 254 bytes. */
export function textFields(columns: readonly { name: string; values: readonly string[] }[]): DbfField[] {
  return columns.map(({ name, values }) => {
    let length = 1
    for (const value of values) {
      // A character has up to 3 bytes, so short ones need no counting.
      if (value.length * 3 > length) length = Math.max(length, encoder.encode(value).length)
    }
    return { name: name.slice(0, 10), type: 'C', length: Math.min(length, LONGEST_TEXT_BYTES) }
  })
}

/** A dBASE table in UTF-8, in pieces; its .cpg file says "UTF-8". */
export function* dbfPieces(
  fields: readonly DbfField[],
  rows: readonly unknown[],
  valuesOf: (index: number) => readonly string[],
): Generator<Uint8Array> {
  const rowLength = 1 + fields.reduce((sum, { length }) => sum + length, 0)
  yield dbfHeader(fields, rows.length, rowLength)
  for (let start = 0; start < rows.length; start += ROWS_IN_A_PIECE) {
    const end = Math.min(rows.length, start + ROWS_IN_A_PIECE)
    const piece = new Uint8Array((end - start) * rowLength).fill(0x20)
    for (let index = start; index < end; index++) {
      let offset = (index - start) * rowLength + 1
      const values = valuesOf(index)
      for (const [column, { type, length }] of fields.entries()) {
        const value = type === 'N' ? values[column].padStart(length) : values[column]
        // Whole characters only: what does not fit is left out.
        encoder.encodeInto(value, piece.subarray(offset, offset + length))
        offset += length
      }
    }
    yield piece
  }
  yield Uint8Array.of(0x1a)
}

function dbfHeader(fields: readonly DbfField[], rowCount: number, rowLength: number): Uint8Array {
  const length = 32 + fields.length * 32 + 1
  const bytes = new Uint8Array(length)
  const view = new DataView(bytes.buffer)
  const now = new Date()
  bytes.set([3, now.getFullYear() - 1900, now.getMonth() + 1, now.getDate()])
  view.setUint32(4, rowCount, true)
  view.setUint16(8, length, true)
  view.setUint16(10, rowLength, true)
  for (const [index, field] of fields.entries()) {
    const offset = 32 + index * 32
    encoder.encodeInto(field.name, bytes.subarray(offset, offset + 10))
    bytes[offset + 11] = field.type.charCodeAt(0)
    bytes[offset + 16] = field.length
    bytes[offset + 17] = field.decimals ?? 0
  }
  bytes[length - 1] = 0x0d
  return bytes
}
