import { ExplainedError } from '../../app/failureReason.ts'
import { shortened } from '../../app/fileNames.ts'
import { numberFromText, shortestNumberText } from '../../app/numbers.ts'
import { encodingLabel, textDecodingOf } from '../../app/textFiles.ts'
import { tr } from '../../app/texts.ts'

export interface DbfField {
  /** At most 10 bytes of UTF-8. */
  name: string
  /** C: text, N: number written as text, L: T or F, D: date as 20240305. */
  type: 'C' | 'N' | 'L' | 'D'
  /** Bytes in each row. */
  length: number
  decimals?: number
}

const encoder = new TextEncoder()
const NAME_BYTES = 10
export const LONGEST_TEXT_BYTES = 254
const ROWS_IN_A_PIECE = 2000

/**
 * The names of columns: letters and digits of any script stay, at most 10 bytes of them, and of several that come out
 * equal all but the first get a number.
 */
export function dbfColumnNames(names: readonly string[]): string[] {
  const used = new Set<string>()
  return names.map((name) => {
    const plain = name
      .normalize('NFC')
      // The joint of Persian compounds takes 3 bytes and says nothing here.
      .replaceAll('\u200c', '')
      .replace(/[^\p{L}\p{M}\p{N}_]/gu, '_')
    let column = shortened(plain, NAME_BYTES) || 'FIELD'
    for (let number = 1; used.has(column.toUpperCase()); number++) {
      column = shortened(plain || 'FIELD', NAME_BYTES - String(number).length) + number
    }
    used.add(column.toUpperCase())
    return column
  })
}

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
  if (Math.max(length, rowLength) > 0xffff) {
    throw new ExplainedError(tr('there are too many columns for a table', 'تعداد ستون‌ها برای جدول زیاد است'))
  }
  const bytes = new Uint8Array(length)
  const view = new DataView(bytes.buffer)
  const now = new Date()
  bytes.set([3, now.getFullYear() - 1900, now.getMonth() + 1, now.getDate()])
  view.setUint32(4, rowCount, true)
  view.setUint16(8, length, true)
  view.setUint16(10, rowLength, true)
  for (const [index, field] of fields.entries()) {
    const offset = 32 + index * 32
    encoder.encodeInto(field.name, bytes.subarray(offset, offset + NAME_BYTES))
    bytes[offset + 11] = field.type.charCodeAt(0)
    bytes[offset + 16] = field.length
    bytes[offset + 17] = field.decimals ?? 0
  }
  bytes[length - 1] = 0x0d
  return bytes
}

export interface DbfContent {
  names: string[]
  rows: DbfRow[]
}

/** A cell that holds no value of its column's type is empty. */
export interface DbfRow {
  cells: string[]
  isDeleted: boolean
}

/** Reads a table; `codePage` is what its .cpg file says. */
export function readDbfTable(bytes: Uint8Array, codePage?: string): DbfContent {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (bytes.length < 32) throw damagedTable('it has no header', 'سرآیند ندارد')
  if (bytes[0] !== 3) {
    const versions = `3, ${bytes[0]}`
    throw damagedTable(
      `DBF file version not supported: expected 3, got ${bytes[0]}`,
      `نسخه فایل DBF پشتیبانی نمی‌شود (\u2066${versions}\u2069)`,
    )
  }
  const count = view.getUint32(4, true)
  const headerLength = view.getUint16(8, true)
  const rowLength = view.getUint16(10, true)
  const fields: (Pick<DbfField, 'length'> & { name: Uint8Array; type: string; start: number })[] = []
  let start = 1
  for (let offset = 32; offset + 32 <= Math.min(headerLength, bytes.length); offset += 32) {
    if (bytes[offset] === 0x0d) break
    const name = bytes.subarray(offset, offset + 11)
    const end = name.indexOf(0)
    const length = bytes[offset + 16]
    const type = String.fromCharCode(bytes[offset + 11])
    fields.push({ name: end < 0 ? name : name.subarray(0, end), type, length, start })
    start += length
  }
  if (rowLength < start || headerLength + count * rowLength > bytes.length) {
    throw damagedTable('it is incomplete', 'ناقص است')
  }
  const cellOf = (index: number, field: { start: number; length: number }) => {
    const offset = headerLength + index * rowLength + field.start
    return bytes.subarray(offset, offset + field.length)
  }
  const decode = textDecodingOf(withoutCutLetters(), codePage)
  const ascii = new TextDecoder('latin1')

  /**
   * Long texts were cut at the width of their column, maybe within a letter: that says nothing of the code page. In a
   * table that names UTF-8, every column may have cut some.
   */
  function withoutCutLetters(): Uint8Array {
    const copy = bytes.slice(headerLength, headerLength + count * rowLength)
    const cutBytes = codePage && encodingLabel(codePage) === 'utf-8' ? 0 : LONGEST_TEXT_BYTES
    for (const field of fields) {
      if (field.type !== 'C' || field.length < cutBytes) continue
      for (let index = 0; index < count; index++) {
        const end = index * rowLength + field.start + field.length
        let last = end - 1
        while (last > end - 4 && (copy[last] & 0xc0) === 0x80) last--
        if (copy[last] >= 0xc0) copy.fill(0x20, last, end)
      }
    }
    return copy
  }

  function cellText(type: string, cell: Uint8Array): string {
    if (type === 'C')
      return decode(cell)
        .replace(/[\0\ufffd]/g, '')
        .trim()
    const text = ascii.decode(cell).replaceAll('\0', '').trim()
    if (type === 'D' || type === 'L') return text
    // The long numbers of parcels have more digits than a number can hold.
    if (type === 'N' && /^-?\d+$/.test(text)) return text
    const value = type === 'N' || type === 'F' ? numberFromText(text) : undefined
    return value === undefined ? '' : shortestNumberText(value)
  }

  const decodeName = textDecodingOf(bytes.subarray(32, headerLength), codePage)
  return {
    names: fields.map(({ name }) => decodeName(name).trim()),
    rows: Array.from({ length: count }, (_, index) => ({
      cells: fields.map((field) => cellText(field.type, cellOf(index, field))),
      isDeleted: bytes[headerLength + index * rowLength] === 0x2a,
    })),
  }
}

function damagedTable(en: string, fa: string): ExplainedError {
  return new ExplainedError(tr(`The .dbf cannot be read: ${en}`, `فایل \u2066.dbf\u2069 خوانده نشد: ${fa}`))
}
