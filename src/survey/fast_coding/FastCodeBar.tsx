/*
 * Shows a project's quick codes as a scrolling strip, where a tap makes the code current and
 * starts a point. A long press on a code switches the strip to editing, in which each chip carries
 * a delete badge and a tap only ends editing. The codes live in the shared fastCodeList; the bar
 * itself holds just the editing flag. Card tells tap from long press for both the chips and the
 * add button.
 */
import Add from '@mui/icons-material/Add'
import Close from '@mui/icons-material/Close'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Collapse from '@mui/material/Collapse'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { showTextInputDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useSetting, useText, useValue } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { codeSuggestions, currentPointCode } from '../nextPoint.ts'
import type { PointMeasurement } from '../pointMeasurement.ts'
import { currentSurveyMode } from '../surveyMode.ts'
import { addFastCode, fastCodeList, loadFastCodes, removeFastCode } from './fastCodes.ts'

const LONG_PRESS_MS = 500

export function useIsFastCodeBarShown(): boolean {
  const mode = useValue(currentSurveyMode)
  const [isOn] = useSetting('ps_fast_coding', 'flag')
  return mode === 'quick' && isOn === true
}

/** A row of codes: a tap on one measures a point under it. A long press lets codes be deleted. */
export function FastCodeBar({ measurement }: { measurement: PointMeasurement }) {
  const codes = useValue(fastCodeList)
  const [isEditing, setEditing] = useState(false)
  useEffect(loadFastCodes, [])
  // Set during render, so React renders again before anything is painted. Without it, a code added
  // after the last one was deleted would appear with its delete badge.
  if (isEditing && codes.length === 0) setEditing(false)

  return (
    <Box
      // Only its free area: a long press can end on the badge that it has brought.
      onClick={(event) => event.target === event.currentTarget && setEditing(false)}
      sx={{
        display: 'flex',
        // Room for badges and shadows, which scrolling would cut off.
        p: '10px 4px 8px',
        m: '-10px -4px -8px',
        overflowX: 'auto',
        scrollbarWidth: 'none',
        overscrollBehavior: 'contain',
      }}
    >
      {codes.map((code) => (
        <FastCodeChip
          key={code}
          code={code}
          isEditing={isEditing}
          onTap={() => (isEditing ? setEditing(false) : measureUnder(code, measurement))}
          onLongPress={() => setEditing(!isEditing)}
        />
      ))}
      <Card label={tr('Add code', 'افزودن کد')} onClick={() => void promptAddFastCode()}>
        <Add />
      </Card>
    </Box>
  )
}

function measureUnder(code: string, measurement: PointMeasurement): void {
  // A code is only switched between points; while one is being recorded, the tap leaves code and
  // measurement as they are.
  if (measurement.state.value.phase !== 'idle') {
    showMessage(
      tr(
        'Finish the point being recorded before switching code.',
        'تا پایان ثبت نقطه فعلی نمی‌توان کد را عوض کرد.',
      ),
      { atTop: true },
    )
    return
  }
  // Set before the press, so that the point is begun under the tapped code.
  currentPointCode.value = code
  measurement.press()
}

async function promptAddFastCode(): Promise<void> {
  const code = await showTextInputDialog({
    title: tr('Point code', 'کد نقطه'),
    hint: tr('Code', 'کد'),
    presets: codeSuggestions(),
  })
  // An empty answer ends without a message; only a code that addFastCode turns down brings one.
  if (code && !(await addFastCode(code))) {
    showMessage(tr('That code is already on the bar.', 'این کد از قبل در ردیف هست.'), { atTop: true })
  }
}

/**
 * Deleting takes two steps: the badge only starts the 180 ms collapse, and the code leaves the
 * list when that has ended. Removing it at once would unmount the chip before it could shrink.
 */
