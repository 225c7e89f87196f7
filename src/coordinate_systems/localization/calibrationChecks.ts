import { type Text, tr } from '../../app/texts.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import {
  calibrationZone,
  type SiteCalibrationParams,
  type SiteCalibrationPoint,
} from '../../geodesy/siteCalibration.ts'
import {
  computeCalibrationResiduals,
  fitSiteCalibration,
  isEnabledCalibrationPoint,
  type LocalizationFit,
  type PointResidual,
} from '../../geodesy/siteCalibrationFit.ts'
import { utmZoneFromLatLon } from '../../geodesy/utm.ts'

/** No site is wider: what lies farther away belongs to another one, or its coordinates are swapped. */
export const SITE_WIDTH_M = 100_000

/** Benchmarks stand farther apart, and one that is measured twice lies closer together. */
const SAME_PLACE_M = 0.1

/** Grid and ground differ by less: 0.04 % in a UTM zone, 0.05 % at 3000 m above the sea. */
const SCALE_TOLERANCE = 0.002

/** A geoid is less steep, 0.1 m on 1 km at the foot of high mountains. */
const SLOPE_LIMIT = 300e-6

export function measuredPlace({ lat, lon }: SiteCalibrationPoint): LatLon {
  return { latDeg: lat, lonDeg: lon }
}

export function calibrationScale({ a, b }: SiteCalibrationParams): number {
  return Math.hypot(a, b)
}

/** Good to 3 cm, doubtful to 10 cm. */
export const GOOD_RESIDUAL_M = 0.03
export const DOUBTFUL_RESIDUAL_M = 0.1

/** The larger one of a point's plane and height residual; undefined when it takes part in neither fit. */
export function worstResidual({ dE, dN, dH }: Omit<PointResidual, 'id'> = {}): number | undefined {
  const plane = dE === undefined || dN === undefined ? [] : [Math.hypot(dE, dN)]
  const lengths = dH === undefined ? plane : [...plane, Math.abs(dH)]
  return lengths.length === 0 ? undefined : Math.max(...lengths)
}

/** What is said of a scale that no survey has; undefined for a sound one. */
function scaleProblem(params: SiteCalibrationParams): Text | undefined {
  const scale = calibrationScale(params)
  if (!params.has_h || Math.abs(scale - 1) <= SCALE_TOLERANCE) return undefined
  return tr(
    `The scale is ${scale.toPrecision(4)}, and that of a survey is 1 within 0.2 %. Look for swapped coordinates, feet in place of metres, a wrong zone, or points only a few metres apart.`,
    `مقیاس ${scale.toPrecision(4)} است، در حالی که مقیاس برداشت بیش از ۰٫۲٪ با 1 فرق ندارد. مختصات جابه‌جا، فوت به‌جای متر، زون نادرست یا نقاطی با فاصله چند متر را بررسی کنید.`,
  )
}

/** What makes a fit doubtful though its errors may be small; empty for a sound one. */
export function calibrationWarnings(
  { params, heightsInLine }: LocalizationFit,
  points: readonly SiteCalibrationPoint[],
): Text[] {
  const used = points.filter(isEnabledCalibrationPoint)
  const warnings = [scaleProblem(params), ...equalPlaces(points), otherZone(params, used)]
  if (Math.hypot(params.ve, params.vn) >= SLOPE_LIMIT) {
    warnings.push(
      tr(
        'The heights make a steep plane: the points with heights lie nearly in a line, or one height is wrong. Beside them, elevations may be off by decimetres.',
        'ارتفاع‌ها صفحه‌ای پرشیب می‌سازند: نقاط ارتفاعی تقریباً روی یک خط هستند یا یکی از ارتفاع‌ها نادرست است. دور از این نقاط، ارتفاع ممکن است چند دسی‌متر خطا داشته باشد.',
      ),
    )
  }
  if (heightsInLine) {
    warnings.push(
      tr(
        'The points with heights lie in a line: elevations are shifted, but not tilted. Add one far beside the line.',
        'نقاط ارتفاعی روی یک خط هستند: ارتفاع‌ها فقط جابه‌جا می‌شوند و شیب ندارند. یک نقطه دور از این خط اضافه کنید.',
      ),
    )
  }
  return warnings.filter((warning) => warning !== undefined)
}

