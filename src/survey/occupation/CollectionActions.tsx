import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import type { ReactNode } from 'react'
import { openScreen } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { Notice } from '../../app/ui/cards.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { projectList } from '../../project/projectList.ts'
import type { PointKeeper } from './pointKeeper.ts'

/** The foot of a page that measures one point: a button of its own, then Stop, and OK once there is a result. */
export function CollectionActions({
  keeper,
  isDone,
  canStop = true,
  onStop,
  onSave,
  children,
}: {
  keeper: PointKeeper
  isDone: boolean
  canStop?: boolean
  onStop: () => void
  onSave: () => void
  children: ReactNode
}) {
  const { isSaving } = useValue(keeper.state)
  return (
    <Box sx={{ maxWidth: 720, mx: 'auto', px: 2, pt: 0.5, pb: 1.25 }}>
      <SaveProblem keeper={keeper} />
      <Box
        sx={{
          display: 'grid',
          gridAutoFlow: 'column',
          gridAutoColumns: 'minmax(0, 1fr)',
          gap: 1.5,
          pt: 0.75,
        }}
      >
        {children}
        {isDone ? (
          <MainActionButton label={tr('OK', 'تأیید')} color="success" busy={isSaving} onClick={onSave} />
        ) : (
          <MainActionButton label={tr('Stop', 'توقف')} disabled={!canStop} onClick={onStop} />
        )}
      </Box>
    </Box>
  )
}

/** Why the point is not stored yet, with the way to a project where there is none. */
export function SaveProblem({ keeper }: { keeper: PointKeeper }) {
  const t = useText()
  const { problem } = useValue(keeper.state)
  if (!problem) return null
  return (
    <Notice
      kind="error"
      text={problem}
      action={
        projectList.active === undefined && (
          <Button color="inherit" onClick={() => void openScreen('projectList')}>
            {t(tr('Projects', 'پروژه‌ها'))}
          </Button>
        )
      }
    />
  )
}
