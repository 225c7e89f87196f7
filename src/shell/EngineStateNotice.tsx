import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { saveUnsavedSettings, unsavedSettings } from '../app/settings.ts'
import { tr } from '../app/texts.ts'
import { useText, useValue } from '../app/ui/hooks.tsx'
import { colors } from '../app/ui/theme.tsx'
import { ValueHolder } from '../app/valueHolder.ts'
import type { EngineState } from '../platform/socket.ts'

const engineState = new ValueHolder<EngineState>('connecting')

export function showEngineState(state: EngineState): void {
  if (state === 'connected') void saveUnsavedSettings()
  engineState.value = state
}

/** Says that the engine is away, that another page has taken over, or that settings are not saved. */
export function EngineStateNotice() {
  const t = useText()
  const state = useValue(engineState)
  const unsaved = useValue(unsavedSettings)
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
          {t(tr('Orvane is open in another window', 'اوروان در پنجرهٔ دیگری باز است'))}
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
  const text =
    state === 'lost'
      ? tr(
          'The engine does not answer. Connecting again …',
          'موتور برنامه پاسخ نمی‌دهد. در حال اتصال دوباره …',
        )
      : unsaved > 0
        ? tr('Settings could not be saved. Is the storage full?', 'تنظیمات ذخیره نشد. آیا حافظه پر است؟')
        : undefined
  if (!text) return null
  return (
    <Box
      role="alert"
      sx={{
        position: 'fixed',
        zIndex: 5500,
        top: 'env(safe-area-inset-top)',
        insetInline: 0,
        display: 'flex',
        gap: 1.5,
        alignItems: 'center',
        justifyContent: 'center',
        p: 1,
        color: '#fff',
        bgcolor: colors.error,
      }}
    >
      {state === 'lost' && <CircularProgress size={18} color="inherit" aria-hidden />}
      <Typography variant="body2">{t(text)}</Typography>
    </Box>
  )
}
