import { clamp } from '../../app/numbers.ts'
import { radians } from '../../geodesy/coordinates.ts'
import type { ScreenPoint } from '../mapCamera.ts'
import { HALO, HaloPath, linePath } from './HaloPath.tsx'

/** A line that leads the eye to the target in the compass view. Fills its parent. */
export function CompassGuideLine({ from, to, color }: { from: ScreenPoint; to: ScreenPoint; color: string }) {
  return (
    <svg
      aria-hidden
      width="100%"
      height="100%"
      fill="none"
      style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}
    >
      <HaloPath d={linePath([from, to])} color={color} width={3} haloWidth={6} />
      <circle cx={to.x} cy={to.y} r={6} fill={color} />
      <circle cx={to.x} cy={to.y} r={6} stroke={HALO} strokeWidth={6} />
    </svg>
  )
}

/** Targets farther than this lie on the radar's rim. */
const RANGE_M = 80
const FIELD_OF_VIEW_DEG = 45

/** From above: where the target lies, up being where one looks. `bearingDeg` is relative to that. */
export function CompassMiniRadar({
  bearingDeg,
  distanceM,
  sizePx = 96,
}: {
  bearingDeg: number
  distanceM: number
  sizePx?: number
}) {
  const radius = sizePx / 2 - 2
  const at = (bearing: number, distance: number) => {
    const angle = radians(bearing)
    return [distance * Math.sin(angle), -distance * Math.cos(angle)]
  }
  const [x, y] = at(bearingDeg, clamp(distanceM / RANGE_M, 0, 1) * (radius - 5))
  const side = FIELD_OF_VIEW_DEG / 2
  return (
    <svg
      aria-hidden
      width={sizePx}
      height={sizePx}
      viewBox={`${-sizePx / 2} ${-sizePx / 2} ${sizePx} ${sizePx}`}
      fill="none"
    >
      <circle r={radius} fill="rgba(0, 0, 0, 0.45)" />
      <path
        d={`M0 0L${at(-side, radius)}A${radius},${radius} 0 0 1 ${at(side, radius)}z`}
        fill="rgba(255, 193, 7, 0.3)"
        stroke="#FFD740"
        strokeWidth={1.5}
      />
      <circle r={radius} stroke={HALO} strokeWidth={3} />
      <circle r={radius} stroke="#fff" strokeWidth={1.5} />
      <circle r={3} fill="#fff" />
      <circle cx={x} cy={y} r={5.5} fill={HALO} />
      <circle cx={x} cy={y} r={4} fill="#F44336" />
    </svg>
  )
}
