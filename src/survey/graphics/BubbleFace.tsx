import { useId } from 'react'
import { colorToHexRgb } from '../../app/argb.ts'
import { Drawing } from '../../app/ui/Drawing.tsx'
import { useValue } from '../../app/ui/hooks.tsx'
import { displaySettings } from '../../map/displaySettings.ts'

type Stops = [offset: number, color: string][]

const noDataStops: Stops = [
  [0, '#BDBDBD'],
  [0.5, '#9E9E9E'],
  [1, '#757575'],
]

/** A round spirit level in the colours of the display settings, in the middle and grey without a bubble. */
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
  const { bubbleCenter, bubbleNotCenter } = useValue(displaySettings)
  const color = colorToHexRgb(bubble?.isLevel ? bubbleCenter : bubbleNotCenter)
  const stops: Stops = bubble
    ? [
        [0, '#FFEE58'],
        [0.6, color],
      ]
    : noDataStops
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
