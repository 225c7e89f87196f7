import { circlePath, type Drawing, rectanglePath, type Shape, withRim } from './drawing.ts'

const ink = 'currentColor'

function filled(d: string): Drawing {
  return { box: [0, 0, 24], shapes: [{ d, fill: ink }] }
}

/** The symbols that the display settings offer for points, by their number: cross, disc, plus, triangle, square, star. */
export const pointSymbols: readonly Drawing[] = [
  filled(
    'M19 6.41 17.59 5 12 10.59 6.41 5 5 6.41 10.59 12 5 17.59 6.41 19 12 13.41 17.59 19 19 17.59 13.41 12z',
  ),
  filled(circlePath(12, 12, 10)),
  filled('M19 13h-6v6h-2v-6H5v-2h6V5h2v6h6z'),
  filled('M12 7.77 18.39 18H5.61zM12 4 2 20h20z'),
  filled('M3 3h18v18H3z'),
  filled('M12 17.27 18.18 21l-1.64-7.03L22 9.24l-7.19-.61L12 2 9.19 8.63 2 9.24l5.46 4.73L5.82 21z'),
]

/** A pin with an arrow head above it; its tip marks the place. */
function positionMarker(filledCentre: boolean): Drawing {
  const line = (d: string, fill?: string): Shape => ({ d, fill, stroke: ink, strokeWidth: 6 })
  return {
    box: [0, 0, 100],
    shapes: [
      line('M50 2 39 18h22z'),
      line(circlePath(50, 42, 24)),
      line('M32.72 59.28 50 96 67.28 59.28'),
      line(circlePath(50, 42, 8.5), filledCentre ? ink : undefined),
    ],
  }
}

/** The receiver on its pole; the pole's tip marks the place. */
const rover: Drawing = {
  box: [0, 0, 64],
  shapes: [
    { d: 'M32 20v41', stroke: '#FFFFFF', strokeWidth: 9 },
    { d: 'M32 20v35', stroke: '#10202E', strokeWidth: 4.5 },
    { d: 'M28.5 51h7L32 63z', fill: '#E85D04', stroke: '#10202E', strokeWidth: 1.5 },
    {
      d: 'M20 11c0-5.5 4.5-9 12-9s12 3.5 12 9zM17 11h30v6a4 4 0 0 1-4 4H21a4 4 0 0 1-4-4z',
      fill: '#D5E9F5',
      stroke: '#10202E',
      strokeWidth: 2.5,
    },
    { d: 'M17 14.5h30', stroke: '#E85D04', strokeWidth: 2.5 },
  ],
}

/** The signs of the own position that the display settings offer, by their number. */
export const positionIcons: readonly Drawing[] = [
  rover,
  filled(
    'm12 7.27 4.28 10.43-3.47-1.53-.81-.36-.81.36-3.47 1.53zM12 2 4.5 20.29l.71.71L12 18l6.79 3 .71-.71z',
  ),
  filled('M12 2 4.5 20.29l.71.71L12 18l6.79 3 .71-.71z'),
  positionMarker(false),
  positionMarker(true),
]

/** Marks the place that is staked out: the foot of the pole, in the middle of the lower edge. */
export const targetFlag: Drawing = withRim(
  {
    box: [0, 0, 48],
    shapes: [
      { d: 'M24 5v41', stroke: '#10202E', strokeWidth: 3 },
      { d: 'M24 5 44 12.5 24 20z', fill: '#E3170A', stroke: '#10202E', strokeWidth: 1.5 },
    ],
  },
  1.5,
)

/** A symbol as it lies on a map: smaller than its box, on a white rim. */
export function symbolOnMap(symbol: Drawing): Drawing {
  return { ...withRim(symbol, 1.7), box: [-3.4, -3.4, 30.8] }
}

export const layerPointStyles = ['dot', 'circle', 'plus', 'cross', 'crosshair', 'crossedCircle'] as const
export type LayerPointStyle = (typeof layerPointStyles)[number]

/** The symbol of a drawing's points; `strokeWidth` for a box of 100. */
export function layerPointSymbol(style: LayerPointStyle, strokeWidth = 9): Drawing {
  const radius = 34
  const line = (d: string): Shape => ({ d, stroke: ink, strokeWidth })
  const ring = (part: number) => line(circlePath(50, 50, part * radius))
  const plus = line(plusPath(50, radius))
  const cross = line(crossPath(50, Math.SQRT1_2 * radius))
  const shapes: Record<LayerPointStyle, Shape[]> = {
    dot: [{ d: circlePath(50, 50, 0.55 * radius), fill: ink }],
    circle: [ring(1)],
    plus: [plus],
    cross: [cross],
    crosshair: [plus, ring(0.55)],
    crossedCircle: [cross, ring(0.72)],
  }
  return { box: [0, 0, 100], shapes: shapes[style] }
}

/** The symbol that a DXF file's point display mode (PDMODE) stands for, in a box of 18. */
export function dxfPointSymbol(mode: number): Drawing {
  const half = 7.5
  const line = (d: string): Shape => ({ d, stroke: ink, strokeWidth: 1.6 })
  const shapes: Shape[] = []
  const inner = mode & 0x1f
  if (inner === 0) shapes.push({ d: circlePath(9, 9, 1.8), fill: ink })
  if (inner === 2) shapes.push(line(plusPath(9, half)))
  if (inner === 3) shapes.push(line(crossPath(9, 0.72 * half)))
  if (mode & 0x20) shapes.push(line(circlePath(9, 9, half)))
  if (mode & 0x40) shapes.push(line(rectanglePath(9 - 0.8 * half, 9 - 0.8 * half, 1.6 * half, 1.6 * half)))
  return { box: [0, 0, 18], shapes }
}

function plusPath(centre: number, reach: number): string {
  return `M${centre - reach} ${centre}h${2 * reach}M${centre} ${centre - reach}v${2 * reach}`
}

function crossPath(centre: number, reach: number): string {
  const [low, high] = [centre - reach, centre + reach]
  return `M${low} ${low}L${high} ${high}M${high} ${low}L${low} ${high}`
}
