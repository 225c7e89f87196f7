import { gridDistance } from '../../cogo/planeGeometry.ts'
import { degrees, type GridPosition, radians } from '../../geodesy/coordinates.ts'
import { type CurveDefinition, type CurvePoint, normalisedAzimuth } from './curveDefinition.ts'

/**
 * A piece of a curve whose curvature changes evenly over its length: a straight, an arc, a clothoid. Curvature is in
 * 1/m and positive where the curve turns right.
 */
export interface CurveElement {
  start: GridPosition
  startAzimuthDeg: number
  startChainage: number
  lengthM: number
  startCurvature: number
  endCurvature: number
}

/** A named place of a curve, such as the beginning of its arc. */
export interface StakeoutStationMark {
  label: string
  chainage: number
  point: CurvePoint
}

/** A curve that was laid out from its definition. */
export interface ComputedCurve {
  definition: CurveDefinition
  startChainage: number
  lengthM: number
  /** Each begins where the one before ends. */
  elements: readonly CurveElement[]
  /** With rising chainage. */
  keyPoints: readonly StakeoutStationMark[]
  /** From the place where the straights meet to the beginning of the curve; 0 for other kinds. */
  tangentLengthM: number
  /** From that place to the middle of the arc. */
  externalDistanceM: number
  /** By which the clothoids move the arc inwards. */
  shiftM: number
}

/** Nodes and weights of Gauss and Legendre for half an interval: exact far beyond a micrometre for half a radian. */
const nodes = [
  [0.1834346424956498, 0.362683783378362],
  [0.525532409916329, 0.31370664587788727],
  [0.7966664774136267, 0.22238103445337448],
  [0.9602898564975363, 0.10122853629037626],
]

/** How far the direction has turned after a length, in radians. Beyond the ends the curvature stays as it is there. */
function turnAfter({ startCurvature, endCurvature, lengthM }: CurveElement, s: number): number {
  if (s <= 0 || lengthM <= 0) return startCurvature * s
  const change = endCurvature - startCurvature
  return s >= lengthM
    ? startCurvature * lengthM + (change * lengthM) / 2 + endCurvature * (s - lengthM)
    : startCurvature * s + (change * s * s) / (2 * lengthM)
}

/** Metres along the start direction and to its right after a length. */
function offsetsAfter(element: CurveElement, s: number): { alongM: number; rightM: number } {
  const { startCurvature, endCurvature } = element
  if (startCurvature === endCurvature) {
    if (startCurvature === 0) return { alongM: s, rightM: 0 }
    const turn = startCurvature * s
    return { alongM: Math.sin(turn) / startCurvature, rightM: (1 - Math.cos(turn)) / startCurvature }
  }
  const pieces = Math.max(1, Math.ceil(Math.abs(turnAfter(element, s)) / 0.5))
  const half = s / pieces / 2
  let [alongM, rightM] = [0, 0]
  for (let piece = 0; piece < pieces; piece++) {
    const middle = (2 * piece + 1) * half
    for (const [node, weight] of nodes) {
      for (const side of [-1, 1]) {
        const turn = turnAfter(element, middle + side * node * half)
        alongM += weight * half * Math.cos(turn)
        rightM += weight * half * Math.sin(turn)
      }
    }
  }
  return { alongM, rightM }
}

function pointOnElement(element: CurveElement, s: number): GridPosition {
  const { alongM, rightM } = offsetsAfter(element, s)
  const azimuth = radians(element.startAzimuthDeg)
  const [cos, sin] = [Math.cos(azimuth), Math.sin(azimuth)]
  return {
    northM: element.start.northM + alongM * cos - rightM * sin,
    eastM: element.start.eastM + alongM * sin + rightM * cos,
  }
}

function azimuthOnElement(element: CurveElement, s: number): number {
  return normalisedAzimuth(element.startAzimuthDeg + degrees(turnAfter(element, s)))
}

export function endOfElement(element: CurveElement): { point: GridPosition; azimuthDeg: number } {
  const { lengthM } = element
  return { point: pointOnElement(element, lengthM), azimuthDeg: azimuthOnElement(element, lengthM) }
}

/** Before its start and beyond its end, a curve goes on as it begins and ends. */
function elementAt({ elements }: ComputedCurve, chainage: number): CurveElement {
  const found = elements.find(({ startChainage, lengthM }) => chainage < startChainage + lengthM + 1e-9)
  return found ?? elements[elements.length - 1]
}

export function curvePointAtChainage(curve: ComputedCurve, chainage: number, offsetM = 0): GridPosition {
  const element = elementAt(curve, chainage)
  const point = pointOnElement(element, chainage - element.startChainage)
  return offsetM === 0
    ? point
    : offsetPointAlongAzimuth(point, curveAzimuthAtChainage(curve, chainage) + 90, offsetM)
}

export function curveAzimuthAtChainage(curve: ComputedCurve, chainage: number): number {
  const element = elementAt(curve, chainage)
  return azimuthOnElement(element, chainage - element.startChainage)
}

