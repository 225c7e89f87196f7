import Box from '@mui/material/Box'
import { type PointerEvent, useRef, useState } from 'react'
import { clamp, noNegativeZero } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { useEverySecond, useText, useValue } from '../../app/ui/hooks.tsx'
import { colors, Ltr } from '../../app/ui/theme.tsx'
import type { Offset, Size } from '../../map/floatingPosition.ts'
import { latestTiltSolution, receiverReportsTilt } from '../../receiver/link/tiltState.ts'
import { useLiveValue } from '../../receiver/link/useLiveValue.tsx'
import { BubbleFace } from '../graphics/BubbleFace.tsx'
import { bubbleLevelShown, bubbleOf, LEVEL_RING } from './bubble.ts'

const SIZE_PX = 82
/** With the angle below it. */
const HEIGHT_PX = 108
const FRESH_MS = 3000

/** The pole as a round spirit level; grey when the receiver has not told its tilt for 3 seconds. */
export function BubbleLevel() {
  const t = useText()
  useLiveValue('device_ins')
  useEverySecond()
  const solution = latestTiltSolution(FRESH_MS)
  const bubble = solution && bubbleOf(solution)
  const angle = bubble ? `${noNegativeZero(bubble.tiltDeg.toFixed(1))}°` : '—'
  return (
    <Box
      role="img"
      aria-label={t(tr(`Tilt of the pole: ${angle}`, `شیب ژالون: ${angle}`))}
      sx={{ width: SIZE_PX, display: 'grid', justifyItems: 'center', gap: '4px' }}
    >
      <Box sx={{ borderRadius: '50%', boxShadow: '0 2px 6px rgba(9, 22, 33, 0.4)' }}>
        <BubbleFace bubble={bubble} levelRing={LEVEL_RING} size={SIZE_PX} />
      </Box>
      <Box
        sx={{
          px: 0.75,
          borderRadius: 1,
          bgcolor: 'rgba(255, 255, 255, 0.85)',
          fontSize: 13,
          fontWeight: 700,
          lineHeight: 1.4,
          color: !bubble ? colors.muted : bubble.isLevel ? colors.success : colors.error,
        }}
      >
        {angle}
      </Box>
    </Box>
  )
}

/**
 * The bubble level on a map, where it can be dragged about. It lies in a parent that has a position, shows while
 * it is switched on and the receiver has an IMU, and keeps its place as long as the screen is open.
 */
export function FloatingBubbleLevel({ area, topPx = 16 }: { area: Size; topPx?: number }) {
  const isShown = useValue(bubbleLevelShown)
  const hasReceiver = useValue(receiverReportsTilt)
  const [place, setPlace] = useState<Offset>()
  const grip = useRef<Offset>(undefined)
  const free = { x: Math.max(0, area.width - SIZE_PX), y: Math.max(0, area.height - HEIGHT_PX) }
  const inside = ({ x, y }: Offset) => ({
    x: clamp(x, 0, free.x),
    y: clamp(y, 0, free.y),
  })
  const at = inside(place ?? { x: free.x - 16, y: topPx })

  function move(event: PointerEvent): void {
    const from = grip.current
    if (from) setPlace(inside({ x: event.clientX - from.x, y: event.clientY - from.y }))
  }
  function release(): void {
    grip.current = undefined
  }

  if (!isShown || !hasReceiver) return null
  return (
    <Ltr>
      <Box
        onPointerDown={(event) => {
          event.currentTarget.setPointerCapture(event.pointerId)
          grip.current = { x: event.clientX - at.x, y: event.clientY - at.y }
        }}
        onPointerMove={move}
        onPointerUp={release}
        onPointerCancel={release}
        sx={{
          position: 'absolute',
          left: 0,
          top: 0,
          touchAction: 'none',
          cursor: 'grab',
          userSelect: 'none',
        }}
        style={{ transform: `translate(${at.x}px, ${at.y}px)` }}
      >
        <BubbleLevel />
      </Box>
    </Ltr>
  )
}
