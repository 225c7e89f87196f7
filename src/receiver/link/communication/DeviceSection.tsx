import Refresh from '@mui/icons-material/Refresh'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { Children, type ReactNode } from 'react'
import { type Text, tr } from '../../../app/texts.ts'
import { SectionCard } from '../../../app/ui/cards.tsx'
import { useText } from '../../../app/ui/hooks.tsx'

/** A list of devices under its title, with a button that looks for more; `empty` stands in place of no rows. */
export function DeviceSection({
  title,
  scanning,
  disabled,
  onScan,
  empty,
  children,
}: {
  title: Text
  scanning?: boolean
  disabled?: boolean
  onScan?: () => void
  empty: ReactNode
  children?: ReactNode
}) {
  const rows = Children.toArray(children)
  return (
    <SectionCard
      title={title}
      action={onScan && <ScanButton scanning={scanning} disabled={disabled} onScan={onScan} />}
    >
      {rows.length > 0 ? rows : empty}
    </SectionCard>
  )
}

function ScanButton({
  scanning,
  disabled,
  onScan,
}: {
  scanning?: boolean
  disabled?: boolean
  onScan: () => void
}) {
  const t = useText()
  return (
    <Button
      disabled={disabled}
      onClick={onScan}
      startIcon={scanning ? <CircularProgress size={18} color="inherit" /> : <Refresh />}
    >
      {t(tr('SCAN', 'جست‌وجو'))}
    </Button>
  )
}

/** Why a list is empty and what to do about it. */
export function EmptyListText({ text, action }: { text: Text; action?: ReactNode }) {
  const t = useText()
  return (
    <Box sx={{ px: 1.75, py: 2, color: 'text.secondary' }}>
      <Typography sx={{ whiteSpace: 'pre-line' }}>{t(text)}</Typography>
      {action}
    </Box>
  )
}
