import type { SvgIconComponent } from '@mui/icons-material'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import TaskAlt from '@mui/icons-material/TaskAlt'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import { type ReactNode, useEffect, useState } from 'react'
import type { Text } from '../texts.ts'
import { useText } from './hooks.tsx'

/** Nobody reads and taps a new button as quickly: the tap was meant for what stood there before. */
const SETTLE_MS = 300

function useHasJustChanged(value: string): boolean {
  const [settled, setSettled] = useState(value)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(value), SETTLE_MS)
    return () => clearTimeout(timer)
  }, [value])
  return settled !== value
}

/**
 * The one main action of a screen, over its whole width. Where it gives way to another (Connect, Disconnect), a
 * double tap sets off the first one only.
 */
export function MainActionButton({
  label,
  detail,
  icon: Icon,
  onClick,
  busy,
  working,
  disabled,
  color = 'primary',
}: {
  label: Text
  /** Stands behind the label, and may change all the time. */
  detail?: string
  icon?: SvgIconComponent
  onClick: () => void
  busy?: boolean
  /** Shows progress like `busy`, but takes taps: they end the work. */
  working?: boolean
  disabled?: boolean
  color?: 'primary' | 'secondary' | 'success' | 'error'
}) {
  const text = useText()(label)
  const hasJustChanged = useHasJustChanged(text)
  return (
    <Button
      fullWidth
      variant="contained"
      color={color}
      size="large"
      disabled={busy || disabled}
      onClick={onClick}
      startIcon={busy || working ? <CircularProgress size={20} color="inherit" /> : Icon && <Icon />}
      sx={{ minHeight: 54 }}
      style={{ pointerEvents: hasJustChanged ? 'none' : undefined }}
    >
      {detail ? `${text}\u00a0\u00a0` : text}
      {detail && <bdi dir="ltr">{detail}</bdi>}
    </Button>
  )
}

/** The row of buttons at a screen's foot. */
export function ActionBar({ children }: { children: ReactNode }) {
  return <Box sx={{ display: 'flex', gap: 1.25, p: 1.25, maxWidth: 720, mx: 'auto' }}>{children}</Box>
}

/** Two buttons at the foot of a form: keep it, and put it to work. */
export function SaveApplyActionBar({
  saveLabel,
  applyLabel,
  busy,
  disabled,
  onSave,
  onApply,
}: {
  saveLabel: Text
  applyLabel: Text
  busy?: boolean
  disabled?: boolean
  onSave: () => void
  onApply: () => void
}) {
  const t = useText()
  return (
    <ActionBar>
      <Button
        fullWidth
        variant="outlined"
        disabled={busy || disabled}
        onClick={onSave}
        startIcon={<SaveOutlined />}
        sx={{ minHeight: 54 }}
      >
        {t(saveLabel)}
      </Button>
      <MainActionButton label={applyLabel} icon={TaskAlt} busy={busy} disabled={disabled} onClick={onApply} />
    </ActionBar>
  )
}
