/*
 * Holds how a quick code looks on screen: the words and icon for its kind, and a square filled
 * with its colour. The look table is keyed by the kind union, so a kind added there does not
 * compile until it gets an entry here.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import PentagonOutlined from '@mui/icons-material/PentagonOutlined'
import PlaceOutlined from '@mui/icons-material/PlaceOutlined'
import Timeline from '@mui/icons-material/Timeline'
import Box from '@mui/material/Box'
import { colorToHexRgb } from '../../app/argb.ts'
import { type Text, tr } from '../../app/texts.ts'
import type { CodeTemplateEntryKind } from './codeTemplates.ts'

interface KindLook {
  word: Text
  plural: Text
  icon: SvgIconComponent
}

/** The word and the icon of each kind of feature. */
export const codeKindLooks: Record<CodeTemplateEntryKind, KindLook> = {
  point: { word: tr('point', 'نقطه'), plural: tr('Points', 'نقاط'), icon: PlaceOutlined },
  line: { word: tr('line', 'خط'), plural: tr('Lines', 'خطوط'), icon: Timeline },
  polygon: { word: tr('polygon', 'چندضلعی'), plural: tr('Polygons', 'چندضلعی‌ها'), icon: PentagonOutlined },
}

/** A square of a code's colour. */
export function CodeColorSwatch({ color, sizePx = 28 }: { color: number; sizePx?: number }) {
  // A span may sit inside a button or a line of text. Size and colour differ per use, so they go
  // through `style`, which spares a generated CSS class for each value.
  return (
    <Box
      component="span"
      aria-hidden
      sx={{ flex: 'none', border: 1, borderColor: 'divider', borderRadius: '6px' }}
      style={{ width: sizePx, height: sizePx, background: colorToHexRgb(color) }}
    />
  )
}
