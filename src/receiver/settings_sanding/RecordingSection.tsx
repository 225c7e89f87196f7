/*
 * Shows the recording that the receiver reports, together with a stop button that stays busy until
 * the stop request has finished.
 */
import Stop from '@mui/icons-material/Stop'
import Box from '@mui/material/Box'
import { useState } from 'react'
import { tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { RecordingCard } from '../settings/RecordingCard.tsx'
import { useDriverState } from '../status/useDriverState.tsx'
import { recordingState, stopRecording } from './recording.ts'

const readRecording = () => recordingState()

/** The recording that runs in the receiver, with the button that ends it; nothing while there is none. */
export function RecordingSection() {
  const recording = useDriverState(readRecording)
  const [stopping, setStopping] = useState(false)
  // `stopping` keeps the section in place when the receiver already reports the end but the
  // request is still pending.
  if (!recording?.isActive && !stopping) return null
  return (
    <Box sx={{ display: 'grid', gap: 1.25 }}>
      <RecordingCard {...recording} />
      <MainActionButton
        label={stopping ? tr('Stopping…', 'در حال توقف…') : tr('Stop', 'توقف')}
        icon={Stop}
        color="error"
        busy={stopping}
        onClick={() => {
          setStopping(true)
          // `finally` also runs after a failure, so the button becomes usable again for another
          // try.
          void stopRecording().finally(() => setStopping(false))
        }}
      />
    </Box>
  )
}
