import ButtonBase from '@mui/material/ButtonBase'
import { type PointerEvent, type ReactNode, useRef, useState } from 'react'
import type { Text } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { Ltr } from '../app/ui/theme.tsx'
import {
  floatingOffset,
  keepInside,
  type Offset,
  type PlaceKeys,
  readFloatingPlace,
  type Size,
  saveFloatingPlace,
} from './floatingPosition.ts'

/** A finger that moves less than this taps. */
const DRAG_PX = 8

/** A round button that floats over its area, can be dragged anywhere in it and is found there again. */
export function DraggableFloatingButton({
  label,
  area,
  size,
  placeKeys,
  bottomInsetPx = 0,
  placeByDefault,
  disabled,
  onClick,
  children,
}: {
  label: Text
  /** The area that it may move in; its parent, which needs a position. */
  area: Size
  size: number
  /** Settings keys for its place. */
  placeKeys: PlaceKeys
  /** Height of a panel at the foot of the area. */
  bottomInsetPx?: number
  /** Where it stands until it was dragged; above the panel in the middle unless given. */
  placeByDefault?: (area: Size, buttonPx: number, bottomInsetPx: number) => Offset
  disabled?: boolean
  onClick?: () => void
  children: ReactNode
}) {
  const t = useText()
  const [saved, setSaved] = useState(() => readFloatingPlace(placeKeys))
  const [dragged, setDragged] = useState<Offset>()
  const grip = useRef<{ pointer: Offset; button: Offset; moved: boolean }>(undefined)
  const at = dragged ?? floatingOffset(area, size, bottomInsetPx, saved, placeByDefault)

  function move({ clientX, clientY }: PointerEvent): void {
    const held = grip.current
    if (!held) return
    const by = { x: clientX - held.pointer.x, y: clientY - held.pointer.y }
    held.moved ||= Math.hypot(by.x, by.y) > DRAG_PX
    if (held.moved) setDragged(keepInside(area, size, { x: held.button.x + by.x, y: held.button.y + by.y }))
  }

  function release(): void {
    if (dragged) setSaved(saveFloatingPlace(placeKeys, area, size, dragged))
    setDragged(undefined)
  }

  return (
    <Ltr>
      <ButtonBase
        aria-label={t(label)}
        title={t(label)}
        aria-disabled={disabled}
        onPointerDown={(event) => {
          event.currentTarget.setPointerCapture(event.pointerId)
          grip.current = { pointer: { x: event.clientX, y: event.clientY }, button: at, moved: false }
        }}
        onPointerMove={move}
        onPointerUp={release}
        onPointerCancel={release}
        onClick={() => {
          // A drag ends with a click too.
          const wasDrag = grip.current?.moved
          grip.current = undefined
          if (!wasDrag && !disabled) onClick?.()
        }}
        sx={{
          position: 'absolute',
          left: 0,
          top: 0,
          width: size,
          height: size,
          borderRadius: '50%',
          touchAction: 'none',
          userSelect: 'none',
        }}
        style={{ transform: `translate(${at.x}px, ${at.y}px)` }}
      >
        {children}
      </ButtonBase>
    </Ltr>
  )
}
