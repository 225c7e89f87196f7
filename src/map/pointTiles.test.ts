/*
 * Checks how points are spread over tiles: each belongs to a single tile per zoom, and crowded
 * tiles are thinned until the zoom is close enough. Ids are 100 plus the point's index, so
 * expected ids lead back to the input.
 */
import { expect, test } from 'vitest'
import { PointTiles } from './pointTiles.ts'

const tilesOf = (places: [latDeg: number, lonDeg: number][]) =>
  new PointTiles(
    places.map(([latDeg, lonDeg]) => ({ latDeg, lonDeg })),
    (index) => ({ id: 100 + index, properties: { name: `P${index}` } }),
  )
const idsIn = (tiles: PointTiles, ...place: [zoom: number, column: number, row: number]) =>
  tiles.featuresIn(...place).map(({ id }) => id)

test('each point lies in one tile of a zoom, also on the edge between two', () => {
  const tiles = tilesOf([
    [0, 0],
    [60, -120],
    [-60, 179.999],
  ])
  expect(tiles.featuresIn(0, 0, 0)[0]).toEqual({
    id: 100,
    type: 1,
    tags: { name: 'P0' },
    geometry: [[4096, 4096]],
  })
  // The point at 0, 0 lies on the corner of all four tiles and goes to the right and lower one.
  expect(idsIn(tiles, 1, 1, 1)).toEqual([100, 102])
  expect(idsIn(tiles, 1, 0, 0)).toEqual([101])
  expect([...idsIn(tiles, 1, 0, 1), ...idsIn(tiles, 1, 1, 0)]).toEqual([])
})

// Each of 40 spots, a degree apart, gets 100 points in steps of 0.0001 degrees; a higher index
// counts as newer.
test('in a crowded tile the newest of the points on one spot stays, closer by all are there', () => {
  const spots = 40
  const tiles = tilesOf(
    Array.from({ length: 100 * spots }, (_, index) => [
      35,
      51 + (index % spots) + Math.floor(index / spots) / 1e4,
    ]),
  )
  expect(idsIn(tiles, 0, 0, 0).at(-1)).toBe(100 + 100 * spots - 1)
  expect(idsIn(tiles, 0, 0, 0).length).toBeLessThanOrEqual(spots)
  // A tile at zoom 12 is about 0.088 degrees wide, so it holds one whole spot and no neighbour.
  const column = Math.floor(((51.00001 + 180) / 360) * 2 ** 12)
  expect(idsIn(tiles, 12, column, 1622)).toHaveLength(100)
})
