import type { Drawing } from './drawings/drawing.ts'

/** A picture for a map's symbol layers. An image never changes: another look needs another name. */
export interface MapImage {
  data: ImageData
  /** Image pixels for each CSS pixel. */
  pixelRatio: number
  /** Takes its colour from the layer's "icon-color". */
  sdf?: boolean
}

/** Sharp on the screens of phones. */
const PIXEL_RATIO = 3

/** Draws on a canvas whose unit is the CSS pixel. */
function paintMapImage(sizePx: number, paint: (context: CanvasRenderingContext2D) => void): MapImage {
  const side = Math.round(sizePx * PIXEL_RATIO)
  const canvas = document.createElement('canvas')
  canvas.width = side
  canvas.height = side
  const context = canvas.getContext('2d', { willReadFrequently: true })
  if (!context) throw new Error('the browser gives no canvas to draw on')
  context.scale(PIXEL_RATIO, PIXEL_RATIO)
  paint(context)
  return { data: context.getImageData(0, 0, side, side), pixelRatio: PIXEL_RATIO }
}

/** A drawing as a map image; "currentColor" becomes the given colour. */
export function drawingImage(
  { box: [x, y, side], shapes }: Drawing,
  color: string,
  sizePx: number,
): MapImage {
  const colored = (paint: string) => (paint === 'currentColor' ? color : paint)
  return paintMapImage(sizePx, (context) => {
    context.scale(sizePx / side, sizePx / side)
    context.translate(-x, -y)
    context.lineCap = 'round'
    context.lineJoin = 'round'
    for (const { d, fill, stroke, strokeWidth = 1, dash } of shapes) {
      const path = new Path2D(d)
      if (fill) {
        context.fillStyle = colored(fill)
        context.fill(path)
      }
      if (stroke) {
        context.strokeStyle = colored(stroke)
        context.lineWidth = strokeWidth
        context.setLineDash(dash ? dash.split(' ').map(Number) : [])
        context.stroke(path)
      }
    }
  })
}
