/*
 * Tracks a touch on a scrolling area and turns a downward pull into one run of `onRefresh`. Touch
 * start notes the finger's height only if nothing under it is scrolled, moves turn the way since
 * then into `pulledPx`, and `release` decides whether that was enough. `pulledPx` and `refreshing`
 * also drive the round sign above the children, which grows clearer with the pull and then spins
 * until the action settles.
 */
import RefreshRounded from '@mui/icons-material/RefreshRounded'
import Box from '@mui/material/Box'
import CircularProgress from '@mui/material/CircularProgress'
import { type ReactNode, useRef, useState } from 'react'
import { clamp } from '../numbers.ts'

/**
 * Compared with the halved way: the finger has to move 128 px down to reach it.
 */
const TRIGGER_PX = 64

/** Lists in the area may scroll by themselves. */
function isAtTop(area: HTMLElement, touched: EventTarget): boolean {
  // Climbs from the touched element to the area itself; one scrolled part on the way, such as an
  // inner list, is enough to say no.
  for (let part: Element | null = touched as Element; part; part = part.parentElement) {
    if (part.scrollTop > 0) return false
    if (part === area) break
  }
  return true
}

/**
 * A scrolling area over the height that is left: pulled down at its top it runs an action. People who can't pull
 * need a button for the same.
 */
export function PullToRefresh({
  onRefresh,
  children,
}: {
  onRefresh: () => Promise<unknown>
  children: ReactNode
}) {
  const startY = useRef<number>(undefined)
  const [pulledPx, setPulledPx] = useState(0)
  const [refreshing, setRefreshing] = useState(false)

  async function release(): Promise<void> {
    startY.current = undefined
    setPulledPx(0)
    // `pulledPx` is still the value of the last render here, whatever was set above. While a
    // refresh runs, another pull starts nothing.
    if (pulledPx < TRIGGER_PX || refreshing) return
    setRefreshing(true)
    // `finally` ends the spinning when the action fails, too.
    await onRefresh().finally(() => setRefreshing(false))
  }

  return (
    <Box
      onTouchStart={(event) => {
        startY.current = isAtTop(event.currentTarget, event.target) ? event.touches[0].clientY : undefined
      }}
      onTouchMove={(event) => {
        if (startY.current === undefined) return
        // The finger's way counts half, so that a scroll does not trigger it.
        const distance = (event.touches[0].clientY - startY.current) / 2
        setPulledPx(isAtTop(event.currentTarget, event.target) ? clamp(distance, 0, TRIGGER_PX) : 0)
      }}
      onTouchEnd={() => void release()}
      onTouchCancel={() => setPulledPx(0)}
      sx={{ flex: 1, minHeight: 0, overflow: 'auto', overscrollBehavior: 'contain' }}
    >
      {(pulledPx > 0 || refreshing) && (
        <Box
          aria-hidden
          sx={{
            position: 'absolute',
            zIndex: 1,
            insetInline: 0,
            mx: 'auto',
            mt: refreshing ? '40px' : `${(40 * pulledPx) / TRIGGER_PX}px`,
            width: 44,
            height: 44,
            display: 'grid',
            placeItems: 'center',
            borderRadius: '50%',
            bgcolor: 'background.paper',
            color: 'primary.main',
            boxShadow: 3,
          }}
        >
          {refreshing ? (
            <CircularProgress size={26} thickness={5} />
          ) : (
            <RefreshRounded
              sx={{ opacity: pulledPx / TRIGGER_PX, rotate: `${(270 * pulledPx) / TRIGGER_PX}deg` }}
            />
          )}
        </Box>
      )}
      {children}
    </Box>
  )
}
