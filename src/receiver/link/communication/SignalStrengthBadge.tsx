import Box from '@mui/material/Box'
import { colors } from '../../../app/ui/theme.tsx'

/** The least signal in dBm that fills the second, third and fourth bar. */
const levelsDbm = [-80, -70, -60]

/** Four bars for a signal level in dBm; without one an empty place of the same size. */
export function SignalStrengthBadge({ levelDbm }: { levelDbm: number | undefined }) {
  const size = { flex: 'none', width: 22, height: 22 }
  if (levelDbm === undefined) return <Box aria-hidden sx={size} />
  const filled = 1 + levelsDbm.filter((level) => levelDbm >= level).length
  const text = `${levelDbm} dBm`
  return (
    <Box
      role="img"
      aria-label={text}
      title={text}
      dir="ltr"
      sx={{ ...size, display: 'flex', alignItems: 'flex-end', gap: '2px' }}
    >
      {[1, 2, 3, 4].map((bar) => (
        <Box
          key={bar}
          sx={{
            flex: 1,
            height: `${bar * 25}%`,
            borderRadius: '1px',
            bgcolor: bar <= filled ? 'primary.main' : colors.outlineSoft,
          }}
        />
      ))}
    </Box>
  )
}
