import { toAsciiNumberText } from '../app/numbers.ts'
import type { PointExportGridContext } from './pointGrid.ts'
import type { PointListColumn } from './pointList.ts'
import type { ProjectPointRow } from './pointRows.ts'

/** By which column the point list is ordered; without one, points stand as they were stored. */
export interface PointOrder {
  column: PointListColumn
  descending: boolean
}

/** What a tap on a column's header does: up, down, and back to the stored order. */
export function nextPointOrder(
  order: PointOrder | undefined,
  column: PointListColumn,
): PointOrder | undefined {
  if (order?.column !== column) return { column, descending: false }
  return order.descending ? undefined : { column, descending: true }
}

/** Numbers by value, names as people count (P2 before P10); points without a text stand last either way. */
export function sortPoints(
  points: readonly ProjectPointRow[],
  order: PointOrder | undefined,
  grid: PointExportGridContext,
): readonly ProjectPointRow[] {
  if (!order) return points
  const { column, descending } = order
  const texts = points.map((point) => column.text(point, grid))
  const numbers = texts.map(Number)
  const compare = numbers.some(Number.isNaN)
    ? textComparison(texts)
    : (a: number, b: number) => numbers[a] - numbers[b]
  return points
    .map((_, index) => index)
    .sort((a, b) => {
      if (texts[a] === '' || texts[b] === '')
        return Number(texts[a] === '') - Number(texts[b] === '') || a - b
      return (descending ? compare(b, a) : compare(a, b)) || a - b
    })
    .map((index) => points[index])
}

/**
 * Of many thousand names most share a few beginnings: only these are compared as text, the numbers behind them
 * as numbers. That keeps the list quick.
 */
function textComparison(texts: readonly string[]): (a: number, b: number) => number {
  const parts = texts.map((text) => {
    const digits = /\p{Nd}*$/u.exec(text)?.[0] ?? ''
    return { start: text.slice(0, text.length - digits.length), number: Number(toAsciiNumberText(digits)) }
  })
  const { compare } = new Intl.Collator(['en', 'fa'], { numeric: true })
  const starts = [...new Set(parts.map(({ start }) => start))].sort(compare)
  const places = new Map(starts.map((start, index) => [start, index]))
  const ranks = parts.map(({ start }) => places.get(start) as number)
  return (a, b) => ranks[a] - ranks[b] || parts[a].number - parts[b].number
}
