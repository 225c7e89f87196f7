/*
 * Turns an entered definition into a curve with elements, chainages and key points, and reads
 * design heights from the result. A definition is validated first; then its kind decides the
 * start, the start azimuth and the pieces, which are chained so that each begins where the one
 * before ends. Corners take an extra step that finds how far before the meeting point of the
 * straights the curve starts. Curvatures are signed throughout: positive turns right, negative
 * left, 0 is straight.
 */
import { ExplainedError } from '../../app/failureReason.ts'
import { gridAzimuthDegrees, gridDistance } from '../../cogo/planeGeometry.ts'
import { degrees, type GridPosition, radians } from '../../geodesy/coordinates.ts'
import {
  type ComputedCurve,
  type CurveElement,
  curvePointAtChainage,
  endOfElement,
  offsetPointAlongAzimuth,
  type StakeoutStationMark,
} from './computedCurve.ts'
import {
  type CurveDefinition,
  type CurvePoint,
  circleOfDefinition,
  curvatureOfRadius,
  curveStartAzimuth,
  neededPoints,
  transitionLength,
  validateCurveDefinition,
} from './curveDefinition.ts'

/** The definition can't be laid out; its reason is that of `validateCurveDefinition`. */
export class CurveLayoutError extends ExplainedError {}

/** A key point: at a length after the curve's start, or the point of the definition that lies there. */
type Mark = [label: string, afterM: number, point?: CurvePoint]

/** Lays a definition out; throws a `CurveLayoutError` when that can't be done. */
export function computeAlignmentCurve(definition: CurveDefinition): ComputedCurve {
  // All that follows leans on this check: the radius that is divided by is above zero, the points
  // a kind needs are there, and three given points do have a circle.
  const problem = validateCurveDefinition(definition)
  if (problem) throw new CurveLayoutError(problem)
  const { kind, lengthM, radiusM, startRadiusM, endRadiusM } = definition
  const side = definition.turnsRight ? 1 : -1
  // The cast hides that a point may be undefined; each case below may therefore use only the
  // points that `neededPoints` asks of its kind.
  const [start, middle, end] = [definition.startPoint, definition.middlePoint, definition.endPoint].map(
    (point) => point as CurvePoint,
  )
  // Without a point of its own, this mark gets one computed at half the length.
  const half: Mark = ['MP', lengthM / 2]

  switch (kind) {
    case 'line': {
      const distance = gridDistance(start, end)
      return curveOf(
        definition,
        start,
        gridAzimuthDegrees(start, end),
        [[distance, 0, 0]],
        [
          ['BP', 0, start],
          ['EP', distance, end],
        ],
      )
    }
    case 'circleByRadius': {
      // Validation lets the chord exceed the diameter by a micrometre; without the cap the arcsine
      // of such a ratio would be NaN.
      const halfAngle = Math.asin(Math.min(1, gridDistance(start, end) / (2 * radiusM)))
      // The chord's direction lies midway between the start and end tangents. With radius 100, a
      // chord of 100 m at azimuth 90 and a right turn, the half angle is 30°, so the arc starts at
      // 60° and is 104.72 m long.
      const azimuth = gridAzimuthDegrees(start, end) - side * degrees(halfAngle)
      const arc = 2 * halfAngle * radiusM
      return curveOf(
        definition,
        start,
        azimuth,
        [[arc, side / radiusM, side / radiusM]],
        [
          ['BP', 0, start],
          ['EP', arc, end],
        ],
      )
    }
    case 'circleByPoints': {
      const { center, radiusM } = circleOfDefinition(definition) as { center: GridPosition; radiusM: number }
      const [from, via, to] = [start, middle, end].map((point) => gridAzimuthDegrees(center, point))
      const clockwise = (azimuth: number) => (azimuth - from + 360) % 360
      // The middle point decides the way round. Seen from the center with the start at 0° and the
      // end at 180°, a middle point at 90° is met first going clockwise, so the arc turns right;
      // one at 270° makes it turn left, and its own arc is then 360 - 270 = 90°.
      const turn = clockwise(via) < clockwise(to) ? 1 : -1
      const arcTo = (azimuth: number) =>
        radians(turn === 1 ? clockwise(azimuth) : 360 - clockwise(azimuth)) * radiusM
      const curvature = turn / radiusM
      return curveOf(
        definition,
        start,
        from + turn * 90,
        [[arcTo(to), curvature, curvature]],
        [
          ['BP', 0, start],
          ['MP', arcTo(via), middle],
          ['EP', arcTo(to), end],
        ],
      )
    }
    case 'arcByLength': {
      const curvature = side / radiusM
      const marks: Mark[] = [['BP', 0, start], half, ['EP', lengthM]]
      return curveOf(
        definition,
        start,
        curveStartAzimuth(definition),
        [[lengthM, curvature, curvature]],
        marks,
      )
    }
    case 'clothoid': {
      // Radii 0 and 200 with a left turn give curvatures 0 and -0.005.
      const [from, to] = [startRadiusM, endRadiusM].map((radius) => side * curvatureOfRadius(radius))
      const marks: Mark[] = [['BP', 0, start], half, ['EP', lengthM]]
      return curveOf(definition, start, curveStartAzimuth(definition), [[lengthM, from, to]], marks)
    }
    case 'circleByAzimuth':
    case 'spiral':
      return cornerCurve(definition, middle, side)
  }
}

