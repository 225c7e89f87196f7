import { degrees } from '../../geodesy/coordinates.ts'
import type { ScreenPoint } from '../mapCamera.ts'
import type { SnapKind } from '../snapKinds.ts'
import { HALO, linePath } from './HaloPath.tsx'

export interface ShownSnap {
  at: ScreenPoint
  kind: SnapKind
  /** Unit vector along the line that is locked onto. */
  direction: ScreenPoint
}

const SNAP_COLOR = '#19E64B'

/** The arrow from the finger to the place that it picks, and the sign of what that place locks onto. */
export function PickCursor({ touch, tip, snap }: { touch: ScreenPoint; tip: ScreenPoint; snap?: ShownSnap }) {
  const length = Math.hypot(tip.x - touch.x, tip.y - touch.y)
  const along =
    length < 1e-9 ? { x: 0, y: -1 } : { x: (tip.x - touch.x) / length, y: (tip.y - touch.y) / length }
  const barb = (side: number) => ({
    x: tip.x - 16 * along.x - side * 6 * along.y,
    y: tip.y - 16 * along.y + side * 6 * along.x,
  })
  const arrow = linePath([touch, tip]) + linePath([barb(1), tip, barb(-1)])
  return (
    <svg
      aria-hidden
      width="100%"
      height="100%"
      fill="none"
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ position: 'absolute', inset: 0, pointerEvents: 'none' }}
    >
      <path d={arrow} stroke="#fff" strokeWidth={4.5} />
      <path d={arrow} stroke="rgba(0, 0, 0, 0.87)" strokeWidth={1.5} />
      {snap && <SnapMarker {...snap} />}
    </svg>
  )
}

function SnapMarker({ at, kind, direction }: ShownSnap) {
  const turn = degrees(Math.atan2(direction.y, direction.x))
  const turned = kind === 'dropFoot' || kind === 'nearest'
  return (
    <g transform={`translate(${at.x} ${at.y})${turned ? ` rotate(${turn})` : ''}`}>
      {kind === 'nearest' ? (
        <path d="M0 0 11-7V7zM0 0-11-7V7z" fill={SNAP_COLOR} />
      ) : (
        <>
          <path d={snapPaths[kind]} stroke={HALO} strokeWidth={4} />
          <path d={snapPaths[kind]} stroke={SNAP_COLOR} strokeWidth={2} />
        </>
      )}
    </g>
  )
}

const ring = 'M-9 0a9 9 0 1 0 18 0a9 9 0 1 0-18 0z'

/** Around the origin; the foot of a perpendicular lies on a line to the right. */
const snapPaths: Record<Exclude<SnapKind, 'nearest'>, string> = {
  endPoint: 'M-9-9H9V9H-9z',
  midPoint: 'M0-9 9 7.2H-9z',
  center: ring,
  node: `${ring}M-9 0H9M0-9V9`,
  intersection: 'M-9-9 9 9M9-9-9 9',
  dropFoot: 'M-9 9V-9M-4.05 0V-4.05',
  anyPoint: '',
}
