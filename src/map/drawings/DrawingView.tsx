import { useId } from 'react'
import type { Drawing } from './drawing.ts'

/** Shows a drawing in the colour of the text around it, or in its own. */
export function DrawingView({ drawing, size, color }: { drawing: Drawing; size: number; color?: string }) {
  const maskId = useId()
  const { box, shapes, vertices = [], letters = [] } = drawing
  const [x, y, side] = box
  return (
    <svg
      aria-hidden
      viewBox={`${x} ${y} ${side} ${side}`}
      width={size}
      height={size}
      // A line of text would leave room below it: a pole's tip would stand metres beside its place.
      style={{ display: 'block', flex: 'none', color }}
      fill="none"
      strokeLinecap="round"
      strokeLinejoin="round"
    >
      {vertices.length > 0 && (
        <mask id={maskId}>
          <rect x={x} y={y} width={side} height={side} fill="#fff" />
          {vertices.map(([cx, cy]) => (
            <circle key={`${cx} ${cy}`} cx={cx} cy={cy} r={2.5} fill="#000" />
          ))}
        </mask>
      )}
      <g mask={vertices.length > 0 ? `url(#${maskId})` : undefined}>
        {shapes.map(({ dash, ...shape }, index) => (
          <path key={index} {...shape} strokeDasharray={dash} />
        ))}
      </g>
      {vertices.map(([cx, cy]) => (
        <circle key={`${cx} ${cy}`} cx={cx} cy={cy} r={1.7} stroke="currentColor" strokeWidth={1.4} />
      ))}
      {letters.map(([text, left, top, letterSize]) => (
        <text
          key={`${text} ${left}`}
          x={left}
          y={top}
          dominantBaseline="text-before-edge"
          fill="currentColor"
          fontSize={letterSize}
          fontWeight={600}
          direction="ltr"
        >
          {text}
        </text>
      ))}
    </svg>
  )
}
