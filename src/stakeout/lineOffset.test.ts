/*
 * Checks moving a line sideways and finding the nearest place on it, in plain grid metres. Lines
 * are written as pairs of east and north, turned into grid positions, moved, and then either
 * measured against a place or read back as vertices.
 */
import { expect, test } from 'vitest'
import type { GridPosition } from '../geodesy/coordinates.ts'
import { offsetPolylineSideways, offsetToPolyline, polylineVertices } from './lineOffset.ts'

type Place = [eastM: number, northM: number]

const grid = ([eastM, northM]: Place): GridPosition => ({ eastM, northM })

const straight: Place[] = [
  [0, 0],
  [0, 100],
]
const bend: Place[] = [
  [0, 0],
  [10, 0],
  [10, -10],
]
const longBend: Place[] = [
  [0, 0],
  [100, 0],
  [100, -100],
]
/**
 * It runs counterclockwise, so its right side is the outside and an offset above 0 makes it
 * larger.
 */
const ring: Place[] = [
  [0, 0],
  [10, 0],
  [10, 10],
  [0, 10],
  [0, 0],
]

// Expected are the distance, the side and the station. On the moved `longBend` the last case at
// its end reads 200, although the moved line is only 98 + 98 = 196 m long. At (15, 0) beside
// `bend` the first segment points straight at the place, so the second one decides for left.
test.each<[what: string, line: Place[], offsetM: number, place: Place, expected: [number, string?, number?]]>(
  [
    ['west of a line to the north', straight, 0, [-1, 40], [1, 'left', 40]],
    ['on the line', straight, 0, [0, 40], [0, undefined, 40]],
    ['on its extension before the start', straight, 0, [0, -3], [0, undefined, -3]],
    ['beside its extension beyond the end', straight, 0, [2, 104], [2, 'right', 104]],
    ['outside an inner corner', bend, 0, [15, 0], [5, 'left', 10]],
    ['inside it, equally near to both segments', bend, 0, [8, -2], [2, 'right', 8]],
    ['behind the closing corner of a ring', ring, 0, [-5, 0], [5, 'right', 0]],
    ['beside the moved closing corner of a ring', ring, 2, [-2, -5], [3, 'right', 0]],
    [
      'beyond the end of a moved line: stations stay those of the axis',
      longBend,
      2,
      [98, -100],
      [0, undefined, 200],
    ],
    ['at a corner moved outwards', longBend, -2, [102, 2], [0, undefined, 100]],
    [
      'two points in one place',
      [
        [3, 3],
        [3, 3],
      ],
      0,
      [3, 7],
      [4, undefined, 0],
    ],
  ],
)('%s', (_what, line, offsetM, place, [distanceM, side, stationM]) => {
  const result = offsetToPolyline(offsetPolylineSideways(line.map(grid), offsetM), grid(place))
  expect(result.distanceToLineM).toBeCloseTo(distanceM, 9)
  expect(result.side).toBe(side)
  expect(result.stationM).toBeCloseTo(stationM ?? 0, 9)
})

test('a moved line keeps its offset at every corner', () => {
  // Rounding can leave -0, which `toEqual` tells apart from 0; adding 0 turns it into 0.
  const moved = (line: Place[], offsetM: number) =>
    polylineVertices(offsetPolylineSideways(line.map(grid), offsetM)).map(({ eastM, northM }) => [
      Number(eastM.toFixed(3)) + 0,
      Number(northM.toFixed(3)) + 0,
    ])
  expect(moved(longBend, 2)).toEqual([
    [0, -2],
    [98, -2],
    [98, -100],
  ])
  // Vertices that lie on each other cut no corner off.
  expect(moved([longBend[0], longBend[1], longBend[1], longBend[2]], 2)).toEqual(moved(longBend, 2))
  expect(moved(ring, 2)).toEqual([
    [-2, -2],
    [12, -2],
    [12, 12],
    [-2, 12],
    [-2, -2],
  ])
  // It turns back by more than 143 degrees: each segment ends beside the corner.
  const hairpin: Place[] = [
    [0, 0],
    [100, 0],
    [0, 10],
  ]
  // The corner at (100, 0) yields two vertices, each 2 m to the right of its own segment, joined
  // by a short edge. A single mitred corner would lie far away from it.
  expect(moved(hairpin, 2)).toEqual([
    [0, -2],
    [100, -2],
    [100.199, 1.99],
    [0.199, 11.99],
  ])
})
