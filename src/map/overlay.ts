import type { Feature } from 'geojson'
import type {
  CircleLayerSpecification,
  CustomLayerInterface,
  FillLayerSpecification,
  GeoJSONSource,
  GeoJSONSourceDiff,
  LineLayerSpecification,
  Map as MapLibre,
  SymbolLayerSpecification,
} from 'maplibre-gl'
import { MAX_ZOOM } from './mapCamera.ts'
import type { MapImage } from './mapImages.ts'
import { POINT_LAYER, PointTiles } from './pointTiles.ts'

type WithoutSource<Layer> = Layer extends { source: string } ? Omit<Layer, 'source' | 'source-layer'> : never

/** A layer in the words of the MapLibre style specification; its id must be unique on the map. */
export type OverlayLayer = WithoutSource<
  CircleLayerSpecification | FillLayerSpecification | LineLayerSpecification | SymbolLayerSpecification
>

/**
 * What a screen lays on the map. It is compared with what lies there and only the difference is sent, so make
 * it anew as often as you like, but keep the features' objects: for that, each needs a whole number as its `id`.
 */
export interface MapOverlay {
  id: string
  /** Lines, areas and some points; or any number of points, of which the map takes what is in view. */
  features: readonly Feature[] | PointTiles
  /** From the bottom up. */
  layers: readonly OverlayLayer[]
  /** For thousands of lines and areas: what is smaller than a third of a pixel is left out while it is. */
  leavesOutInvisible?: boolean
  /** Pictures that the layers name. */
  images?: Record<string, () => MapImage>
}

/** What draws itself with WebGL, in its place among the other overlays. Its layer's id must be unique on the map. */
export interface DrawnOverlay {
  id: string
  drawing: CustomLayerInterface
}

export type AnyOverlay = MapOverlay | DrawnOverlay

/** Names a font that the page has loaded, so labels need no font server; the first name only tells the weight. */
export const labelFont = ['Vazirmatn SemiBold', 'Vazirmatn Variable']

export async function loadLabelFont(): Promise<void> {
  // Each script lies in a file of its own.
  await document.fonts.load('600 16px "Vazirmatn Variable"', 'A1 آ')
}

/** The scheme of the addresses under which maps ask for the tiles of their points. */
export const POINT_TILE_SCHEME = 'points'

/** The points of all open maps, by the map's number and the overlay's id. */
const servedPoints = new Map<string, PointTiles>()

/** Answers "points://MAP/OVERLAY/ZOOM/COLUMN/ROW". */
export async function loadPointTile({ url }: { url: string }): Promise<{ data: ArrayBuffer }> {
  const [, , map, overlay, ...place] = url.split('/')
  const [zoom, column, row] = place.map(Number)
  const tile = servedPoints.get(`${map}/${overlay}`)?.encode(zoom, column, row)
  return { data: tile ? (tile.slice().buffer as ArrayBuffer) : new ArrayBuffer() }
}

let lastMapNumber = 0

/** Keeps the overlays of one map as they were asked for. */
export class OverlayStack {
  readonly #map: MapLibre
  readonly #mapNumber = ++lastMapNumber
  #shown: readonly AnyOverlay[] = []
  /** Overlays whose points changed while a tile of them was on its way. */
  readonly #outdated = new Set<string>()

  constructor(map: MapLibre) {
    this.#map = map
  }

  close(): void {
    for (const { id } of this.#shown) servedPoints.delete(this.#address(id))
    this.#shown = []
  }

  /** Shows these overlays in place of the ones before, above all other layers. */
  show(overlays: readonly AnyOverlay[]): void {
    const before = this.#shown
    this.#shown = overlays
    for (const old of before) {
      if (overlays.some(({ id }) => id === old.id)) continue
      if ('drawing' in old) {
        this.#removeDrawing(old)
        continue
      }
      for (const layer of old.layers) this.#map.removeLayer(layer.id)
      this.#map.removeSource(old.id)
      servedPoints.delete(this.#address(old.id))
    }
    for (const overlay of overlays) {
      const shown = before.find(({ id }) => id === overlay.id)
      if ('drawing' in overlay) {
        this.#draw(overlay, shown)
        continue
      }
      if (shown === overlay) continue
      const old = shown && 'layers' in shown ? shown : undefined
      this.#addImages(overlay)
      if (overlay.features instanceof PointTiles) this.#offerPoints(overlay.id, overlay.features, old)
      else this.#sendFeatures(overlay, overlay.features, old)
      this.#changeLayers(overlay, old)
    }
    this.#order(
      overlays.flatMap((overlay) =>
        'drawing' in overlay ? [overlay.drawing.id] : overlay.layers.map(({ id }) => id),
      ),
    )
  }

  #draw({ drawing }: DrawnOverlay, old: AnyOverlay | undefined): void {
    if (old && 'drawing' in old && old.drawing !== drawing) this.#removeDrawing(old)
    // After the loss of the graphics card the map brings back all layers but these.
    if (!this.#map.getLayer(drawing.id)) this.#map.addLayer(drawing)
  }

  #removeDrawing({ drawing }: DrawnOverlay): void {
    if (this.#map.getLayer(drawing.id)) this.#map.removeLayer(drawing.id)
  }

  #addImages({ images = {} }: MapOverlay): void {
    for (const [name, make] of Object.entries(images)) {
      if (this.#map.hasImage(name)) continue
      const { data, pixelRatio, sdf } = make()
      this.#map.addImage(name, data, { pixelRatio, sdf })
    }
  }

  #address(id: string): string {
    return `${this.#mapNumber}/${id}`
  }

