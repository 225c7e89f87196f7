import Box from '@mui/material/Box'
import type { ReactNode } from 'react'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { mayLeaveUpdate, type UpdateState } from './updateState.ts'

/** The frame of the update dialog: its header, what scrolls between, and progress with the buttons. */
export function UpdateDialogFrame({
  state,
  isMandatory,
  header,
  children,
  progress,
}: {
  state: UpdateState
  isMandatory: boolean
  header: ReactNode
  /** The release notes, or the word on a closed installer. */
  children: ReactNode
  progress: ReactNode
}) {
  useBackGuard(() => mayLeaveUpdate(state, isMandatory))
  return (
    <Box
      sx={{
        maxWidth: 560,
        maxHeight: 'calc(100dvh - 32px)',
        display: 'flex',
        flexDirection: 'column',
        '& .MuiButton-root': { minHeight: 60, fontWeight: 600 },
      }}
    >
      {header}
      <Box sx={{ flex: 1, minHeight: 0, overflow: 'auto' }}>{children}</Box>
      {progress}
    </Box>
  )
}
