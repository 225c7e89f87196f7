/*
 * Shows the state of the shared recorder's run in words and lets the user pause, resume or stop
 * it. It holds no state of its own: the buttons call the recorder, and the changed run comes back
 * through useValue and redraws the panel.
 */
import FiberManualRecord from '@mui/icons-material/FiberManualRecord'
import Pause from '@mui/icons-material/Pause'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { tr } from '../../app/texts.ts'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { autoRecorder } from './autoRecording.ts'
import { autoRunCountText, autoRunStateText } from './autoRunTexts.ts'

/** What the automatic recording does, with its controls; nothing while there is none. */
export function AutoPointPanel() {
  const t = useText()
  const run = useValue(autoRecorder.run)
  // The hooks stand above this return because React needs the same hooks in the same order at each
  // render, also when the run goes from idle to running.
  if (run.phase === 'idle') return null
  // Idle has already returned, so false means running here; one button can therefore serve both
  // phases through toggle().
  const isPaused = run.phase === 'paused'
  return (
    <Box
      sx={{
        display: 'flex',
        flexWrap: 'wrap',
        alignItems: 'center',
        columnGap: 1,
        px: 1.5,
        pt: 1,
        borderRadius: '14px',
        bgcolor: 'background.paper',
        boxShadow: '0 2px 8px rgba(9, 22, 33, 0.4)',
      }}
    >
      {isPaused ? <Pause aria-hidden /> : <FiberManualRecord aria-hidden sx={{ color: colors.error }} />}
      <Box role="status" sx={{ flex: '1 1 140px', minWidth: 0, lineHeight: 1.35 }}>
        <Box sx={{ fontWeight: 700 }}>{t(autoRunCountText(run))}</Box>
        <Box
          sx={{ fontSize: '0.9rem', color: run.waitingFor ? colors.warning : colors.muted, fontWeight: 600 }}
        >
          {t(autoRunStateText(run))}
        </Box>
      </Box>
      <Box sx={{ display: 'flex', marginInlineStart: 'auto' }}>
        <Button onClick={() => autoRecorder.toggle()}>
          {t(isPaused ? tr('Resume', 'ادامه') : tr('Pause', 'توقف موقت'))}
        </Button>
        <Button color="error" onClick={() => autoRecorder.stop()}>
          {t(tr('Stop', 'پایان'))}
        </Button>
      </Box>
    </Box>
  )
}
