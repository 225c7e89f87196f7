/*
 * Defines the coordinate geometry tools as data with a compute function each, so that adding a
 * tool means adding an entry and no new interface code. An entry names the points and parameter
 * fields to ask for and carries its texts in English and Persian. Its compute turns away
 * degenerate input with a ToolProblem, and otherwise passes the positions to planeGeometry and
 * shapes the answer into rows to show and points to save. Points are taken by position, so the
 * letters of a tool and the destructuring in its compute must keep the same order. No state is
 * held between calls, and storing a point is left to the caller.
 */
import { formatDms } from '../app/angles.ts'
import { fixedOrDash } from '../app/numbers.ts'
import { ltrText, type Text, type TextPair, tr } from '../app/texts.ts'
import type { GridPosition } from '../geodesy/coordinates.ts'
import {
  angleBetweenDegrees,
  circleThroughThreePoints,
  coincide,
  distanceIntersection,
  dividingPoints,
  extendedPoint,
  forwardIntersection,
  gridAzimuthDegrees,
  gridDistance,
  lineIntersection,
  offsetPoint,
  perpendicularFoot,
  type Side,
} from './planeGeometry.ts'
import type { KnownPoint } from './toolPoint.ts'

/** A line of a result card. */
export type ResultRow = [label: Text, value: string, unit?: 'm']

/**
 * Either list may be empty: the tools that just measure return no points, and equalPoints returns
 * points without rows.
 */
export interface ToolResult {
  rows: ResultRow[]
  /** What Save stores: one, several that get numbers, or none. */
  points: GridPosition[]
}

/** Why there is no result, and the inputs that are to blame: letters of points, keys of fields. */
export interface ToolProblem {
  /**
   * ToolResult has no such key, so a caller can tell the two outcomes of compute apart by testing
   * for it.
   */
  problem: TextPair
  /**
   * Plain strings, which the compiler does not compare with the tool's points and fields. Whoever
   * renames a letter or a field key must change it in the compute of that tool as well.
   */
  at: string[]
}

export interface ToolInput {
  /** In the order of the tool's letters. */
  points: KnownPoint[]
  /**
   * Holds one number for each ToolField, under its key. The compute functions use these numbers
   * without testing for undefined, so the caller has to fill in the tool's fields first, an empty
   * optional one included.
   */
  values: Record<string, number>
  /**
   * Required by the type, like parts, even for a tool that asks for neither; such a tool leaves
   * them unread. The side matters to forwardIntersection, resection and offsetPoint, the parts to
   * equalPoints.
   */
  side: Side
  parts: number
}

export interface ToolField {
  /**
   * Links three places: the number arrives under this name in ToolInput.values, compute
   * destructures it by this name, and a ToolProblem reports it by this name.
   */
  key: string
  label: Text
  /**
   * An angle reaches compute in degrees, since forwardIntersection compares the sum of two with
   * 180.
   */
  kind: 'length' | 'angle'
  /**
   * Set where a negative number has a meaning, as for a mileage or an extension. The fields
   * without it are the angles and lengths of the two triangle tools, whose compute itself turns
   * down zero and less.
   */
  signed?: boolean
  /** Counts as 0 when it is left empty. */
  optional?: boolean
}

/** One tool: what it asks for, and what it makes of it. They all share one screen. */
export interface CogoTool {
  title: TextPair
  description: TextPair
  points: readonly string[]
  /**
   * Left out by tools that work from points alone. The list of fields may be empty, as in
   * equalPoints, which asks just for a number of parts.
   */
  parameters?: {
    title: TextPair
    fields: readonly ToolField[]
    note?: TextPair
    side?: { label: TextPair; left: Text; right: Text }
    /** A counter of equal parts. */
    parts?: TextPair
  }
  /** Said when an input is missing. */
  missing: TextPair
  /**
   * The function form suits a title that depends on the outcome. Its argument may be undefined, so
   * it has to give a sensible title without a result too.
   */
  resultTitle: TextPair | ((result: ToolResult | undefined) => TextPair)
  hint: TextPair
  note?: TextPair
  /**
   * Runs synchronously and returns a ToolProblem, rather than throwing, for input that defines no
   * result.
   */
  compute(input: ToolInput): ToolResult | ToolProblem
  /** The name proposed for the point; of several points, the beginning of their names. */
  saveAs?: string
}

