import type { Feature } from 'geojson'
import type {
  CircleLayerSpecification,
  FillLayerSpecification,
  GeoJSONSource,
  GeoJSONSourceDiff,
  LineLayerSpecification,
  Map as MapLibre,
  SymbolLayerSpecification,
} from 'maplibre-gl'
import type { MapImage } from './mapImages.ts'

type WithoutSource<Layer> = Layer extends { source: string } ? Omit<Layer, 'source' | 'source-layer'> : never

/** A layer in the words of the MapLibre style specification; its id must be unique on the map. */
export type OverlayLayer = WithoutSource<
  CircleLayerSpecification | FillLayerSpecification | LineLayerSpecification | SymbolLayerSpecification
>

/**
 * What a screen lays on the map. It is compared with what lies there and only the difference is sent, so make
 * it anew as often as you like, but keep the features' objects: one more point beside 50,000 known ones
 * costs as little as the first. For that, each feature needs a whole number as its `id`.
 */
export interface MapOverlay {
  id: string
  features: readonly Feature[]
  /** From the bottom up. */
  layers: readonly OverlayLayer[]
  /** Pictures that the layers name. */
  images?: Record<string, () => MapImage>
  /** Below this zoom, points that would lie on each other are one: that many more can be drawn in time. */
  mergeBelowZoom?: number
}

/** Names a font that the page has loaded, so labels need no font server; the first name only tells the weight. */
export const labelFont = ['Vazirmatn SemiBold', 'Vazirmatn Variable']

export async function loadLabelFont(): Promise<void> {
  // Each script lies in a file of its own.
  await document.fonts.load('600 16px "Vazirmatn Variable"', 'A1 آ')
}

const MERGE_PX = 5
/** So many features are handed to the map at a time: more would hold up the screen of a slow phone. */
const BLOCK_SIZE = 5000

/** Keeps the overlays of one map as they were asked for. */
export class OverlayStack {
  readonly #map: MapLibre
  #shown: readonly MapOverlay[] = []
  /** The features that the map has of each overlay: in the end all, on the way there the first ones. */
  readonly #sent = new Map<string, readonly Feature[]>()
  readonly #sending = new Set<string>()

  constructor(map: MapLibre) {
    this.#map = map
  }

  /** The map is about to go: nothing more is sent to it. */
  close(): void {
    this.#shown = []
  }

  /** Shows these overlays in place of the ones before, above all other layers. */
  show(overlays: readonly MapOverlay[]): void {
    const before = this.#shown
    this.#shown = overlays
    for (const old of before) {
      if (overlays.some(({ id }) => id === old.id)) continue
      for (const layer of old.layers) this.#map.removeLayer(layer.id)
      this.#map.removeSource(old.id)
      this.#sent.delete(old.id)
    }
    for (const overlay of overlays) {
      const old = before.find(({ id }) => id === overlay.id)
      if (old !== overlay) {
        this.#addImages(overlay)
        this.#prepareSource(overlay, old)
        this.#changeLayers(overlay, old)
      }
      void this.#sendFeatures(overlay.id)
    }
    this.#order(overlays.flatMap(({ layers }) => layers.map(({ id }) => id)))
  }

  #addImages({ images = {} }: MapOverlay): void {
    for (const [name, make] of Object.entries(images)) {
      if (this.#map.hasImage(name)) continue
      const { data, pixelRatio, sdf } = make()
      this.#map.addImage(name, data, { pixelRatio, sdf })
    }
  }

  #prepareSource(overlay: MapOverlay, old: MapOverlay | undefined): void {
    const { id, features, mergeBelowZoom = 0 } = overlay
    const cluster = mergeBelowZoom > 0
    const merging = { cluster, clusterMaxZoom: Math.max(0, mergeBelowZoom - 1), clusterRadius: MERGE_PX }
    if (!old) {
      const first = withNextBlock(features, 0)
      const data = { type: 'FeatureCollection', features: first } as const
      // Nothing is simplified, and at zoom 24 a place is exact to a third of a millimetre.
      this.#map.addSource(id, { type: 'geojson', data, tolerance: 0, maxzoom: 24, ...merging })
      this.#sent.set(id, first)
    } else if ((old.mergeBelowZoom ?? 0) !== mergeBelowZoom) {
      void (this.#map.getSource(id) as GeoJSONSource).setClusterOptions(merging)
    }
  }

  /** Leads the map block by block to the features that the overlay has by then. */
  async #sendFeatures(id: string): Promise<void> {
    if (this.#sending.has(id)) return
    this.#sending.add(id)
    for (;;) {
      const features = this.#shown.find((overlay) => overlay.id === id)?.features
      const sent = this.#sent.get(id)
      if (!features || !sent) break
      const next = withNextBlock(features, sent.length)
      const changes = featureChanges(sent, next)
      if (changes && !changes.add?.length && !changes.remove?.length) break
      const source = this.#map.getSource(id) as GeoJSONSource | undefined
      // The graphics card was lost; the rest follows when the map is back.
      if (!source) break
      this.#sent.set(id, next)
      if (changes) await source.updateData(changes)
      else await source.setData({ type: 'FeatureCollection', features: next })
    }
    this.#sending.delete(id)
  }

  #changeLayers({ id: source, layers }: MapOverlay, old: MapOverlay | undefined): void {
    for (const known of old?.layers ?? []) {
      if (!layers.some(({ id, type }) => id === known.id && type === known.type))
        this.#map.removeLayer(known.id)
    }
    for (const layer of layers) {
      const known = old?.layers.find(({ id, type }) => id === layer.id && type === layer.type)
      if (known) this.#restyle(layer, known)
      else this.#map.addLayer({ ...layer, source })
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

/** Without ids nothing can be added to what the map has: then they go all at once. */
function withNextBlock(features: readonly Feature[], sentCount: number): Feature[] {
  return features.slice(0, typeof features[0]?.id === 'number' ? sentCount + BLOCK_SIZE : undefined)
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
