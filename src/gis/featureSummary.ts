/*
 * Builds the short texts that describe a feature: its vertex count, then a length for a line or an
 * area for a polygon. The parts stay separate, so that a caller can lay them out itself or join
 * them into one line.
 */
import { joinTexts, ltrText, type Text, tr } from '../app/texts.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import {
  formatAreaWithUnit,
  formatDistanceWithUnit,
  polygonAreaSquareMeters,
  polylineLengthMeters,
} from '../geodesy/measurements.ts'
import type { GisFeatureType } from './layers.ts'
import { vertexCountText } from './sketch.ts'

/** How many points a feature has, and its length or area; on request an area's perimeter too. */
export function featureSummary(
  type: GisFeatureType,
  places: readonly LatLon[],
  { withPerimeter = false } = {},
): Text[] {
  const positions = places.map(({ latDeg, lonDeg }) => [lonDeg, latDeg])
  // Three corners give a ring of four positions, so that the perimeter includes the side back to
  // the start. Fewer than three enclose nothing and stay open.
  const ring = positions.length >= 3 ? [...positions, positions[0]] : positions
  const parts = [vertexCountText(places.length)]
  if (type === 'polyline') {
    parts.push(measure(tr('Length', 'طول'), formatDistanceWithUnit(polylineLengthMeters(positions))))
  }
  if (type === 'polygon') {
    parts.push(measure(tr('Area', 'مساحت'), formatAreaWithUnit(polygonAreaSquareMeters(ring))))
    if (withPerimeter)
      parts.push(measure(tr('Perimeter', 'محیط'), formatDistanceWithUnit(polylineLengthMeters(ring))))
  }
  return parts
}

function measure(name: Text, value: string): Text {
  return joinTexts(name, ': ', ltrText(value))
}

export function joinParts(parts: readonly Text[]): Text {
  return joinTexts(...parts.flatMap((part, index) => (index === 0 ? [part] : ['  ·  ', part])))
}
