import { numberFromText } from '../app/numbers.ts'
import { type Text, tr } from '../app/texts.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { activeCalibratedHeight } from '../geodesy/gridConverter.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { pointTypeGroup } from '../project/pointTypes.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import type { MeasuredPointResult } from './averaged_sheet/measuredPoint.ts'
import { ellipsoidalHeight } from './pointRecord.ts'

/** What a height is counted from. Only heights of one reference may be compared. */
export type HeightReference = 'orthometric' | 'ellipsoidal' | 'local'

/** Short names for cells with little room. */
export const heightReferenceNames: Record<HeightReference, Text> = {
  orthometric: tr('above geoid', 'از ژئوئید'),
  ellipsoidal: tr('above ellipsoid', 'از بیضوی'),
  local: tr('site elevation', 'ارتفاع محلی'),
}

/** In which design and ground are compared: the site's own elevations where its calibration has a height fit. */
export function siteHeightReference(): HeightReference {
  return siteCalibrationLibrary.appliedParams?.has_v ? 'local' : 'orthometric'
}

/** In which `heightIn` answers: where no height fit is in force, there are no site elevations. */
export function knownHeightReference(reference: HeightReference): HeightReference {
  return reference === 'local' && siteHeightReference() !== 'local' ? 'ellipsoidal' : reference
}

/** An epoch, or the mean of several. */
type MeasuredHeight = LatLon & Pick<PositionEpoch, 'orthometricHeightM' | 'geoidSeparationM'>

/**
 * The height of the rover or of a point in a reference; undefined when unknown. For a point whose height is only
 * known above the ellipsoid, the geoid's separation is that of the epoch it is compared with.
 */
export function heightIn(reference: HeightReference, measured: MeasuredHeight): number | undefined
export function heightIn(
  reference: HeightReference,
  point: SurveyPointListEntry,
  geoidSeparationM: number | undefined,
): number | undefined
export function heightIn(
  reference: HeightReference,
  place: MeasuredHeight | SurveyPointListEntry,
  geoidSeparationM?: number,
): number | undefined {
  const { orthometricM, ellipsoidalM } =
    'elevation' in place
      ? heightsOfPoint(place, geoidSeparationM)
      : // As points are stored: whoever stands on a measured one has its height.
        { orthometricM: place.orthometricHeightM, ellipsoidalM: ellipsoidalHeight(place, place) }
  if (reference === 'orthometric') return orthometricM
  if (reference === 'ellipsoidal' || ellipsoidalM === undefined) return ellipsoidalM
  return activeCalibratedHeight(ellipsoidalM, place) ?? ellipsoidalM
}

/** The same of a measured point, whose two heights tell the geoid's separation. */
export function measuredHeightIn(
  reference: HeightReference,
  measured: LatLon & Pick<MeasuredPointResult, 'orthometricHeightM' | 'ellipsoidalHeightM'>,
): number | undefined {
  return heightIn(reference, { ...measured, geoidSeparationM: measuredGeoidSeparation(measured) })
}

export function measuredGeoidSeparation(
  measured: Pick<MeasuredPointResult, 'orthometricHeightM' | 'ellipsoidalHeightM'>,
): number | undefined {
  return difference(measured.ellipsoidalHeightM, measured.orthometricHeightM)
}

/**
 * The point was typed or imported, or computed from such points. Nobody told what its height is counted from; plans
 * give them in the system that is built in.
 */
function isHeightAsGiven({ type = '', entered }: SurveyPointListEntry): boolean {
  const group = pointTypeGroup(type)
  return group === 'Input' || group === 'Import' || (group === 'Calculate' && entered !== undefined)
}

/** The height above the ellipsoid where it surely is one: of a saved point that was measured. */
export function surelyEllipsoidalHeight(point: Partial<SurveyPointListEntry>): number | undefined {
  const { id, type, entered, elevation } = point
  const isMeasured = id !== undefined && type !== undefined && pointTypeGroup(type) === 'Survey'
  return isMeasured && !entered ? numberFromText(elevation) : undefined
}

function heightsOfPoint(point: SurveyPointListEntry, geoidSeparationM: number | undefined) {
  const { elevation, orthometricHeight = '' } = point
  const storedM = numberFromText(elevation)
  const aboveGeoidM = numberFromText(orthometricHeight)
  const separationM = isHeightAsGiven(point) ? 0 : geoidSeparationM
  return {
    orthometricM: aboveGeoidM ?? difference(storedM, separationM),
    ellipsoidalM: storedM ?? (aboveGeoidM === undefined ? undefined : aboveGeoidM + (geoidSeparationM ?? 0)),
  }
}

function difference(a: number | undefined, b: number | undefined): number | undefined {
  return a === undefined || b === undefined ? undefined : a - b
}
