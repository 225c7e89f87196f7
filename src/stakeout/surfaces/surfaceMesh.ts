import { surfaceToGeographic } from './surfacePlacement.ts'
import type { TinSurface } from './tinSurface.ts'

/** Numbers of one vertex: east, north and height in metres, its normal, and its part of the body. */
export const VERTEX_NUMBERS = 7
/** A corner of the surface; the upper and the lower end of a side wall. */
export const meshParts = { surface: 0, wallTop: 1, wallFoot: 2 }

/**
 * What the graphics card draws of a surface, flat on the map and as a body. East and north are counted from the
 * surface's middle, since the card's numbers have seven digits only; heights from its lowest corner.
 */
export interface SurfaceMesh {
  /** The middle in Web Mercator, from 0 to 1 over the world, and the length of a metre there. */
  middleX: number
  middleY: number
  metre: number
  vertices: Float32Array
  /** First those of the surface, counter-clockwise from above, then the side walls. */
  triangles: Uint32Array
  surfaceIndexCount: number
  /** Two corners for each edge of a triangle. */
  edges: Uint32Array
  /** Longitude and latitude of both ends of each edge that has no neighbour. */
  outline: Float64Array
  /** West, south, east, north in degrees. */
  bounds: [number, number, number, number]
}

export function buffersOfMesh({ vertices, triangles, edges, outline }: SurfaceMesh): ArrayBuffer[] {
  return [vertices.buffer, triangles.buffer, edges.buffer, outline.buffer] as ArrayBuffer[]
}

const EARTH_CIRCUMFERENCE_M = 40_075_016.68557849

export function mercatorX(lonDeg: number): number {
  return (lonDeg + 180) / 360
}

export function mercatorY(latDeg: number): number {
  return 0.5 - Math.log(Math.tan(((latDeg / 2 + 45) * Math.PI) / 180)) / (2 * Math.PI)
}

export function buildSurfaceMesh(surface: TinSurface): SurfaceMesh {
  const { heightM, minHeightM } = surface
  const count = heightM.length
  const [lon, lat] = [new Float64Array(count), new Float64Array(count)]
  const bounds: SurfaceMesh['bounds'] = [180, 90, -180, -90]
  for (let corner = 0; corner < count; corner++) {
    const { lonDeg, latDeg } = surfaceToGeographic(surface.placement, surface.x[corner], surface.y[corner])
    lon[corner] = lonDeg
    lat[corner] = latDeg
    bounds[0] = Math.min(bounds[0], lonDeg)
    bounds[1] = Math.min(bounds[1], latDeg)
    bounds[2] = Math.max(bounds[2], lonDeg)
    bounds[3] = Math.max(bounds[3], latDeg)
  }
  const middleLatDeg = (bounds[1] + bounds[3]) / 2
  const middleX = mercatorX((bounds[0] + bounds[2]) / 2)
  const middleY = mercatorY(middleLatDeg)
  const metre = 1 / (EARTH_CIRCUMFERENCE_M * Math.cos((middleLatDeg * Math.PI) / 180))
  const [east, north] = [new Float64Array(count), new Float64Array(count)]
  for (let corner = 0; corner < count; corner++) {
    east[corner] = (mercatorX(lon[corner]) - middleX) / metre
    north[corner] = (middleY - mercatorY(lat[corner])) / metre
  }

  const oriented = counterClockwise(surface.triangles, east, north)
  const { edges, boundary } = edgesOf(oriented)
  const walls = boundary.length / 2
  const vertices = new Float32Array((count + 4 * walls) * VERTEX_NUMBERS)
  addNormals(vertices, oriented, east, north, heightM)
  for (let corner = 0; corner < count; corner++) {
    vertices.set([east[corner], north[corner], heightM[corner] - minHeightM], corner * VERTEX_NUMBERS)
  }

  const triangles = new Uint32Array(oriented.length + 6 * walls)
  triangles.set(oriented)
  const outline = new Float64Array(4 * walls)
  for (let wall = 0; wall < walls; wall++) {
    const [a, b] = [boundary[2 * wall], boundary[2 * wall + 1]]
    outline.set([lon[a], lat[a], lon[b], lat[b]], 4 * wall)
    // The surface lies to the left of its boundary: the wall looks to the right.
    const [alongE, alongN] = [east[b] - east[a], north[b] - north[a]]
    const length = Math.hypot(alongE, alongN) || 1
    const outward = [alongN / length, -alongE / length, 0]
    const first = count + 4 * wall
    for (const [index, [corner, part]] of [
      [a, meshParts.wallTop],
      [b, meshParts.wallTop],
      [b, meshParts.wallFoot],
      [a, meshParts.wallFoot],
    ].entries()) {
      const place = [east[corner], north[corner], heightM[corner] - minHeightM]
      vertices.set([...place, ...outward, part], (first + index) * VERTEX_NUMBERS)
    }
    triangles.set([first, first + 3, first + 2, first, first + 2, first + 1], oriented.length + 6 * wall)
  }
  return {
    middleX,
    middleY,
    metre,
    vertices,
    triangles,
    surfaceIndexCount: oriented.length,
    edges,
    outline,
    bounds,
  }
}

