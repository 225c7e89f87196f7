/*
 * Draws two progress gauges, an open arc and a closed ring, each with room for content in its
 * middle. Both hand their drawing to `Around`, which lays the children over it. Values outside 0
 * to 1 are tolerated: below 0 only the track shows, above 1 the gauge is full.
 */
import Box from '@mui/material/Box'
import type { ReactNode } from 'react'
import { clamp } from '../../app/numbers.ts'
import { Drawing } from '../../app/ui/Drawing.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { arcPath } from './gauges.ts'

/** A drawing with something in its middle. */
function Around({ drawing, children }: { drawing: ReactNode; children?: ReactNode }) {
  // Drawing and content share one grid cell, so the content lies centred on top without absolute
  // positions. Its direction stays left to right on a right-to-left page too.
  return (
    <Box sx={{ display: 'inline-grid', placeItems: 'center', '& > *': { gridArea: '1 / 1' } }}>
      {drawing}
      <div dir="ltr">{children}</div>
    </Box>
  )
}

/**
 * At a full gauge each slice spans 22.5°, and the share of the colour climbs from 58.75% in the
 * first to 100% in the last.
 */
const ARC_SLICES = 12

/** Three quarters of a ring that fill from the lower left; `value` is 0 to 1. */
export function ArcGauge({
  value,
  color,
  trackColor = 'rgba(16, 32, 46, 0.08)',
  size = 88,
  children,
}: {
  value: number
  color: string
  trackColor?: string
  size?: number
  children?: ReactNode
}) {
  // Half of the stroke width of 8 is taken off, so the outer edge of the arc just touches the
  // drawing's border.
  const radius = size / 2 - 4
  // A value of 0.5 gives 135°, half of the track's 270°. At 0 no slice is drawn, since the round
  // caps would leave a dot.
  const sweepDeg = 270 * clamp(value, 0, 1)
  const stroke = { fill: 'none', strokeWidth: 8, strokeLinecap: 'round' } as const
  return (
    <Around
      drawing={
        <Drawing width={size} centred>
          <path d={arcPath(radius, 225, 270)} stroke={trackColor} {...stroke} />
          {sweepDeg > 0 &&
            // Slices grow stronger along the way: a gradient that follows an arc does not exist.
            Array.from({ length: ARC_SLICES }, (_, slice) => (
              <path
                key={slice}
                d={arcPath(radius, 225 + (sweepDeg / ARC_SLICES) * slice, sweepDeg / ARC_SLICES)}
                stroke={`color-mix(in srgb, ${color} ${55 + (45 * (slice + 1)) / ARC_SLICES}%, white)`}
                {...stroke}
              />
            ))}
        </Drawing>
      }
    >
      {children}
    </Around>
  )
}

/** A whole ring that fills clockwise from the top; `value` is 0 to 1. */
export function RingProgress({
  value,
  color,
  trackColor = colors.surfaceHighest,
  size = 120,
  strokeWidth = 13,
  children,
}: {
  value: number
  color: string
  trackColor?: string
  size?: number
  strokeWidth?: number
  children?: ReactNode
}) {
  // The path length of the circle is set to 1, so a dash of `value` is that part of the ring: 0.25
  // is a quarter turn. The gap of 2 exceeds the whole ring, so no second dash shows up.
  const radius = (size - strokeWidth) / 2
  return (
    <Around
      drawing={
        <Drawing width={size} centred>
          <circle r={radius} fill="none" stroke={trackColor} strokeWidth={strokeWidth} />
          {value > 0 && (
            <circle
              r={radius}
              fill="none"
              stroke={color}
              strokeWidth={strokeWidth}
              strokeLinecap="round"
              pathLength={1}
              strokeDasharray={`${Math.min(1, value)} 2`}
              transform="rotate(-90)"
              style={{ transition: 'stroke-dasharray 300ms ease-out' }}
            />
          )}
        </Drawing>
      }
    >
      {children}
    </Around>
  )
}
