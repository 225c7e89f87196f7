/** One stroke or area of a drawing. Colours may be "currentColor": that of the place where the drawing stands. */
export interface Shape {
  /** SVG path data. */
  d: string
  fill?: string
  stroke?: string
  strokeWidth?: number
  /** Lengths of dash and gap, as in SVG. */
  dash?: string
}

/** A picture made of shapes, for screens (`DrawingView`) and for maps (`drawingImage`). */
export interface Drawing {
  /** The part of the plane that is shown: left, top, and the side of the square. */
  box: [x: number, y: number, side: number]
  shapes: Shape[]
  /** Points that stand out: the shapes are cut away around them, and each gets a ring. */
  vertices?: [x: number, y: number][]
  /** Each with the place of its top left corner and its size. */
  letters?: [text: string, x: number, y: number, size: number][]
}

export function circlePath(x: number, y: number, radius: number): string {
  return `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0z`
}

export function rectanglePath(x: number, y: number, width: number, height: number, corner = 0): string {
  const turn = (dx: number, dy: number) =>
    corner ? `a${corner} ${corner} 0 0 1 ${dx * corner} ${dy * corner}` : ''
  const [across, down] = [width - 2 * corner, height - 2 * corner]
  return `M${x + corner} ${y}h${across}${turn(1, 1)}v${down}${turn(-1, 1)}h${-across}${turn(-1, -1)}v${-down}${turn(1, -1)}z`
}

/** The same drawing on a white rim, so that it stands out from any map. */
export function withRim(drawing: Drawing, rimWidth: number): Drawing {
  const rims = drawing.shapes.map(({ d, stroke, strokeWidth = 0 }) => ({
    d,
    stroke: '#FFFFFF',
    strokeWidth: (stroke ? strokeWidth : 0) + 2 * rimWidth,
  }))
  return { ...drawing, shapes: [...rims, ...drawing.shapes] }
}
