/*
 * Names the condition a measurement is waiting for, in a strip over the map that lets taps through
 * to what lies below it.
 */
import Box from '@mui/material/Box'
import { tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'

/** Why a point does not go on. */
export function WaitingNotice({ failing, topPx }: { failing: string; topPx: number }) {
  // No-break spaces around the sign keep a condition such as "a < 5" from being split there at a
  // line end; text without " < " is shown unchanged.
  const t = useText()
  return (
    <Box
      role="status"
      sx={{
        position: 'absolute',
        insetInline: 84,
        px: 1.5,
        py: 1,
        borderRadius: '14px',
        textAlign: 'center',
        fontWeight: 600,
        bgcolor: '#FFF8E1',
        boxShadow: '0 0 0 1px #FFA000, 0 3px 10px rgba(9, 22, 33, 0.35)',
        pointerEvents: 'none',
      }}
      style={{ top: topPx }}
    >
      {t(tr('Waiting for ', 'در انتظار '))}
      <bdi>{failing.replaceAll(' < ', '\u00A0<\u00A0')}</bdi>
    </Box>
  )
}