function FastCodeChip({
  code,
  isEditing,
  onTap,
  onLongPress,
}: {
  code: string
  isEditing: boolean
  onTap: () => void
  onLongPress: () => void
}) {
  const t = useText()
  const [isDeleting, setDeleting] = useState(false)
  return (
    <Collapse
      in={!isDeleting}
      orientation="horizontal"
      timeout={180}
      easing="cubic-bezier(0.6, -0.28, 0.735, 0.045)"
      onExited={() => void removeFastCode(code)}
      sx={{ flex: 'none', overflow: 'visible' }}
    >
      <Box
        sx={{
          position: 'relative',
          transition: 'scale 180ms cubic-bezier(0.6, -0.28, 0.735, 0.045)',
          scale: isDeleting ? '0' : '1',
        }}
      >
        <Card label={code} onClick={onTap} onLongPress={onLongPress}>
          <Box component="bdi" sx={{ maxWidth: 140, overflow: 'hidden', textOverflow: 'ellipsis' }}>
            {code}
          </Box>
        </Card>
        {isEditing && (
          <ButtonBase
            aria-label={t(tr(`Delete ${code}`, `حذف ${code}`))}
            onClick={(event) => {
              event.stopPropagation()
              setDeleting(true)
            }}
            sx={{
              position: 'absolute',
              top: -10,
              insetInlineEnd: -2,
              width: 26,
              height: 26,
              borderRadius: '50%',
              bgcolor: 'error.main',
              color: '#fff',
              border: '2px solid #fff',
              '&::after': { content: '""', position: 'absolute', inset: '-10px' },
            }}
          >
            <Close sx={{ fontSize: 16 }} />
          </ButtonBase>
        )}
      </Box>
    </Collapse>
  )
}

/**
 * A button that tells a tap from a long press. Holding for 500 ms calls onLongPress while the
 * pointer is still down; letting go, leaving or scrolling earlier stops the timer. The browser
 * still sends a click after a long hold, and wasLong swallows it. Otherwise the long press that
 * begins editing would end it again on release.
 */
function Card({
  label,
  onClick,
  onLongPress,
  children,
}: {
  /**
   * Also the accessible name and the tooltip, as the content may be just an icon.
   */
  label: Text
  onClick: () => void
  onLongPress?: () => void
  children: ReactNode
}) {
  const t = useText()
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const wasLong = useRef(false)
  const stop = () => clearTimeout(timer.current)
  // A card that is unmounted while held must not fire its long press afterwards.
  useEffect(() => () => clearTimeout(timer.current), [])
  return (
    <ButtonBase
      aria-label={t(label)}
      title={t(label)}
      onPointerDown={() => {
        // A long press that ended outside the card brings no click to clear the flag; left
        // standing, it would swallow the next tap.
        wasLong.current = false
        // Without a long press action no timer runs, so even a long hold counts as a tap.
        if (!onLongPress) return
        timer.current = setTimeout(() => {
          wasLong.current = true
          onLongPress()
        }, LONG_PRESS_MS)
      }}
      onPointerUp={stop}
      // The strip is being scrolled.
      onPointerCancel={stop}
      onPointerLeave={stop}
      onContextMenu={(event) => event.preventDefault()}
      onClick={(event) => {
        event.stopPropagation()
        if (!wasLong.current) onClick()
        // Cleared here too, because a click from the keyboard comes without a pointer down.
        wasLong.current = false
      }}
      sx={{
        flex: 'none',
        minWidth: 48,
        height: 48,
        px: 1.5,
        marginInlineEnd: 1,
        borderRadius: '14px',
        bgcolor: '#fff',
        color: colors.ink,
        fontSize: 16,
        fontWeight: 700,
        whiteSpace: 'nowrap',
        userSelect: 'none',
        boxShadow: '0 0 0 1px rgba(9, 22, 33, 0.28), 0 2px 5px rgba(9, 22, 33, 0.35)',
      }}
    >
      {children}
    </ButtonBase>
  )
}
