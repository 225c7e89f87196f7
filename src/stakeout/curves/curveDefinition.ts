import { type TextPair, tr } from '../../app/texts.ts'
import { circleThroughThreePoints, gridAzimuthDegrees, gridDistance } from '../../cogo/planeGeometry.ts'
import { degrees, type GridPosition } from '../../geodesy/coordinates.ts'

/** A point of a road curve, in the plane of the curve library. */
export interface CurvePoint extends GridPosition {
  label: string
  /** In the reference that stakeout compares heights in; undefined when it is not known. */
  heightM?: number
}

/** The kinds of curve, each with its number in files. */
export const curveElementTypes = {
  /** A straight from the start point to the end point. */
  line: 0,
  /** An arc between two straights that meet in the middle point. */
  circleByAzimuth: 16,
  /** An arc of at most half a circle from the start point to the end point. */
  circleByRadius: 17,
  circleByPoints: 18,
  /** Like `circleByAzimuth`, with a clothoid of the same length on both sides. */
  spiral: 32,
  /** An arc from the start point, in a direction and of a length. */
  arcByLength: 48,
  /** One clothoid from a radius to another. */
  clothoid: 49,
} as const

export type CurveElementType = keyof typeof curveElementTypes

/** The typed azimuth, or the direction from the start point to the middle point. */
export type CurveAzimuthSource = 'azimuth' | 'fromStartPoint'

/** One element of a road's axis as it is entered. Each kind uses some of the fields; the others keep what they hold. */
export interface CurveDefinition {
  name: string
  /** In metres, of the start point; for the kinds that join two straights, of the place where these meet. */
  startChainage: number
  kind: CurveElementType
  startPoint?: CurvePoint
  middlePoint?: CurvePoint
  endPoint?: CurvePoint
  radiusM: number
  /** Of each clothoid of a `spiral`. */
  transitionLengthM: number
  /** By which the direction changes from one straight to the other. */
  cornerAngleDeg: number
  turnsRight: boolean
  azimuthSource: CurveAzimuthSource
  startAzimuthDeg: number
  /** Of an `arcByLength` or a `clothoid`. */
  lengthM: number
  /** Of a clothoid's ends; 0 is a straight end. */
  startRadiusM: number
  endRadiusM: number
}

export function emptyCurveDefinition(name: string): CurveDefinition {
  return {
    name,
    startChainage: 0,
    kind: 'line',
    radiusM: 0,
    transitionLengthM: 0,
    cornerAngleDeg: 0,
    turnsRight: true,
    azimuthSource: 'azimuth',
    startAzimuthDeg: 0,
    lengthM: 0,
    startRadiusM: 0,
    endRadiusM: 0,
  }
}

export type PointField = 'startPoint' | 'middlePoint' | 'endPoint'

/** The points that a definition can't do without. */
export function neededPoints({ kind, azimuthSource }: CurveDefinition): PointField[] {
  switch (kind) {
    case 'line':
    case 'circleByRadius':
      return ['startPoint', 'endPoint']
    case 'circleByPoints':
      return ['startPoint', 'middlePoint', 'endPoint']
    case 'circleByAzimuth':
    case 'spiral':
      return azimuthSource === 'fromStartPoint' ? ['startPoint', 'middlePoint'] : ['middlePoint']
    default:
      return azimuthSource === 'fromStartPoint' ? ['startPoint', 'middlePoint'] : ['startPoint']
  }
}

const missingPointTexts: Record<PointField, TextPair> = {
  startPoint: tr('Enter the start point.', 'نقطه شروع را وارد کنید.'),
  middlePoint: tr('Enter the middle point.', 'نقطه میانی را وارد کنید.'),
  endPoint: tr('Enter the end point.', 'نقطه پایان را وارد کنید.'),
}

/** Clockwise from the plane's north, 0 to below 360. */
export function curveStartAzimuth({ azimuthSource, startAzimuthDeg, ...points }: CurveDefinition): number {
  const { startPoint, middlePoint } = points
  return azimuthSource === 'fromStartPoint' && startPoint && middlePoint
    ? gridAzimuthDegrees(startPoint, middlePoint)
    : normalisedAzimuth(startAzimuthDeg)
}

export function normalisedAzimuth(azimuthDeg: number): number {
  return ((azimuthDeg % 360) + 360) % 360
}

/** In 1/m; a radius of 0 stands for a straight. */
export function curvatureOfRadius(radiusM: number): number {
  return Math.abs(radiusM) < 1e-9 ? 0 : 1 / radiusM
}

/** The circle of a `circleByPoints`; undefined when its points lie on a line to a tenth of a millimetre. */
export function circleOfDefinition({ startPoint, middlePoint, endPoint }: CurveDefinition) {
  return startPoint && middlePoint && endPoint
    ? circleThroughThreePoints(startPoint, middlePoint, endPoint, 1e-4)
    : undefined
}