function counterClockwise(triangles: Uint32Array, east: Float64Array, north: Float64Array): Uint32Array {
  const oriented = triangles.slice()
  for (let at = 0; at < oriented.length; at += 3) {
    const [i, j, k] = [oriented[at], oriented[at + 1], oriented[at + 2]]
    const turn = (east[j] - east[i]) * (north[k] - north[i]) - (north[j] - north[i]) * (east[k] - east[i])
    if (turn >= 0) continue
    oriented[at + 1] = k
    oriented[at + 2] = j
  }
  return oriented
}

/** Sums up the normals of the triangles around each corner; larger ones count more. The card makes them short. */
function addNormals(
  vertices: Float32Array,
  triangles: Uint32Array,
  east: Float64Array,
  north: Float64Array,
  height: Float64Array,
): void {
  for (let at = 0; at < triangles.length; at += 3) {
    const [i, j, k] = [triangles[at], triangles[at + 1], triangles[at + 2]]
    const [e1, n1, h1] = [east[j] - east[i], north[j] - north[i], height[j] - height[i]]
    const [e2, n2, h2] = [east[k] - east[i], north[k] - north[i], height[k] - height[i]]
    const normal = [n1 * h2 - h1 * n2, h1 * e2 - e1 * h2, e1 * n2 - n1 * e2]
    for (const corner of [i, j, k]) {
      for (let axis = 0; axis < 3; axis++) vertices[corner * VERTEX_NUMBERS + 3 + axis] += normal[axis]
    }
  }
}

/** Each edge once, and those of one triangle only, in the direction that they have there. */
function edgesOf(triangles: Uint32Array): { edges: Uint32Array; boundary: Uint32Array } {
  const edges = new Uint32Array(2 * triangles.length)
  const uses = new Uint8Array(triangles.length)
  // A table of places: with a map of objects, half a million triangles take ten times as long.
  const size = 2 ** Math.ceil(Math.log2(Math.max(2, 2 * triangles.length)))
  const table = new Int32Array(size).fill(-1)
  let count = 0
  for (let at = 0; at < triangles.length; at++) {
    const a = triangles[at]
    const b = triangles[at % 3 === 2 ? at - 2 : at + 1]
    let place = (Math.imul(Math.min(a, b), 73856093) ^ Math.imul(Math.max(a, b), 19349663)) & (size - 1)
    while (table[place] >= 0) {
      const edge = table[place]
      const [from, to] = [edges[2 * edge], edges[2 * edge + 1]]
      if ((from === a && to === b) || (from === b && to === a)) break
      place = (place + 1) & (size - 1)
    }
    if (table[place] < 0) {
      table[place] = count
      edges[2 * count] = a
      edges[2 * count + 1] = b
      count++
    }
    uses[table[place]] = Math.min(2, uses[table[place]] + 1)
  }
  const boundary: number[] = []
  for (let edge = 0; edge < count; edge++) {
    if (uses[edge] === 1) boundary.push(edges[2 * edge], edges[2 * edge + 1])
  }
  return { edges: edges.slice(0, 2 * count), boundary: Uint32Array.from(boundary) }
}
