import type { GridPosition } from '../geodesy/coordinates.ts'

/** Vertices nearer to each other than this are one: drawings often repeat them. */
const SAME_PLACE_M = 1e-4

/** One segment of a line, as it was moved sideways, with its place on the line before that. */
export interface LineSegment {
  from: GridPosition
  to: GridPosition
  /** The unmoved segment, on which stations are counted. */
  axisFrom: GridPosition
  axisLengthM: number
  /** Its direction of travel, of length 1; that of the moved segment too, but for the edge across a sharp corner. */
  direction: GridPosition
  /** From the line's first vertex to `axisFrom`. */
  beforeM: number
}

/** A line in a plane in metres, from its first vertex to its last one. */
export interface OffsetPolyline {
  segments: readonly LineSegment[]
  /** It ends where it began, and so has no ends to go beyond. */
  isClosed: boolean
  /** Of the unmoved line. */
  lengthM: number
}

export interface LineOffsetResult {
  /** The nearest place on the line. Before its first and beyond its last vertex the line goes on straight. */
  foot: GridPosition
  distanceToLineM: number
  /** Seen along the direction of travel; undefined on the line itself. */
  side: 'left' | 'right' | undefined
  /** From the line's first vertex, along the unmoved line. */
  stationM: number
}

const nowhere: GridPosition = { eastM: 0, northM: 0 }
const minus = (a: GridPosition, b: GridPosition): GridPosition => ({
  eastM: a.eastM - b.eastM,
  northM: a.northM - b.northM,
})
const scaled = ({ eastM, northM }: GridPosition, factor: number): GridPosition => ({
  eastM: eastM * factor,
  northM: northM * factor,
})
const along = (from: GridPosition, direction: GridPosition, lengthM: number): GridPosition => ({
  eastM: from.eastM + direction.eastM * lengthM,
  northM: from.northM + direction.northM * lengthM,
})
const dot = (a: GridPosition, b: GridPosition) => a.eastM * b.eastM + a.northM * b.northM
/** Above 0 when `b` points to the left of `a`. */
const cross = (a: GridPosition, b: GridPosition) => a.eastM * b.northM - a.northM * b.eastM
const lengthOf = ({ eastM, northM }: GridPosition) => Math.hypot(eastM, northM)
const rightOf = ({ eastM, northM }: GridPosition): GridPosition => ({ eastM: northM, northM: -eastM })

/** Moves a line of one vertex or more to the right of its direction of travel; to the left for an offset below 0. */
export function offsetPolylineSideways(points: readonly GridPosition[], offsetM: number): OffsetPolyline {
  const vertices = points.filter(
    (point, index) => index === 0 || lengthOf(minus(point, points[index - 1])) > SAME_PLACE_M,
  )
  const last = vertices.length - 1
  if (last === 0) {
    const [from] = vertices
    const segment = { from, to: from, axisFrom: from, axisLengthM: 0, direction: nowhere, beforeM: 0 }
    return { segments: [segment], isClosed: false, lengthM: 0 }
  }
  const isClosed = last > 2 && lengthOf(minus(vertices[last], vertices[0])) <= SAME_PLACE_M
  const lengths = vertices.slice(1).map((vertex, index) => lengthOf(minus(vertex, vertices[index])))
  const directions = lengths.map((lengthM, index) =>
    scaled(minus(vertices[index + 1], vertices[index]), 1 / lengthM),
  )
  const moved = vertices.map((vertex, index) => {
    const before = directions[index - 1] ?? (isClosed ? directions[last - 1] : directions[0])
    const after = directions[index] ?? (isClosed ? directions[0] : directions[last - 1])
    return movedCorner(vertex, before, after, offsetM)
  })

  const segments: LineSegment[] = []
  let beforeM = 0
  for (const [index, direction] of directions.entries()) {
    const axis = { axisFrom: vertices[index], axisLengthM: lengths[index], direction, beforeM }
    const corner = moved[index + 1]
    segments.push({ ...axis, from: moved[index].after, to: corner.before })
    beforeM += lengths[index]
    if (corner.before === corner.after) continue
    const edge = { axisFrom: vertices[index + 1], axisLengthM: 0, direction, beforeM }
    segments.push({ ...edge, from: corner.before, to: corner.after })
  }
  return { segments, isClosed, lengthM: beforeM }
}

/** A corner lies at the offset from both its segments; where they turn back sharply, each has an end of its own. */
function movedCorner(
  vertex: GridPosition,
  before: GridPosition,
  after: GridPosition,
  offsetM: number,
): { before: GridPosition; after: GridPosition } {
  const [right, nextRight] = [rightOf(before), rightOf(after)]
  const mitre = 1 + dot(right, nextRight)
  if (mitre < 0.2) {
    return { before: along(vertex, right, offsetM), after: along(vertex, nextRight, offsetM) }
  }
  const corner = along(along(vertex, right, offsetM / mitre), nextRight, offsetM / mitre)
  return { before: corner, after: corner }
}

/** The vertices of a moved line, to be drawn. */
export function polylineVertices({ segments }: OffsetPolyline): GridPosition[] {
  return [segments[0].from, ...segments.map(({ to }) => to)]
}

/** Where a place lies beside a line: against its nearest segment, of equally near ones the first. */
export function offsetToPolyline(
  { segments, isClosed }: OffsetPolyline,
  place: GridPosition,
): LineOffsetResult {
  let index = 0
  let nearestM = Number.POSITIVE_INFINITY
  for (const [candidate, segment] of segments.entries()) {
    const { distanceM } = offsetToLine(segment, place)
    // Neighbours meet in a corner: what rounding makes of their distances to it decides nothing.
    if (distanceM > nearestM - 1e-9) continue
    index = candidate
    nearestM = distanceM
  }
  const segment = segments[index]
  const goesOn = { back: !isClosed && index === 0, ahead: !isClosed && index === segments.length - 1 }
  const { foot, distanceM, direction, beyond } = offsetToLine(segment, place, goesOn)
  // At a corner, both segments that meet there tell on which side of the line one stands.
  const neighbour = segments.at((index + beyond) % segments.length) as LineSegment
  const toPlace = minus(place, foot)
  const left = cross(direction, toPlace) + cross(offsetToLine(neighbour, place).direction, toPlace)
  const stationM = clampUnless(
    goesOn,
    dot(minus(foot, segment.axisFrom), segment.direction),
    segment.axisLengthM,
  )
  return {
    foot,
    distanceToLineM: distanceM,
    side: distanceM < 1e-9 || left === 0 ? undefined : left > 0 ? 'left' : 'right',
    stationM: segment.beforeM + stationM,
  }
}

interface OpenEnds {
  back: boolean
  ahead: boolean
}

/** The place on one segment that is nearest to another; at an open end, the segment goes on straight. */
function offsetToLine({ from, to }: LineSegment, place: GridPosition, goesOn?: OpenEnds) {
  const way = minus(to, from)
  const lengthM = lengthOf(way)
  const direction = lengthM === 0 ? way : scaled(way, 1 / lengthM)
  const freeM = dot(minus(place, from), direction)
  const footM = clampUnless(goesOn, freeM, lengthM)
  const foot = along(from, direction, footM)
  return { foot, distanceM: lengthOf(minus(place, foot)), direction, beyond: Math.sign(freeM - footM) }
}

function clampUnless(
  { back, ahead }: OpenEnds = { back: false, ahead: false },
  valueM: number,
  lengthM: number,
) {
  if (valueM < 0 && !back) return 0
  return valueM > lengthM && !ahead ? lengthM : valueM
}