const SAME_PLACE_M = 1e-4
const LEAST_M = 1e-6

/** Why a definition can't be laid out: the first reason found. */
export function validateCurveDefinition(definition: CurveDefinition): TextPair | undefined {
  const missing = neededPoints(definition).find((field) => definition[field] === undefined)
  if (missing) return missingPointTexts[missing]
  const { kind, startPoint, middlePoint, endPoint, radiusM, cornerAngleDeg, lengthM } = definition
  const distance = (a?: CurvePoint, b?: CurvePoint) => (a && b ? gridDistance(a, b) : 0)
  const chord = distance(startPoint, endPoint)
  const usesRadius = !['line', 'circleByPoints', 'clothoid'].includes(kind)
  if (usesRadius && radiusM <= LEAST_M) {
    return tr('Radius must be greater than zero.', 'شعاع باید بزرگ‌تر از صفر باشد.')
  }

  switch (kind) {
    case 'line':
    case 'circleByRadius':
      if (chord < SAME_PLACE_M) {
        return tr('Start and end points coincide.', 'نقاط شروع و پایان بر هم منطبق‌اند.')
      }
      if (kind === 'circleByRadius' && chord > 2 * radiusM + LEAST_M) {
        return tr(
          'Radius is too small to join the start and end points.',
          'شعاع برای اتصال نقاط شروع و پایان کوچک است.',
        )
      }
      return undefined

    case 'circleByPoints':
      if (
        Math.min(chord, distance(startPoint, middlePoint), distance(middlePoint, endPoint)) < SAME_PLACE_M
      ) {
        return tr('The three points must be distinct.', 'سه نقطه باید متمایز باشند.')
      }
      return circleOfDefinition(definition)
        ? undefined
        : tr('The three points are collinear.', 'سه نقطه روی یک خط‌اند.')

    case 'circleByAzimuth':
    case 'spiral': {
      if (cornerAngleDeg <= 1e-9) {
        return tr('Corner angle must be greater than zero.', 'زاویه گوشه باید بزرگ‌تر از صفر باشد.')
      }
      if (cornerAngleDeg >= 180) {
        return tr('Corner angle must be less than 180°.', 'زاویه گوشه باید کمتر از ۱۸۰ درجه باشد.')
      }
      const transitionM = transitionLength(definition)
      const [turn, corner] = [degrees(transitionM / radiusM), cornerAngleDeg].map((angle) => angle.toFixed(4))
      return degrees(transitionM / radiusM) > cornerAngleDeg + 1e-9
        ? tr(
            `Spiral length is too long for this radius and corner angle (2×β = ${turn}° exceeds the ${corner}° corner angle).`,
            `طول کلوتوئید برای این شعاع و زاویه گوشه زیاد است (2×β = ${turn}° از زاویه گوشه ${corner}° بیشتر است).`,
          )
        : undefined
    }

    case 'arcByLength': {
      if (lengthM <= LEAST_M) {
        return tr('Arc length must be greater than zero.', 'طول کمان باید بزرگ‌تر از صفر باشد.')
      }
      const circleM = 2 * Math.PI * radiusM
      return lengthM > circleM + LEAST_M
        ? tr(
            `Arc length exceeds the full circle at this radius (${circleM.toFixed(3)} m).`,
            `طول کمان از دایره کامل با این شعاع (${circleM.toFixed(3)} متر) بیشتر است.`,
          )
        : undefined
    }

    case 'clothoid': {
      const { startRadiusM, endRadiusM } = definition
      if (lengthM <= LEAST_M) return tr('Length must be greater than zero.', 'طول باید بزرگ‌تر از صفر باشد.')
      if (startRadiusM < 0 || endRadiusM < 0) {
        return tr(
          'A radius cannot be negative — leave it blank for a straight end.',
          'شعاع نمی‌تواند منفی باشد — برای انتهای مستقیم آن را خالی بگذارید.',
        )
      }
      const turn = (lengthM * (curvatureOfRadius(startRadiusM) + curvatureOfRadius(endRadiusM))) / 2
      const turnText = degrees(turn).toFixed(1)
      return turn > 2 * Math.PI + 1e-9
        ? tr(
            `These radii over this length turn through ${turnText}°, more than a full circle.`,
            `این شعاع‌ها در این طول ${turnText}° می‌چرخند که بیش از یک دایره کامل است.`,
          )
        : undefined
    }
  }
}

/** The length of each clothoid of a corner; 0 where it has none. */
export function transitionLength({ kind, transitionLengthM }: CurveDefinition): number {
  return kind === 'spiral' && transitionLengthM > 1e-4 ? transitionLengthM : 0
}
