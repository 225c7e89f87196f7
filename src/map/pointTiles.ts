import { type Feature, fromGeojsonVt } from '@maplibre/vt-pbf'
import { type LatLon, radians } from '../geodesy/coordinates.ts'

/** A tile's units to one side: a place is exact to a third of a millimetre in the smallest tiles. */
const EXTENT = 8192
const TILE_PX = 512
/** Points in a tile above which those that would lie on each other are one. */
const MANY = 3000
const MERGE_PX = 5

export const POINT_LAYER = 'points'

/** What a point is in the map's words; the id is a whole number. */
export interface PointDescription {
  id: number
  properties: Record<string, string | number>
}

/**
 * Any number of points for an overlay's `features`. The map asks for them tile by tile, so only those in view
 * cost anything: 50,000 open as quickly as none.
 */
export class PointTiles {
  readonly #describe: (index: number) => PointDescription
  readonly #x: Float64Array
  readonly #y: Float64Array

  constructor(places: readonly LatLon[], describe: (index: number) => PointDescription) {
    this.#describe = describe
    this.#x = new Float64Array(places.length)
    this.#y = new Float64Array(places.length)
    for (let index = 0; index < places.length; index++) {
      const { x, y } = mercatorPlace(places[index])
      this.#x[index] = x
      this.#y[index] = y
    }
  }

  /** What the map's tile at this place shows, in the tile's units. */
  featuresIn(zoom: number, column: number, row: number): Feature[] {
    const side = 2 ** zoom
    const inTile = (index: number): [x: number, y: number] => [
      (this.#x[index] * side - column) * EXTENT,
      (this.#y[index] * side - row) * EXTENT,
    ]
    const shown = withoutCovered(this.#within(side, column, row), inTile)
    return shown.map((index) => {
      const { id, properties } = this.#describe(index)
      const [x, y] = inTile(index)
      return { id, type: 1, tags: properties, geometry: [[Math.floor(x), Math.floor(y)]] }
    })
  }

  /** The same as a vector tile, in its layer `POINT_LAYER`. */
  encode(zoom: number, column: number, row: number): Uint8Array {
    const features = this.featuresIn(zoom, column, row)
    return fromGeojsonVt({ [POINT_LAYER]: { features } }, { version: 2, extent: EXTENT })
  }

  #within(side: number, column: number, row: number): number[] {
    const indexes: number[] = []
    for (let index = 0; index < this.#x.length; index++) {
      if (Math.floor(this.#x[index] * side) === column && Math.floor(this.#y[index] * side) === row)
        indexes.push(index)
    }
    return indexes
  }
}

/** Of points that would lie on each other, the last one stays. */
function withoutCovered(indexes: number[], inTile: (index: number) => [number, number]): number[] {
  if (indexes.length <= MANY) return indexes
  const taken = new Set<number>()
  const cellUnits = (EXTENT * MERGE_PX) / TILE_PX
  return indexes
    .toReversed()
    .filter((index) => {
      const [x, y] = inTile(index)
      const cell = Math.floor(x / cellUnits) * EXTENT + Math.floor(y / cellUnits)
      if (taken.has(cell)) return false
      taken.add(cell)
      return true
    })
    .reverse()
}

/** The place on the map's square world, each side 1. */
export function mercatorPlace({ latDeg, lonDeg }: LatLon): { x: number; y: number } {
  const sine = Math.sin(radians(latDeg))
  return { x: (lonDeg + 180) / 360, y: 0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI) }
}
