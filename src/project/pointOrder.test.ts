/*
 * Checks the order that `sortPoints` gives and the cycle that header taps go through. `sorted`
 * builds sparse rows, sorts them by a real column of the list and hands back the texts of the one
 * field that was filled.
 */
import { expect, test } from 'vitest'
import { makePointGrid } from './pointGrid.ts'
import { pointListColumns } from './pointList.ts'
import { nextPointOrder, sortPoints } from './pointOrder.ts'
import type { ProjectPointRow } from './pointRows.ts'

const columnOf = (name: string) =>
  pointListColumns.find((column) => column.name === name) ?? pointListColumns[0]

function sorted(name: string, values: string[], descending = false): string[] {
  // Ties a header to the row field its cell is read from; a column that a new case sorts by has to
  // be added here.
  const field = { Name: 'name', code: 'code', Ellipsoid_Height: 'altitude' }[name] as keyof ProjectPointRow
  const points = values.map(
    (value) => ({ latDeg: 35, lonDeg: 51, [field]: value }) as unknown as ProjectPointRow,
  )
  const order = { column: columnOf(name), descending }
  return sortPoints(points, order, makePointGrid(points, 'UTM39', undefined)).map((point) =>
    String(point[field]),
  )
}

test('points are ordered as people count, and those without a value stand last', () => {
  expect(sorted('Name', ['P10', 'B1', 'P2', '', 'P1', '7'])).toEqual(['7', 'B1', 'P1', 'P2', 'P10', ''])
  expect(sorted('Name', ['نقطه ۱۰', 'نقطه ۹', 'نقطه 8'])).toEqual(['نقطه 8', 'نقطه ۹', 'نقطه ۱۰'])
  // An empty text counts as the number 0, so the comparison stays numeric; the separate check for
  // empty texts puts it behind 1200.25.
  expect(sorted('Ellipsoid_Height', ['99.5', '', '1200.25', '-3'])).toEqual(['-3', '99.5', '1200.25', ''])
  expect(sorted('Ellipsoid_Height', ['99.5', '', '1200.25'], true)).toEqual(['1200.25', '99.5', ''])
})

test('a third tap on a header brings the stored order back', () => {
  const [id, name] = pointListColumns
  const up = nextPointOrder(undefined, id)
  const down = nextPointOrder(up, id)
  expect([up, down, nextPointOrder(down, id)]).toEqual([
    { column: id, descending: false },
    { column: id, descending: true },
    undefined,
  ])
  // Another column starts upwards, even after a descending order.
  expect(nextPointOrder(down, name)).toEqual({ column: name, descending: false })
})
