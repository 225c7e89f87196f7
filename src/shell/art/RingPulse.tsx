/*
 * Draws concentric SVG circles that grow while their stroke fades, with CSS doing the motion. The
 * preset picked by kind supplies the numbers, the root element turns them into CSS variables, and
 * the shared keyframes read those, so one animation serves all presets. With reduced motion the
 * circles' plain attributes remain as a still picture.
 */
import { keyframes } from '@emotion/react'
import Box from '@mui/material/Box'
import { reducedMotion } from '../../app/ui/theme.tsx'
import { night } from './night.ts'

/**
 * As a CSS property r needs a unit, which is why the radius variables hold px.
 */
const spread = keyframes({
  from: { r: 'var(--from)', strokeOpacity: 'var(--strength)' },
  to: { r: 'var(--to)', strokeOpacity: 0 },
})

/** Radii are parts of the side length; `offset` is the part of the period between two rings. */
const pulses = {
  splash: {
    side: 220,
    seconds: 2.6,
    rings: 2,
    offset: 0.5,
    color: night.cyan,
    strength: 0.45,
    from: 0.3,
    to: 0.58,
  },
  about: {
    side: 200,
    seconds: 3.2,
    rings: 2,
    offset: 0.45,
    color: night.cyan,
    strength: 0.5,
    from: 0.28,
    to: 0.62,
  },
  signal: {
    side: 210,
    seconds: 3,
    rings: 3,
    offset: 1 / 3,
    color: night.amber,
    strength: 0.55,
    from: 0.2,
    to: 0.75,
  },
}

/** Thin rings that run out from the middle and fade: around the logo, or around a position. */
export function RingPulse({ kind }: { kind: keyof typeof pulses }) {
  const { side, seconds, rings, offset, color, strength, from, to } = pulses[kind]
  // For splash, the still rings have radii of 81.4 and 112.2. The second ring's delay is -1.3 s:
  // being negative, it starts the ring half a period in, so the rings are spread from the first
  // frame. They end at 127.6, past the half side of 110, hence the visible overflow.
  return (
    <Box
      component="svg"
      aria-hidden
      viewBox={`0 0 ${side} ${side}`}
      sx={{
        '--from': `${from * side}px`,
        '--to': `${to * side}px`,
        '--strength': strength,
        display: 'block',
        width: side,
        height: side,
        overflow: 'visible',
      }}
    >
      {Array.from({ length: rings }, (_, ring) => (
        <Box
          key={ring}
          component="circle"
          cx={side / 2}
          cy={side / 2}
          r={side * (from + ((to - from) * (ring + 0.5)) / rings)}
          fill="none"
          stroke={color}
          strokeWidth={1.5}
          strokeOpacity={strength * (1 - (ring + 0.5) / rings)}
          style={{ animationDelay: `${-ring * offset * seconds}s` }}
          sx={{
            animation: `${spread} ${seconds}s ease-out infinite`,
            [reducedMotion]: { animation: 'none' },
          }}
        />
      ))}
    </Box>
  )
}
