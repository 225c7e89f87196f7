/*
 * Builds a GeoJSON text piece by piece, one feature after another between a fixed head and tail.
 * Attributes go by the current field names of their layer, and the geometry comes from the places,
 * without heights.
 */
import type { Geometry, Position } from 'geojson'
import { textPieces } from '../../project/export/exportFiles.ts'
import type { GisFeature } from '../features.ts'
import type { GisLayer } from '../layers.ts'
import { closedRing, FEATURES_AT_ONCE, isComplete, namedAttributes, turnedRing } from './featureGroups.ts'

/** All features with their attributes, each value as a text. */
export function featuresGeoJson(
  features: readonly GisFeature[],
  layers: readonly GisLayer[],
): Iterable<string> {
  // A layer that left the library is not found here; its features then keep the attribute names
  // they were stored with.
  const layerOf = new Map(layers.map((layer) => [layer.id, layer]))
  const lineOf = (feature: GisFeature, index: number) => {
    const { id, name, layerName, layerId } = feature
    const attributes = Object.fromEntries(namedAttributes(feature, layerOf.get(layerId)))
    const json = {
      type: 'Feature',
      geometry: geometry(feature),
      properties: { id, name, layer: layerName, ...attributes },
    }
    const text = JSON.stringify(json, null, 2).replace(/^/gm, '    ')
    // The comma stands before each feature but the first, so none is left over at the end.
    return `${index === 0 ? '' : ','}\n${text}`
  }
  const head = '{\n  "type": "FeatureCollection",\n  "features": ['
  return textPieces(head, features, lineOf, { tail: '\n  ]\n}\n', rowsInPiece: FEATURES_AT_ONCE })
}

/**
 * An incomplete feature gets a null geometry and so keeps its attributes in the file.
 */
function geometry(feature: GisFeature): Geometry | null {
  if (!isComplete(feature)) return null
  const { type, places } = feature
  const positions = places.map(({ latDeg, lonDeg }): [number, number] => [lonDeg, latDeg])
  if (type === 'point') return { type: 'Point', coordinates: positions[0] }
  if (type === 'polyline') return { type: 'LineString', coordinates: positions }
  // Outer rings run counter-clockwise (RFC 7946).
  const ring: Position[] = turnedRing(closedRing(positions), false)
  // The ring is closed before it is turned, so it begins and ends at the same point either way.
  return { type: 'Polygon', coordinates: [ring] }
}
