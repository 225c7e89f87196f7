import { numberFromText } from '../app/numbers.ts'
import type { GridPosition, LatLon } from '../geodesy/coordinates.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'

/** A place that fills the fields of a form: measured, tapped on a map or saved before. */
export interface SourcePoint extends LatLon {
  name?: string
  /** Above the ellipsoid, unless the form asks for another height. */
  heightM?: number
  /** How far the geoid lies above the ellipsoid there, where both heights of the point are known. */
  geoidSeparationM?: number
  /** The grid coordinates that it was entered with, and has its place from. */
  entered?: SurveyPointListEntry['entered']
  /** How a saved point came about. */
  type?: string
}

/** A point in the project's grid, typed or taken from elsewhere. */
export interface EnteredPoint extends GridPosition {
  name: string
  elevationM?: number
  /** Its coordinates are those of a measured or tapped place, not typed ones. */
  hasPlace?: boolean
  /** At that place, where it is known. */
  geoidSeparationM?: number
}

/** Gives the height of a saved point in another reference than above the ellipsoid. */
export type HeightOf = (point: SurveyPointListEntry) => number | undefined

/** A saved point, or a place that a map gave. */
export function sourcePointOf(
  point: SurveyPointListEntry | (LatLon & Partial<SurveyPointListEntry>),
  heightOf?: HeightOf,
): SourcePoint {
  const { latDeg, lonDeg, name, elevation, orthometricHeight = '', entered, type } = point
  const ellipsoidalM = numberFromText(elevation)
  const orthometricM = numberFromText(orthometricHeight)
  const heightM = heightOf && isSavedPoint(point) ? heightOf(point) : ellipsoidalM
  // Two equal heights are one that was given, and tell nothing of the geoid.
  const geoidSeparationM =
    ellipsoidalM === undefined || orthometricM === undefined
      ? undefined
      : ellipsoidalM - orthometricM || undefined
  return { latDeg, lonDeg, name, heightM, geoidSeparationM, entered, type }
}

function isSavedPoint(point: Partial<SurveyPointListEntry>): point is SurveyPointListEntry {
  return point.elevation !== undefined
}
