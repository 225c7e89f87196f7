/*
 * Turns the picks of a shape in the making into one overlay: a numbered point for each pick, and
 * the line or area that they form so far. All features share one source, and the layers sort them
 * out by geometry type. The properties `n` and `picked`, set on the points, give the number layer
 * its text and decide between a filled dot and a hollow ring.
 */
import type { Feature } from 'geojson'
import type { LatLon } from '../geodesy/coordinates.ts'
import { buildGeoJsonLineFeature, buildGeoJsonPointFeature } from './geoJson.ts'
import { labelFont, type MapOverlay } from './overlay.ts'

/** One place of a shape that is being made. */
export interface SketchPick extends LatLon {
  /** What the place is called; it stands behind its number. */
  name?: string
  /** It was taken from a stored point, whose symbol gets a ring. */
  snapped?: boolean
}

export type SketchShape = 'point' | 'polyline' | 'polygon'

const COLOR = '#E91E63'

/** The picks with their numbers, and what they form so far. `ringPx` goes around the symbol of a stored point. */
export function sketchOverlay(shape: SketchShape, picks: readonly SketchPick[], ringPx = 11): MapOverlay {
  return {
    id: 'cad-draft-src',
    features: [...picks.map(pickFeature), ...shapeOf(shape, picks)],
    layers: [
      {
        id: 'cad-draft-fill',
        type: 'fill',
        filter: ['==', ['geometry-type'], 'Polygon'],
        paint: { 'fill-color': COLOR, 'fill-opacity': 0.12 },
      },
      {
        id: 'cad-draft-line',
        type: 'line',
        filter: ['!=', ['geometry-type'], 'Point'],
        layout: { 'line-cap': 'round', 'line-join': 'round' },
        paint: { 'line-color': COLOR, 'line-width': 2.5, 'line-dasharray': [2, 2] },
      },
      {
        id: 'cad-draft-vertex',
        type: 'circle',
        filter: ['==', ['geometry-type'], 'Point'],
        paint: {
          'circle-radius': ['case', ['has', 'picked'], ringPx, 5.5],
          'circle-color': COLOR,
          'circle-opacity': ['case', ['has', 'picked'], 0, 1],
          'circle-stroke-width': ['case', ['has', 'picked'], 2.5, 1.5],
          'circle-stroke-color': ['case', ['has', 'picked'], '#19E64B', '#FFFFFF'],
        },
      },
      {
        id: 'cad-draft-num',
        type: 'symbol',
        filter: ['==', ['geometry-type'], 'Point'],
        layout: {
          'text-field': ['get', 'n'],
          'text-font': labelFont,
          'text-size': 13,
          'text-anchor': 'bottom-left',
          'text-offset': [0.5, -0.4],
          'text-allow-overlap': true,
          'text-ignore-placement': true,
        },
        paint: { 'text-color': COLOR, 'text-halo-color': '#FFFFFF', 'text-halo-width': 1.5 },
      },
    ],
  }
}

function pickFeature(pick: SketchPick, index: number): Feature {
  // The index counts from 0: a first pick named A reads "1 · A", and one without a name just "1".
  const n = pick.name ? `${index + 1} · ${pick.name}` : String(index + 1)
  // `picked` is left out rather than set to false, because the layers ask with "has", which a
  // false value would satisfy too.
  return buildGeoJsonPointFeature(pick, { n, ...(pick.snapped && { picked: true }) })
}

function shapeOf(shape: SketchShape, picks: readonly LatLon[]): Feature[] {
  if (shape === 'point' || picks.length < 2) return []
  // Two picks of a polygon enclose nothing yet, so they show as a line.
  if (shape === 'polyline' || picks.length < 3) return [buildGeoJsonLineFeature(picks)]
  // A GeoJSON ring ends where it began: three picks give four coordinates.
  const { coordinates } = buildGeoJsonLineFeature([...picks, picks[0]]).geometry
  return [{ type: 'Feature', geometry: { type: 'Polygon', coordinates: [coordinates] }, properties: {} }]
}