/**
 * Follows the keys of the tools object through cogoTools, so a new entry there extends this union
 * by itself.
 */
export type CogoToolName = keyof typeof cogoTools

/**
 * Formats to three decimals and leaves the unit off a dash, so that an unknown value reads "—" and
 * not "— m". The test looks at the text rather than at value, so the dash here must be the same
 * character that fixedOrDash returns.
 */
export const metres = (label: Text, value: number | undefined): ResultRow => {
  const text = fixedOrDash(value, 3)
  return text === '—' ? [label, text] : [label, text, 'm']
}

/** The direction between two points; none when they are one. */
const azimuthText = (from: GridPosition, to: GridPosition) =>
  coincide(from, to) ? '—' : formatDms(gridAzimuthDegrees(from, to))

/**
 * Common ending of the tools that find a single point P. The rows are rounded to the millimetre
 * for reading, while points carries the position unrounded, so saving loses no precision.
 */
function pointP(point: GridPosition): ToolResult {
  return { rows: [metres('P N', point.northM), metres('P E', point.eastM)], points: [point] }
}

/**
 * Destructures the string by character: "OA" gives a = "O" and b = "A", which fill the message and
 * become at = ["O", "A"]. The argument must therefore be exactly two letters of one character
 * each, both present in the tool's points.
 */
function noLine([a, b]: string): ToolProblem {
  return {
    problem: tr(
      `Points ${a} and ${b} coincide — no line defined.`,
      `نقاط ${a} و ${b} بر هم منطبق‌اند — خطی تعریف نمی‌شود.`,
    ),
    at: [a, b],
  }
}

/**
 * The list of letters is passed once for each language because the comma and the word for "and"
 * differ between them.
 */
const missingPoints = (en: string, fa: string) =>
  tr(`Enter Northing and Easting for points ${en}.`, `شمالی و شرقی نقاط ${fa} را وارد کنید.`)
const missingAB = missingPoints('A and B', 'A و B')
const missingABC = missingPoints('A, B and C', 'A، B و C')

const result = tr('Result', 'نتیجه')
const resultP = tr('Result (Point P)', 'نتیجه (نقطه P)')
const parameterSettings = tr('Parameter Settings', 'تنظیمات پارامتر')
/** A tape measures on the ground, where lengths differ by some centimetres in a hundred metres. */
const gridLengths = tr(
  'Grid length: not corrected for the scale of the grid.',
  'طول در شبکه: بدون تصحیح مقیاس شبکه.',
)
/**
 * Left and right are meant as seen when going from A to B, so swapping A and B swaps the sides.
 * The offsetPoint tool takes over the label but shows L and R as its choices.
 */
const sideOfP = {
  label: tr('P side of A→B', 'سمت P نسبت به A→B'),
  left: tr('Left', 'چپ'),
  right: tr('Right', 'راست'),
}

/**
 * satisfies checks each entry against CogoTool and gives the compute parameters their types, yet
 * keeps the literal keys that CogoToolName is built on; a plain Record<string, CogoTool>
 * annotation would widen them to string. The shared texts above must stay above, since the object
 * reads these constants while the module loads. The helper functions at the end may follow it
 * because function declarations are hoisted.
 */
