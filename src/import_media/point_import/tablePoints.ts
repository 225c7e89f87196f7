/*
 * Converts the rows of a parsed table into points, following a reading that says which columns and
 * which system to use. Facts about whole columns, such as decimal signs and the kind of height,
 * are settled before the loop, and each row is then read by them. A row without usable coordinates
 * is logged and skipped, whereas an unreadable height costs only the height. Coordinates stay as
 * the file has them; the frame returned beside them says how to place them.
 */
import { shortestNumberText } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { attributeReader, columnsOf, firstCell, meansAttribute } from './attributeNames.ts'
import { cellNumber, decimalSigns } from './columnNumbers.ts'
import { type ImportLog, skipRow, tellUnreadHeight } from './importLog.ts'
import type { ImportTarget } from './importTarget.ts'
import type { FilePoint } from './placePoints.ts'
import { frameOfSystem, type PointFrame } from './pointFrames.ts'
import type { ParsedPointTable } from './pointTable.ts'
import { columnMapIsComplete, columnMapIsDistinct, type TableReading } from './tableColumns.ts'

/**
 * The points of a table; a row that holds none is told and left out. `isSimulated`: the file says that it holds points
 * of the demo receiver; where no column tells which, all count as such.
 */
export function convertImportedTableToPoints(
  table: ParsedPointTable,
  { columns, system }: TableReading,
  target: ImportTarget,
  log: ImportLog,
  isSimulated = false,
): { points: FilePoint[]; frame: PointFrame } {
  // Name, X and Y are required; a `zColumn` of -1 passes and gives points without heights.
  if (!columnMapIsComplete(columns)) throw new Error('Column mapping is incomplete')
  if (!columnMapIsDistinct(columns)) throw new Error('Name/X/Y/Z must be four different columns')
  const frame = frameOfSystem(system, target)

  const { header, rows, hasHeader } = table
  const { nameColumn, xColumn, yColumn, zColumn } = columns
  const orthometric = columnsOf(header, 'orthometricHeight')
  // The sign is settled per column, since a single cell such as "1,234" does not tell whether its
  // comma is a decimal sign. -1 stands for a column the table lacks.
  const [xSign, ySign, zSign, orthometricSign] = decimalSigns(rows, [
    xColumn,
    yColumn,
    zColumn,
    orthometric[0] ?? -1,
  ])
  const isEllipsoidal = meansAttribute(header[zColumn] ?? '', 'ellipsoidHeight')
  // A point without a name has its number for one.
  const names = [nameColumn, ...columnsOf(header, 'name', 'number')]
  // Index 4 is the fifth column. It is taken for a code only if there is no header to say
  // otherwise and no role has claimed it.
  const isCodeFifth = !hasHeader && !Object.values(columns).includes(4)
  // What is read as a number of the place tells nothing else: a "level" that is a height is no layer.
  const attributes = header.map((name, column) => ([xColumn, yColumn, zColumn].includes(column) ? '' : name))
  const attributesOf = attributeReader(isCodeFifth ? ['', '', '', '', 'code'] : attributes)
  // A column that tells which points are simulated outweighs the statement about the whole file.
  const areAllSimulated = isSimulated && columnsOf(header, 'simulated').length === 0
  if (areAllSimulated) log.warnings.push(allSimulated)
  const points: FilePoint[] = []
  for (const [index, cells] of rows.entries()) {
    const line = index + (hasHeader ? 2 : 1)
    // Only X and Y must be there: with X at 1 and Y at 2, three cells are enough, and a missing
    // height at the end does no harm.
    if (cells.length <= Math.max(xColumn, yColumn)) {
      skipRow(
        log,
        tr(
          `Line ${line}: expected ${header.length} columns, found ${cells.length} — skipped.`,
          `سطر ${line}: به‌جای ${header.length} ستون، ${cells.length} ستون دارد — رد شد.`,
        ),
      )
      continue
    }
    const [x, y] = [cellNumber(cells[xColumn], xSign), cellNumber(cells[yColumn], ySign)]
    // Compared with undefined because 0 is a valid coordinate.
    if (x === undefined || y === undefined) {
      skipRow(
        log,
        tr(
          `Line ${line}: invalid coordinates "${cells[xColumn]}", "${cells[yColumn]}" — skipped.`,
          `سطر ${line}: مختصات نامعتبر \u2068«${cells[xColumn]}»\u2069، \u2068«${cells[yColumn]}»\u2069 — رد شد.`,
        ),
      )
      continue
    }
    const height = cells[zColumn] ?? ''
    const heightM = cellNumber(height, zSign)
    // An empty cell means no height and passes silently; text such as "abc" is reported, and the
    // point is kept.
    if (heightM === undefined && height !== '')
      tellUnreadHeight(log, tr(`Line ${line}`, `سطر ${line}`), height)
    const orthometricM = cellNumber(firstCell(cells, orthometric), orthometricSign)
    // Order matters: the fields after the spreads replace attributes of the same name, and the
    // flag for the whole file is set after the row's own attributes.
    points.push({
      ...attributesOf(cells),
      ...(areAllSimulated && { simulated: true }),
      name: firstCell(cells, names),
      x,
      y,
      heightM,
      isEllipsoidal,
      orthometric_height: orthometricM === undefined ? '' : shortestNumberText(orthometricM),
      row: line,
    })
  }
  return { points, frame }
}

const allSimulated = tr(
  'The file warns of points that the demo receiver made, without saying which: all were marked as simulated.',
  'فایل هشدار می‌دهد که نقاطی از گیرنده نمایشی دارد ولی نمی‌گوید کدام‌اند: همه به‌عنوان شبیه‌سازی‌شده علامت خوردند.',
)
