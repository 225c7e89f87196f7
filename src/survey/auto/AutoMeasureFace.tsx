import AddLocationAlt from '@mui/icons-material/AddLocationAlt'
import { useEffect, useState } from 'react'
import { useValue } from '../../app/ui/hooks.tsx'
import { MeasureProgressButton } from '../MeasureProgressButton.tsx'
import { autoRecorder } from './autoRecording.ts'
import { autoRunProgress } from './autoRunTexts.ts'

/** The measure button in the auto mode: how many points there are, and when the next one comes. */
export function AutoMeasureFace() {
  const run = useValue(autoRecorder.run)
  const isIdle = run.phase === 'idle'
  const [nowMs, setNowMs] = useState(() => performance.now())
  useEffect(() => {
    if (isIdle) return
    const timer = setInterval(() => setNowMs(performance.now()), 250)
    return () => clearInterval(timer)
  }, [isIdle])
  if (isIdle) return <MeasureProgressButton icon={AddLocationAlt} />
  const progress = autoRunProgress(run, nowMs)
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
