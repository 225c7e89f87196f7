/*
 * Builds the pictures of the drawing tools and of the computing tools as constant data, in boxes
 * of 24 by 24. Two helpers turn path data into stroked shapes: drawTool hands on vertices, which
 * DrawingView cuts out of the shapes and rings, while cogoTool adds filled dots and letters. The
 * tables are filled once, when the module loads, so the constants ink, dot and dashedArc must
 * stand above the tables that use them.
 */
import { circlePath, type Drawing, rectanglePath, type Shape } from './drawing.ts'

/**
 * The names are the keys of drawToolIcons, so one added here without a picture there does not
 * compile.
 */
export type CadDrawTool =
  | 'point'
  | 'line'
  | 'polyline'
  | 'curve'
  | 'arc'
  | 'square'
  | 'squareC'
  | 'rectangle'
  | 'rectangleC'
  | 'polygon'
  | 'circle'
  | 'circle3p'

/**
 * Tied to cogoToolIcons in the same way.
 */
export type CadCogoTool =
  | 'int4point'
  | 'int2dist'
  | 'intEntity'
  | 'singleOffsetInt'
  | 'doubleOffsetInt'
  | 'numberDivision'
  | 'distanceDivision'
  | 'rectangleCorner'
  | 'area'
  | 'areaDivision'
  | 'angleCalculate'
  | 'twoPointDistance'
  | 'pointToLine'

const ink = 'currentColor'
/**
 * Filled without a stroke, so the radius is its whole extent; 1.7 applies where a picture gives
 * just x and y.
 */
const dot = (x: number, y: number, radius = 1.7): Shape => ({ d: circlePath(x, y, radius), fill: ink })

/**
 * DrawingView hides the shapes within 2.5 of each vertex. Its ring of radius 1.7 and stroke 1.4
 * reaches 1.7 + 0.7 = 2.4, which leaves a gap of 0.1. It also takes the coordinates as React keys,
 * so two vertices of one picture must not coincide.
 */
function drawTool(vertices: Drawing['vertices'], d: string, dashed?: string): Drawing {
  const shapes: Shape[] = [{ d, stroke: ink, strokeWidth: 1.6 }]
  // DrawingView's round caps add half the stroke width, 0.8, to both ends of a dash: 0.7 is seen
  // as 2.3, and the gap of 1.9 shrinks to 0.3. A wider stroke needs a longer gap, or the dashes
  // run together.
  if (dashed) shapes.push({ d: dashed, stroke: ink, strokeWidth: 1.6, dash: '0.7 1.9' })
  return { box: [0, 0, 24], shapes, vertices }
}

/** The pictures of the drawing tools: the shape, with a ring at each point that the user taps. */
export const drawToolIcons: Record<CadDrawTool, Drawing> = {
  point: {
    box: [0, 0, 24],
    shapes: [
      { d: 'M12 2v4M12 18v4M2 12h4M18 12h4', stroke: ink, strokeWidth: 1.6 },
      { d: circlePath(12, 12, 3.6), stroke: ink, strokeWidth: 1.6 },
      dot(12, 12, 1.3),
    ],
  },
  line: drawTool(
    [
      [4.5, 19.5],
      [19.5, 4.5],
    ],
    'M4.5 19.5 19.5 4.5',
  ),
  polyline: drawTool(
    [
      [3.5, 18],
      [9, 7],
      [15, 16.5],
      [20.5, 5.5],
    ],
    'M3.5 18 9 7l6 9.5 5.5-11',
  ),
  curve: drawTool(
    [
      [3.5, 18],
      [9, 7],
      [15, 16.5],
      [20.5, 5.5],
    ],
    'M3.5 18C5 12.5 5.8 7 9 7s3 9.5 6 9.5 4-5.5 5.5-11',
  ),
  arc: drawTool(
    [
      [4, 4.5],
      [15.6, 8.4],
      [19.5, 20],
    ],
    'M4 4.5Q19.5 4.5 19.5 20',
  ),
  square: drawTool(
    [
      [4.5, 19.5],
      [19.5, 4.5],
    ],
    rectanglePath(4.5, 4.5, 15, 15, 1.2),
    'M4.5 19.5 19.5 4.5',
  ),
  squareC: drawTool(
    [
      [12, 12],
      [5.5, 12],
    ],
    rectanglePath(5.5, 5.5, 13, 13, 1.2),
  ),
  rectangle: drawTool(
    [
      [4.5, 6.75],
      [19.5, 6.75],
      [19.5, 17.25],
    ],
    rectanglePath(4.5, 6.75, 15, 10.5, 1),
  ),
  rectangleC: drawTool(
    [
      [12, 12],
      [4.5, 12],
      [12, 6.75],
    ],
    rectanglePath(4.5, 6.75, 15, 10.5, 1),
  ),
  polygon: drawTool(
    [
      [5, 8],
      [15.5, 4.5],
      [20, 15],
      [8.5, 19.5],
    ],
    'M5 8l10.5-3.5L20 15 8.5 19.5z',
  ),
  circle: drawTool(
    [
      [12, 12],
      [18.8, 12],
    ],
    circlePath(12, 12, 6.8),
    'M12 12h6.8',
  ),
  circle3p: drawTool(
    [
      [12, 5.2],
      [17.9, 15.4],
      [6.1, 15.4],
    ],
    circlePath(12, 12, 6.8),
  ),
}

