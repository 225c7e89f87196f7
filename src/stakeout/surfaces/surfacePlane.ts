import { gridAzimuthDegrees, gridDistance } from '../../cogo/planeGeometry.ts'
import { type GridPosition, radians } from '../../geodesy/coordinates.ts'
import type { SurfacePlacement } from './surfacePlacement.ts'
import { buildTin, type TinSurface } from './tinSurface.ts'

/** A point that a plane goes through, in the project's grid. */
export interface PlanePoint extends GridPosition {
  /** In the height reference of the surface. */
  heightM: number
}

/** A plane as it is entered. What its points don't say, the typed azimuth and slopes do. */
export interface SurfacePlane {
  /** One to three. */
  points: readonly PlanePoint[]
  azimuthDeg: number
  /** How far the surface goes beyond its points on every side. */
  radiusM: number
  /** Rise for each metre in the direction of the azimuth, and to the right of it. */
  slopeAlong: number
  slopeAcross: number
}

/** Nearer to each other than this, points define no direction. */
const SAME_PLACE_M = 1e-4

export type PlaneSlopes = Pick<SurfacePlane, 'azimuthDeg' | 'slopeAlong' | 'slopeAcross'>

/** Azimuth and slopes as they follow from the points. */
export function slopesOfPlane({ points, ...typed }: SurfacePlane): PlaneSlopes {
  const [first, second, third] = points
  if (!second) return typed
  const azimuthDeg = gridAzimuthDegrees(first, second)
  const lengthM = gridDistance(first, second)
  const slopeAlong = lengthM < SAME_PLACE_M ? 0 : (second.heightM - first.heightM) / lengthM
  if (!third) return { azimuthDeg, slopeAlong, slopeAcross: typed.slopeAcross }
  const { alongM, acrossM } = alongAndAcross(first, azimuthDeg, third)
  const riseM = third.heightM - first.heightM - slopeAlong * alongM
  return { azimuthDeg, slopeAlong, slopeAcross: Math.abs(acrossM) < SAME_PLACE_M ? 0 : riseM / acrossM }
}

function alongAndAcross(origin: GridPosition, azimuthDeg: number, place: GridPosition) {
  const [n, e] = [place.northM - origin.northM, place.eastM - origin.eastM]
  const [cos, sin] = [Math.cos(radians(azimuthDeg)), Math.sin(radians(azimuthDeg))]
  return { alongM: n * cos + e * sin, acrossM: e * cos - n * sin }
}

/** How far the third point lies beside the line through the others; undefined for planes of fewer points. */
export function distanceBesideLine({ points: [first, second, third] }: SurfacePlane): number | undefined {
  return third && Math.abs(alongAndAcross(first, gridAzimuthDegrees(first, second), third).acrossM)
}

/** The points are one, or lie on a line: they define no plane. */
export function isPlaneDegenerate(plane: SurfacePlane): boolean {
  const [first, second] = plane.points
  if (!second) return false
  return gridDistance(first, second) < SAME_PLACE_M || (distanceBesideLine(plane) ?? 1) < SAME_PLACE_M
}

export function planeDesignHeight(plane: SurfacePlane, place: GridPosition): number {
  const { azimuthDeg, slopeAlong, slopeAcross } = slopesOfPlane(plane)
  const [origin] = plane.points
  const { alongM, acrossM } = alongAndAcross(origin, azimuthDeg, place)
  return origin.heightM + slopeAlong * alongM + slopeAcross * acrossM
}

/** The rectangle around the points, grown by the radius. */
export function planeToTinSurface(
  plane: SurfacePlane,
  placement: SurfacePlacement,
  name: string,
): TinSurface {
  const { points, radiusM } = plane
  const [north, east] = [points.map(({ northM }) => northM), points.map(({ eastM }) => eastM)]
  const [south, west] = [Math.min(...north) - radiusM, Math.min(...east) - radiusM]
  const [top, right] = [Math.max(...north) + radiusM, Math.max(...east) + radiusM]
  const x = Float64Array.of(west, right, right, west)
  const y = Float64Array.of(south, south, top, top)
  const heightM = x.map((eastM, corner) => planeDesignHeight(plane, { eastM, northM: y[corner] }))
  return buildTin({ name, placement, x, y, heightM, triangles: Uint32Array.of(0, 1, 2, 0, 2, 3) })
}
