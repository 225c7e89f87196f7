/*
 * Draws a level as four bars, for a caller that knows the count and color, or for a radio signal
 * in dBm, whose count comes from `signalBarCount` and whose color follows that count. The bars
 * themselves are hidden from screen readers; the signal's wrapper names the dBm value instead.
 */
import Box from '@mui/material/Box'
import { signalBarCount } from '../signalStrength.ts'
import { colors, tint } from './theme.tsx'

/** Four rising bars, the first ones filled. */
export function SignalBars({
  filled,
  color,
  emptyColor = tint(colors.muted, 25),
}: {
  filled: number
  color: string
  emptyColor?: string
}) {
  // Heights run 7.5, 11, 14.5 and 18 px, so the last bar fills the row.
  return (
    <Box aria-hidden dir="ltr" sx={{ display: 'flex', alignItems: 'flex-end', gap: '2px', height: 18 }}>
      {[1, 2, 3, 4].map((bar) => (
        <Box
          key={bar}
          sx={{
            width: 3.5,
            height: 3.5 * bar + 4,
            borderRadius: '1.5px',
            bgcolor: bar <= filled ? color : emptyColor,
          }}
        />
      ))}
    </Box>
  )
}

/**
 * By number of filled bars, from one to four.
 */
const barColors = [colors.error, '#E0900A', colors.primary, '#43A047']

/** A radio signal's level; without one an empty place of the same size. */
export function SignalStrengthBars({ levelDbm }: { levelDbm: number | undefined }) {
  if (levelDbm === undefined) return <Box aria-hidden sx={{ flex: 'none', width: 20, height: 18 }} />
  // With 0 the color would be undefined, but then no bar is filled and none uses it.
  const filled = signalBarCount(levelDbm)
  const text = `${levelDbm} dBm`
  return (
    <Box role="img" aria-label={text} title={text} sx={{ flex: 'none', width: 20 }}>
      <SignalBars filled={filled} color={barColors[filled - 1]} />
    </Box>
  )
}
