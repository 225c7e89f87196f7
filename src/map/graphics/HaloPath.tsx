/*
 * Writes screen points as SVG path data and strokes a path twice, the dark rim beneath the colour.
 */
import type { ScreenPoint } from '../mapCamera.ts'

/** A dark rim that keeps every line readable on any picture. */
export const HALO = 'rgba(0, 0, 0, 0.54)'

/**
 * Points (1, 2) and (3, 4) give M1 2L3 4.
 */
export function linePath(points: readonly ScreenPoint[]): string {
  return `M${points.map(({ x, y }) => `${x} ${y}`).join('L')}`
}

export function HaloPath({
  d,
  color,
  width,
  haloWidth,
}: {
  d: string
  color: string
  width: number
  /**
   * Must exceed width to show: 8 around 4 leaves 2 on each side.
   */
  haloWidth: number
}) {
  return (
    <g strokeLinecap="round" strokeLinejoin="round">
      <path d={d} stroke={HALO} strokeWidth={haloWidth} />
      <path d={d} stroke={color} strokeWidth={width} />
    </g>
  )
}
