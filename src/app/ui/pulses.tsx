import { keyframes } from '@emotion/react'
import Box from '@mui/material/Box'
import { reducedMotion } from './theme.tsx'

const blink = keyframes({ from: { opacity: 1 }, to: { opacity: 0.25 } })

/** A small dot that says: this is live. */
export function BlinkingDot({ color }: { color: string }) {
  return (
    <Box
      component="span"
      aria-hidden
      sx={{
        flex: 'none',
        display: 'inline-block',
        width: 6,
        height: 6,
        borderRadius: '50%',
        bgcolor: color,
        animation: `${blink} 0.8s linear infinite alternate`,
        [reducedMotion]: { animation: 'none' },
      }}
    />
  )
}

// The ring grows evenly to 3.4 times the marker and fades with the square of the time that is left.
const spread = keyframes({
  '0%': { r: 'var(--marker-radius)', opacity: 1 },
  '25%': { opacity: 0.56 },
  '50%': { opacity: 0.25 },
  '75%': { opacity: 0.06 },
  '90%': { opacity: 0 },
  '100%': { r: 'calc(3.4 * var(--marker-radius))', opacity: 0 },
})

/** Rings that run out from a position marker. Fills its parent: a square of side 2 (3.4 radius + 4). */
export function PulseRingMarker({ radius }: { radius: number }) {
  return (
    <Box
      component="svg"
      aria-hidden
      sx={{
        '--marker-radius': `${radius}px`,
        display: 'block',
        width: '100%',
        height: '100%',
        pointerEvents: 'none',
      }}
    >
      <Box
        component="circle"
        cx="50%"
        cy="50%"
        r={radius * 1.6}
        fill="none"
        stroke="#19E64B"
        strokeWidth={4}
        sx={{
          animation: `${spread} 1.6s linear infinite`,
          [reducedMotion]: { animation: 'none', opacity: 0.5 },
        }}
      />
    </Box>
  )
}
