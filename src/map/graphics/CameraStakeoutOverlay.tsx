/*
 * Draws the stakeout guide as an SVG over the camera picture. The overlay converts image points to
 * screen points first, so Guide and Arrow work in screen pixels alone. Guide then decides between
 * two endings for the line: a cross with a label where the target is seen, or an arrow head where
 * it is not.
 */
import type { Size } from '../floatingPosition.ts'
import type { ScreenPoint } from '../mapCamera.ts'
import {
  cameraImageToScreen,
  clipToFrame,
  type ImagePoint,
  isInsideFrame,
  type PoleOverlayOutline,
  type ProjectedPoleSegment,
  targetDistanceText,
} from './cameraStakeout.ts'
import { HALO, HaloPath, linePath } from './HaloPath.tsx'

const NEAR_COLOR = '#69F0AE'
const FAR_COLOR = '#FFD740'

/** What is drawn over the receiver's camera picture: the pole, the way to the target, and the target. */
export function CameraStakeoutOverlay({
  size,
  poleOutline,
  guideSegment,
  targetName,
  targetDistanceM,
  near,
}: {
  /**
   * Sizes the SVG and also scales the image points, so it has to match the picture underneath.
   */
  size: Size
  poleOutline?: PoleOverlayOutline
  /**
   * Without it the line, the target and its label are all left out.
   */
  guideSegment?: ProjectedPoleSegment
  targetName: string
  targetDistanceM: number
  /** The target is within the distance that the user wants to be reminded of. */
  near: boolean
}) {
  const place = (point: ImagePoint) => cameraImageToScreen(size, point)
  const left = poleOutline?.left.map(place) ?? []
  const right = poleOutline?.right.map(place) ?? []
  // The pole needs two points on its left edge. Its area runs along the left edge and back along
  // the reversed right one; with both in the same order the outline would cross itself.
  return (
    <svg
      aria-hidden
      width={size.width}
      height={size.height}
      fill="none"
      style={{ position: 'absolute', left: 0, top: 0, pointerEvents: 'none' }}
    >
      {left.length >= 2 && (
        <>
          <path d={`${linePath([...left, ...right.toReversed()])}z`} fill="#18FFFF" fillOpacity={0.28} />
          <HaloPath d={linePath(left)} color="#18FFFF" width={1.5} haloWidth={4} />
          <HaloPath d={linePath(right)} color="#18FFFF" width={1.5} haloWidth={4} />
        </>
      )}
      {guideSegment && (
        <Guide
          size={size}
          from={place(guideSegment.start)}
          to={place(guideSegment.end)}
          inFront={guideSegment.targetInFront}
          color={near ? NEAR_COLOR : FAR_COLOR}
          label={`${targetName}  ${targetDistanceText(targetDistanceM)}`}
        />
      )}
    </svg>
  )
}

function Guide({
  size,
  from,
  to,
  inFront,
  color,
  label,
}: {
  size: Size
  from: ScreenPoint
  to: ScreenPoint
  /**
   * When false, the cross and label stay away even if the end point falls inside the frame.
   */
  inFront: boolean
  color: string
  label: string
}) {
  // When this yields nothing, neither line nor arrow is drawn; the ring at the start depends on
  // its own check.
  const visible = clipToFrame(size, from, to)
  // Tests the unclipped end, since the clipped one can lie on the frame's edge although the target
  // is beyond it.
  const seen = inFront && isInsideFrame(size, to)
  return (
    <>
      {visible && <HaloPath d={linePath(visible)} color={color} width={4} haloWidth={8} />}
      {isInsideFrame(size, from) && (
        <>
          <circle cx={from.x} cy={from.y} r={11} stroke={HALO} strokeWidth={6} />
          <circle cx={from.x} cy={from.y} r={11} stroke={color} strokeWidth={3} />
          <circle cx={from.x} cy={from.y} r={3} fill={color} />
        </>
      )}
      {seen && (
        <g transform={`translate(${to.x} ${to.y})`} stroke={color} strokeWidth={3} strokeLinecap="round">
          <circle r={20} stroke={HALO} strokeWidth={7} />
          <circle r={20} />
          <path d="M-30 0H30M0-30V30" />
          <text
            y={34}
            textAnchor="middle"
            dominantBaseline="text-before-edge"
            direction="ltr"
            stroke="none"
            fill={color}
            fontSize={16}
            fontWeight={700}
            style={{ textShadow: '0 0 4px #000' }}
          >
            {label}
          </text>
        </g>
      )}
      {!seen && visible && <Arrow from={visible[0]} to={visible[1]} color={color} />}
    </>
  )
}

/** Says that the target lies further on, outside the picture. */
function Arrow({ from, to, color }: { from: ScreenPoint; to: ScreenPoint; color: string }) {
  // Equal points give direction 0, an arrow to the right.
  const direction = Math.atan2(to.y - from.y, to.x - from.x)
  // Goes back 26 pixels from the tip, turned by 0.5 radians to either side. From (0, 0) to (100,
  // 0) the corners are about (77.2, 12.5) and (77.2, -12.5).
  const corner = (turn: number) => ({
    x: to.x - 26 * Math.cos(direction + turn),
    y: to.y - 26 * Math.sin(direction + turn),
  })
  const d = `${linePath([to, corner(-0.5), corner(0.5)])}z`
  return (
    <>
      <path d={d} stroke={HALO} strokeWidth={6} strokeLinejoin="round" />
      <path d={d} fill={color} />
    </>
  )
}
