/*
 * Turns places into GeoJSON features and features back into places, and computes the box around
 * places. GeoJSON puts longitude before latitude, so the order is swapped on the way out and again
 * on the way in.
 */
import type { Feature, LineString, Point, Position } from 'geojson'
import { type LatLon, wrappedPosition } from '../geodesy/coordinates.ts'

type Properties = Record<string, unknown>

export interface LatLonBounds {
  southWest: LatLon
  northEast: LatLon
}

export function buildGeoJsonPointFeature(
  { latDeg, lonDeg }: LatLon,
  properties: Properties = {},
): Feature<Point> {
  return { type: 'Feature', geometry: { type: 'Point', coordinates: [lonDeg, latDeg] }, properties }
}

export function buildGeoJsonLineFeature(
  places: readonly LatLon[],
  properties: Properties = {},
): Feature<LineString> {
  const coordinates = places.map(({ latDeg, lonDeg }) => [lonDeg, latDeg])
  return { type: 'Feature', geometry: { type: 'LineString', coordinates }, properties }
}

/** The box around all places; none when there are no places. It does not look across the 180° meridian. */
export function computeLatLngBounds(places: Iterable<LatLon>): LatLonBounds | undefined {
  // Starting from the opposite infinities, the first place sets all four sides.
  let [south, west, north, east] = [Infinity, Infinity, -Infinity, -Infinity]
  for (const place of places) {
    const { latDeg, lonDeg } = wrappedPosition(place)
    south = Math.min(south, latDeg)
    north = Math.max(north, latDeg)
    west = Math.min(west, lonDeg)
    east = Math.max(east, lonDeg)
  }
  // Without places, south is still Infinity and north -Infinity.
  if (south > north) return undefined
  return { southWest: { latDeg: south, lonDeg: west }, northEast: { latDeg: north, lonDeg: east } }
}

/** The places of points, of lines and of the outer rings of areas. */
export function placesOfFeatures(features: Iterable<Feature>): LatLon[] {
  const places: LatLon[] = []
  for (const { geometry } of features) {
    // Stays empty for other geometry types, which therefore add no places.
    let positions: Position[] = []
    if (geometry.type === 'Point') positions = [geometry.coordinates]
    if (geometry.type === 'LineString') positions = geometry.coordinates
    // Ring 0 is the outer one, the rest are holes. A closed ring repeats its first position, so
    // that place comes twice.
    if (geometry.type === 'Polygon') positions = geometry.coordinates[0] ?? []
    // A third number, the height, is dropped.
    for (const [lonDeg, latDeg] of positions) places.push({ latDeg, lonDeg })
  }
  return places
}