function otherZone(
  { utm_zone }: SiteCalibrationParams,
  used: readonly SiteCalibrationPoint[],
): Text | undefined {
  if (used.length === 0) return undefined
  const zones = used.map((point) => utmZoneFromLatLon(measuredPlace(point)).zone)
  // A site on the border of two zones is at home in both.
  if (zones.includes(utm_zone)) return undefined
  return tr(
    `The points lie in UTM zone ${zones[0]}, the calculation is in zone ${utm_zone}: on a large site this costs centimetres. Set the project's zone under Projects, then calculate again.`,
    `نقاط در زون ${zones[0]} هستند ولی محاسبه در زون ${utm_zone} انجام شده است؛ در کارگاه بزرگ چند سانتی‌متر خطا می‌دهد. زون پروژه را در «پروژه‌ها» تنظیم و دوباره محاسبه کنید.`,
  )
}

/** Names the first two points with one known place, and the first two with one measured place. */
function equalPlaces(points: readonly SiteCalibrationPoint[]): Text[] {
  const label = (point: SiteCalibrationPoint) => `${points.indexOf(point) + 1} (\u2068${point.name}\u2069)`
  const find = (
    used: readonly SiteCalibrationPoint[],
    distance: (one: SiteCalibrationPoint, other: SiteCalibrationPoint) => number,
    text: (one: string, other: string) => Text,
  ) => {
    for (const [index, one] of used.entries()) {
      const other = used.slice(index + 1).find((candidate) => distance(one, candidate) < SAME_PLACE_M)
      if (other) return [text(label(one), label(other))]
    }
    return []
  }
  return [
    ...find(
      points.filter(({ use_h }) => use_h),
      (one, other) => Math.hypot(one.local_e - other.local_e, one.local_n - other.local_n),
      (one, other) =>
        tr(
          `Points ${one} and ${other} have the same known coordinates.`,
          `نقاط ${one} و ${other} مختصات معلوم یکسان دارند.`,
        ),
    ),
    ...find(
      points.filter(isEnabledCalibrationPoint),
      // The first comparison spares a long list the exact distances.
      (one, other) =>
        Math.abs(one.lat - other.lat) > 1e-5
          ? Number.POSITIVE_INFINITY
          : distanceMeters(measuredPlace(one), measuredPlace(other)),
      (one, other) =>
        tr(
          `Points ${one} and ${other} were measured at the same place.`,
          `نقاط ${one} و ${other} در یک محل اندازه‌گیری شده‌اند.`,
        ),
    ),
  ]
}

/** Whether the parameters are those that a new calculation would give; without points there is nothing to compare. */
export function isUpToDate(
  { params, residuals }: LocalizationFit,
  points: readonly SiteCalibrationPoint[],
): boolean {
  if (points.length === 0) return true
  const next = fitSiteCalibration(points, calibrationZone(params))
  if (!next || next.params.has_h !== params.has_h || next.params.has_v !== params.has_v) return false
  // Equal at its points and equal in scale, rotation and slope, a calibration is equal everywhere.
  const changes = [
    ...(['a', 'b', 've', 'vn'] as const).map((key) => 1000 * (next.params[key] - params[key])),
    ...residuals.flatMap(({ dE = 0, dN = 0, dH = 0 }, index) => {
      const { dE: nextE = 0, dN: nextN = 0, dH: nextH = 0 } = next.residuals[index]
      return [nextE - dE, nextN - dN, nextH - dH]
    }),
  ]
  return changes.every((change) => Math.abs(change) < 1e-4)
}

/** What speaks against putting parameters in force. */
export function parameterDoubts(
  params: SiteCalibrationParams,
  points: readonly SiteCalibrationPoint[],
): Text[] {
  const old = isUpToDate(computeCalibrationResiduals(params, points), points)
    ? undefined
    : tr(
        'The points were changed after these parameters were calculated: calculate again.',
        'نقاط پس از محاسبه این پارامترها تغییر کرده‌اند؛ دوباره محاسبه کنید.',
      )
  return [old, scaleProblem(params)].filter((doubt) => doubt !== undefined)
}
