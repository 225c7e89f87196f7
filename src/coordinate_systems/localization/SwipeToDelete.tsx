/*
 * Lets a row be pulled aside to ask for its deletion. Pressing notes the starting place, moving
 * turns the distance into a pull once it is clearly sideways, and letting go decides and clears
 * both. The row itself removes nothing; it calls back and slides home.
 */
import DeleteOutlined from '@mui/icons-material/DeleteOutlined'
import Box from '@mui/material/Box'
import { type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { colors, reducedMotion } from '../../app/ui/theme.tsx'

/**
 * Below this distance a touch is no pull yet, so a slightly shaky tap leaves the row in place.
 */
const START_PX = 12
/**
 * At exactly 120 px the row still springs back; beyond it the red turns fully opaque and letting
 * go deletes.
 */
const DELETE_PX = 120

/** A row that asks to be deleted when it is pulled towards the start of the line, and springs back. */
export function SwipeToDelete({ onDelete, children }: { onDelete: () => void; children: ReactNode }) {
  const start = useRef<{ x: number; y: number } | undefined>(undefined)
  const [pulledPx, setPulledPx] = useState<number>()

  function move(event: PointerEvent<HTMLElement>): void {
    if (!start.current) return
    // Makes a pull towards the start of the line positive in both directions of writing.
    const toStart = document.documentElement.dir === 'rtl' ? 1 : -1
    const dx = (event.clientX - start.current.x) * toStart
    if (pulledPx === undefined) {
      // 20 px sideways with 30 px down is left to scrolling; 20 px with 10 px down begins a pull.
      if (dx < START_PX || dx < Math.abs(event.clientY - start.current.y)) return
      // Keeps the moves coming to this row even when the finger leaves it.
      event.currentTarget.setPointerCapture(event.pointerId)
    }
    setPulledPx(Math.max(0, dx))
  }

  function end(event: PointerEvent<HTMLElement>): void {
    // A cancelled touch, as when the browser takes over for scrolling, deletes nothing however far
    // it went.
    const isFar = event.type === 'pointerup' && (pulledPx ?? 0) > DELETE_PX
    start.current = undefined
    setPulledPx(undefined)
    if (isFar) onDelete()
  }

  return (
    <Box
      onPointerDown={(event) => {
        if (event.isPrimary) start.current = { x: event.clientX, y: event.clientY }
      }}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
      sx={{ position: 'relative', flex: 'none', touchAction: 'pan-y' }}
    >
      {pulledPx !== undefined && (
        <Box
          aria-hidden
          sx={{
            position: 'absolute',
            inset: 0,
            display: 'flex',
            alignItems: 'center',
            justifyContent: 'flex-end',
            px: 3,
            borderRadius: '20px',
            color: '#fff',
            bgcolor: colors.error,
            opacity: pulledPx > DELETE_PX ? 1 : 0.6,
          }}
        >
          <DeleteOutlined />
        </Box>
      )}
      <Box
        style={{ translate: `calc(var(--reading-direction) * ${-(pulledPx ?? 0)}px)` }}
        sx={{
          position: 'relative',
          transition: pulledPx === undefined ? 'translate 200ms' : 'none',
          [reducedMotion]: { transition: 'none' },
        }}
      >
        {children}
      </Box>
    </Box>
  )
}
