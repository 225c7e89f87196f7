import Paper from '@mui/material/Paper'
import type { ReactNode } from 'react'
import { colors } from './theme.tsx'

/** One of several things in a list, of which one is active and stands out. */
export function ActiveCard({ isActive, children }: { isActive: boolean; children: ReactNode }) {
  return (
    <Paper
      variant="outlined"
      sx={{
        display: 'flex',
        alignItems: 'center',
        flex: 'none',
        px: 0.5,
        borderRadius: '18px',
        overflow: 'hidden',
        ...(isActive && { borderColor: 'primary.main', borderWidth: 2, bgcolor: colors.primaryContainer }),
      }}
    >
      {children}
    </Paper>
  )
}
