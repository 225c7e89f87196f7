import { withOwnIds } from '../../app/ids.ts'
import { isObject, RecordReader } from '../../app/recordReader.ts'
import { isFieldNameTaken } from '../attributeValues.ts'
import { type AttributeFieldDef, type GisLayer, gisLayerFromJson } from '../layers.ts'

/** All layers as a file for other devices. */
export function gisLibraryToJson(layers: readonly GisLayer[]): string {
  return JSON.stringify({ format: 'orvane-gis-library', version: 1, layers }, null, 2)
}

/** The layers of a library file, or undefined when the text is none. */
export function readGisLibrary(text: string): GisLayer[] | undefined {
  try {
    return gisLayersFromJson(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** Throws where a layer is malformed. */
export function gisLayersFromJson(json: unknown): GisLayer[] | undefined {
  const list = isObject(json) ? json.layers : json
  if (!Array.isArray(list)) return undefined
  const layers = new RecordReader({ list }).list('list', gisLayerFromJson).map(withDistinctNames)
  // Layers without an id are new ones; of two with the same id the later one counts.
  const [named, nameless] = [layers.filter(({ id }) => id !== ''), layers.filter(({ id }) => id === '')]
  return [...new Map(named.map((layer) => [layer.id, layer])).values(), ...withOwnIds(nameless)]
}

/** Fields that share a name, also one that only one of them has now, would share their values. */
function withDistinctNames(layer: GisLayer): GisLayer {
  const present = new Set(layer.fields.map(({ name }) => name))
  const fields: AttributeFieldDef[] = []
  for (const { earlier_names = [], ...field } of layer.fields) {
    const earlier = earlier_names.filter((name) => !present.has(name))
    let { name } = field
    for (let number = 2; isFieldNameTaken({ fields }, field.id, name); number++) {
      name = `${field.name} ${number}`
    }
    fields.push({ ...field, name, ...(earlier.length > 0 && { earlier_names: earlier }) })
  }
  return { ...layer, fields }
}

/** A layer from a file in place of one of the library: its fields still find what was stored under their names there. */
export function replacingLayer(known: GisLayer, read: GisLayer): GisLayer {
  const fields = read.fields.map((field) => {
    const before = known.fields.find(({ id }) => id === field.id)
    if (!before) return field
    const names = new Set([before.name, ...(before.earlier_names ?? []), ...(field.earlier_names ?? [])])
    names.delete(field.name)
    return { ...field, earlier_names: [...names] }
  })
  return withDistinctNames({ ...read, fields, created_at: known.created_at })
}

/** Whether both say the same to a surveyor. */
export function isSameLayer(one: GisLayer, other: GisLayer): boolean {
  const [text, otherText] = [one, other].map((layer) => {
    const fields = layer.fields.map(({ earlier_names: _names, ...field }) => field)
    const plain = { ...layer, fields, created_at: 0, updated_at: 0 }
    return JSON.stringify(gisLayerFromJson(new RecordReader(plain)))
  })
  return text === otherText
}
