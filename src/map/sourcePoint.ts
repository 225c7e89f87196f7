import { numberFromText } from '../app/numbers.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'

/** A place that fills the fields of a form: measured, tapped on a map or saved before. */
export interface SourcePoint extends LatLon {
  name?: string
  /** Above the ellipsoid. */
  heightM?: number
  /** The grid coordinates that it was entered with, and has its place from. */
  entered?: SurveyPointListEntry['entered']
  /** How a saved point came about. */
  type?: string
}

/** A saved point, or a place that a map gave. */
export function sourcePointOf(
  point: LatLon & Partial<Pick<SurveyPointListEntry, 'name' | 'elevation' | 'entered' | 'type'>>,
): SourcePoint {
  const { latDeg, lonDeg, name, elevation, entered, type } = point
  return { latDeg, lonDeg, name, heightM: numberFromText(elevation), entered, type }
}