/** An arc, with or without clothoids, between two straights that meet in `corner`. */
function cornerCurve(definition: CurveDefinition, corner: CurvePoint, side: number): ComputedCurve {
  const { radiusM, cornerAngleDeg, startChainage } = definition
  const azimuth = curveStartAzimuth(definition)
  const halfCorner = radians(cornerAngleDeg) / 2
  const transitionM = transitionLength(definition)
  const spiralTurn = transitionM / (2 * radiusM)
  const curvature = side / radiusM
  // One clothoid laid out from the origin heading north: northM is then the length along the
  // straight and eastM the distance from it. The absolute curvature keeps eastM positive for left
  // turns too, as the curve is symmetrical.
  const { point } = endOfElement({
    start: { northM: 0, eastM: 0 },
    startAzimuthDeg: 0,
    startChainage: 0,
    lengthM: transitionM,
    startCurvature: 0,
    endCurvature: Math.abs(curvature),
  })
  // How far the clothoid moves the circle inwards from the straight. Both this and the tangent
  // length reduce to the plain arc without one: radius 100 and a corner of 90° give a tangent of
  // 100 m and an external distance of 41.42 m.
  const shiftM = point.eastM - radiusM * (1 - Math.cos(spiralTurn))
  const tangentLengthM =
    (radiusM + shiftM) * Math.tan(halfCorner) + point.northM - radiusM * Math.sin(spiralTurn)
  // Each clothoid takes `spiralTurn` of the corner and the arc turns through the rest, down to
  // nothing when the two clothoids use up the whole corner.
  const arcM = (2 * halfCorner - 2 * spiralTurn) * radiusM
  const totalM = arcM + 2 * transitionM
  const start = offsetPointAlongAzimuth(corner, azimuth + 180, tangentLengthM)
  const pieces: Piece[] =
    transitionM > 0
      ? [
          [transitionM, 0, curvature],
          [arcM, curvature, curvature],
          [transitionM, curvature, 0],
        ]
      : [[arcM, curvature, curvature]]
  const marks: Mark[] =
    transitionM > 0
      ? [
          ['ZH', 0],
          ['HY', transitionM],
          ['QZ', totalM / 2],
          ['YH', transitionM + arcM],
          ['HZ', totalM],
        ]
      : [
          ['ZY', 0],
          ['QZ', totalM / 2],
          ['YZ', totalM],
        ]
  // The entered chainage belongs to the corner, but `curveOf` counts from the curve's start: a
  // corner at 1000 with a tangent of 100 m starts at 900. The result gets the entered definition
  // back below, so that the shifted chainage doesn't leak into it.
  const placed = { ...definition, startChainage: startChainage - tangentLengthM }
  return {
    ...curveOf(placed, start, azimuth, pieces, marks),
    definition,
    tangentLengthM,
    externalDistanceM: (radiusM + shiftM) / Math.cos(halfCorner) - radiusM,
    shiftM,
  }
}

type Piece = [lengthM: number, startCurvature: number, endCurvature: number]

/** Puts pieces one behind the other, and the marks on them. */
function curveOf(
  definition: CurveDefinition,
  start: GridPosition,
  azimuthDeg: number,
  pieces: readonly Piece[],
  marks: readonly Mark[],
): ComputedCurve {
  const { startChainage } = definition
  const elements: CurveElement[] = []
  // End point and end azimuth of one piece start the next, which keeps the curve free of gaps and
  // kinks.
  let next = { point: start, azimuthDeg }
  let lengthM = 0
  for (const [pieceM, startCurvature, endCurvature] of pieces) {
    const element = {
      start: next.point,
      startAzimuthDeg: next.azimuthDeg,
      startChainage: startChainage + lengthM,
      lengthM: pieceM,
      startCurvature,
      endCurvature,
    }
    elements.push(element)
    next = endOfElement(element)
    lengthM += pieceM
  }
  // Key points are filled in afterwards, because computing one needs the curve with its elements.
  const curve = {
    definition,
    startChainage,
    lengthM,
    elements,
    keyPoints: [] as StakeoutStationMark[],
    tangentLengthM: 0,
    externalDistanceM: 0,
    shiftM: 0,
  }
  curve.keyPoints = marks.map(([label, afterM, point]) => {
    const chainage = startChainage + afterM
    // A point of the definition keeps its label and height; a computed one has no height, so the
    // height lookup passes over it.
    return { label, chainage, point: point ?? { label: '', ...curvePointAtChainage(curve, chainage) } }
  })
  return curve
}

/**
 * The design height at a chainage: even between the points of the definition that have one, constant before the
 * first and behind the last; undefined where none has.
 */
export function curveHeightAtChainage(
  { keyPoints, definition }: ComputedCurve,
  chainage: number,
): number | undefined {
  const known = keyPoints.flatMap(({ chainage, point }) =>
    point.heightM === undefined ? [] : [{ chainage, heightM: point.heightM }],
  )
  if (known.length === 0) {
    // The points of two straights lie beside the curve: a height of theirs is that of the whole curve.
    const beside = neededPoints(definition).map((field) => definition[field]?.heightM)
    // The points come in the order start, middle, end, so the corner's own height goes before that
    // of a start point that only gives the direction.
    return beside.findLast((heightM) => heightM !== undefined)
  }
  // Relies on key points in order of chainage. Heights of 10 at 100 and 12 at 200 give 11 at 150;
  // right on a mark both searches find the same one, and beyond the ends only one finds any.
  const next = known.find((mark) => mark.chainage >= chainage)
  const last = known.findLast((mark) => mark.chainage <= chainage)
  if (!next || !last || next === last) return (next ?? last)?.heightM
  const share = (chainage - last.chainage) / (next.chainage - last.chainage)
  return last.heightM + share * (next.heightM - last.heightM)
}
