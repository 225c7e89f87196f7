/*
 * Draws a ring that fills as a running occupation gathers epochs, with the count in its middle and
 * a status line below. Without a run it shows zero out of the configured target and asks for
 * Start. Everything is derived from the passed state at each render, so the component keeps
 * nothing of its own.
 */
import Box from '@mui/material/Box'
import { tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { RingProgress } from '../graphics/Gauges.tsx'
import type { OccupationRunState } from '../occupation/occupationRun.ts'
import { readOccupationEpochs } from '../occupation/occupationSettings.ts'
import { occupationStatusText } from '../occupation/occupationStatus.ts'

const WAITING = '#F57C00'

/** How many epochs there are, and what the measurement waits for; `state` only while it runs. */
export function MeasuringRing({ state }: { state: OccupationRunState | undefined }) {
  const t = useText()
  // A run keeps the target it was started with; the stored setting only counts while there is no
  // run.
  const target = state?.occupation.settings.epochsPerSession ?? readOccupationEpochs()
  const count = state?.occupation.epochs.length ?? 0
  // Waiting has two sources, an obstacle on the run or the occupation's own state; either one
  // turns both ring and status orange.
  const isWaiting = state !== undefined && (state.obstacle !== undefined || isHeldUp(state))
  return (
    <Box sx={{ my: 'auto', display: 'grid', justifyItems: 'center', gap: 0.75 }}>
      <RingProgress
        value={count / target}
        color={isWaiting ? WAITING : colors.primary}
        trackColor={isWaiting ? '#FFE0B2' : undefined}
        size={136}
        strokeWidth={10}
      >
        <Box sx={{ textAlign: 'center', lineHeight: 1.25 }}>
          <Box sx={{ fontSize: 34, fontWeight: 700 }}>{count}</Box>
          <Box sx={{ fontSize: 13, color: colors.muted }}>
            {t(tr(`of ${target} epochs`, `از ${target} اپوک`))}
          </Box>
        </Box>
      </RingProgress>
      <Box
        role="status"
        sx={{ fontWeight: 700, textAlign: 'center', color: isWaiting ? '#B45309' : colors.primary }}
      >
        {t(state ? occupationStatusText(state) : ready)}
      </Box>
    </Box>
  )
}

const ready = tr('Ready — press Start', 'آماده — شروع را بزنید')

function isHeldUp({ occupation }: OccupationRunState): boolean {
  return occupation.state === 'waitingForFix' || occupation.state === 'waitingTolerance'
}
