import ArrowDownward from '@mui/icons-material/ArrowDownward'
import ArrowUpward from '@mui/icons-material/ArrowUpward'
import Check from '@mui/icons-material/Check'
import LocationDisabled from '@mui/icons-material/LocationDisabled'
import Box from '@mui/material/Box'
import { colors } from '../../app/ui/theme.tsx'
import type { HeightState } from '../heightState.ts'
import { stateColors } from './surfaceTexts.ts'

/** Where the ground has to go. */
const icons = { cut: ArrowDownward, fill: ArrowUpward, onDesign: Check }

/** Says what the colour of a state says, for those who can't tell red from green. None stands for beside the surface. */
export function CutFillIcon({ state, size }: { state: HeightState | undefined; size: number }) {
  const Icon = state ? icons[state] : LocationDisabled
  return (
    <Icon aria-hidden sx={{ fontSize: size }} style={{ color: state ? stateColors[state] : colors.muted }} />
  )
}

export function CutFillBadge({ state }: { state: HeightState | undefined }) {
  const Icon = state ? icons[state] : LocationDisabled
  return (
    <Box
      sx={{
        flex: 'none',
        width: 44,
        height: 44,
        display: 'grid',
        placeItems: 'center',
        borderRadius: '50%',
        color: '#fff',
      }}
      style={{ background: state ? stateColors[state] : colors.muted }}
    >
      <Icon aria-hidden sx={{ fontSize: 32 }} />
    </Box>
  )
}
