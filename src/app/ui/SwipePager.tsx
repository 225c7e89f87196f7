/*
 * Lays pages in a row and shifts the row by whole widths for `page`, plus the finger's way while
 * it drags. Pointer down notes the start, `move` decides whether this is a sideways drag and
 * follows it, and `end` clears the drag and may ask for a neighbour through `onPage`. The page
 * number belongs to the parent: unless it changes, the row glides back to where it was.
 */
import Box from '@mui/material/Box'
import { Children, type CSSProperties, type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { reducedMotion } from './theme.tsx'

/**
 * Below this a touch may still be a tap; beyond `TURN_PX` on release it turns the page.
 */
const START_PX = 12
const TURN_PX = 60

function isRightToLeft(): boolean {
  return document.documentElement.dir === 'rtl'
}

/** Pages side by side in the reading direction. Only the current one takes taps and moves. */
export function SwipePager({
  page,
  onPage,
  onDrag,
  motion = '640ms cubic-bezier(0.23, 1, 0.32, 1)',
  pageStyle,
  children,
}: {
  page: number
  /**
   * Gets one more or one less than `page`, not checked against the number of pages.
   */
  onPage: (page: number) => void
  /** Hears how far the finger has pulled the pages, in pages towards the next one; 0 when it lets go. */
  onDrag?: (pages: number) => void
  /** Duration and course of the way to another page. */
  motion?: string
  pageStyle?: CSSProperties
  children: ReactNode
}) {
  const start = useRef<{ x: number; y: number } | undefined>(undefined)
  const [dragPx, setDragPx] = useState<number>()

  function move(event: PointerEvent<HTMLElement>): void {
    if (!start.current) return
    const [dx, dy] = [event.clientX - start.current.x, event.clientY - start.current.y]
    // Tested only until the drag begins: 15 px across and 20 down is left to scrolling, 15 across
    // and 10 down starts it. From then on the capture keeps the moves coming here, even back near
    // the start.
    if (dragPx === undefined) {
      if (Math.abs(dx) < START_PX || Math.abs(dx) < Math.abs(dy)) return
      event.currentTarget.setPointerCapture(event.pointerId)
    }
    setDragPx(dx)
    // On a page 360 px wide, 90 px to the left gives 0.25 left to right and -0.25 right to left.
    onDrag?.((isRightToLeft() ? dx : -dx) / event.currentTarget.clientWidth)
  }

  function end(event: PointerEvent<HTMLElement>): void {
    // A cancelled pointer, as when the browser takes over to scroll, counts as no way at all, so
    // it never turns the page.
    const swipedPx = event.type === 'pointerup' ? (dragPx ?? 0) : 0
    start.current = undefined
    setDragPx(undefined)
    onDrag?.(0)
    const toNext = isRightToLeft() ? swipedPx > 0 : swipedPx < 0
    if (Math.abs(swipedPx) > TURN_PX) onPage(page + (toNext ? 1 : -1))
  }

  return (
    <Box
      onPointerDown={(event) => {
        if (event.isPrimary) start.current = { x: event.clientX, y: event.clientY }
      }}
      onPointerMove={move}
      onPointerUp={end}
      onPointerCancel={end}
      sx={{ flex: 1, minHeight: 0, overflow: 'clip', touchAction: 'pan-y' }}
    >
      <Box
        style={{ translate: `calc(var(--reading-direction) * ${-100 * page}% + ${dragPx ?? 0}px)` }}
        sx={{
          height: '100%',
          display: 'flex',
          transition: dragPx === undefined ? `translate ${motion}` : 'none',
          [reducedMotion]: { transition: 'none' },
        }}
      >
        {Children.map(children, (child, index) => (
          <Box
            component="section"
            inert={index !== page}
            sx={{
              flex: 'none',
              width: '100%',
              overflow: 'hidden auto',
              display: 'flex',
              '&[inert] *': { animationPlayState: 'paused !important' },
            }}
          >
            <div style={{ width: '100%', ...pageStyle }}>{child}</div>
          </Box>
        ))}
      </Box>
    </Box>
  )
}
