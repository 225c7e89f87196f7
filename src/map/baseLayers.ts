import type {
  GeoJSONSource,
  LayerSpecification,
  Map as MapLibre,
  SourceSpecification,
  StyleSpecification,
} from 'maplibre-gl'
import { deployment } from '../app/deployment.ts'
import type { AppLocale } from '../app/texts.ts'
import { type BaseMapKind, rasterMaps } from './baseMaps.ts'
import type { LatLonBounds } from './geoJson.ts'
import { buildGraticule } from './graticule.ts'
import { localiseStyleLabels } from './vectorStyle.ts'

/** Paper under a map that has not arrived; "No Map" is white or black. */
const PAPER = '#F3F1EC'
const vectorPrefix = 'vector:'

/** What a map starts with and needs no network for: a background, the grid, and the tile maps switched off. */
export function builtInStyle(): StyleSpecification {
  const sources: Record<string, SourceSpecification> = {
    'base-grid-src': {
      type: 'geojson',
      data: { type: 'FeatureCollection', features: [] },
      tolerance: 0,
      maxzoom: 24,
    },
  }
  const layers: LayerSpecification[] = [
    { id: 'base-bg', type: 'background', paint: { 'background-color': PAPER } },
    {
      id: 'base-grid',
      type: 'line',
      source: 'base-grid-src',
      paint: { 'line-color': ['get', 'color'], 'line-width': ['get', 'width'] },
    },
  ]
  for (const { kind, tiles, maxzoom, attribution } of rasterMaps) {
    if (deployment.maps[tiles].length === 0) continue
    sources[rasterLayer(kind)] = {
      type: 'raster',
      tiles: deployment.maps[tiles],
      tileSize: 256,
      bounds: [-180, -85.051129, 180, 85.051129],
      maxzoom,
      attribution,
    }
    layers.push({
      id: rasterLayer(kind),
      type: 'raster',
      source: rasterLayer(kind),
      layout: { visibility: 'none' },
    })
  }
  return { version: 8, sources, layers }
}

function rasterLayer(kind: BaseMapKind): string {
  return `base-raster-${kind}`
}

/** Everything of one map that lies under the overlays. */
export class BaseLayers {
  readonly #map: MapLibre
  #kind: BaseMapKind = 'protomaps'
  #dark = false
  #gridKey = ''
  #vectorSources: string[] = []

  constructor(map: MapLibre) {
    this.#map = map
  }

  /** Switches to a base map; `dark` makes "No Map" black. */
  choose(kind: BaseMapKind, dark: boolean): void {
    this.#kind = kind
    this.#dark = dark && kind === 'noMap'
    const background = kind === 'noMap' ? (this.#dark ? '#000000' : '#FFFFFF') : PAPER
    this.#map.setPaintProperty('base-bg', 'background-color', background)
    for (const id of this.#map.getLayersOrder()) {
      if (id.startsWith(vectorPrefix)) this.#setVisible(id, kind !== 'noMap')
      else if (id.startsWith('base-raster-')) this.#setVisible(id, id === rasterLayer(kind))
    }
  }

  #setVisible(layer: string, visible: boolean): void {
    this.#map.setLayoutProperty(layer, 'visibility', visible ? 'visible' : 'none')
  }

  /** Lays the vector map under the tile maps, its background under the grid, with labels in the language. */
  showVectorStyle(style: StyleSpecification, language: AppLocale): void {
    const map = this.#map
    const order = map.getLayersOrder()
    for (const id of order) if (id.startsWith(vectorPrefix)) map.removeLayer(id)
    for (const id of this.#vectorSources) map.removeSource(id)
    const { sprite = [] } = style
    for (const { id } of map.getSprite()) map.removeSprite(id)
    for (const { id, url } of typeof sprite === 'string' ? [{ id: 'default', url: sprite }] : sprite) {
      map.addSprite(id, url)
    }
    for (const [id, source] of Object.entries(style.sources)) map.addSource(vectorPrefix + id, source)
    this.#vectorSources = Object.keys(style.sources).map((id) => vectorPrefix + id)

    const above = order[order.indexOf('base-grid') + 1]
    for (const layer of localiseStyleLabels(style.layers, language)) {
      if (layer.layout?.visibility === 'none') continue
      const own = { ...layer, id: vectorPrefix + layer.id } as LayerSpecification
      if ('source' in own) own.source = vectorPrefix + own.source
      if (own.type === 'symbol') own.layout = { ...own.layout, 'text-font': ['Vazirmatn Variable'] }
      own.layout = { ...own.layout, visibility: this.#kind === 'noMap' ? 'none' : 'visible' }
      map.addLayer(own, layer.type === 'background' ? 'base-grid' : above)
    }
  }

  /** Draws the grid for what is visible now; sends nothing while its lines stay the same. */
  refreshGrid(visible: LatLonBounds): void {
    const grid = buildGraticule(visible, this.#dark, this.#gridKey)
    if (!grid) return
    this.#gridKey = grid.key
    const source = this.#map.getSource('base-grid-src') as GeoJSONSource
    void source.setData({ type: 'FeatureCollection', features: grid.features })
  }
}
