/*
 * Shows labels with ready-made value texts, as tiles or as lines. Labels are translated here,
 * whereas values are printed as given, so rounding and units are the caller's part.
 */
import Box from '@mui/material/Box'
import type { Text } from '../../app/texts.ts'
import { type BadgeTone, toneColors } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'

/** A small label above its value; tiles stand side by side and wrap. */
export function ValueTile({
  label,
  value,
  tone = 'neutral',
}: {
  label: Text
  value: string
  tone?: BadgeTone
}) {
  // The tone picks background and text colour as a pair. The value is isolated as left-to-right,
  // which keeps a minus sign or a unit in its place within Persian text.
  const t = useText()
  const [bgcolor, color] = toneColors[tone]
  return (
    <Box sx={{ px: 1.25, py: 0.75, borderRadius: '12px', bgcolor, color, minWidth: 0 }}>
      <Box sx={{ fontSize: 13, whiteSpace: 'nowrap' }}>{t(label)}</Box>
      <Box sx={{ fontWeight: 700, whiteSpace: 'nowrap' }}>
        <bdi dir="ltr">{value}</bdi>
      </Box>
    </Box>
  )
}

/** Labels with their values at the end of the line. */
export function ValueLines({ rows, strong }: { rows: [label: Text, value: string][]; strong?: boolean }) {
  // Rows are keyed by their index, which suits lists whose rows keep their places, such as the
  // five coordinate lines of a control point.
  const t = useText()
  return (
    <Box component="dl" sx={{ m: 0, px: 1.75, py: 0.75 }}>
      {rows.map(([label, value], index) => (
        <Box key={index} sx={{ display: 'flex', alignItems: 'baseline', gap: 1, py: 0.5 }}>
          <Box component="dt" sx={{ flex: 1, color: colors.muted }}>
            {t(label)}
          </Box>
          <Box component="dd" dir="ltr" sx={{ m: 0, fontWeight: 700, fontSize: strong ? 20 : 16 }}>
            {value}
          </Box>
        </Box>
      ))}
    </Box>
  )
}