export function offsetPointAlongAzimuth(
  { northM, eastM }: GridPosition,
  azimuthDeg: number,
  distanceM: number,
): GridPosition {
  const azimuth = radians(azimuthDeg)
  return { northM: northM + distanceM * Math.cos(azimuth), eastM: eastM + distanceM * Math.sin(azimuth) }
}

/** Where a position lies beside a curve. */
export interface CurveProjection {
  /** Of the nearest place on the curve, never beyond its ends. */
  chainage: number
  azimuthDeg: number
  /** Of the position from the curve; positive to the right of its direction. */
  lateralOffsetM: number
}

export function projectPointOntoCurve(curve: ComputedCurve, position: GridPosition): CurveProjection {
  let chainage = curve.startChainage
  let nearestM = Number.POSITIVE_INFINITY
  for (const element of curve.elements) {
    const s = nearestOnElement(element, position)
    const distanceM = gridDistance(pointOnElement(element, s), position)
    if (distanceM >= nearestM) continue
    nearestM = distanceM
    chainage = element.startChainage + s
  }
  const place = curvePointAtChainage(curve, chainage)
  const azimuthDeg = curveAzimuthAtChainage(curve, chainage)
  const azimuth = radians(azimuthDeg)
  const lateralOffsetM =
    (position.eastM - place.eastM) * Math.cos(azimuth) - (position.northM - place.northM) * Math.sin(azimuth)
  return { chainage, azimuthDeg, lateralOffsetM }
}

/** The length after which an element comes nearest to a position. */
function nearestOnElement(element: CurveElement, position: GridPosition): number {
  const { start, startAzimuthDeg, startCurvature, endCurvature, lengthM } = element
  if (startCurvature !== endCurvature) return nearestOnClothoid(element, position)
  const azimuth = radians(startAzimuthDeg)
  const [n, e] = [position.northM - start.northM, position.eastM - start.eastM]
  const alongM = n * Math.cos(azimuth) + e * Math.sin(azimuth)
  if (startCurvature === 0) return Math.min(lengthM, Math.max(0, alongM))
  // The angle at the centre, from the start to the position in the direction of travel.
  const rightM = e * Math.cos(azimuth) - n * Math.sin(azimuth)
  const turn = Math.sign(startCurvature)
  const angle = Math.atan2(alongM, 1 / Math.abs(startCurvature) - turn * rightM)
  const s = ((angle + 2 * Math.PI) % (2 * Math.PI)) / Math.abs(startCurvature)
  if (s <= lengthM) return s
  const distanceTo = (end: number) => gridDistance(pointOnElement(element, end), position)
  return distanceTo(0) < distanceTo(lengthM) ? 0 : lengthM
}

function nearestOnClothoid(element: CurveElement, position: GridPosition): number {
  const { lengthM, startCurvature, endCurvature } = element
  const distanceTo = (s: number) => gridDistance(pointOnElement(element, s), position)
  // Between two samples it turns so little that there is one nearest place.
  const sharpest = Math.max(Math.abs(startCurvature), Math.abs(endCurvature))
  const count = Math.max(8, Math.ceil((lengthM * sharpest) / 0.2))
  let best = 0
  let bestM = Number.POSITIVE_INFINITY
  for (let sample = 0; sample <= count; sample++) {
    const distanceM = distanceTo((lengthM * sample) / count)
    if (distanceM >= bestM) continue
    best = sample
    bestM = distanceM
  }
  let low = (lengthM * Math.max(0, best - 1)) / count
  let high = (lengthM * Math.min(count, best + 1)) / count
  // The way to the position has a part ahead before the nearest place, and one back behind it.
  while (high - low > 1e-7) {
    const middle = (low + high) / 2
    const place = pointOnElement(element, middle)
    const azimuth = radians(azimuthOnElement(element, middle))
    const aheadM =
      (position.northM - place.northM) * Math.cos(azimuth) +
      (position.eastM - place.eastM) * Math.sin(azimuth)
    if (aheadM > 0) low = middle
    else high = middle
  }
  return (low + high) / 2
}

/** The longest way without a point between two: on the map, a longer straight would leave the earth's curvature. */
const LONGEST_STEP_M = 200
/** How far the drawn line may lie beside the curve. */
const DRAWN_M = 0.003

/** Points of the curve, moved to the right by an offset, to be drawn. */
export function curvePolyline(curve: ComputedCurve, offsetM = 0): GridPosition[] {
  const points = [curvePointAtChainage(curve, curve.startChainage, offsetM)]
  for (const { startChainage, lengthM, startCurvature, endCurvature } of curve.elements) {
    const bend = (s: number) => {
      const curvature = startCurvature + ((endCurvature - startCurvature) * s) / lengthM
      return Math.abs(curvature) * Math.max(1, Math.abs(1 - curvature * offsetM))
    }
    for (let s = 0; s < lengthM; ) {
      let step = Math.min(LONGEST_STEP_M, lengthM - s)
      while ((step ** 2 * Math.max(bend(s), bend(s + step))) / 8 > DRAWN_M) step /= 1.5
      // No crumb of a step is left for the end.
      s = lengthM - s - step < 1e-6 ? lengthM : s + step
      points.push(curvePointAtChainage(curve, startChainage + s, offsetM))
    }
  }
  return points
}
