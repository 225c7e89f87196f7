/*
 * Walks the surveyor through initialising the receiver's IMU and resolves to whether that
 * succeeded. The dialog keeps no progress of its own: each render derives a phase from the latest
 * tilt solution and the fix quality, and the step list and the badge both follow from that phase.
 * A phase can therefore also move backwards. The dialog closes itself once the phase is
 * 'initialized'; the Close button ends it with false.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import CheckCircle from '@mui/icons-material/CheckCircle'
import CloudOff from '@mui/icons-material/CloudOff'
import SatelliteAlt from '@mui/icons-material/SatelliteAlt'
import SwapHoriz from '@mui/icons-material/SwapHoriz'
import Vibration from '@mui/icons-material/Vibration'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { useEffect } from 'react'
import { openDialog } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useEverySecond, useText } from '../../app/ui/hooks.tsx'
import { colors, tint } from '../../app/ui/theme.tsx'
import { latestTiltSolution } from '../../receiver/link/tiltState.ts'
import { useLiveNumber, useLiveValue } from '../../receiver/link/useLiveValue.tsx'
import {
  type TiltInitPhase,
  type TiltInitStep,
  tiltInitPhase,
  tiltInitPhaseTexts,
  tiltInitSteps,
} from './tiltInit.ts'

/**
 * Compared strictly, so another quality or no number at all counts as not fixed.
 */
const RTK_FIXED = 4

/** Guides the surveyor until the receiver's IMU is initialised; true when it is, false when he gave up. */
export async function showTiltInitDialog(): Promise<boolean> {
  // Only a true passed to close counts as success; a dialog that ends without a value gives false
  // too.
  return (await openDialog<boolean>((close) => <TiltInitDialog close={close} />)) === true
}

function TiltInitDialog({ close }: { close: (isInitialised: boolean) => void }) {
  const t = useText()
  // The result is unused: the call is here to render again when a new solution arrives.
  // latestTiltSolution is read afresh in each render, and the hook below adds a render every
  // second when nothing arrives.
  useLiveValue('device_ins')
  useEverySecond()
  const isRtkFixed = useLiveNumber('ANY_fix_quality') === RTK_FIXED
  const phase = tiltInitPhase(latestTiltSolution(), isRtkFixed)
  // Closing belongs in an effect because it changes state outside this component, which must not
  // happen during a render. It also runs after the first render, so a dialog opened with an IMU
  // that is already initialised closes at once.
  useEffect(() => {
    if (phase === 'initialized') close(true)
  }, [phase, close])
  return (
    <DialogFrame
      title={tr('Tilt sensor initialization', 'مقداردهی اولیه سنسور شیب')}
      buttons={<Button onClick={() => close(false)}>{t(tr('Close', 'بستن'))}</Button>}
    >
      <Typography variant="body2">
        {t(
          tr(
            'The receiver initializes its IMU by watching the pole. Follow the steps below — it takes a few seconds.',
            'گیرنده با رصد ژالون، IMU را مقداردهی می‌کند. مراحل زیر را انجام دهید — چند ثانیه طول می‌کشد.',
          ),
        )}
      </Typography>
      <Box component="ol" sx={{ m: 0, p: 0, display: 'grid', gap: 1.75, listStyle: 'none' }}>
        {tiltInitSteps(phase).map((step, index) => (
          <StepRow key={index} number={index + 1} step={step} />
        ))}
      </Box>
      <PhaseBadge phase={phase} />
      <Typography variant="body2" color="textSecondary">
        {t(
          tr(
            'The receiver reports only when initialization is complete — it cannot signal the moment to start shaking.',
            'گیرنده فقط پایان مقداردهی را گزارش می‌دهد — لحظه شروع تکان دادن را اعلام نمی‌کند.',
          ),
        )}
      </Typography>
    </DialogFrame>
  )
}

/**
 * One step of the list: a check mark when done, a spinner when active, its number when pending. In
 * the phase 'noData' no step is active, so the numbers 1, 2 and 3 are shown without a spinner. The
 * detail stays hidden until the step is reached, and a warning only colours the spinner, so it has
 * no effect on a step that isn't active.
 */
function StepRow({ number, step }: { number: number; step: TiltInitStep }) {
  const t = useText()
  const { title, detail, state, warning } = step
  return (
    <Box
      component="li"
      aria-current={state === 'active' ? 'step' : undefined}
      sx={{ display: 'flex', gap: 1.5 }}
    >
      <Box sx={{ flex: 'none', width: 28, height: 28, display: 'grid', placeItems: 'center' }}>
        {state === 'done' && (
          <CheckCircle titleAccess={t(tr('Done', 'انجام شد'))} sx={{ fontSize: 28, color: colors.success }} />
        )}
        {state === 'active' && (
          <CircularProgress size={24} color={warning ? 'error' : 'primary'} aria-hidden />
        )}
        {state === 'pending' && (
          <Box
            sx={{
              width: 26,
              height: 26,
              display: 'grid',
              placeItems: 'center',
              borderRadius: '50%',
              bgcolor: colors.surfaceHighest,
              color: colors.muted,
              fontWeight: 700,
            }}
          >
            {number}
          </Box>
        )}
      </Box>
      <Box>
        <Typography
          sx={{
            pt: '3px',
            lineHeight: 1.4,
            fontWeight: state === 'active' ? 700 : 500,
            color: state === 'pending' ? 'text.secondary' : undefined,
          }}
        >
          {t(title)}
        </Typography>
        {detail && state !== 'pending' && (
          <Typography variant="body2" color="textSecondary">
            {t(detail)}
          </Typography>
        )}
      </Box>
    </Box>
  )
}

/**
 * A Record over the phases, so a phase added to TiltInitPhase doesn't compile until it has a look
 * here.
 */
const phaseLooks: Record<TiltInitPhase, { color: string; icon: SvgIconComponent }> = {
  noData: { color: colors.muted, icon: CloudOff },
  needsFix: { color: colors.primary, icon: SatelliteAlt },
  disturbed: { color: colors.error, icon: Vibration },
  ready: { color: colors.success, icon: SwapHoriz },
  initialized: { color: colors.success, icon: CheckCircle },
}

/**
 * The phase in words, below the steps. The status role lets a screen reader announce a change of
 * phase without moving the focus.
 */
function PhaseBadge({ phase }: { phase: TiltInitPhase }) {
  const t = useText()
  // Renamed with a capital because JSX takes a lowercase tag for an HTML element.
  const { color, icon: Icon } = phaseLooks[phase]
  return (
    <Box
      role="status"
      sx={{
        display: 'flex',
        alignItems: 'center',
        gap: 1.25,
        p: 1.5,
        borderRadius: '14px',
        border: `1px solid ${tint(color, 35)}`,
        bgcolor: tint(color, 10),
        color,
        fontWeight: 600,
      }}
    >
      <Icon aria-hidden />
      {t(tiltInitPhaseTexts[phase])}
    </Box>
  )
}
