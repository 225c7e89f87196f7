import Flatbush from 'flatbush'
import type { LatLon } from '../../geodesy/coordinates.ts'
import type { GridConverter } from '../../geodesy/gridConverter.ts'
import { firstIsNorthing, type LandXmlDocument, type LandXmlSurface, linearUnitFactor } from './landXml.ts'
import { geographicToSurface, placeLandXmlSurface, type SurfacePlacement } from './surfacePlacement.ts'

/** A design surface of triangles, whatever it came from. Plain data: a worker makes it and hands it over. */
export interface TinSurface {
  name: string
  placement: SurfacePlacement
  /** Of each corner in the surface's own grid: easting and northing, or longitude and latitude. */
  x: Float64Array
  y: Float64Array
  heightM: Float64Array
  /** Three corners for each triangle. */
  triangles: Uint32Array
  minHeightM: number
  maxHeightM: number
  /** The spatial index over the triangles. */
  index: ArrayBuffer
}

/** What is handed over from a worker without a copy. */
export function buffersOfTin({ x, y, heightM, triangles, index }: TinSurface): ArrayBuffer[] {
  return [x.buffer, y.buffer, heightM.buffer, triangles.buffer, index] as ArrayBuffer[]
}

export function buildTinFromLandXmlSurface(
  document: LandXmlDocument,
  surface: LandXmlSurface,
  projectGrid: GridConverter | undefined,
): TinSurface {
  const isInDegrees = document.epsgCode === 4326 || document.epsgCode === 4979
  const unitM = linearUnitFactor(document.linearUnit)
  const scale = isInDegrees ? 1 : unitM
  const { firstValues, secondValues, elevations } = surface
  const northFirst = firstIsNorthing(surface, scale)
  const [eastings, northings] = northFirst ? [secondValues, firstValues] : [firstValues, secondValues]

  // Corners that no triangle uses would spoil bounds and colours: they are left out.
  const corner = new Int32Array(eastings.length).fill(-1)
  const triangles = new Uint32Array(surface.faces.length)
  let count = 0
  for (const [index, point] of surface.faces.entries()) {
    if (corner[point] < 0) corner[point] = count++
    triangles[index] = corner[point]
  }
  const [x, y, heightM] = [new Float64Array(count), new Float64Array(count), new Float64Array(count)]
  for (let point = 0; point < corner.length; point++) {
    const to = corner[point]
    if (to < 0) continue
    x[to] = eastings[point] * scale
    y[to] = northings[point] * scale
    heightM[to] = elevations[point] * unitM
  }
  const placement = placeLandXmlSurface(document, { eastM: x[0], northM: y[0] }, projectGrid)
  return buildTin({ name: surface.name, placement, x, y, heightM, triangles })
}

/** Completes a surface with its extremes and its index. */
export function buildTin(
  surface: Pick<TinSurface, 'name' | 'placement' | 'x' | 'y' | 'heightM' | 'triangles'>,
): TinSurface {
  const { x, y, heightM, triangles } = surface
  const index = new Flatbush(triangles.length / 3)
  for (let first = 0; first < triangles.length; first += 3) {
    const [a, b, c] = [triangles[first], triangles[first + 1], triangles[first + 2]]
    index.add(
      Math.min(x[a], x[b], x[c]),
      Math.min(y[a], y[b], y[c]),
      Math.max(x[a], x[b], x[c]),
      Math.max(y[a], y[b], y[c]),
    )
  }
  index.finish()
  const minHeightM = heightM.reduce((least, height) => Math.min(least, height), Number.POSITIVE_INFINITY)
  const maxHeightM = heightM.reduce((most, height) => Math.max(most, height), Number.NEGATIVE_INFINITY)
  return { ...surface, minHeightM, maxHeightM, index: index.data as ArrayBuffer }
}

const indexes = new WeakMap<TinSurface, Flatbush>()

function indexOf(surface: TinSurface): Flatbush {
  let index = indexes.get(surface)
  if (!index) {
    index = Flatbush.from(surface.index)
    indexes.set(surface, index)
  }
  return index
}

/** The design height in metres at a place; undefined beside the surface and in its holes. */
export function tinDesignHeight(surface: TinSurface, position: LatLon): number | undefined {
  const { x, y } = geographicToSurface(surface.placement, position)
  return tinDesignHeightAtGrid(surface, x, y)
}

/** The same at a place in the surface's own grid. Of several triangles that hold it, the first one counts. */
export function tinDesignHeightAtGrid(surface: TinSurface, px: number, py: number): number | undefined {
  const { x, y, heightM, triangles } = surface
  let lowest = Number.POSITIVE_INFINITY
  let found: number | undefined
  for (const triangle of indexOf(surface).search(px, py, px, py)) {
    if (triangle > lowest) continue
    const [i, j, k] = triangles.subarray(3 * triangle, 3 * triangle + 3)
    // Computed from one corner: products of coordinates of millions of metres would lose the millimetres.
    const [x1, y1, x2, y2] = [x[i] - x[k], y[i] - y[k], x[j] - x[k], y[j] - y[k]]
    const area = x1 * y2 - x2 * y1
    if (area === 0) continue
    const [dx, dy] = [px - x[k], py - y[k]]
    const a = (dx * y2 - x2 * dy) / area
    const b = (x1 * dy - dx * y1) / area
    // The small tolerance closes the cracks between neighbours.
    if (Math.min(a, b, 1 - a - b) < -1e-7) continue
    lowest = triangle
    found = a * heightM[i] + b * heightM[j] + (1 - a - b) * heightM[k]
  }
  return found
}
