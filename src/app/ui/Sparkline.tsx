import { useId } from 'react'
import { clamp } from '../numbers.ts'
import { Drawing } from './Drawing.tsx'

/** The last values of a rate as a line, the newest at the right with a dot. */
export function Sparkline({
  samples,
  fullScale,
  color,
  width,
  height,
}: {
  /** The oldest first. */
  samples: readonly number[]
  /** The value at the top. */
  fullScale: number
  color: string
  width: number
  height: number
}) {
  const gradient = useId()
  const points = samples.length < 2 ? [] : sparklinePoints(samples, fullScale, width, height)
  const last = points.at(-1)
  const line = points.map(({ x, y }) => `${x} ${y}`).join('L')
  return (
    <Drawing width={width} height={height}>
      {last && (
        <>
          <linearGradient id={gradient} gradientUnits="userSpaceOnUse" x2={0} y2={height}>
            <stop stopColor={color} stopOpacity={0.35} />
            <stop offset={1} stopColor={color} stopOpacity={0} />
          </linearGradient>
          <path d={`M${line}L${width} ${height}L0 ${height}Z`} fill={`url(#${gradient})`} />
          <path
            d={`M${line}`}
            fill="none"
            stroke={color}
            strokeWidth={1.8}
            strokeLinecap="round"
            strokeLinejoin="round"
          />
          <circle cx={last.x} cy={last.y} r={2.6} fill={color} />
        </>
      )}
    </Drawing>
  )
}

/** The last value stands at the right edge; values beyond full scale stay on the upper one. */
export function sparklinePoints(
  samples: readonly number[],
  fullScale: number,
  width: number,
  height: number,
): { x: number; y: number }[] {
  return samples.map((value, index) => ({
    x: (width / (samples.length - 1)) * index,
    y: height - clamp(value / fullScale, 0, 1) * (height - 2) - 1,
  }))
}
