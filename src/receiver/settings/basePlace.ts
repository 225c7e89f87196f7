import { showConfirmDialog } from '../../app/dialogs.ts'
import { fixedText } from '../../app/numbers.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import type { SurveyPointListEntry } from '../../project/pointStore.ts'
import { surelyEllipsoidalHeight } from '../../survey/heights.ts'
import { lastEpoch, livePosition } from '../link/epochs.ts'

/** Where a base stands that starts on entered coordinates; undefined is what nobody has entered yet. */
export interface BasePlace {
  lat?: number
  lon?: number
  /** Above the ellipsoid. */
  alt?: number
  /** What is added to the height. */
  antennaH?: number
}

/** A stored place; 0 stands for none, of the coordinates both together. */
export function storedBasePlace(lat: number, lon: number, alt: number): BasePlace {
  const isNone = lat === 0 && lon === 0
  return { lat: isNone ? undefined : lat, lon: isNone ? undefined : lon, alt: alt === 0 ? undefined : alt }
}

/**
 * A place from the project or the map. Only of a measured point is the height surely one above the ellipsoid: any other
 * has to be entered, and one that was entered for another place is gone.
 */
export function pickedBasePlace(
  point: Pick<SurveyPointListEntry, 'latDeg' | 'lonDeg'> & Partial<SurveyPointListEntry>,
): BasePlace {
  return { lat: point.latDeg, lon: point.lonDeg, alt: surelyEllipsoidalHeight(point) }
}

/** A base further from where the receiver computes itself to be is at the wrong site. */
const FAR_M = 50

/** Fix quality of a base that repeats the coordinates that it was given, perhaps at an earlier site. */
const GIVEN_POSITION = 7

/** Asks before a base starts on coordinates at which the receiver does not stand, or that can't be compared. */
export async function confirmBasePlace({ lat, lon, alt }: BasePlace): Promise<boolean> {
  const question = basePlaceQuestion({ lat, lon, alt })
  return (
    question === undefined ||
    showConfirmDialog({
      title: tr('Is this the right place?', 'آیا این نقطه درست است؟'),
      text: question,
      confirm: tr('Start all the same', 'با این حال شروع شود'),
      danger: true,
    })
  )
}

/** Why the coordinates may be wrong; undefined when they are those of this place. */
export function basePlaceQuestion({ lat, lon, alt }: BasePlace): Text | undefined {
  if (lat === undefined || lon === undefined) return undefined
  const here = lastEpoch.value?.fixQuality === GIVEN_POSITION ? undefined : livePosition.value
  if (!here) {
    return tr(
      'The receiver computes no position now, so the app cannot tell whether the base coordinates belong to this place.',
      'گیرنده اکنون موقعیتی محاسبه نمی‌کند و برنامه نمی‌تواند بررسی کند که مختصات بیس متعلق به همین محل است یا نه.',
    )
  }
  const distanceM = distanceMeters(here, { latDeg: lat, lonDeg: lon })
  if (distanceM > FAR_M) {
    const far = distanceM < 10_000 ? `${distanceM.toFixed(0)} m` : `${(distanceM / 1000).toFixed(0)} km`
    return tr(
      `The receiver stands ${far} from the base coordinates. All rovers would be off by that much.`,
      `گیرنده \u2066${far}\u2069 با مختصات بیس فاصله دارد. همه روورها به همین اندازه خطا خواهند داشت.`,
    )
  }
  const heightM = lastEpoch.value?.ellipsoidalHeightM
  if (alt === undefined || heightM === undefined || Math.abs(alt - heightM) <= FAR_M) return undefined
  return joinTexts(
    tr(
      `The entered height is ${fixedText(alt, 1)} m, the receiver computes ${fixedText(heightM, 1)} m.`,
      `ارتفاع واردشده \u2066${fixedText(alt, 1)} m\u2069 است و گیرنده \u2066${fixedText(heightM, 1)} m\u2069 محاسبه می‌کند.`,
    ),
    tr(' A base needs the height above the ellipsoid.', ' بیس به ارتفاع از بیضوی نیاز دارد.'),
  )
}
