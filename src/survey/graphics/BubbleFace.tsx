import { useId } from 'react'
import { Drawing } from './Drawing.tsx'

type Stops = [offset: number, color: string][]

const levelStops: Stops = [
  [0, '#FFEE58'],
  [0.45, '#66BB6A'],
  [1, '#388E3C'],
]
const leaningStops: Stops = [
  [0, '#FFEE58'],
  [0.55, '#EF5350'],
  [1, '#C62828'],
]
const noDataStops: Stops = [
  [0, '#BDBDBD'],
  [0.5, '#9E9E9E'],
  [1, '#757575'],
]

/** A round spirit level, in the middle and grey without a bubble. */
export function BubbleFace({
  bubble,
  levelRing,
  size,
}: {
  /** From the centre, 1 is the rim; x to the right, y downwards. */
  bubble: { x: number; y: number; isLevel: boolean } | undefined
  /** Radius of the ring of a level pole, as a part of the bubble's way to the rim. */
  levelRing: number
  size: number
}) {
  const gradient = useId()
  const radius = size / 2
  const bubbleRadius = 0.16 * radius
  const way = radius - bubbleRadius - 2
  const stops = !bubble ? noDataStops : bubble.isLevel ? levelStops : leaningStops
  return (
    <Drawing width={size} centred>
      <radialGradient id={gradient}>
        {stops.map(([offset, color]) => (
          <stop key={offset} offset={offset} stopColor={color} />
        ))}
      </radialGradient>
      <circle r={radius} fill={`url(#${gradient})`} fillOpacity={0.87} />
      <g fill="none" stroke="#fff">
        <g strokeOpacity={0.7}>
          <circle r={radius - 1} strokeWidth={1.5} />
          <circle r={0.6 * way} />
          <circle r={Math.max(levelRing * way, 1.15 * bubbleRadius)} strokeWidth={1.5} />
        </g>
        <path d={`M0 ${3 - radius}V${radius - 3}M${3 - radius} 0H${radius - 3}`} strokeOpacity={0.38} />
      </g>
      <circle
        cx={(bubble?.x ?? 0) * way}
        cy={(bubble?.y ?? 0) * way}
        r={bubbleRadius}
        fill="#fff"
        fillOpacity={0.9}
        stroke="#000"
        strokeOpacity={0.26}
        strokeWidth={1.5}
      />
    </Drawing>
  )
}
