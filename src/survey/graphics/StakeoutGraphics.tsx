/*
 * Holds the drawings of stakeout: a column that shows how far the ground is from its design
 * height, the rings behind a dial's arrow, and an icon of a triangulated surface. They keep no
 * state and draw just what their props say. The gauge works from the top left corner of its
 * drawing, the rings from the centre.
 */
import SvgIcon, { type SvgIconProps } from '@mui/material/SvgIcon'
import { useId } from 'react'
import { clamp } from '../../app/numbers.ts'
import { Drawing } from '../../app/ui/Drawing.tsx'

const CUT = '#D32F2F'
const FILL = '#1976D2'
const ON_DESIGN = '#4CAF50'

/** Measured minus design height as a mark on a column: too high above the middle, too low below it. */
export function CutFillGauge({
  cutM,
  rangeM,
  toleranceM,
  width = 44,
  height = 160,
}: {
  /** Above 0: ground has to go; undefined: unknown. */
  cutM: number | undefined
  /** What each half of the gauge stands for. */
  rangeM: number
  toleranceM: number
  width?: number
  height?: number
}) {
  const [middle, centre] = [width / 2, height / 2]
  // At a height of 160 the centre is 80, and 74 units stand for `rangeM`.
  const scale = (centre - 6) / rangeM
  // The tolerance band reaches at least 3 units to each side, so that it stays visible when the
  // tolerance is tiny beside the range.
  const band = Math.max(toleranceM * scale, 3)
  // With a range of 0.1 m a cut of 0.05 m puts the mark at 80 - 37 = 43, above the middle. Larger
  // differences stop 7 units from the end, where the mark stays in sight.
  const mark = cutM === undefined ? undefined : clamp(centre - cutM * scale, 7, height - 7)
  // An unknown cut counts as 0 here, but its colour is never seen because no mark is drawn without
  // a value.
  const markColor = Math.abs(cutM ?? 0) <= toleranceM ? ON_DESIGN : Number(cutM) > 0 ? CUT : FILL
  // Several gauges can stand on one page; each needs a clip path id of its own.
  const clip = useId()
  return (
    <Drawing width={width} height={height}>
      <clipPath id={clip}>
        <rect x={middle - 9} width={18} height={height} rx={9} />
      </clipPath>
      <g clipPath={`url(#${clip})`}>
        <rect width={width} height={height} fill="#fff" />
        <rect width={width} height={centre} fill={CUT} fillOpacity={0.16} />
        <rect y={centre} width={width} height={centre} fill={FILL} fillOpacity={0.16} />
        <rect y={centre - band} width={width} height={2 * band} fill={ON_DESIGN} fillOpacity={0.55} />
      </g>
      <path d={`M${middle - 14} ${centre}h28`} stroke="#388E3C" strokeWidth={2} />
      {mark !== undefined && (
        <circle cx={middle} cy={mark} r={8} fill={markColor} stroke="#fff" strokeWidth={2} />
      )}
    </Drawing>
  )
}

/** The target behind the arrow of a stakeout dial. */
export function DialRings({ color, size = 96 }: { color: string; size?: number }) {
  const radius = size / 2
  return (
    <Drawing width={size} centred>
      <g fill="none" stroke={color}>
        {[1, 0.66, 0.33].map((part) => (
          <circle key={part} r={radius * part - 0.75} strokeWidth={1.5} />
        ))}
        <path d={`M0 ${-radius}V${radius}M${-radius} 0H${radius}`} />
      </g>
    </Drawing>
  )
}

/**
 * Corners in order around the rim, in the icon's own units. The x values, with that of the inner
 * point, must all differ, as they serve as keys of the dots.
 */
const outline = [
  [3, 18.5],
  [6.5, 4.5],
  [17.5, 3],
  [21, 16],
  [11, 21],
]
const [innerX, innerY] = [12.5, 11.5]

/** A surface of triangles, in place of a toolkit icon. */
export function SurfaceIcon(props: SvgIconProps) {
  // A point put into a string becomes "3,18.5", which is a valid pair in a path. The path runs
  // around the rim first, then draws a line from the inner point to each corner.
  return (
    <SvgIcon {...props}>
      <path
        d={`M${outline.join('L')}Z${outline.map((point) => `M${innerX} ${innerY}L${point}`).join('')}`}
        fill="none"
        stroke="currentColor"
        strokeWidth={1.6}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
      {[...outline, [innerX, innerY]].map(([x, y]) => (
        <circle key={x} cx={x} cy={y} r={1.7} />
      ))}
    </SvgIcon>
  )
}
