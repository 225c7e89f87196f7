import type { Feature } from 'geojson'
import type { ExpressionSpecification, FilterSpecification } from 'maplibre-gl'
import { ValueHolder } from '../app/valueHolder.ts'
import type { LatLonBounds } from './geoJson.ts'
import { MAX_ZOOM, metresPerPixel } from './mapCamera.ts'
import { labelFont, type MapOverlay, type OverlayLayer } from './overlay.ts'

/**
 * A drawing as maps show it. Properties of its features: "geomKind" ("point", "path" or "text"), "layer" and
 * "color"; a line that is not solid has its type's name in "dash", a text has "text", "hm" (its height on the
 * ground in metres), "anchor" and "rot".
 */
export interface CadDrawing {
  features: readonly Feature[]
  extent: LatLonBounds | undefined
  /** Names of the drawing's layers that are switched off. */
  hiddenLayers: ReadonlySet<string>
}

/** The drawing that lies under the points on all maps, to look at; none when no drawing is open. */
export const currentCadDrawing = new ValueHolder<CadDrawing | undefined>(undefined)

/** Line types of drawings, with their dashes in line widths. */
export const lineTypePatterns = {
  solid: undefined,
  dashed: [3, 3],
  dotted: [1, 3],
  dashdot: [5, 3, 1, 3],
  divide: [5, 3, 1, 3, 1, 3],
  center: [8, 3, 2, 3],
  phantom: [8, 3, 2, 3, 2, 3],
} as const
export type LineType = keyof typeof lineTypePatterns

export function cadLineTypeFilter(type: LineType): FilterSpecification {
  return [
    'all',
    ['==', ['geometry-type'], 'LineString'],
    type === 'solid' ? ['!', ['has', 'dash']] : ['==', ['get', 'dash'], type],
  ]
}

/** The line type as a paint property; solid lines have none. */
export function dashes(type: LineType): { 'line-dasharray'?: number[] } {
  const pattern = lineTypePatterns[type]
  return pattern ? { 'line-dasharray': [...pattern] } : {}
}

/** The largest text size that the map can draw, in pixels. */
const MAX_TEXT_PX = 254

/** The size that keeps texts at their height on the ground, whatever the zoom. */
function groundTextSize(extent: LatLonBounds | undefined): ExpressionSpecification {
  const middleLat = extent ? (extent.southWest.latDeg + extent.northEast.latDeg) / 2 : 0
  // Between two steps the map knows the sizes at both, so each must be one that it can draw.
  const steps = Array.from({ length: MAX_ZOOM + 1 }, (_, zoom) => [
    zoom,
    ['min', MAX_TEXT_PX, ['*', ['get', 'hm'], 1 / metresPerPixel(middleLat, zoom)]],
  ])
  return ['interpolate', ['exponential', 2], ['zoom'], ...steps.flat()] as ExpressionSpecification
}

const ofKind = (kind: 'point' | 'text'): FilterSpecification => [
  'all',
  ['==', ['geometry-type'], 'Point'],
  ['==', ['get', 'geomKind'], kind],
]

const lineTypes = Object.keys(lineTypePatterns) as LineType[]

/** The layers of an opened drawing, to look at only. */
export function drawingOverlay({ features, extent, hiddenLayers }: CadDrawing): MapOverlay {
  const visible = (filter: FilterSpecification): FilterSpecification =>
    hiddenLayers.size === 0
      ? filter
      : ([
          'all',
          filter,
          ['!', ['in', ['get', 'layer'], ['literal', [...hiddenLayers]]]],
        ] as FilterSpecification)
  return {
    id: 'ro-cad',
    features,
    layers: [
      ...lineTypes.map(
        (type): OverlayLayer => ({
          id: type === 'solid' ? 'ro-cad-lines' : `ro-cad-lines-${type}`,
          type: 'line',
          filter: visible(cadLineTypeFilter(type)),
          layout: { 'line-cap': 'round', 'line-join': 'round' },
          paint: {
            'line-color': ['get', 'color'],
            'line-width': 2,
            ...dashes(type),
          },
        }),
      ),
      {
        id: 'ro-cad-points',
        type: 'circle',
        filter: visible(ofKind('point')),
        paint: {
          'circle-radius': 5,
          'circle-color': ['get', 'color'],
          'circle-stroke-width': 1.5,
          'circle-stroke-color': '#FFFFFF',
        },
      },
      {
        id: 'ro-cad-labels',
        type: 'symbol',
        filter: visible(ofKind('text')),
        layout: {
          'text-field': ['get', 'text'],
          'text-font': labelFont,
          'text-size': groundTextSize(extent),
          'text-rotation-alignment': 'map',
          'text-max-width': 1024,
          'text-anchor': ['get', 'anchor'],
          'text-rotate': ['get', 'rot'],
          'text-allow-overlap': true,
        },
        paint: { 'text-color': ['get', 'color'], 'text-halo-color': '#FFFFFF', 'text-halo-width': 1.2 },
      },
    ],
  }
}
