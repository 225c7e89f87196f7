import type { FilterSpecification } from 'maplibre-gl'
import { colorToHexRgb } from '../app/argb.ts'
import { type LatLon, radians } from '../geodesy/coordinates.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { pointTypeGroup } from '../project/pointTypes.ts'
import type { DisplaySettings, SymbolStyle } from './displaySettings.ts'
import { pointSymbols, symbolOnMap } from './drawings/symbols.ts'
import { MAX_ZOOM, type MapTap, metresPerPixel } from './mapCamera.ts'
import { drawingImage, type MapImage } from './mapImages.ts'
import { labelFont, type MapOverlay, type OverlayLayer } from './overlay.ts'
import { mercatorPlace, PointTiles } from './pointTiles.ts'
import type { SurveyMap } from './surveyMap.ts'

/** Points on a map, with the entries that they stand for, so that a tap finds them again. */
export interface SurveyPointOverlay extends MapOverlay {
  entries: readonly SurveyPointListEntry[]
}

/** The display setting that gives a point its symbol: points that came in by hand or from a file have their own. */
function symbolOf({ type = '' }: SurveyPointListEntry): 'survey' | 'input' {
  return ['Input', 'Import'].includes(pointTypeGroup(type)) ? 'input' : 'survey'
}

const labelFields = ['name', 'elevation', 'code', 'comment'] as const

/**
 * The entries as an overlay's features, for overlays that draw points in a way of their own. The layers can read
 * "symbol" and these fields: only what they need, since each text takes the map longer.
 */
export function surveyPointFeatures(
  entries: readonly SurveyPointListEntry[],
  fields: readonly (typeof labelFields)[number][] = ['name'],
): PointTiles {
  return new PointTiles(entries, (index) => {
    const entry = entries[index]
    const properties: Record<string, string> = { symbol: symbolOf(entry) }
    for (const field of fields) properties[field] = entry[field]
    return { id: entry.id ?? index, properties }
  })
}

/** Width of a symbol's image at the size factor 1. */
const SYMBOL_PX = 40

/** "icon-size" of point symbols. */
export function symbolScale({ surveyMarkerSize }: DisplaySettings): number {
  return 0.05 * surveyMarkerSize + 0.25
}

/** Radius of a ring that runs around a point's symbol. */
export function surveyPointTapRadius(settings: DisplaySettings): number {
  return (symbolScale(settings) * SYMBOL_PX * 0.78) / 2 + 3
}

/** Name and picture of a point symbol, for "icon-image". */
export function pointSymbolImage({ symbol, color }: SymbolStyle): [name: string, make: () => MapImage] {
  const hex = colorToHexRgb(color)
  return [`point-${symbol}-${hex}`, () => drawingImage(symbolOnMap(pointSymbols[symbol]), hex, SYMBOL_PX)]
}

/** More symbols in one tile of the map than these take too long to place; they show as dots. */
const MAX_SYMBOLS = 1500
/** From here on the places that still overlap are the same point measured twice. */
const CLOSE_ZOOM = 18

/** The zoom from which on every tile holds few enough points for their symbols, judged by a part of them. */
export function symbolZoom(places: readonly LatLon[]): number {
  if (places.length <= MAX_SYMBOLS) return 0
  const step = Math.ceil(places.length / 2000)
  const sample = places.filter((_, index) => index % step === 0).map(mercatorPlace)
  for (let zoom = 1; zoom < MAX_ZOOM; zoom++) {
    const counts = new Map<number, number>()
    let most = 0
    for (const { x, y } of sample) {
      const tile = Math.floor(x * 2 ** zoom) * 2 ** zoom + Math.floor(y * 2 ** zoom)
      const count = (counts.get(tile) ?? 0) + 1
      counts.set(tile, count)
      most = Math.max(most, count)
    }
    if (most * step <= MAX_SYMBOLS) return zoom
  }
  return MAX_ZOOM
}

/**
 * The project's points with their symbol and labels as the display settings want them. The prefix keeps apart
 * what several overlays of one map call their layers.
 */
