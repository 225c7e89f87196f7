/*
 * Centres an optional icon, a title, an explanation and an action in the space that its place
 * leaves free.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Box from '@mui/material/Box'
import Typography from '@mui/material/Typography'
import type { ReactNode } from 'react'
import type { Text } from '../texts.ts'
import { useText } from './hooks.tsx'

/** What stands in place of a list that has nothing to show: why, and what to do. */
export function EmptyState({
  icon: Icon,
  title,
  text,
  action,
}: {
  icon?: SvgIconComponent
  title: Text
  text?: Text
  action?: ReactNode
}) {
  const t = useText()
  // `flex` lets it grow within a flex parent, and the minimum height keeps it readable where there
  // is little room. Long words break, which matters for error texts.
  return (
    <Box
      sx={{
        flex: 1,
        minHeight: 220,
        display: 'flex',
        flexDirection: 'column',
        alignItems: 'center',
        justifyContent: 'center',
        gap: 1.5,
        p: 4,
        textAlign: 'center',
        overflowWrap: 'anywhere',
      }}
    >
      {Icon && <Icon aria-hidden sx={{ fontSize: 56, color: 'primary.main', opacity: 0.7 }} />}
      <Typography variant="h6" component="p">
        {t(title)}
      </Typography>
      {text && <Typography color="textSecondary">{t(text)}</Typography>}
      {action}
    </Box>
  )
}
