import type { Feature, Position } from 'geojson'
import { colorToHexRgb } from '../app/argb.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import { labelFont, type MapOverlay } from '../map/overlay.ts'
import { symbolZoom } from '../map/surveyPoints.ts'
import { attributeValue } from './attributeValues.ts'
import type { GisFeature } from './features.ts'
import type { GisLayer } from './layers.ts'

/** The values that the layer labels its features with, without empty ones. */
export function gisLabelValues({ attributes }: GisFeature, layer: GisLayer | undefined): string[] {
  const fields = [layer?.label1, layer?.label2].flatMap(
    (id) => layer?.fields.find((field) => id !== '' && field.id === id) ?? [],
  )
  return fields
    .map((field) => attributeValue(attributes, field)?.trim() ?? '')
    .filter((value) => value !== '')
}

/** Two lines at most; the feature's name where its layer gives no label. */
export function gisFeatureMapLabel(feature: GisFeature, layer: GisLayer | undefined): string {
  return gisLabelValues(feature, layer).join('\n') || feature.name
}

/** What was made of each feature last: one that did not change keeps its object, and is not sent again. */
const drawn = new WeakMap<GisFeature, { label: string; feature: Feature | undefined }>()

function mapFeature(gisFeature: GisFeature, layer: GisLayer | undefined): Feature | undefined {
  const label = gisFeatureMapLabel(gisFeature, layer)
  const known = drawn.get(gisFeature)
  if (known?.label === label) return known.feature
  const { geometry } = gisFeature
  const properties = { color: colorToHexRgb(gisFeature.color), label }
  const feature: Feature | undefined = geometry && {
    type: 'Feature',
    id: gisFeature.id,
    geometry,
    properties,
  }
  drawn.set(gisFeature, { label, feature })
  return feature
}

/** Where a feature begins. */
function firstPlace({ geometry }: GisFeature): LatLon[] {
  let position: unknown = geometry && 'coordinates' in geometry ? geometry.coordinates : []
  while (Array.isArray(position) && Array.isArray(position[0])) position = position[0]
  const [lonDeg, latDeg] = position as Position
  return lonDeg === undefined ? [] : [{ latDeg, lonDeg }]
}

/** The collected features in their colours, with their labels. */
export function gisFeatureOverlay(features: readonly GisFeature[], layers: readonly GisLayer[]): MapOverlay {
  const layerOf = new Map(layers.map((layer) => [layer.id, layer]))
  return {
    id: 'gis-features-src',
    leavesOutInvisible: true,
    features: features.flatMap((feature) => mapFeature(feature, layerOf.get(feature.layerId)) ?? []),
    layers: [
      {
        id: 'gis-features-fill',
        type: 'fill',
        filter: ['==', ['geometry-type'], 'Polygon'],
        paint: { 'fill-color': ['get', 'color'], 'fill-opacity': 0.2 },
      },
      {
        id: 'gis-features-line',
        type: 'line',
        filter: ['!=', ['geometry-type'], 'Point'],
        layout: { 'line-cap': 'round', 'line-join': 'round' },
        paint: { 'line-color': ['get', 'color'], 'line-width': 3 },
      },
      {
        id: 'gis-features-point',
        type: 'circle',
        filter: ['==', ['geometry-type'], 'Point'],
        paint: {
          'circle-radius': 7,
          'circle-color': ['get', 'color'],
          'circle-stroke-color': '#FFFFFF',
          'circle-stroke-width': 2,
        },
      },
      {
        id: 'gis-features-label',
        type: 'symbol',
        // Farther away there is no room for the labels, and placing them takes long.
        minzoom: symbolZoom(features.flatMap(firstPlace)),
        layout: {
          'text-field': ['get', 'label'],
          'text-font': labelFont,
          'text-size': 12,
          'text-anchor': 'top',
          'text-offset': [0, 0.8],
        },
        paint: { 'text-color': ['get', 'color'], 'text-halo-color': '#FFFFFF', 'text-halo-width': 1.5 },
      },
    ],
  }
}
