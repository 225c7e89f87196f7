/*
 * Gives each kind of geometry its icon and draws it in the layer's ARGB colour, turned into CSS
 * hex.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import PentagonOutlined from '@mui/icons-material/PentagonOutlined'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Timeline from '@mui/icons-material/Timeline'
import { colorToHexRgb } from '../app/argb.ts'
import type { GisFeatureType } from './layers.ts'

export const gisTypeIcons: Record<GisFeatureType, SvgIconComponent> = {
  point: PlaceOutlined,
  polyline: Timeline,
  polygon: PentagonOutlined,
}

/** The icon of a kind of geometry in the colour of its layer. */
export function GisTypeIcon({
  type,
  color,
  sizePx = 26,
}: {
  type: GisFeatureType
  color: number
  sizePx?: number
}) {
  // The capital letter matters: JSX takes a lower-case name for an HTML tag, not for a component
  // held in a variable.
  const Icon = gisTypeIcons[type]
  return <Icon aria-hidden sx={{ flex: 'none', fontSize: sizePx }} style={{ color: colorToHexRgb(color) }} />
}
