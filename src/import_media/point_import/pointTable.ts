import { readCsvLines } from '../../app/csv.ts'
import { isNumberCell } from './columnNumbers.ts'

/** In the order in which they are preferred where several are as frequent. */
export const importDelimiters = { comma: ',', semicolon: ';', tab: '\t', space: ' ' } as const
export type ImportDelimiter = keyof typeof importDelimiters

/** A point list as text: from a file, or from an instrument. */
export interface ParsedPointTable {
  /** The names of the columns; their numbers where the file names none. */
  header: string[]
  rows: string[][]
  delimiter: ImportDelimiter
  hasHeader: boolean
}

/** What decides the delimiter lies in the first lines of a file. */
const SAMPLE_LENGTH = 50_000

/**
 * The delimiter that makes points of most lines: three cells, two of them numbers. Of several, the one that makes most
 * numbers, since a decimal comma cuts them in two. Where none does, the one that is most frequent in the first line.
 */
export function detectImportDelimiter(text: string): ImportDelimiter {
  const sample = firstLines(text)
  const names = Object.keys(importDelimiters) as ImportDelimiter[]
  const found = (['tab', 'semicolon', 'comma', 'space'] as const).map((name) => {
    const points = splitLines(sample, name).filter((cells) => cells.length >= 3 && isPointLine(cells))
    return { name, points: points.length, numbers: points.flat().filter(isNumberCell).length }
  })
  const [best] = found.sort((a, b) => b.points - a.points || b.numbers - a.numbers)
  if (best.points > 0) return best.name
  const first = sample.split(/\r\n|\r|\n/).find((line) => line.trim() !== '') ?? ''
  const counts = names.map((name) =>
    name === 'space' ? first.split(/ +/).length : first.split(importDelimiters[name]).length,
  )
  return names[counts.indexOf(Math.max(...counts))]
}

function firstLines(text: string): string {
  const end = text.length > SAMPLE_LENGTH ? text.lastIndexOf('\n', SAMPLE_LENGTH) + 1 : 0
  return text.slice(0, end || SAMPLE_LENGTH)
}

/** The beginning of a table, and how many rows it has: of a long one, as many as there are lines. */
export function previewPointTable(
  text: string,
  delimiter: ImportDelimiter,
): { table: ParsedPointTable; rowCount: number } {
  const first = firstLines(text)
  const table = parsePointTable(first, delimiter)
  const line = /^[ \t]*[^#\s]/gm
  line.lastIndex = first.length
  let rowCount = table.rows.length
  while (line.test(text)) rowCount++
  return { table, rowCount }
}

export function parsePointTable(text: string, delimiter: ImportDelimiter): ParsedPointTable {
  const all = splitLines(text, delimiter)
  // A title may stand above the names of the columns.
  const start = all.findIndex((cells) => isPointLine(cells) || cells.filter(Boolean).length >= 3)
  const lines = start > 0 ? all.slice(start) : all
  const hasHeader = lines.length > 0 && !isPointLine(lines[0])
  const rows = hasHeader ? lines.slice(1) : lines
  // Between blanks, "Point Name" is one name, but two cells: the names then stand beside their columns.
  const longest = Math.max(0, ...rows.slice(0, 100).map(({ length }) => length))
  const isShifted = delimiter === 'space' && rows.length > 0 && longest < lines[0].length
  const names = hasHeader && !isShifted ? lines[0] : []
  // Columns without a name are called by their number. The first point may have no height.
  const width = Math.max(names.length, longest)
  const header = Array.from({ length: width }, (_, index) => names[index] ?? String(index + 1))
  return { header, rows, delimiter, hasHeader }
}

/** A line with two numbers is a point, no names of columns. */
function isPointLine(cells: readonly string[]): boolean {
  return cells.filter(isNumberCell).length >= 2
}

/** What our own exports say in the comments above the points. */
export function readTableRemarks(text: string): { isSimulated: boolean; isPlainUtm: boolean } {
  const comments = /^(?:[ \t]*(?:#.*)?(?:\r\n|\r|\n))*/.exec(text.slice(0, SAMPLE_LENGTH))?.[0] ?? ''
  return {
    isSimulated: /^# WARNING: .*\s+#.*simulator/m.test(comments),
    isPlainUtm: comments.includes('EL/NL/ZL are local site coordinates'),
  }
}

/**
 * Points whose names begin with "#" look like comments, and would be lost without a word: how many have a number in
 * each of these columns.
 */
export function countCommentedPoints(
  text: string,
  delimiter: ImportDelimiter,
  columns: readonly number[],
): number {
  const comments = [...text.matchAll(/^[ \t]*#(.*)$/gm)].map(([, comment]) => comment)
  return splitLines(comments.join('\n'), delimiter).filter((cells) =>
    columns.every((column) => isNumberCell(cells[column] ?? '')),
  ).length
}

/** The lines without blank ones and comments, cut into their cells. */
function splitLines(text: string, delimiter: ImportDelimiter): string[][] {
  const isSpaced = delimiter === 'space'
  const source = isSpaced ? text.replace(/^[ \t]+|[ \t]+$/gm, '').replace(/[ \t]+/g, ' ') : text
  const lines = readCsvLines(source, importDelimiters[delimiter], true)
  for (const cells of lines) {
    for (const [index, cell] of cells.entries()) {
      // Our own files have "_" where a blank would part two cells from each other.
      cells[index] = isSpaced && cell === '_' ? '' : cell.trim()
    }
  }
  return lines.filter((cells) => cells.some((cell) => cell !== ''))
}
