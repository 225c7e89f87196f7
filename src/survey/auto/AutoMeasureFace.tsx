/*
 * Draws the measure button from the shared recorder's run: a plain button while the run is idle,
 * else one that shows the point count and how near the next point is.
 */
import AddLocationAlt from '@mui/icons-material/AddLocationAlt'
import { useClock, useValue } from '../../app/ui/hooks.tsx'
import { MeasureProgressButton } from '../MeasureProgressButton.tsx'
import type { AutoRun } from './autoRecorder.ts'
import { autoRecorder } from './autoRecording.ts'
import { autoRunProgress } from './autoRunTexts.ts'

/** The measure button in the auto mode: how many points there are, and when the next one comes. */
export function AutoMeasureFace() {
  const run = useValue(autoRecorder.run)
  return run.phase === 'idle' ? <MeasureProgressButton icon={AddLocationAlt} /> : <RunFace run={run} />
}

function RunFace({ run }: { run: AutoRun }) {
  // This clock is compared with storedMs, so it must run on performance.now() like the recorder's.
  // Without a stored point, or by distance, progress is undefined.
  const progress = autoRunProgress(run, useClock(250))
  return (
    <MeasureProgressButton
      icon={AddLocationAlt}
      waiting={run.phase === 'paused' || run.waitingFor !== undefined}
      progress={progress}
      indeterminate={progress === undefined && run.phase === 'running'}
      label={String(run.count)}
      labelSize={18}
    />
  )
}
