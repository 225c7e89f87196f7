import { textNow } from '../../app/texts.ts'
import { attributeValue } from '../attributeValues.ts'
import type { GisFeature, GisVertex } from '../features.ts'
import {
  type AttributeFieldDef,
  type GisFeatureType,
  type GisLayer,
  gisLayerDisplayName,
  minimumVertices,
} from '../layers.ts'

/** They have many vertices each: so many are written before the page gets its turn. */
export const FEATURES_AT_ONCE = 200

/** A feature with the vertices as they were observed. */
export interface ObservedFeature extends GisFeature {
  vertices: readonly GisVertex[]
}

export type ExportField = Pick<AttributeFieldDef, 'name' | 'type' | 'text_length' | 'earlier_names'>

/** Features of one layer and one kind of geometry, which share a table. */
export interface FeatureGroup {
  /** Of the layer as it is called now. */
  name: string
  type: GisFeatureType
  fields: readonly ExportField[]
  features: readonly ObservedFeature[]
}

/**
 * The groups in the order of their first features. Behind the fields of their layer come the attributes found that
 * belong to none of them: those of a deleted field, or of a layer that left the library.
 */
export function groupFeatures(
  features: readonly ObservedFeature[],
  layers: readonly GisLayer[],
): FeatureGroup[] {
  const byLayer = Map.groupBy(features, ({ layerId, layerName }) => layerId || ` ${layerName}`)
  return [...byLayer].flatMap(([layerId, ofLayer]) => {
    const layer = layers.find(({ id }) => id === layerId)
    const name = layer ? textNow(gisLayerDisplayName(layer)) : ofLayer[0].layerName
    const byType = Map.groupBy(ofLayer, ({ type }) => type)
    return [...byType].map(([type, ofType]) => ({
      name: byType.size > 1 ? `${name} ${type}` : name,
      type,
      fields: [...(layer?.fields ?? []), ...foundFields(ofType, layer)],
      features: ofType,
    }))
  })
}

function foundFields(features: readonly GisFeature[], layer: GisLayer | undefined): ExportField[] {
  const known = fieldNames(layer)
  const names = new Set<string>()
  for (const { attributes } of features) {
    for (const [name, value] of Object.entries(attributes)) {
      if (value.trim() !== '' && !known.has(name)) names.add(name)
    }
  }
  return [...names].map((name) => ({ name, type: 'text', text_length: 1 }))
}

/** All names that the fields have and had. */
function fieldNames(layer: Pick<GisLayer, 'fields'> | undefined): Set<string> {
  return new Set(layer?.fields.flatMap(({ name, earlier_names = [] }) => [name, ...earlier_names]))
}

/** All that was entered, by the names that the fields have now. */
export function namedAttributes(
  { attributes }: Pick<GisFeature, 'attributes'>,
  layer: Pick<GisLayer, 'fields'> | undefined,
): [name: string, value: string][] {
  const fields = layer?.fields ?? []
  const known = fieldNames(layer)
  const ofFields = fields.flatMap((field) => {
    const value = attributeValue(attributes, field)
    return value === undefined ? [] : [[field.name, value] as [string, string]]
  })
  return [...ofFields, ...Object.entries(attributes).filter(([name]) => !known.has(name))]
}

export function isComplete({ type, places }: Pick<GisFeature, 'type' | 'places'>): boolean {
  return places.length >= minimumVertices[type]
}

/** Back to the first one, where there are enough for an area. */
export function closedRing<T>(points: readonly T[]): T[] {
  return points.length >= 3 ? [...points, points[0]] : [...points]
}

type Point = readonly [x: number, y: number]

/** The ring clockwise or the other way round, with x to the east and y to the north. */
export function turnedRing<P extends Point>(ring: readonly P[], clockwise: boolean): P[] {
  const [x0, y0] = ring[0] ?? [0, 0]
  let doubledArea = 0
  for (let i = 1; i < ring.length; i++) {
    const [from, to] = [ring[i - 1], ring[i]]
    // Near the first point, so that no digits are lost in a grid.
    doubledArea += (from[0] - x0) * (to[1] - y0) - (to[0] - x0) * (from[1] - y0)
  }
  return doubledArea < 0 === clockwise ? [...ring] : ring.toReversed()
}
