/*
 * Measures its box, scales a fixed route to it and draws the line, its points and one larger
 * circle as SVG. The line's dash and the circle's opacity both run for 2.8 s, so a change to one
 * duration needs the same change in the other.
 */
import { keyframes } from '@emotion/react'
import Box from '@mui/material/Box'
import { useState } from 'react'
import { SizeReportingBox } from '../../app/ui/SizeReportingBox.tsx'
import { reducedMotion } from '../../app/ui/theme.tsx'
import { night } from './night.ts'

/** Parts of the width and the height. */
const route = [
  [0.08, 0.81],
  [0.28, 0.27],
  [0.52, 0.5],
  [0.74, 0.18],
  [0.92, 0.63],
]
/**
 * An index into route: the fourth point gets the larger circle. It has to stay within the list if
 * points are removed.
 */
const BEACON = 3

/**
 * The path declares its length as 1, so one dash of 1 covers it at any size: an offset of 1 hides
 * the line, 0 shows it whole.
 */
const draw = keyframes({ from: { strokeDashoffset: 1 }, to: { strokeDashoffset: 0 } })
// Two swings over the drawn length of the route, which grows slowly, fast, slowly.
const shine = keyframes({
  '0%, 38.7%, 49.4%, 59.7%, 100%': { strokeOpacity: 0.7 },
  '29.4%, 54%': { strokeOpacity: 1 },
  '44.6%, 68.4%': { strokeOpacity: 0.4 },
})

/** A surveyed line that draws itself once over a faint grid. Fills its parent. */
export function RouteDrawing() {
  // Zero until the box reports its size. The path waits for a width, since its animation starts on
  // mounting and would otherwise run on a line without length.
  const [{ width, height }, setSize] = useState({ width: 0, height: 0 })
  // In a box of 200 by 100 px the first point lands at 16, 81.
  const points = route.map(([x, y]) => [x * width, y * height])
  return (
    <SizeReportingBox fill onSize={setSize}>
      <Box
        component="svg"
        aria-hidden
        width={width}
        height={height}
        fill="none"
        sx={{
          display: 'block',
          backgroundImage:
            'linear-gradient(rgba(255,255,255,0.04) 1px, transparent 1px), linear-gradient(90deg, rgba(255,255,255,0.04) 1px, transparent 1px)',
          backgroundSize: '24px 24px',
        }}
      >
        {width > 0 && (
          <Box
            component="path"
            d={`M${points.map((point) => point.join(' ')).join('L')}`}
            pathLength={1}
            stroke={night.amber}
            strokeWidth={2}
            strokeLinecap="round"
            strokeLinejoin="round"
            strokeDasharray={1}
            sx={{
              animation: `${draw} 2.8s cubic-bezier(0.645, 0.045, 0.355, 1) both`,
              [reducedMotion]: { animation: 'none' },
            }}
          />
        )}
        {points.map(([x, y], index) => (
          <circle key={index} cx={x} cy={y} r={4.5} fill="#0E141A" stroke={night.amber} strokeWidth={1.5} />
        ))}
        <Box
          component="circle"
          cx={points[BEACON][0]}
          cy={points[BEACON][1]}
          r={11}
          stroke={night.cyan}
          strokeWidth={1.5}
          strokeOpacity={0.7}
          sx={{ animation: `${shine} 2.8s linear`, [reducedMotion]: { animation: 'none' } }}
        />
      </Box>
    </SizeReportingBox>
  )
}