interface CogoPicture {
  lines: string
  dashed?: string
  /**
   * Path data for a stroke of 2.4 instead of 1.5, as for the end bars of twoPointDistance.
   */
  heavy?: string
  dots?: [x: number, y: number, radius?: number][]
  /**
   * Path data of areas that are filled and get no outline, such as arrow heads.
   */
  filled?: string
  letters?: Drawing['letters']
}

/**
 * Later shapes are painted over earlier ones, so the dots come last and cover the ends and
 * crossings of lines. No vertices are set, hence nothing is cut away beneath them.
 */
function cogoTool({ lines, dashed, heavy, dots = [], filled, letters }: CogoPicture): Drawing {
  const shapes: Shape[] = [{ d: lines, stroke: ink, strokeWidth: 1.5 }]
  // With caps of 0.75 at both ends, a dash is seen 3.5 long and a gap 0.2.
  if (dashed) shapes.push({ d: dashed, stroke: ink, strokeWidth: 1.5, dash: '2 1.7' })
  if (heavy) shapes.push({ d: heavy, stroke: ink, strokeWidth: 2.4 })
  if (filled) shapes.push({ d: filled, fill: ink })
  return { box: [0, 0, 24], shapes: [...shapes, ...dots.map((place) => dot(...place))], letters }
}

/** An arc of radius 9 around (4.5, 19) in seven steps, every other one drawn. */
const dashedArc = [0, 2, 4, 6]
  .map((step) => {
    const at = (index: number) => {
      // The seven steps span 1.06 radians, the slope of the slanted line in angleCalculate: it
      // rises 14.8 over 8.3. Changing that line means changing this angle too.
      const angle = (1.06 / 7) * index
      // The sine is subtracted because y grows downwards in SVG. Index 0 gives 13.50 19.00 on the
      // level line, and index 1 gives 13.40 17.64.
      return `${(4.5 + 9 * Math.cos(angle)).toFixed(2)} ${(19 - 9 * Math.sin(angle)).toFixed(2)}`
    }
    // Each piece is a straight chord with its own M, so the joined pieces can follow other path
    // data directly.
    return `M${at(step)}L${at(step + 1)}`
  })
  .join('')

/** The pictures of the tools that compute on a drawing. */
export const cogoToolIcons: Record<CadCogoTool, Drawing> = {
  int4point: cogoTool({
    lines: 'M4.5 5l15 14M19.5 5l-15 14',
    dots: [
      [4.5, 5],
      [19.5, 19],
      [19.5, 5],
      [4.5, 19],
    ],
  }),
  int2dist: cogoTool({ lines: circlePath(8.8, 12, 5.5) + circlePath(16.4, 12, 4.2) }),
  intEntity: cogoTool({ lines: 'M4 18C4 9 20 15 20 6M5 6l14 12', dots: [[12, 12]] }),
  singleOffsetInt: cogoTool({
    lines: 'M4 18 16 6M5.9 13.9l2.2 2.2M11.9 7.9l2.2 2.2',
    dashed: 'M10 12l7 7',
    dots: [[17.6, 19.6]],
    letters: [['m', 15, 10.5, 6.5]],
  }),
  doubleOffsetInt: cogoTool({
    lines: 'M4 14 14 4M7.9 7.9l2.2 2.2',
    dashed: 'M5.5 12.5l6.5 6.5M12.5 5.5 19 12',
    dots: [
      [12.6, 19.6],
      [19.6, 12.6],
    ],
    letters: [
      ['n', 3.6, 15.6, 6],
      ['m', 16.6, 4, 6],
    ],
  }),
  numberDivision: cogoTool({ lines: 'M3 17h18M3 14v6M9 14v6M15 14v6M21 14v6', letters: [['n', 10, 4.5, 7]] }),
  distanceDivision: cogoTool({
    lines: 'M3 17h13M3 14.5v5M7.3 14.5v5M11.7 14.5v5M16 14.5v5M21.5 14.5v5',
    dots: [
      [18, 17, 0.7],
      [19.7, 17, 0.7],
    ],
    letters: [['ddd', 3.6, 4.5, 6.5]],
  }),
  rectangleCorner: cogoTool({
    lines: circlePath(12, 12, 1.8),
    dashed: 'M5 5h14v14H5z',
    dots: [
      [5, 5, 1.6],
      [19, 5, 1.6],
      [19, 19, 1.6],
      [5, 19, 1.6],
    ],
  }),
  area: cogoTool({
    lines:
      'M5 6h14v12H5zM5 9.2 8.2 6M5 12.4 11.4 6M5 15.6 14.6 6M5.8 18l12-12M9 18 19 8M12.2 18l6.8-6.8M15.4 18l3.6-3.6',
  }),
  areaDivision: cogoTool({
    lines: rectanglePath(4.5, 4, 15, 7, 1.8) + rectanglePath(4.5, 13, 15, 7, 1.8),
  }),
  angleCalculate: cogoTool({ lines: `M12.8 4.2 4.5 19h16${dashedArc}`, letters: [['a', 14.5, 6.5, 7]] }),
  twoPointDistance: cogoTool({
    lines: 'M4 18h16',
    dashed: 'M7.5 9h9',
    heavy: 'M4 15.5v5M20 15.5v5',
    filled: 'M3.2 9l4.6-2.6v5.2zM20.8 9l-4.6-2.6v5.2z',
  }),
  pointToLine: cogoTool({
    lines: 'M5.5 4v16M3.5 4h4M3.5 20h4',
    dashed: 'M5.5 12h11',
    dots: [[18.5, 12]],
    letters: [['d', 10, 2.6, 7]],
  }),
}
