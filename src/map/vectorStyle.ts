import type { LayerSpecification, StyleSpecification } from 'maplibre-gl'
import { errorText, printLogLine } from '../app/log.ts'
import { isObject } from '../app/recordReader.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { callEngine } from '../platform/engine.ts'
import { vectorStyleAddress } from './baseMaps.ts'

/** The last good style lies here, so that the map has it from its first second and without any network. */
const keptStylePath = 'support/map_style.json'
const DOWNLOAD_MS = 20_000

/** The vector map's style as its service gives it; none until one was found. */
export const vectorStyle = new ValueHolder<StyleSpecification | undefined>(undefined)

let upToDate = false
let loading: Promise<void> | undefined

/**
 * Takes the kept style first, then asks the service for a newer one. Maps that open at the same time share one
 * download; after a failure the next map tries again.
 */
export function loadVectorStyle(): Promise<void> {
  const address = vectorStyleAddress()
  if (upToDate || address === undefined) return Promise.resolve()
  loading ??= load(address).finally(() => {
    loading = undefined
  })
  return loading
}

async function load(address: string): Promise<void> {
  const kept = vectorStyle.value ? undefined : await readKeptStyle(address)
  if (kept) vectorStyle.value = kept
  try {
    const response = await fetch(address, { signal: AbortSignal.timeout(DOWNLOAD_MS) })
    if (!response.ok) throw new Error(`status ${response.status}`)
    const text = new TextDecoder('utf-8', { fatal: true }).decode(await response.arrayBuffer())
    const style = styleFromText(text)
    if (!style) throw new Error('not a map style')
    upToDate = true
    if (JSON.stringify(style) === JSON.stringify(vectorStyle.value)) return
    vectorStyle.value = style
    const content = JSON.stringify({ address, style })
    await callEngine('files', 'write', { path: keptStylePath, content })
  } catch (error) {
    // The address has the service key in it and stays out of the log.
    printLogLine(`[map] style not loaded: ${errorText(error).replaceAll(address, 'the service')}`)
  }
}

async function readKeptStyle(address: string): Promise<StyleSpecification | undefined> {
  try {
    const kept = JSON.parse(
      new TextDecoder().decode(await callEngine('files', 'read', { path: keptStylePath })),
    )
    return kept.address === address ? styleFromText(JSON.stringify(kept.style)) : undefined
  } catch {
    return undefined
  }
}

function styleFromText(text: string): StyleSpecification | undefined {
  const style: unknown = JSON.parse(text)
  const isStyle = isObject(style) && Array.isArray(style.layers) && isObject(style.sources)
  return isStyle ? (style as unknown as StyleSpecification) : undefined
}

/** The style's layers with labels in this language where the map has them, else as the style names them. */
export function localiseStyleLabels(
  layers: readonly LayerSpecification[],
  language: string,
): LayerSpecification[] {
  return layers.map((layer) => {
    if (layer.type !== 'symbol' || layer.layout?.['text-field'] === undefined) return layer
    const textField = rewriteTextField(layer.layout['text-field'], language) as string
    return { ...layer, layout: { ...layer.layout, 'text-field': textField } }
  })
}

function rewriteTextField(value: unknown, language: string): unknown {
  const inLanguage = (key: string) => ['coalesce', ['get', `name:${language}`], ['get', key]]
  if (typeof value === 'string') {
    const key = /^\{(name(?::[^{}]*)?)\}$/.exec(value)?.[1]
    return key === undefined ? value : inLanguage(key)
  }
  if (!Array.isArray(value)) return value
  if (value.length === 2 && value[0] === 'get' && /^name(:|$)/.test(String(value[1]))) {
    return inLanguage(value[1])
  }
  return value.map((item) => rewriteTextField(item, language))
}
