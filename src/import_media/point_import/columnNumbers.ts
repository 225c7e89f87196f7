import { numberFromText, toAsciiNumberText } from '../../app/numbers.ts'

export type Sign = '.' | ','

/**
 * Persian digits become 0 to 9; comma and point stay apart, which `toAsciiNumberText` makes equal. Only the hard blanks
 * of spreadsheets part thousands: between "12 3951234" there may be a delimiter. Most cells are plain already.
 */
function plainNumber(cell: string): string {
  if (/^[\d.,+-]*$/.test(cell)) return cell
  return cell
    .split(/([,.])/)
    .map((part) => (part === ',' || part === '.' ? part : toAsciiNumberText(part.replaceAll('٬', ''))))
    .join('')
    .replace(/[\u00a0\u202f]/g, '')
    .trim()
}

/** Thousands stand in groups, in some countries of two digits before the last three: "05.03.2024" is a date. */
const numberForm =
  /^[+-]?(?:\d+(?:[.,]\d+|\.)?|[.,]\d+|\d{1,3}([.,])(?:\d{2,3}\1)*\d{3}(?:(?!\1)[.,]\d+)?)(?:e[+-]?\d+)?$/i

export function isNumberCell(cell: string): boolean {
  return numberForm.test(plainNumber(cell))
}

/** The decimal sign that a number proves: "536,187" may mean both, "536,187.12" or "3,951,234" only one. */
function provenSign(cell: string): Sign | undefined {
  const signs = plainNumber(cell).replace(/[^.,]/g, '')
  if (signs === '') return undefined
  const last = signs.at(-1) as Sign
  const other = last === ',' ? '.' : ','
  if (signs.includes(other)) return last
  if (signs.length > 1) return other
  return /^[+-]?[1-9]\d{0,2}[.,]\d{3}$/.test(plainNumber(cell)) ? undefined : last
}

/**
 * The decimal sign of each column, so that "536,187" is read like the cells around it. A column that proves none has
 * that of the others, since one program wrote them all.
 */
export function decimalSigns(rows: readonly (readonly string[])[], columns: readonly number[]): Sign[] {
  const proven = columns.map((column) => columnSign(rows, column))
  const common = proven.find((sign) => sign !== undefined)
  return columns.map((column, index) => {
    const sign = proven[index] ?? common
    return sign ?? (rows.some((row) => row[column]?.includes(',')) ? ',' : '.')
  })
}

function columnSign(rows: readonly (readonly string[])[], column: number): Sign | undefined {
  for (const row of rows) {
    const cell = row[column]
    const sign = cell && isNumberCell(cell) ? provenSign(cell) : undefined
    if (sign) return sign
  }
}

/**
 * The number in a cell, where `columnSign` decides what the cell itself leaves open. Undefined where it holds none, or
 * one that has lost its last digits ("5.36E+05").
 */
export function cellNumber(cell: string, columnSign: Sign): number | undefined {
  if (cell === '') return undefined
  // Nearly all cells, ten times as quick.
  if (columnSign === '.' && /^-?\d+(\.\d+)?$/.test(cell)) return Number(cell)
  let plain = plainNumber(cell)
  if (!numberForm.test(plain)) return undefined
  const sign = provenSign(cell) ?? columnSign
  if (sign === ',') plain = plain.replaceAll('.', '').replace(',', '.')
  else if (plain.includes(',')) plain = plain.replaceAll(',', '')
  const [, decimals, exponent] = /\.?(\d*)e([+-]?\d+)$/i.exec(plain) ?? []
  if (Number(exponent) > 0 && decimals.length <= Number(exponent)) return undefined
  return numberFromText(plain)
}
