import { failureReason } from '../app/failureReason.ts'
import { withOwnIds } from '../app/ids.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { showMessage } from '../app/messages.ts'
import { RecordReader } from '../app/recordReader.ts'
import { type ListPlace, RecordStore } from '../app/recordStore.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { readStoredJson } from '../app/storedJson.ts'
import { tr } from '../app/texts.ts'
import { callEngine, EngineError } from '../platform/engine.ts'
import { attributeValue, type GisAttributes } from './attributeValues.ts'
import { type GisLayer, gisLayerFromJson } from './layers.ts'

const path = 'support/gis/feature_library.json'
/** Where earlier versions kept the layers. */
const legacyKey = 'gis_layers_json'
const lastValuesKey = 'gis_last_values_json'

/** What the file holds; undefined until it was read, and nothing may be written before that. */
let onDisk: string | undefined
/** Writes follow each other, so that the newest list is the one that stays. */
let writing: Promise<unknown> = Promise.resolve()
let lastFailure: unknown

const libraryFile: ListPlace = {
  async read() {
    onDisk = undefined
    try {
      onDisk = new TextDecoder().decode(await callEngine('files', 'read', { path }))
    } catch (error) {
      if (!(error instanceof EngineError && error.kind === 'not-found')) throw error
      onDisk = ''
    }
    return onDisk || (settingGet(legacyKey, 'text') ?? '')
  },
  write(text) {
    const write = writing.then(async () => {
      if (onDisk === undefined) throw lastFailure
      if (text !== onDisk) await callEngine('files', 'write', { path, content: text })
      onDisk = text
      lastFailure = undefined
      await settingSet(legacyKey, '')
    })
    writing = write.catch(() => undefined)
    return write.then(
      () => true,
      (error) => {
        lastFailure = error
        engineDebugLog(`gis: the layer library was not saved: ${errorText(error)}`)
        return false
      },
    )
  },
  async keepUnreadable(text) {
    await callEngine('files', 'write', { path: `${path}.${Date.now()}.unreadable`, content: text })
  },
}

/** All layers, which serve every project, and the one that is collected on. */
export const gisLayerLibrary = new RecordStore<GisLayer>({
  listKey: legacyKey,
  activeKey: 'gis_active_layer_id',
  place: libraryFile,
  decode: gisLayerFromJson,
  upsertActivates: 'when-none',
})

let loading: Promise<void> | undefined

/** To be awaited before a page uses `gisLayerLibrary`. Reads it once; throws when it can't be read. */
export function loadGisLayerLibrary(): Promise<void> {
  loading ??= gisLayerLibrary
    .load((stored, activeId) => {
      const records = withOwnIds(stored)
      return {
        records,
        activeId: records.some(({ id }) => id === activeId) ? activeId : (records[0]?.id ?? ''),
      }
    })
    .catch((error) => {
      loading = undefined
      onDisk = undefined
      lastFailure = error
      throw error
    })
  return loading
}

/** Changes the library. False, after a message, when that is not on the disk: then the layers are as before. */
export async function changeGisLibrary(change: () => Promise<unknown>): Promise<boolean> {
  const { records, activeId } = gisLayerLibrary
  await change()
  if (lastFailure === undefined) return true
  const reason = failureReason(lastFailure)
  showMessage(tr(`The library was not saved: ${reason}`, `کتابخانه ذخیره نشد: ${reason}`), {
    kind: 'error',
    durationMs: 8000,
  })
  await gisLayerLibrary.replaceAll([...records], activeId)
  return false
}

/** The value that was entered last in a field of a layer. */
export function lastAttributeValue(layerId: string, fieldId: string): string | undefined {
  return readLastValues().get(`${layerId}/${fieldId}`)
}

/** Keeps what the next feature of the layer proposes. */
export async function rememberLastAttributeValues(layer: GisLayer, attributes: GisAttributes): Promise<void> {
  const values = readLastValues()
  for (const field of layer.fields) {
    const value = field.default_mode === 'last' ? attributeValue(attributes, field) : undefined
    if (value !== undefined) values.set(`${layer.id}/${field.id}`, value)
  }
  await settingSet(lastValuesKey, JSON.stringify(Object.fromEntries(values)))
}

function readLastValues(): Map<string, string> {
  const read = (json: Record<string, unknown>) => {
    const reader = new RecordReader(json)
    return new Map(Object.keys(json).map((key) => [key, reader.text(key)]))
  }
  return readStoredJson(lastValuesKey, read) ?? new Map()
}
