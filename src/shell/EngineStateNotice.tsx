/*
 * Holds the state of the link to the engine in module scope and shows it as a bar or as a cover
 * over the whole page. showEngineState takes in the states, holds back a loss for a moment and
 * passes the others on at once. The component listens to that holder and to the unsaved settings,
 * and publishes the bar's height as a CSS variable.
 */
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { useEffect } from 'react'
import { saveUnsavedSettings, unsavedSettings } from '../app/settings.ts'
import { tr } from '../app/texts.ts'
import { useText, useValue } from '../app/ui/hooks.tsx'
import { SizeReportingBox } from '../app/ui/SizeReportingBox.tsx'
import { colors } from '../app/ui/theme.tsx'
import { ValueHolder } from '../app/valueHolder.ts'
import type { EngineState } from '../platform/socket.ts'
import { disconnectReceiver } from '../receiver/link/connect.ts'

const SAVE_AGAIN_MS = 10_000
/** A connection that comes back at once is no news. */
const SHORT_LOSS_MS = 1000

const engineState = new ValueHolder<EngineState>('connecting')
/**
 * Stays set after the timer has fired, until a state other than 'lost' arrives.
 */
let loss: ReturnType<typeof setTimeout> | undefined

export function showEngineState(state: EngineState): void {
  if (state === 'lost') {
    // Only the first report starts the timer, so repeated ones don't push the notice back: lost at
    // 0 ms and again at 800 ms still shows at 1000 ms.
    loss ??= setTimeout(() => {
      engineState.value = state
    }, SHORT_LOSS_MS)
    return
  }
  // A return within the second drops the waiting notice. Resetting the variable lets the next loss
  // start a new timer.
  clearTimeout(loss)
  loss = undefined
  // Saves at once on connection instead of waiting for the next 10 s tick.
  if (state === 'connected') void saveUnsavedSettings()
  // The newer page can't open a Bluetooth or serial link that this one still holds.
  if (state === 'taken-over') void disconnectReceiver()
  engineState.value = state
}

/** Says that the engine is away, that another page has taken over, or that settings are not saved. */
export function EngineStateNotice() {
  const t = useText()
  const state = useValue(engineState)
  const unsaved = useValue(unsavedSettings) > 0
  // Depends on the boolean and not on the number, so going from 3 unsaved to 2 leaves the timer
  // running; reaching 0 stops it.
  useEffect(() => {
    if (!unsaved) return
    const timer = setInterval(() => void saveUnsavedSettings(), SAVE_AGAIN_MS)
    return () => clearInterval(timer)
  }, [unsaved])
  // A lost engine comes first: if settings are unsaved as well, only the loss is told.
  const text =
    state === 'lost'
      ? tr(
          'Orvane does not answer. If this lasts, start it again.',
          'Orvane پاسخ نمی‌دهد. اگر ادامه یافت، آن را دوباره اجرا کنید.',
        )
      : unsaved
        ? tr('Settings could not be saved. Is the storage full?', 'تنظیمات ذخیره نشد. آیا حافظه پر است؟')
        : undefined
  const shown = text !== undefined
  // Once the bar is gone nothing reports a height, so the space is given back here.
  useEffect(() => {
    if (!shown) moveScreensDown(0)
  }, [shown])
  // Must stay after the hooks, which have to run in the same order on each render.
  if (state === 'taken-over') {
    return (
      <Box
        role="alert"
        sx={{
          position: 'fixed',
          inset: 0,
          zIndex: 6000,
          display: 'grid',
          placeContent: 'center',
          gap: 2,
          p: 4,
          textAlign: 'center',
          color: '#fff',
          bgcolor: colors.ink,
        }}
      >
        <Typography variant="h6">
          {t(tr('Orvane is open in another window', 'Orvane در پنجره دیگری باز است'))}
        </Typography>
        <Typography>
          {t(
            tr(
              'Only one window works with the receiver at a time.',
              'در هر زمان فقط یک پنجره با گیرنده کار می‌کند.',
            ),
          )}
        </Typography>
        <Button variant="contained" onClick={() => location.reload()}>
          {t(tr('Use it here', 'استفاده در همین‌جا'))}
        </Button>
      </Box>
    )
  }
  if (!text) return null
  return (
    <Box role="alert" sx={{ position: 'fixed', zIndex: 5500, top: 0, insetInline: 0 }}>
      <SizeReportingBox onSize={({ height }) => moveScreensDown(height)}>
        <Box
          sx={{
            display: 'flex',
            gap: 1.5,
            alignItems: 'center',
            justifyContent: 'center',
            p: 1,
            pt: 'calc(8px + env(safe-area-inset-top))',
            color: '#fff',
            bgcolor: colors.error,
          }}
        >
          {state === 'lost' && <CircularProgress size={18} color="inherit" aria-hidden />}
          <Typography variant="body2">{t(text)}</Typography>
        </Box>
      </SizeReportingBox>
    </Box>
  )
}

/** The notice may stay for long, so it covers neither the back button nor the receiver's status. */
function moveScreensDown(heightPx: number): void {
  document.documentElement.style.setProperty('--notice-height', `${heightPx}px`)
}
