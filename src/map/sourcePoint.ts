import { numberFromText } from '../app/numbers.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'

/** A place that fills the fields of a form: measured, tapped on a map or saved before. */
export interface SourcePoint extends LatLon {
  name?: string
  /** Above the ellipsoid, unless the form asks for another height. */
  heightM?: number
  /** The grid coordinates that it was entered with, and has its place from. */
  entered?: SurveyPointListEntry['entered']
  /** How a saved point came about. */
  type?: string
}

/** Gives the height of a saved point in another reference than above the ellipsoid. */
export type HeightOf = (point: SurveyPointListEntry) => number | undefined

/** A saved point, or a place that a map gave. */
export function sourcePointOf(
  point: SurveyPointListEntry | (LatLon & Partial<SurveyPointListEntry>),
  heightOf?: HeightOf,
): SourcePoint {
  const { latDeg, lonDeg, name, elevation, entered, type } = point
  const heightM = heightOf && isSavedPoint(point) ? heightOf(point) : numberFromText(elevation)
  return { latDeg, lonDeg, name, heightM, entered, type }
}

function isSavedPoint(point: Partial<SurveyPointListEntry>): point is SurveyPointListEntry {
  return point.elevation !== undefined
}
