/*
 * Offers the base maps as option cards and keeps the choice in the shared `baseMapSelection`,
 * which also tells which card is marked as current. The choice is stored before the promise
 * resolves, so a caller may ignore the answer.
 */
import LayersClear from '@mui/icons-material/LayersClear'
import LayersRounded from '@mui/icons-material/LayersRounded'
import MapRounded from '@mui/icons-material/Map'
import MapOutlined from '@mui/icons-material/MapOutlined'
import Public from '@mui/icons-material/Public'
import SatelliteAlt from '@mui/icons-material/SatelliteAlt'
import { joinTexts, tr } from '../app/texts.ts'
import {
  type BaseMapKind,
  baseMapKinds,
  baseMapSelection,
  baseMapTexts,
  isBaseMapAvailable,
} from './baseMaps.ts'
import { showOptionCards } from './OptionCards.tsx'

/**
 * The Record type makes a kind without an icon a compile error.
 */
const icons: Record<BaseMapKind, typeof MapRounded> = {
  protomaps: Public,
  googleMaps: MapRounded,
  satellite: SatelliteAlt,
  streets: MapOutlined,
  noMap: LayersClear,
}

const notSetUp = tr(' · not set up on this device', ' · در این دستگاه تنظیم نشده است')

/** Lets the user choose the base map of all map screens; answers the choice, or undefined without one. */
export async function showBaseMapPicker(): Promise<BaseMapKind | undefined> {
  const chosen = await showOptionCards({
    title: tr('Base map', 'نقشه پایه'),
    icon: LayersRounded,
    current: baseMapSelection.value,
    options: baseMapKinds.map((value) => {
      // A kind that is not available stays in the list; its subtitle says so.
      const { title, subtitle } = baseMapTexts[value]
      return {
        value,
        icon: icons[value],
        title,
        subtitle: isBaseMapAvailable(value) ? subtitle : joinTexts(subtitle, notSetUp),
      }
    }),
  })
  // A dismissed sheet gives undefined, which must not overwrite the selection.
  if (chosen !== undefined) baseMapSelection.value = chosen
  return chosen
}
