/*
 * Turns picked points into the text fields of a control point form, and that form back into a
 * control point. The known and the measured half are filled separately, since they may come from
 * different points, and each can carry a note that casts doubt on its origin. Reading compares the
 * form with the text of the point being edited, so rounding for display does not alter stored
 * numbers. A finished point can then be checked against the others for an improbable distance
 * before it is used.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { newTimestampId } from '../../app/ids.ts'
import {
  fixedStoredText,
  fixedText,
  readTypedCoordinate,
  readTypedNumber,
  typedNumberProblem,
} from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import { activeGridConverter, gridConverterToGrid, heightToElevation } from '../../geodesy/gridConverter.ts'
import { formatDistanceWithUnit } from '../../geodesy/measurements.ts'
import { isMeasuredPlace, type SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import type { SourcePoint } from '../../map/sourcePoint.ts'
import { pointTypeGroup } from '../../project/pointTypes.ts'
import { measuredPlace, SITE_WIDTH_M } from './calibrationChecks.ts'

/** A control point as its fields hold it. */
export interface ControlPointForm {
  name: string
  /**
   * Numbers are held as text, so an unreadable entry can stay in its field until readControlPoint
   * judges it.
   */
  north: string
  east: string
  elevation: string
  lat: string
  lon: string
  /** Above the ellipsoid. */
  height: string
  use_h: boolean
  use_v: boolean
}

/**
 * Three decimals show a millimetre, and eight decimals of a degree about as much on the ground.
 * readControlPoint calls this again to learn what the fields showed at first, so a change of
 * decimals here applies to both sides of its comparison. A new point takes part in both fits.
 */
export function controlPointForm(point?: SiteCalibrationPoint): ControlPointForm {
  return {
    name: point?.name ?? '',
    north: fixedText(point?.local_n, 3),
    east: fixedText(point?.local_e, 3),
    elevation: fixedText(point?.local_h, 3),
    lat: fixedText(point?.lat, 8),
    lon: fixedText(point?.lon, 8),
    height: fixedText(point?.measured_h, 3),
    use_h: point?.use_h ?? true,
    use_v: point?.use_v ?? true,
  }
}

type KnownHalf = Pick<ControlPointForm, 'north' | 'east' | 'elevation'>
type MeasuredHalf = Pick<ControlPointForm, 'lat' | 'lon' | 'height'>

/** What a picked point gives, and what is to be said of it. */
interface Filled<T> {
  fields: T
  note?: Text
}

/**
 * The known coordinates of a picked point: those that it was entered with. Of any other they are computed from its
 * measured position. Undefined in a project without a grid.
 */
export function knownHalfOf(source: SourcePoint): Filled<KnownHalf> | undefined {
  const { entered, type = '', heightM } = source
  if (entered) {
    // The order northing, easting, elevation must match the names on the left; a missing text is
    // read as an empty one.
    const [north, east, elevation] = [entered.local_n, entered.local_e, entered.local_z].map((text = '') =>
      fixedStoredText(text, 3),
    )
    // Entered coordinates are kept even when their type belongs to the calculated group; such a
    // point only gets the note as well.
    const isComputed = pointTypeGroup(type) === 'Calculate'
    return { fields: { north, east, elevation }, note: isComputed ? NO_BENCHMARK : undefined }
  }
  const grid = activeGridConverter()
  if (!grid) return undefined
  const { northM, eastM } = gridConverterToGrid(grid, source)
  // A measured height refers to the ellipsoid and must pass through the grid to become an
  // elevation. Without one the field is left blank, while northing and easting are still given.
  const elevationM = heightM === undefined ? undefined : heightToElevation(grid, { ...source, heightM })
  const fields = {
    north: fixedText(northM, 3),
    east: fixedText(eastM, 3),
    elevation: fixedText(elevationM, 3),
  }
  return { fields, note: NO_BENCHMARK }
}

const NO_BENCHMARK = tr(
  'These coordinates were computed from a measured position: the pair confirms itself and is no independent benchmark. Enter those of the benchmark list.',
  'این مختصات از یک موقعیت اندازه‌گیری‌شده محاسبه شده است؛ چنین زوجی خودش را تأیید می‌کند و نقطه کنترل مستقلی نیست. مختصات فهرست نقاط معلوم را وارد کنید.',
)

/** A place tapped on the map puts the position right; the height stays. Any other point brings its own, or none. */
export function measuredHalfOf({
  latDeg,
  lonDeg,
  name,
  heightM,
  entered,
  type = '',
}: SourcePoint): Filled<Partial<MeasuredHalf>> {
  // Only a missing name marks a tap; a point whose name is an empty string still replaces the
  // height.
  const isTapped = name === undefined
  // The reminder about the ellipsoid makes sense only when there is a height. For an entered point
  // the other note wins, because its whole position is derived.
  const isGiven = heightM !== undefined && ['Input', 'Import'].includes(pointTypeGroup(type))
  return {
    fields: {
      lat: fixedText(latDeg, 8),
      lon: fixedText(lonDeg, 8),
      ...(isTapped ? {} : { height: fixedText(heightM, 3) }),
    },
    note: entered
      ? tr(
          'This point was entered, not measured: its position comes from its grid coordinates.',
          'این نقطه وارد شده و اندازه‌گیری نشده است؛ موقعیت آن از مختصات شبکه‌اش به دست آمده است.',
        )
      : isGiven
        ? tr(
            'This point was not measured here. Make sure that its height is above the ellipsoid, not above the sea.',
            'این نقطه اینجا اندازه‌گیری نشده است. مطمئن شوید که ارتفاع آن نسبت به بیضوی است، نه سطح دریا.',
          )
        : undefined,
  }
}

