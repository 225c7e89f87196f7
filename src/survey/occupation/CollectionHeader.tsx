/*
 * Draws the coloured band at the top of a collecting page, with a progress ring beside whatever
 * the page passes as children. It keeps no state: the counts and the done flag come from the
 * caller, and it is the flag, not a full ring, that turns the gradient from blue to green.
 */
import Box from '@mui/material/Box'
import type { ReactNode } from 'react'
import { type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { RingProgress } from '../graphics/Gauges.tsx'

/** How far the epochs of a point have come, as a ring with their number; green once they are all there. */
export function CollectionHeader({
  count,
  target,
  showsTarget,
  isDone,
  ringPx,
  children,
}: {
  count: number
  /**
   * With a target of 0 the ring gets 0 instead of a division by zero; 5 of 20 gives 0.25.
   */
  target: number
  /**
   * Concerns the visible figure alone: the ring's spoken label names both count and target in
   * either case.
   */
  showsTarget?: boolean
  isDone: boolean
  ringPx: number
  children: ReactNode
}) {
  const t = useText()
  return (
    <Box
      component="section"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 2,
        p: 2,
        borderRadius: '22px',
        color: '#fff',
        background: isDone
          ? 'linear-gradient(135deg, #1B7F3B, #00695C)'
          : 'linear-gradient(135deg, #00588A, #0B3F6B)',
      }}
    >
      <Box role="img" aria-label={t(countText(count, target))} sx={{ flex: 'none', lineHeight: 0 }}>
        <RingProgress
          value={target > 0 ? count / target : 0}
          color="#fff"
          trackColor="rgba(255, 255, 255, 0.24)"
          size={ringPx}
          strokeWidth={6}
        >
          <Box aria-hidden dir="ltr" sx={{ textAlign: 'center', lineHeight: 1.15 }}>
            <Box sx={{ fontSize: 22, fontWeight: 700 }}>{count}</Box>
            {showsTarget && <Box sx={{ fontSize: 13 }}>/ {target}</Box>}
          </Box>
        </RingProgress>
      </Box>
      <Box sx={{ minWidth: 0, display: 'grid', gap: 0.5 }}>{children}</Box>
    </Box>
  )
}

function countText(count: number, target: number): Text {
  return tr(`${count} of ${target} epochs`, `${count} از ${target} اپک`)
}
