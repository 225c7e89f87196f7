import { deployment } from '../app/deployment.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { type TextPair, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'

/** What lies under the points. Settings hold these names. */
export const baseMapKinds = ['protomaps', 'googleMaps', 'satellite', 'streets', 'noMap'] as const
export type BaseMapKind = (typeof baseMapKinds)[number]

const streetMap = tr('Street map', 'نقشه خیابانی')

export const baseMapTexts: Record<BaseMapKind, { title: TextPair; subtitle: TextPair }> = {
  protomaps: {
    title: tr('Default Map', 'نقشه پیش‌فرض'),
    subtitle: tr('Vector Map', 'نقشه وکتوری'),
  },
  googleMaps: { title: tr('Google Maps', 'نقشه گوگل'), subtitle: streetMap },
  satellite: {
    title: tr('Google satellite', 'ماهواره گوگل'),
    subtitle: tr('Aerial imagery', 'تصاویر هوایی'),
  },
  streets: { title: tr('OpenStreetMap', 'اوپن‌استریت‌مپ'), subtitle: streetMap },
  noMap: { title: tr('No Map', 'بدون نقشه'), subtitle: tr('Plain background', 'پس‌زمینه ساده') },
}

/** The tile maps that cover the vector map, from the bottom up. */
export const rasterMaps = [
  { kind: 'satellite', tiles: 'satelliteTiles', maxzoom: 20, attribution: '© Google' },
  { kind: 'streets', tiles: 'openStreetMapTiles', maxzoom: 19, attribution: '© OpenStreetMap contributors' },
  { kind: 'googleMaps', tiles: 'roadTiles', maxzoom: 20, attribution: '© Google' },
] as const

/** Whether this installation knows where the map comes from. */
export function isBaseMapAvailable(kind: BaseMapKind): boolean {
  const raster = rasterMaps.find((map) => map.kind === kind)
  if (raster) return deployment.maps[raster.tiles].length > 0
  return kind === 'noMap' || vectorStyleAddress() !== undefined
}

/** Where the vector map's style lies, with the service key in it; none when the key it needs is not known. */
export function vectorStyleAddress(): string | undefined {
  const { vectorStyle, serviceKey } = deployment.maps
  if (vectorStyle === '' || (vectorStyle.includes('{key}') && serviceKey === '')) return undefined
  return vectorStyle.replace('{key}', encodeURIComponent(serviceKey))
}

const settingKey = 'base_map_layer'

/** The base map of all map screens; every open map follows it. */
export const baseMapSelection = new ValueHolder<BaseMapKind>('protomaps')

/** Takes the stored base map into force and stores every later choice; to be called once at start-up. */
export function restoreBaseMapSelection(): void {
  const name = settingGet(settingKey, 'text')
  baseMapSelection.value = baseMapKinds.find((kind) => kind === name) ?? 'protomaps'
  baseMapSelection.addListener(() => void settingSet(settingKey, baseMapSelection.value))
}
