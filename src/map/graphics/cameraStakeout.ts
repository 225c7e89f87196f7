import type { Size } from '../floatingPosition.ts'
import type { ScreenPoint } from '../mapCamera.ts'

/** Column and row of the camera's picture: 1280 by 720 pixels, lying on its side on an upright screen. */
export type ImagePoint = [column: number, row: number]

/** Both edges of the pole in the camera's picture. */
export interface PoleOverlayOutline {
  left: ImagePoint[]
  right: ImagePoint[]
}

/** The way from the pole's tip on the ground to the target. */
export interface ProjectedPoleSegment {
  start: ImagePoint
  end: ImagePoint
  /** The target lies before the camera, not behind it. */
  targetInFront: boolean
}

const IMAGE = { columns: 1280, rows: 720 }

/** Where a point of the picture lies on a screen that it covers, upright. */
export function cameraImageToScreen({ width, height }: Size, [column, row]: ImagePoint): ScreenPoint {
  const scale = Math.max(width / IMAGE.rows, height / IMAGE.columns)
  return {
    x: (width - IMAGE.rows * scale) / 2 + (IMAGE.rows - row) * scale,
    y: (height - IMAGE.columns * scale) / 2 + column * scale,
  }
}

/** Lines and marks end this far from the screen's edge. */
const FRAME_PX = 18

export function isInsideFrame({ width, height }: Size, { x, y }: ScreenPoint): boolean {
  return x >= FRAME_PX && x <= width - FRAME_PX && y >= FRAME_PX && y <= height - FRAME_PX
}

/** The part of a line that lies inside the frame; undefined when it passes beside it. */
export function clipToFrame(
  { width, height }: Size,
  from: ScreenPoint,
  to: ScreenPoint,
): [from: ScreenPoint, to: ScreenPoint] | undefined {
  const along = { x: to.x - from.x, y: to.y - from.y }
  let [enter, leave] = [0, 1]
  const sides = [
    [-along.x, from.x - FRAME_PX],
    [along.x, width - FRAME_PX - from.x],
    [-along.y, from.y - FRAME_PX],
    [along.y, height - FRAME_PX - from.y],
  ]
  for (const [outward, room] of sides) {
    if (outward === 0 && room < 0) return undefined
    if (outward < 0) enter = Math.max(enter, room / outward)
    if (outward > 0) leave = Math.min(leave, room / outward)
  }
  if (enter > leave) return undefined
  const at = (part: number) => ({ x: from.x + part * along.x, y: from.y + part * along.y })
  return [at(enter), at(leave)]
}

/** "99 cm" below a metre, "1.00 m" from there on. */
export function targetDistanceText(metres: number): string {
  return metres < 1 ? `${Math.round(100 * metres)} cm` : `${metres.toFixed(2)} m`
}
