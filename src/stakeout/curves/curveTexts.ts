/*
 * Holds the English and Persian texts of the curve screens. The labels are a Record over
 * CurveElementType, so a new kind without a label does not compile. The shape label is worked out
 * from the two end radii and not from the kind.
 */
import { type TextPair, tr } from '../../app/texts.ts'
import type { CurveDefinition, CurveElementType } from './curveDefinition.ts'

/** In the order in which the editor offers them. */
export const curveElementTypeLabels: Record<CurveElementType, TextPair> = {
  spiral: tr('Spiral — transition curve', 'قوس انتقالی (کلوتوئید)'),
  circleByAzimuth: tr('Arc — azimuth and corner angle', 'کمان — آزیموت و زاویه انحراف'),
  clothoid: tr('Clothoid — start and end radius', 'کلوتوئید — شعاع ابتدا و انتها'),
  arcByLength: tr('Arc — start point, azimuth and length', 'کمان — نقطه شروع، آزیموت و طول'),
  circleByRadius: tr('Arc — two points and radius', 'کمان — دو نقطه و شعاع'),
  circleByPoints: tr('Arc — three points', 'کمان — سه نقطه'),
  line: tr('Line', 'خط'),
}

/**
 * A radius of 0 means a straight end. So 0 and 200 give an entry spiral, 200 and 0 an exit spiral,
 * 500 and 100 a compound transition.
 */
export function curveShapeLabel({ startRadiusM, endRadiusM }: CurveDefinition): TextPair {
  const [isStartStraight, isEndStraight] = [startRadiusM, endRadiusM].map((radius) => Math.abs(radius) < 1e-9)
  // Has to come before the test for equal radii, since 0 and 0 are equal too and would be called a
  // circular arc.
  if (isStartStraight && isEndStraight) return tr('Straight line', 'خط مستقیم')
  if (Math.abs(startRadiusM - endRadiusM) < 1e-9) return tr('Circular arc', 'کمان دایره‌ای')
  if (isStartStraight) return tr('Entry spiral', 'قوس ورودی')
  return isEndStraight ? tr('Exit spiral', 'قوس خروجی') : tr('Compound transition', 'انتقال مرکب')
}

export const cannotCalculate = tr('Cannot calculate this curve', 'محاسبه این قوس ممکن نیست')

/** Nothing says where on earth the curves lie. */
export const needsTiePoint = tr(
  'This project has no projected coordinate system, so the alignment needs a tie point: open the curve and tap "Use current position" on one of its coordinates.',
  'این پروژه سیستم مختصات تصویرشده ندارد؛ برای اتصال مسیر به زمین، قوس را باز کنید و روی یکی از مختصات «استفاده از موقعیت فعلی» را بزنید.',
)