const tools = {
  angleCalculation: {
    title: tr('Angle Calculation', 'محاسبه زاویه'),
    description: tr(
      'Given the coordinates of point O, point A and point B, calculate the angle α between line OA and line OB.',
      'با معلوم بودن مختصات نقطه O، نقطه A و نقطه B، زاویه α بین خط OA و خط OB محاسبه می‌شود.',
    ),
    points: ['O', 'A', 'B'],
    missing: missingPoints('O, A and B', 'O، A و B'),
    resultTitle: result,
    hint: tr(
      'Enter points O, A and B, then tap Calculate.',
      'نقاط O، A و B را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    // The angle at O needs a direction for each arm, so neither A nor B may coincide with O. A and
    // B may coincide with each other, as both arms still have a direction.
    compute({ points: [o, a, b] }) {
      if (coincide(o, a)) return noLine('OA')
      if (coincide(o, b)) return noLine('OB')
      return {
        rows: [
          [tr('Angle α', 'زاویه α'), formatDms(angleBetweenDegrees(o, a, b))],
          [tr('Azimuth OA', 'آزیموت OA'), azimuthText(o, a)],
          [tr('Azimuth OB', 'آزیموت OB'), azimuthText(o, b)],
        ],
        points: [],
      }
    },
  },

  coordinateInverse: {
    title: tr('Coordinate Inverse Calculation', 'محاسبه معکوس مختصات'),
    description: tr(
      'Knowing the coordinates of point A and point B, calculate the azimuth angle α of AB, the plane distance, the space distance, the height difference and the slope ratio.',
      'با معلوم بودن مختصات نقطه A و نقطه B، زاویه آزیموت α خط AB، فاصله مسطح، فاصله فضایی، اختلاف ارتفاع و نسبت شیب محاسبه می‌شود.',
    ),
    points: ['A', 'B'],
    missing: missingAB,
    resultTitle: result,
    hint: tr('Enter points A and B, then tap Calculate.', 'نقاط A و B را وارد کنید، سپس «محاسبه» را بزنید.'),
    // Coinciding points are not a problem here: the distances still have a meaning, and just the
    // azimuth and the slope turn into dashes. A missing elevation likewise costs the space
    // distance, the height difference and the slope, but not the plane values.
    compute({ points: [a, b] }) {
      const plane = gridDistance(a, b)
      const height = heightDifference(a, b)
      // Rise from A to B in percent of the plane distance: 2 m up over 50 m gives 100 * 2 / 50 =
      // 4%, and a descent comes out negative. The coincide test avoids a division by zero for two
      // points that lie one above the other.
      const slope = height === undefined || coincide(a, b) ? undefined : (100 * height) / plane
      return {
        rows: [
          [tr('Azimuth α', 'آزیموت α'), azimuthText(a, b)],
          metres(tr('Plane distance', 'فاصله مسطح'), plane),
          metres(tr('Space distance', 'فاصله فضایی'), spaceDistance(a, b)),
          metres(tr('Height diff', 'اختلاف ارتفاع'), height),
          [tr('Slope', 'شیب'), slope === undefined ? '—' : `${fixedOrDash(slope, 2)}%`],
        ],
        points: [],
      }
    },
  },

  vector: {
    title: tr('Vector', 'بردار'),
    description: tr(
      'Know the coordinates of the starting point A and the ending point B, and find the spatial distance between the two points.',
      'با معلوم بودن مختصات نقطه ابتدای A و نقطه انتهای B، فاصله فضایی بین دو نقطه به‌دست می‌آید.',
    ),
    points: ['A', 'B'],
    missing: missingAB,
    resultTitle: result,
    hint: tr('Enter points A and B, then tap Calculate.', 'نقاط A و B را وارد کنید، سپس «محاسبه» را بزنید.'),
    // Answers even when an elevation is missing, by falling back on the plane distance.
    compute({ points: [a, b] }) {
      const space = spaceDistance(a, b)
      // Must test the same value that the fallback below depends on, so that a plane distance is
      // not read as a spatial one.
      const label =
        space === undefined
          ? tr('Distance AB (plane, an elevation is unknown)', 'فاصله AB (مسطح، یک ارتفاع نامعلوم است)')
          : tr('Distance AB', 'فاصله AB')
      // The differences are end minus start, so going from N 100 to N 90 gives ΔN = -10. Swapping
      // A and B changes the signs but not the distance.
      return {
        rows: [
          metres(label, space ?? gridDistance(a, b)),
          metres('ΔN', b.northM - a.northM),
          metres('ΔE', b.eastM - a.eastM),
          [tr('Azimuth', 'آزیموت'), azimuthText(a, b)],
        ],
        points: [],
      }
    },
  },

  pointLine: {
    title: tr('Point Line Calculation', 'محاسبه نقطه و خط'),
    description: tr(
      'Starting point A, ending point B and offset point C are known; P is the vertical foot. Calculate AC, BC, the vertical distances AP and BP, the offset distance CP and the offset angle α.',
      'نقطه ابتدا A، نقطه انتها B و نقطه آفست C معلوم‌اند؛ P پای عمود است. AC، BC، فاصله‌های عمودی AP و BP، فاصله آفست CP و زاویه آفست α محاسبه می‌شوند.',
    ),
    points: ['A', 'B', 'C'],
    missing: missingABC,
    resultTitle: tr('Result (Foot P)', 'نتیجه (پای عمود P)'),
    hint: tr(
      'Enter points A, B and C, then tap Calculate.',
      'نقاط A، B و C را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    // Just A and B have to differ, since they define the line. C may coincide with either: the
    // offset angle is measured at A, so it turns into a dash when C is A, and the distances remain
    // valid.
    compute({ points: [a, b, c] }) {
      if (coincide(a, b)) return noLine('AB')
      // AP and BP below are distances without a direction, so one of them alone does not tell on
      // which side of A or B the foot lies. With AB = 10, the pair 3 and 7 puts it between them,
      // and the pair 3 and 13 puts it 3 before A.
      const p = perpendicularFoot(a, b, c)
      return {
        rows: [
          metres(tr('Foot N', 'پای عمود N'), p.northM),
          metres(tr('Foot E', 'پای عمود E'), p.eastM),
          metres('AC', gridDistance(a, c)),
          metres('BC', gridDistance(b, c)),
          metres('AP', gridDistance(a, p)),
          metres('BP', gridDistance(b, p)),
          metres(tr('CP (offset)', 'CP (آفست)'), gridDistance(c, p)),
          [
            tr('Offset angle α', 'زاویه آفست α'),
            coincide(a, c) ? '—' : formatDms(angleBetweenDegrees(a, b, c)),
          ],
        ],
        points: [p],
      }
    },
    saveAs: 'P',
  },

  circleCenter: {
    title: tr('Circle Center Calculation', 'محاسبه مرکز دایره'),
    description: tr(
      'Given the coordinates of three points on the circle — A, B and C — calculate the coordinates of the center point P.',
      'با معلوم بودن مختصات سه نقطه روی دایره — A، B و C — مختصات نقطه مرکز P محاسبه می‌شود.',
    ),
    points: ['A', 'B', 'C'],
    missing: missingABC,
    resultTitle: tr('Result (Center P)', 'نتیجه (مرکز P)'),
    hint: tr(
      'Enter three points and tap Calculate to find the center P.',
      'سه نقطه را وارد کنید و برای یافتن مرکز P «محاسبه» را بزنید.',
    ),
    // The pairs are tested before the circle is computed, so that two equal points are reported by
    // their letters. The message about collinear points is then left for three points that differ.
    compute({ points: [a, b, c] }) {
      if (coincide(a, b)) return noLine('AB')
      if (coincide(a, c)) return noLine('AC')
      if (coincide(b, c)) return noLine('BC')
      const circle = circleThroughThreePoints(a, b, c)
      if (!circle) {
        return {
          problem: tr(
            'The three points are collinear — no circle exists.',
            'سه نقطه روی یک خط‌اند — دایره‌ای وجود ندارد.',
          ),
          at: ['A', 'B', 'C'],
        }
      }
      // The radius is shown but not saved, because a stored result consists of positions.
      const { center, radiusM } = circle
      return {
        rows: [
          metres(tr('Center N', 'مرکز N'), center.northM),
          metres(tr('Center E', 'مرکز E'), center.eastM),
          metres(tr('Radius', 'شعاع'), radiusM),
        ],
        points: [center],
      }
    },
    saveAs: 'CIRCLE_P',
  },

  lineIntersection: {
    title: tr('Intersection Calculation', 'محاسبه تقاطع'),
    description: tr(
      'Given line AB (start A, end B) and line CD (start C, end D), calculate the coordinates of the intersection point P.',
      'با معلوم بودن خط AB (ابتدا A، انتها B) و خط CD (ابتدا C، انتها D)، مختصات نقطه تقاطع P محاسبه می‌شود.',
    ),
    points: ['A', 'B', 'C', 'D'],
    missing: missingPoints('A, B, C and D', 'A، B، C و D'),
    resultTitle: resultP,
    hint: tr(
      'Enter points A, B, C and D, then tap Calculate.',
      'نقاط A، B، C و D را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    // Each line needs two different points of its own. A point of one line may coincide with a
    // point of the other, which is simply where they meet, so those pairs are not tested.
    compute({ points: [a, b, c, d] }) {
      if (coincide(a, b)) return noLine('AB')
      if (coincide(c, d)) return noLine('CD')
      const p = lineIntersection(a, b, c, d)
      // A position is an object and so truthy even at coordinates 0, 0; the test fails just when
      // lineIntersection returned nothing, which is reported as parallel lines.
      if (p) return pointP(p)
      return {
        problem: tr(
          'Lines AB and CD are parallel — no intersection.',
          'خط‌های AB و CD موازی‌اند — نقطه تقاطعی وجود ندارد.',
        ),
        at: ['A', 'B', 'C', 'D'],
      }
    },
    saveAs: 'P',
  },

  forwardIntersection: {
    title: tr('Forward Intersection', 'تقاطع مستقیم'),
    description: tr(
      'Given points A and B of triangle ABP with ∠A = α and ∠B = β, calculate the coordinates of point P.',
      `با معلوم بودن نقاط A و B از مثلث ABP با ${ltrText('∠A = α')} و ${ltrText('∠B = β')}، مختصات نقطه P محاسبه می‌شود.`,
    ),
    points: ['A', 'B'],
    parameters: {
      title: tr('Angle α, β', 'زاویه α، β'),
      fields: [
        {
          key: 'alpha',
          label: tr('Angle α (D°M\'S")', 'زاویه α (\u2066D°M\'S"\u2069)'),
          kind: 'angle',
        },
        {
          key: 'beta',
          label: tr('Angle β (D°M\'S")', 'زاویه β (\u2066D°M\'S"\u2069)'),
          kind: 'angle',
        },
      ],
      side: sideOfP,
    },
    missing: tr('Enter points A, B and the angles α and β.', 'نقاط A و B و زاویه‌های α و β را وارد کنید.'),
    resultTitle: resultP,
    hint: tr(
      'Enter A, B and angles, then tap Calculate.',
      'A، B و زاویه‌ها را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    compute({ points: [a, b], values: { alpha, beta }, side }) {
      // The angles of a triangle add up to 180°, so α and β must leave something for the angle at
      // P. 60° and 70° leave 50°, whereas 90° and 90° leave 0°: the two sides run parallel and no
      // P exists. The angles are tested before the points, so when both are wrong the angles are
      // reported first.
      if (alpha <= 0 || beta <= 0 || alpha + beta >= 180) {
        return {
          problem: tr(
            'Angles must be positive and sum to less than 180°.',
            'زاویه‌ها باید مثبت و مجموع آن‌ها کمتر از ۱۸۰ درجه باشد.',
          ),
          at: ['alpha', 'beta'],
        }
      }
      // The result goes to pointP without a test for a missing point, which relies on both checks
      // having been made first.
      return coincide(a, b) ? noLine('AB') : pointP(forwardIntersection(a, b, alpha, beta, side))
    },
    saveAs: 'P',
  },

  resection: {
    title: tr('Resection', 'ترفیع'),
    description: tr(
      'Given points A and B of triangle ABP with AP = L1 and BP = L2, calculate the coordinates of point P.',
      `با معلوم بودن نقاط A و B از مثلث ABP با ${ltrText('AP = L1')} و ${ltrText('BP = L2')}، مختصات نقطه P محاسبه می‌شود.`,
    ),
    points: ['A', 'B'],
    parameters: {
      title: tr('Line L1, L2', 'خط L1، L2'),
      fields: [
        { key: 'l1', label: tr('Line L1 (AP)', 'خط L1 (AP)'), kind: 'length' },
        { key: 'l2', label: tr('Line L2 (BP)', 'خط L2 (BP)'), kind: 'length' },
      ],
      note: gridLengths,
      side: sideOfP,
    },
    missing: tr('Enter points A, B and lengths L1 and L2.', 'نقاط A و B و طول‌های L1 و L2 را وارد کنید.'),
    resultTitle: resultP,
    hint: tr(
      'Enter A, B and lengths, then tap Calculate.',
      'A، B و طول‌ها را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    // Two circles around A and B meet in two points, one on each side of the line, and side picks
    // between them.
    compute({ points: [a, b], values: { l1, l2 }, side }) {
      // Gathers the wrong inputs instead of stopping at the first, so they can be reported
      // together. With A on B and L1 = 0 the list becomes ["A", "B", "l1"].
      const wrong = [
        ...(coincide(a, b) ? ['A', 'B'] : []),
        ...(l1 <= 0 ? ['l1'] : []),
        ...(l2 <= 0 ? ['l2'] : []),
      ]
      if (wrong.length > 0) {
        return { problem: tr('Invalid baseline or lengths.', 'خط مبنا یا طول‌ها نامعتبرند.'), at: wrong }
      }
      // Positive lengths can still fail to form a triangle. With AB = 10, lengths 3 and 4 do not
      // reach each other, and with 3 and 20 one circle lies inside the other.
      const p = distanceIntersection(a, b, l1, l2, side)
      if (p) return pointP(p)
      return {
        problem: tr(
          'No intersection: the two distances cannot meet (check L1/L2).',
          'تقاطعی وجود ندارد: دو فاصله به هم نمی‌رسند (L1 و L2 را بررسی کنید).',
        ),
        at: ['l1', 'l2'],
      }
    },
    saveAs: 'P',
  },

  offsetPoint: {
    title: tr('Offset Point Calculation', 'محاسبه نقطه آفست'),
    description: tr(
      'Knowing the coordinates of start A and end B of line AB, calculate point P at the specified mileage L1 and offset distance L2 of the straight line.',
      'با معلوم بودن مختصات ابتدای A و انتهای B خط AB، نقطه P در کیلومتراژ L1 و فاصله آفست L2 از خط مستقیم محاسبه می‌شود.',
    ),
    points: ['A', 'B'],
    parameters: {
      title: parameterSettings,
      fields: [
        { key: 'l1', label: tr('Mileage L1', 'کیلومتراژ L1'), kind: 'length', signed: true },
        { key: 'l2', label: tr('Offset L2', 'آفست L2'), kind: 'length', signed: true, optional: true },
      ],
      note: gridLengths,
      side: { label: sideOfP.label, left: 'L', right: 'R' },
    },
    missing: tr('Enter points A, B and the mileage L1.', 'نقاط A و B و کیلومتراژ L1 را وارد کنید.'),
    resultTitle: resultP,
    hint: tr(
      'Enter A, B and parameters, then tap Calculate.',
      'A، B و پارامترها را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    note: tr(
      'L1 is measured along A→B; L2 is the perpendicular offset (L = left, R = right of A→B).',
      'L1 در امتداد A→B سنجیده می‌شود؛ L2 آفست عمود بر آن است (L = چپ، R = راست A→B).',
    ),
    // An empty L2 arrives as 0, which puts P on the line itself, where the side makes no
    // difference. Both numbers may be negative, so there is no check of their sign.
    compute({ points: [a, b], values: { l1, l2 }, side }) {
      return coincide(a, b) ? noLine('AB') : pointP(offsetPoint(a, b, l1, l2, side))
    },
    saveAs: 'P',
  },

  extendPoint: {
    title: tr('Extend Point Calculation', 'محاسبه نقطه امتدادی'),
    description: tr(
      'Knowing the coordinates of start A and end B of line AB, calculate the coordinates of point P on the extension of the straight line.',
      'با معلوم بودن مختصات ابتدای A و انتهای B خط AB، مختصات نقطه P روی امتداد خط مستقیم محاسبه می‌شود.',
    ),
    points: ['A', 'B'],
    parameters: {
      title: parameterSettings,
      fields: [{ key: 'l', label: tr('Line L', 'خط L'), kind: 'length', signed: true }],
      note: gridLengths,
    },
    missing: tr('Enter points A, B and the extension length L.', 'نقاط A و B و طول امتداد L را وارد کنید.'),
    resultTitle: resultP,
    hint: tr(
      'Enter A, B and length L, then tap Calculate.',
      'A، B و طول L را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    // Has its own message instead of noLine because what is lacking here is a direction to extend
    // in. The length is passed on with its sign.
    compute({ points: [a, b], values: { l } }) {
      if (!coincide(a, b)) return pointP(extendedPoint(a, b, l))
      return {
        problem: tr(
          'Points A and B coincide — no direction defined.',
          'نقاط A و B بر هم منطبق‌اند — جهتی تعریف نمی‌شود.',
        ),
        at: ['A', 'B'],
      }
    },
    saveAs: 'P',
  },

  equalPoints: {
    title: tr('Equal Point Calculation', 'محاسبه نقاط مساوی'),
    description: tr(
      'Knowing the coordinates of start A and end B of line AB, calculate the coordinates of the points dividing the segment into n equal parts.',
      'با معلوم بودن مختصات ابتدای A و انتهای B خط AB، مختصات نقاطی که پاره‌خط را به n قسمت مساوی تقسیم می‌کنند محاسبه می‌شود.',
    ),
    points: ['A', 'B'],
    parameters: {
      title: parameterSettings,
      fields: [],
      parts: tr('Number of Segmentation', 'تعداد قطعات'),
    },
    missing: missingAB,
    // Counts the points that were really returned rather than the parts asked for, and shows 0
    // while there is no result.
    resultTitle: (found) => {
      const count = found?.points.length ?? 0
      return tr(`Result (${count} points)`, `نتیجه (${count} نقطه)`)
    },
    hint: tr(
      'Enter A, B and segments, then tap Calculate.',
      'A، B و تعداد قطعات را وارد کنید، سپس «محاسبه» را بزنید.',
    ),
    // The points themselves are the answer, so there are no rows. Their order comes from
    // dividingPoints and is kept for saving, where the numbers are added to the names.
    compute({ points: [a, b], parts }) {
      return coincide(a, b) ? noLine('AB') : { rows: [], points: dividingPoints(a, b, parts) }
    },
    saveAs: 'P',
  },
} satisfies Record<string, CogoTool>

/**
 * The same object under a wider type. In the narrow type of tools, an entry without a note or
 * saveAs lacks that property altogether, so code that picks a tool by a variable name could not
 * read it.
 */
export const cogoTools: Record<keyof typeof tools, CogoTool> = tools

/**
 * B minus A, so positive when B is higher: 100 and 102.5 give 2.5. The test is against undefined
 * and not for a falsy value because an elevation of 0 is a real height.
 */
function heightDifference(a: KnownPoint, b: KnownPoint): number | undefined {
  return a.elevationM === undefined || b.elevationM === undefined ? undefined : b.elevationM - a.elevationM
}

/**
 * Hypotenuse of the plane distance and the height difference: 30 and 40 give 50. An unknown
 * elevation gives undefined rather than the plane distance, which lets the vector tool change its
 * label when it falls back.
 */
function spaceDistance(a: KnownPoint, b: KnownPoint): number | undefined {
  const height = heightDifference(a, b)
  return height === undefined ? undefined : Math.hypot(gridDistance(a, b), height)
}
