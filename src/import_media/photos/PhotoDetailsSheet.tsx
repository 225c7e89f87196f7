/*
 * Draws what is known of a photo as a panel that rests at one of two heights, collapsed or open.
 * Pointer events on its handle keep the start of a drag in a ref and the live height in state, and
 * on release the panel settles at the nearer height. The click that follows a release toggles the
 * panel, unless the pointer had moved. A photo with a point gets tiles and sections, one without
 * it a short note.
 */
import LinkOff from '@mui/icons-material/LinkOff'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Typography from '@mui/material/Typography'
import { type PointerEvent, useRef, useState } from 'react'
import { clamp, formatByteSize } from '../../app/numbers.ts'
import { tr } from '../../app/texts.ts'
import { Badge } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { fixStatusColor, type ProjectPhoto, projectPhotoDisplayName } from '../../project/photos.ts'
import { photoDetailSections, photoPlaceTiles } from './photoDetails.ts'
import { photoTimeText } from './photoGroups.ts'

/**
 * Height of the closed panel, and also the lower limit of a drag.
 */
const COLLAPSED_PX = 84
/** Of the viewer's height, when it is pulled up. */
const OPEN_SHARE = 0.62

/** Lies along the foot of the viewer and is pulled up for the rest. */
export function PhotoDetailsSheet({
  projectName,
  photo,
  isHidden,
}: {
  projectName: string
  photo: ProjectPhoto
  isHidden: boolean
}) {
  const t = useText()
  const sheet = useRef<HTMLElement>(null)
  // A ref, since its changes need no redraw. It has to outlast the release: the click comes after
  // pointerup and still reads hasMoved.
  const drag = useRef<{ fromY: number; fromPx: number; hasMoved: boolean } | undefined>(undefined)
  const [isOpen, setOpen] = useState(false)
  // Undefined unless a drag is moving the panel. While set, it overrides isOpen for the height and
  // switches the height transition off, so the panel follows the finger without lag.
  const [dragPx, setDragPx] = useState<number>()
  const { point } = photo
  // Measured at each call, because the parent can change its size. It matches the percentage used
  // for the open panel at rest: a parent of 800 px gives 496. Before the panel is mounted it gives
  // 0.
  const openPx = () => OPEN_SHARE * (sheet.current?.parentElement?.clientHeight ?? 0)

  function startDrag(event: PointerEvent<HTMLElement>): void {
    // Capture keeps the move and release events coming to the handle after the pointer has left
    // it, as it soon does in a long pull.
    event.currentTarget.setPointerCapture(event.pointerId)
    // The drag begins at the height the panel has at rest, so the first move does not make it
    // jump.
    drag.current = { fromY: event.clientY, fromPx: isOpen ? openPx() : COLLAPSED_PX, hasMoved: false }
  }
  function moveDrag({ clientY }: PointerEvent): void {
    // A mouse also moves over the handle without a press, and then there is no start to measure
    // from.
    if (!drag.current) return
    const { fromY, fromPx } = drag.current
    // Up to 6 px of movement still counts as a tap. Once set, the flag stays, so a drag that
    // returns to its start is not taken for a tap.
    if (Math.abs(clientY - fromY) > 6) drag.current.hasMoved = true
    // clientY grows downwards, so pulling up adds height: from 84 px, a pull from y 700 to y 500
    // gives 84 + 700 - 500 = 284.
    if (drag.current.hasMoved) setDragPx(clamp(fromPx + fromY - clientY, COLLAPSED_PX, openPx()))
  }
  function endDrag(): void {
    // The midpoint decides. With a parent of 800 px it is (84 + 496) / 2 = 290, so 284 closes the
    // panel and 300 opens it. A plain tap leaves dragPx undefined and is left to the click
    // handler.
    if (dragPx !== undefined) setOpen(dragPx > (COLLAPSED_PX + openPx()) / 2)
    // This gives the height back to isOpen and turns its transition on again, so the panel glides
    // from the finger to its resting place.
    setDragPx(undefined)
  }

  // The open height is a percentage, so it follows the viewer when that is resized or turned.
  const height =
    dragPx === undefined ? (isOpen ? `${100 * OPEN_SHARE}%` : `${COLLAPSED_PX}px`) : `${dragPx}px`
  // Missing or empty parts are dropped, so that no separator stands beside a blank.
  const summary = [point?.code, photoTimeText(photo), formatByteSize(photo.size)].filter(Boolean)
  return (
    <Box
      component="section"
      ref={sheet}
      inert={isHidden}
      sx={{
        position: 'absolute',
        inset: 'auto 0 0',
        display: 'flex',
        flexDirection: 'column',
        pb: 'env(safe-area-inset-bottom)',
        boxSizing: 'content-box',
        background: 'linear-gradient(transparent, rgba(0, 0, 0, 0.9) 18%, rgba(0, 0, 0, 0.95))',
      }}
      style={{
        height,
        transform: isHidden ? 'translateY(100%)' : undefined,
        transition: `transform 220ms ease-out${dragPx === undefined ? ', height 240ms ease-out' : ''}`,
      }}
    >
      <ButtonBase
        aria-label={t(isOpen ? tr('Less', 'کمتر') : tr('More details', 'جزئیات بیشتر'))}
        aria-expanded={isOpen}
        onPointerDown={startDrag}
        onPointerMove={moveDrag}
        onPointerUp={endDrag}
        onPointerCancel={endDrag}
        onClick={() => {
          // A click also follows the release of a drag; without this test it would flip the state
          // that endDrag has just set. A click from the keyboard has no drag behind it and toggles
          // as well.
          if (!drag.current?.hasMoved) setOpen(!isOpen)
          // Cleared only here, after the click has read it, so that an earlier drag does not
          // swallow a later key press.
          drag.current = undefined
        }}
        sx={{ display: 'block', flex: 'none', px: 2, pb: 0.5, textAlign: 'start', touchAction: 'none' }}
      >
        <Box
          sx={{ width: 40, height: 4, mx: 'auto', my: 1.25, borderRadius: 2, bgcolor: '#fff', opacity: 0.6 }}
        />
        <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
          <Typography component="span" variant="h6" noWrap sx={{ flex: 1, fontWeight: 700 }}>
            <bdi>{projectPhotoDisplayName(photo)}</bdi>
          </Typography>
          {point && point.stat !== '' && <Badge text={point.stat} color={fixStatusColor(point.stat)} />}
        </Box>
        <Typography component="span" variant="body2" noWrap sx={{ display: 'block', whiteSpace: 'pre' }}>
          {summary.map((part) => `\u2068${part}\u2069`).join('  ·  ')}
        </Typography>
      </ButtonBase>
      <Box
        // What can't be seen can't be reached by keys either.
        inert={!isOpen && dragPx === undefined}
        sx={{ flex: 1, minHeight: 0, overflow: 'auto', px: 2, pt: 1.5, pb: 2 }}
      >
        {point ? (
          <>
            <Box sx={{ display: 'grid', gridTemplateColumns: 'repeat(3, 1fr)', gap: 1 }}>
              {photoPlaceTiles(photo).map(({ label, value }) => (
                <Box key={t(label)} sx={{ p: 1, borderRadius: '12px', bgcolor: 'rgba(255, 255, 255, 0.12)' }}>
                  <Typography variant="caption" sx={{ display: 'block', opacity: 0.8 }}>
                    {t(label)}
                  </Typography>
                  <Typography sx={{ fontWeight: 700, fontSize: 15, fontVariantNumeric: 'tabular-nums' }}>
                    <bdi>{value}</bdi>
                  </Typography>
                </Box>
              ))}
            </Box>
            {photoDetailSections(projectName, photo).map(({ title, rows }) => (
              <Box key={t(title)} component="dl" sx={{ m: 0, mt: 2 }}>
                <Typography component="h2" sx={{ mb: 0.5, fontWeight: 700 }}>
                  {t(title)}
                </Typography>
                {rows.map(({ label, value }) => (
                  <Box key={t(label)} sx={{ display: 'flex', gap: 1.5, py: 0.4 }}>
                    <Box component="dt" sx={{ flex: 'none', width: 136, opacity: 0.75 }}>
                      {t(label)}
                    </Box>
                    <Box
                      component="dd"
                      sx={{ m: 0, flex: 1, overflowWrap: 'anywhere', fontVariantNumeric: 'tabular-nums' }}
                    >
                      <bdi>{value}</bdi>
                    </Box>
                  </Box>
                ))}
              </Box>
            ))}
          </>
        ) : (
          <Box sx={{ display: 'flex', alignItems: 'center', gap: 1 }}>
            <LinkOff aria-hidden />
            {t(tr('Not linked to a point in this project.', 'به هیچ نقطه‌ای در این پروژه متصل نیست.'))}
          </Box>
        )}
      </Box>
    </Box>
  )
}