  #offerPoints(id: string, points: PointTiles, old: MapOverlay | undefined): void {
    if (old?.features === points) return
    const address = this.#address(id)
    servedPoints.set(address, points)
    if (old) void this.#reloadPoints(id)
    else {
      const tiles = [`${POINT_TILE_SCHEME}://${address}/{z}/{x}/{y}`]
      this.#map.addSource(id, { type: 'vector', tiles, maxzoom: MAX_ZOOM })
    }
  }

  /** The map would take a tile that is on its way for a new one, so that is waited for. */
  async #reloadPoints(id: string): Promise<void> {
    if (this.#outdated.has(id)) return
    this.#outdated.add(id)
    while (this.#map.getSource(id) && !this.#map.isSourceLoaded(id)) await this.#map.once('render')
    this.#outdated.delete(id)
    if (this.#map.getSource(id)) this.#map.refreshTiles(id)
  }

  #sendFeatures(
    { id, leavesOutInvisible }: MapOverlay,
    features: readonly Feature[],
    old: MapOverlay | undefined,
  ): void {
    const data = { type: 'FeatureCollection', features: features as Feature[] } as const
    if (!old) {
      // In the smallest tiles a place is exact to a third of a millimetre.
      const tolerance = leavesOutInvisible ? 0.375 : 0
      this.#map.addSource(id, { type: 'geojson', data, tolerance, maxzoom: MAX_ZOOM })
      return
    }
    const source = this.#map.getSource(id) as GeoJSONSource
    const changes = featureChanges(old.features as readonly Feature[], features)
    if (!changes) void source.setData(data)
    else if (changes.add?.length || changes.remove?.length) void source.updateData(changes)
  }

  #changeLayers({ id: source, layers, features }: MapOverlay, old: MapOverlay | undefined): void {
    const part = features instanceof PointTiles ? { 'source-layer': POINT_LAYER } : {}
    for (const known of old?.layers ?? []) {
      if (!layers.some(({ id, type }) => id === known.id && type === known.type))
        this.#map.removeLayer(known.id)
    }
    for (const layer of layers) {
      const known = old?.layers.find(({ id, type }) => id === layer.id && type === layer.type)
      if (known) this.#restyle(layer, known)
      else this.#map.addLayer({ ...layer, source, ...part })
    }
  }

  #restyle(layer: OverlayLayer, known: OverlayLayer): void {
    if (layer === known) return
    const map = this.#map
    changedEntries(known.paint, layer.paint, (name, value) => map.setPaintProperty(layer.id, name, value))
    changedEntries(known.layout, layer.layout, (name, value) => map.setLayoutProperty(layer.id, name, value))
    if (!sameJson(known.filter, layer.filter)) map.setFilter(layer.id, layer.filter)
    if (known.minzoom !== layer.minzoom || known.maxzoom !== layer.maxzoom) {
      map.setLayerZoomRange(layer.id, layer.minzoom ?? 0, layer.maxzoom ?? 24)
    }
  }

  #order(ids: string[]): void {
    const onTop = this.#map.getLayersOrder().slice(-ids.length || undefined)
    if (ids.length === 0 || sameJson(onTop, ids)) return
    for (const id of ids) this.#map.moveLayer(id)
  }
}

type AnyProperties = Record<string, unknown>

function changedEntries(
  before: object = {},
  after: object = {},
  set: (name: never, value: never) => void,
): void {
  for (const name of new Set([...Object.keys(before), ...Object.keys(after)])) {
    const value = (after as AnyProperties)[name]
    if (!sameJson((before as AnyProperties)[name], value)) set(name as never, value as never)
  }
}

function sameJson(a: unknown, b: unknown): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b)
}

/**
 * What leads from one list of features to the next, told by the objects' identity. Undefined when sending all
 * of them is as good: some have no id, or most have changed.
 */
export function featureChanges(
  before: readonly Feature[],
  after: readonly Feature[],
): GeoJSONSourceDiff | undefined {
  const shorter = Math.min(before.length, after.length)
  let start = 0
  while (start < shorter && before[start] === after[start]) start++
  let end = 0
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end++
  const gone = before.slice(start, before.length - end)
  const come = after.slice(start, after.length - end)
  if (gone.length + come.length === 0) return { remove: [], add: [] }
  const same = start + end
  if (same === 0 || (gone.length > 0 && gone.length + come.length > same / 2)) return undefined
  if ([...gone, ...come, after[0]].some((feature) => typeof feature?.id !== 'number')) return undefined
  return { remove: gone.map(({ id }) => id as number), add: come }
}