/** The control point of a form, or why there is none. Numbers that were not touched keep all their decimals. */
export function readControlPoint(
  form: ControlPointForm,
  edited: SiteCalibrationPoint | undefined,
): { point: SiteCalibrationPoint } | { problem: Text } {
  // What the fields showed before editing. A northing of 2000.00049 appears as 2000.000; if that
  // text is unchanged, the stored 2000.00049 is returned instead of 2000. With no edited point,
  // every field goes through its reader.
  const before = controlPointForm(edited)
  const read = (
    field: keyof KnownHalf | keyof MeasuredHalf,
    original: number | null | undefined,
    reader = readTypedCoordinate,
  ) => (edited && form[field] === before[field] ? original : reader(form[field]))

  const local_n = read('north', edited?.local_n)
  const local_e = read('east', edited?.local_e)
  // Both plane coordinates are required, even when the point is switched off for the plane fit, so
  // null is refused here as well as undefined.
  if (typeof local_n !== 'number' || typeof local_e !== 'number') {
    return {
      problem: tr(
        'Enter valid local Northing and Easting values',
        'مقادیر معتبر شمالی و شرقی محلی را وارد کنید',
      ),
    }
  }
  const lat = read('lat', edited?.lat, readTypedNumber)
  const lon = read('lon', edited?.lon, readTypedNumber)
  // Being numbers is not enough: a latitude of 90.001, or zero for both, is turned down by
  // isMeasuredPlace.
  if (typeof lat !== 'number' || typeof lon !== 'number' || !isMeasuredPlace({ latDeg: lat, lonDeg: lon })) {
    return {
      problem: tr(
        'Set a valid GNSS measured position (Measure, Library, Map or manual entry)',
        'موقعیت اندازه‌گیری‌شده GNSS را تعیین کنید (اندازه‌گیری، کتابخانه، نقشه یا ورود دستی)',
      ),
    }
  }
  const local_h = read('elevation', edited?.local_h)
  const measured_h = read('height', edited?.measured_h)
  // Heights are optional: null passes as no height, and only undefined means text that could not
  // be read. If both are wrong, the elevation is reported first.
  if (local_h === undefined || measured_h === undefined) {
    const wrong = local_h === undefined ? form.elevation : form.height
    return { problem: typedNumberProblem(wrong, true) ?? '' }
  }
  // An edited point keeps its id, so it remains the same point. A blank name becomes CAL and the
  // last digits of the millisecond clock: a remainder of 2345 gives CAL2345, one of 45 gives
  // CAL45.
  return {
    point: {
      id: edited?.id ?? newTimestampId(),
      name: form.name.trim() || `CAL${Date.now() % 10000}`,
      local_n,
      local_e,
      local_h,
      lat,
      lon,
      measured_h,
      use_h: form.use_h,
      use_v: form.use_v,
    },
  }
}

/** Asks about a point far from all others, measured or known: its coordinates may be swapped. True when it is right. */
export async function confirmFarPoint(
  point: SiteCalibrationPoint,
  others: readonly SiteCalibrationPoint[],
): Promise<boolean> {
  // The list must not contain the point itself, or the nearest distance would be 0 and nothing
  // would be asked. For an empty list the minimum is Infinity.
  const nearest = (distance: (other: SiteCalibrationPoint) => number) => Math.min(...others.map(distance))
  const measuredM = nearest((other) => distanceMeters(measuredPlace(point), measuredPlace(other)))
  const knownM = nearest((other) => Math.hypot(point.local_n - other.local_n, point.local_e - other.local_e))
  const isMeasuredFar = measuredM > SITE_WIDTH_M
  // The first point has no neighbour and passes without a question. Exactly 100 km still passes.
  // Northing 3,950,000 and easting 540,000 entered the wrong way round lie about 4,800 km from a
  // correct neighbour, so the surveyor is asked.
  if (others.length === 0 || (!isMeasuredFar && knownM <= SITE_WIDTH_M)) return true
  const distance = formatDistanceWithUnit(isMeasuredFar ? measuredM : knownM)
  return showConfirmDialog({
    title: tr('So far from the other points?', 'این‌قدر دور از نقاط دیگر؟'),
    text: isMeasuredFar
      ? tr(
          `The measured position lies ${distance} from the nearest other point. Are latitude and longitude swapped?`,
          `موقعیت اندازه‌گیری‌شده \u2066${distance}\u2069 با نزدیک‌ترین نقطه دیگر فاصله دارد. آیا عرض و طول جابه‌جا شده‌اند؟`,
        )
      : tr(
          `The known coordinates lie ${distance} from those of the nearest other point. Are northing and easting swapped?`,
          `مختصات معلوم \u2066${distance}\u2069 با نزدیک‌ترین نقطه دیگر فاصله دارد. آیا شمالی و شرقی جابه‌جا شده‌اند؟`,
        ),
    confirm: tr('Use it anyway', 'همین درست است'),
    cancel: tr('Correct it', 'اصلاح می‌کنم'),
    danger: true,
  })
}