export function surveyPointOverlay(
  prefix: string,
  entries: readonly SurveyPointListEntry[],
  settings: DisplaySettings,
): SurveyPointOverlay {
  const labels = labelFields.filter((field) => settings[field].enabled)
  // A point without symbol and label takes no taps.
  const drawn = labels.length > 0 ? entries : entries.filter((entry) => settings[symbolOf(entry)].enabled)
  const minzoom = symbolZoom(drawn)
  const layers: OverlayLayer[] = []
  const images: MapOverlay['images'] = {}
  for (const [symbol, name] of [
    ['survey', 'recorded'],
    ['input', 'input'],
  ] as const) {
    const style = settings[symbol]
    if (!style.enabled || !drawn.some((entry) => symbolOf(entry) === symbol)) continue
    const filter = ['==', ['get', 'symbol'], symbol] satisfies FilterSpecification
    if (minzoom > 0) {
      layers.push({
        id: `${prefix}-${name}-dot`,
        type: 'circle',
        filter,
        maxzoom: minzoom,
        paint: {
          'circle-radius': 3,
          'circle-color': colorToHexRgb(style.color),
          'circle-stroke-color': '#FFFFFF',
          'circle-stroke-width': 1,
        },
      })
    }
    const [imageName, makeImage] = pointSymbolImage(style)
    images[imageName] = makeImage
    layers.push({
      id: `${prefix}-${name}-symbol`,
      type: 'symbol',
      filter,
      minzoom,
      layout: {
        'icon-image': imageName,
        'icon-size': symbolScale(settings),
        'icon-allow-overlap': true,
        'icon-ignore-placement': true,
      },
    })
  }
  for (const [index, field] of labels.entries()) {
    layers.push({
      id: `${prefix}-label-${field}`,
      type: 'symbol',
      minzoom,
      layout: {
        // Where there is room for one name only, it is that of the newest point.
        'symbol-sort-key': ['-', 0, ['id']],
        'text-field': ['get', field],
        'text-font': labelFont,
        'text-size': 2 * settings.textSize + 8,
        'text-offset': [0, index + 1],
        'text-allow-overlap': ['step', ['zoom'], false, Math.max(CLOSE_ZOOM, minzoom + 2), true],
      },
      paint: {
        'text-color': colorToHexRgb(settings[field].color),
        'text-halo-color': '#FFFFFF',
        'text-halo-width': 1.5,
      },
    })
  }
  return {
    id: `${prefix}-recorded-src`,
    features: surveyPointFeatures(drawn, labels),
    layers,
    images,
    entries: drawn,
  }
}

/** How far from a point a finger may tap. */
const FINGER_PX = 40

/** The point that a tap means: the nearest one within a finger's width, or one whose label was hit. */
export function findSurveyPointAtTap(
  map: SurveyMap,
  tap: MapTap,
  { entries, layers }: SurveyPointOverlay,
): SurveyPointListEntry | undefined {
  // What is not drawn takes no taps.
  if (layers.length === 0) return undefined
  const near = nearestOnScreen(map, entries, tap, FINGER_PX)
  if (near) return near
  const ids = new Set(
    map
      .featuresNear(
        tap,
        FINGER_PX,
        layers.map(({ id }) => id),
      )
      .map(({ id }) => id),
  )
  return nearestPlace(
    entries.filter(({ id }, index) => ids.has(id ?? index)),
    tap,
    Infinity,
  )
}

/** The place that is drawn nearest to a tap, within a distance. */
export function nearestOnScreen<T extends LatLon>(
  map: SurveyMap,
  places: readonly T[],
  tap: MapTap,
  distancePx: number,
): T | undefined {
  return nearestPlace(places, tap, distancePx * metresPerPixel(tap.latDeg, map.camera.zoom))
}

const METRES_PER_DEGREE = 111319.49

/** The place nearest to another within a distance on the map, fast enough for any number of places. */
export function nearestPlace<T extends LatLon>(
  places: readonly T[],
  { latDeg, lonDeg }: LatLon,
  radiusM: number,
): T | undefined {
  const shrink = Math.cos(radians(latDeg))
  let best: T | undefined
  let bestSquare = (radiusM / METRES_PER_DEGREE) ** 2
  for (const place of places) {
    const turn = Math.abs(place.lonDeg - lonDeg)
    const east = Math.min(turn, 360 - turn) * shrink
    const square = east ** 2 + (place.latDeg - latDeg) ** 2
    if (square <= bestSquare && (best === undefined || square < bestSquare)) {
      best = place
      bestSquare = square
    }
  }
  return best
}
