import type { GridPosition } from '../geodesy/coordinates.ts'

/**
 * Geometry in a grid, in metres. Every function computes relative to its first point: with coordinates of millions
 * of metres, products of them would lose the millimetres.
 */

/** Coordinates come with three decimals, so that points on one line lie this much beside it. */
const ROUNDING_M = 0.002

/** The way from one point to another. */
interface Vector {
  n: number
  e: number
}

export type Side = 'left' | 'right'

function vector(from: GridPosition, to: GridPosition): Vector {
  return { n: to.northM - from.northM, e: to.eastM - from.eastM }
}

function moved(from: GridPosition, { n, e }: Vector): GridPosition {
  return { northM: from.northM + n, eastM: from.eastM + e }
}

const length = ({ n, e }: Vector) => Math.hypot(n, e)
const scaled = ({ n, e }: Vector, factor: number): Vector => ({ n: n * factor, e: e * factor })
/** Twice the area between two vectors; positive when the second lies to the right of the first. */
const cross = (a: Vector, b: Vector) => a.n * b.e - a.e * b.n
const dot = (a: Vector, b: Vector) => a.n * b.n + a.e * b.e

/** Along the line from A and to its left or right, both in metres. */
function alongAndBeside(a: GridPosition, b: GridPosition, alongM: number, besideM: number, side: Side) {
  const ab = vector(a, b)
  const unit = scaled(ab, 1 / length(ab))
  const right = side === 'right' ? besideM : -besideM
  return moved(a, { n: unit.n * alongM - unit.e * right, e: unit.e * alongM + unit.n * right })
}

export function gridDistance(a: GridPosition, b: GridPosition): number {
  return length(vector(a, b))
}

export function coincide(a: GridPosition, b: GridPosition): boolean {
  return gridDistance(a, b) < 1e-6
}

/** The direction from one point to another: clockwise from grid north, from 0 to below 360. */
export function gridAzimuthDegrees(from: GridPosition, to: GridPosition): number {
  const { n, e } = vector(from, to)
  const azimuth = (Math.atan2(e, n) * 180) / Math.PI
  return azimuth < 0 ? (azimuth + 360) % 360 : azimuth
}

/** The smaller angle at O between the directions to A and B: 0 to 180. */
export function angleBetweenDegrees(o: GridPosition, a: GridPosition, b: GridPosition): number {
  const [oa, ob] = [vector(o, a), vector(o, b)]
  return (Math.atan2(Math.abs(cross(oa, ob)), dot(oa, ob)) * 180) / Math.PI
}

/** The circle through three points; none when they lie on one line, as exactly as their coordinates are known. */
export function circleThroughThreePoints(
  a: GridPosition,
  b: GridPosition,
  c: GridPosition,
  roundingM = ROUNDING_M,
): { center: GridPosition; radiusM: number } | undefined {
  const [ab, ac] = [vector(a, b), vector(a, c)]
  const area = cross(ab, ac)
  const longest = Math.max(length(ab), length(ac), gridDistance(b, c))
  if (longest === 0 || Math.abs(area) / longest < roundingM) return undefined
  const [ab2, ac2] = [dot(ab, ab), dot(ac, ac)]
  const toCenter = {
    n: (ab2 * ac.e - ac2 * ab.e) / (2 * area),
    e: (ac2 * ab.n - ab2 * ac.n) / (2 * area),
  }
  return { center: moved(a, toCenter), radiusM: length(toCenter) }
}

/** Where the straight lines AB and CD cross, also beyond their ends; none when they are parallel. */
export function lineIntersection(
  a: GridPosition,
  b: GridPosition,
  c: GridPosition,
  d: GridPosition,
): GridPosition | undefined {
  const [ab, cd] = [vector(a, b), vector(c, d)]
  const area = cross(ab, cd)
  const longer = Math.max(length(ab), length(cd))
  if (longer === 0 || Math.abs(area) / longer < ROUNDING_M) return undefined
  return moved(a, scaled(ab, cross(vector(a, c), cd) / area))
}

/** The third corner P of a triangle with known angles at A and B. */
export function forwardIntersection(
  a: GridPosition,
  b: GridPosition,
  angleADegrees: number,
  angleBDegrees: number,
  side: Side,
): GridPosition {
  const [alpha, beta] = [angleADegrees, angleBDegrees].map((degrees) => (degrees * Math.PI) / 180)
  const ap = (gridDistance(a, b) * Math.sin(beta)) / Math.sin(alpha + beta)
  return alongAndBeside(a, b, ap * Math.cos(alpha), ap * Math.sin(alpha), side)
}

/** The point at known distances from A and B; none when they cannot meet. Where they only just do, it lies on AB. */
export function distanceIntersection(
  a: GridPosition,
  b: GridPosition,
  fromAM: number,
  fromBM: number,
  side: Side,
): GridPosition | undefined {
  const ab = gridDistance(a, b)
  if (ab > fromAM + fromBM + ROUNDING_M || ab < Math.abs(fromAM - fromBM) - ROUNDING_M) return undefined
  const foot = (fromAM ** 2 - fromBM ** 2 + ab ** 2) / (2 * ab)
  return alongAndBeside(a, b, foot, Math.sqrt(Math.max(0, fromAM ** 2 - foot ** 2)), side)
}

/** The point at a station of the line AB, counted from A, and an offset square to it. */
export function offsetPoint(
  a: GridPosition,
  b: GridPosition,
  stationM: number,
  offsetM: number,
  side: Side,
): GridPosition {
  return alongAndBeside(a, b, stationM, offsetM, side)
}

/** The point on the line AB that lies so far beyond B; before it when negative. */
export function extendedPoint(a: GridPosition, b: GridPosition, beyondM: number): GridPosition {
  return alongAndBeside(b, moved(b, vector(a, b)), beyondM, 0, 'right')
}

/** The foot of the perpendicular from C on the line AB, also beyond its ends. */
export function perpendicularFoot(a: GridPosition, b: GridPosition, c: GridPosition): GridPosition {
  const ab = vector(a, b)
  return moved(a, scaled(ab, dot(vector(a, c), ab) / dot(ab, ab)))
}

/** The points that divide AB into equal parts, from A to B without them. */
export function dividingPoints(a: GridPosition, b: GridPosition, parts: number): GridPosition[] {
  const ab = vector(a, b)
  return Array.from({ length: parts - 1 }, (_, index) => moved(a, scaled(ab, (index + 1) / parts)))
}
