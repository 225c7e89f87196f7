import { ExplainedError } from '../../app/failureReason.ts'
import { tr } from '../../app/texts.ts'
import { type DxfPair, splitDxfPairs } from '../../cad/dxfPairs.ts'
import { radians } from '../../geodesy/coordinates.ts'
import type { ImportLog } from './importLog.ts'
import type { ImportTarget } from './importTarget.ts'
import { dropFlatHeights, type FilePoint } from './placePoints.ts'
import { type PointFrame, undeclaredFrame } from './pointFrames.ts'

/** The code page that an older drawing names: "ANSI_1256". */
export function dxfCodePage(bytes: Uint8Array): string | undefined {
  const head = new TextDecoder('latin1').decode(bytes.subarray(0, 20_000))
  return /\$DWGCODEPAGE\s+3\s+(\S+)/.exec(head)?.[1]
}

interface DxfMark {
  x: number
  y: number
  heightM?: number
  layer: string
}

/** A text of the drawing: the name of the point at which it stands, or a point by itself. */
interface DxfTextLabel extends DxfMark {
  text: string
  used: boolean
}

/** The POINT entities of a drawing with the texts at them as their names, and the texts that stand alone. */
export function readDxfPoints(
  text: string,
  target: ImportTarget,
  log: ImportLog,
): { points: FilePoint[]; frame: PointFrame } {
  if (text.startsWith('AutoCAD Binary DXF')) throw unreadable('it is a binary DXF', 'این DXF باینری است')
  const { marks, labels } = readEntities(splitDxfPairs(text))
  const frame = undeclaredFrame(marks.length > 0 ? marks : labels, target)
  const takeDxfLabelNear = labelFinder(labels, frame.grid ? undefined : marks[0]?.y)
  const points = marks.map((mark, index) => ({
    ...mark,
    name: takeDxfLabelNear(mark.x, mark.y)?.text || `DXF${index + 1}`,
    row: index + 1,
  }))
  const lone = labels.filter(({ used, text, layer }) => !used && text !== '' && !isDetail(layer))
  const named = lone.map(({ text: name, x, y, heightM, layer }, index) => {
    return { name, x, y, heightM, layer, row: marks.length + index + 1 }
  })
  if (marks.length === 0 && labels.every((label) => label.text === '')) {
    log.notes.push(
      tr('No POINT or TEXT entities found in the DXF.', 'هیچ POINT یا TEXT در فایل DXF پیدا نشد.'),
    )
  }
  // Drawings can't say that a height is unknown. Texts often lie flat beside points with heights.
  return { points: [...dropFlatHeights(points), ...dropFlatHeights(named)], frame }
}

/** Texts that tell more of a point than its name stand on these layers. */
function isDetail(layer: string): boolean {
  return layer === 'Code' || layer === 'Height'
}

function unreadable(en: string, fa: string): ExplainedError {
  return new ExplainedError(tr(`Could not parse DXF: ${en}`, `خواندن DXF ممکن نشد: ${fa}`))
}

function readEntities(pairs: readonly DxfPair[]): { marks: DxfMark[]; labels: DxfTextLabel[] } {
  const marks: DxfMark[] = []
  const labels: DxfTextLabel[] = []
  let hasEntities = false
  let isEnded = false
  let index = 0
  const nextEntity = () => {
    do index++
    while (index < pairs.length && pairs[index].code !== 0)
  }
  for (; index < pairs.length && !isEnded; nextEntity()) {
    if (pairs[index].code !== 0) continue
    const { value } = pairs[index]
    if (!hasEntities) {
      hasEntities =
        value === 'SECTION' && pairs[index + 1]?.code === 2 && pairs[index + 1].value === 'ENTITIES'
      continue
    }
    isEnded = value === 'ENDSEC'
    if (value !== 'POINT' && value !== 'TEXT' && value !== 'MTEXT') continue
    const entity = readEntity(pairs, index)
    // What lies on a sheet of the drawing lies nowhere on the ground.
    if (entity.isOnPaper) continue
    const { mark, text } = entity
    if (value === 'POINT') marks.push(mark)
    else labels.push({ ...mark, text: cleanDxfText(text), used: false })
  }
  if (!hasEntities) throw unreadable('it has no entity section', 'بخش ENTITIES ندارد')
  if (!isEnded) throw unreadable('the file is incomplete', 'فایل ناقص است')
  return { marks, labels }
}

function readEntity(
  pairs: readonly DxfPair[],
  start: number,
): { mark: DxfMark; text: string; isOnPaper: boolean } {
  const values = new Map<number, string>()
  let longText = ''
  for (let index = start + 1; index < pairs.length && pairs[index].code !== 0; index++) {
    const { code, value } = pairs[index]
    // The beginning of a long MTEXT comes in pieces, its end in group 1.
    if (code === 3) longText += value
    else if (!values.has(code)) values.set(code, value)
  }
  const number = (code: number) => {
    const value = values.get(code)
    return value ? Number(value) : Number.NaN
  }
  // An aligned TEXT stands at its second point.
  const isAligned = pairs[start].value === 'TEXT' && (number(72) || number(73)) && values.has(11)
  const first = isAligned ? 11 : 10
  const heightM = number(first + 20)
  return {
    mark: {
      x: number(first),
      y: number(first + 10),
      heightM: Number.isFinite(heightM) ? heightM : undefined,
      layer: cleanDxfText(values.get(8) ?? ''),
    },
    text: longText + (values.get(1) ?? ''),
    isOnPaper: values.get(67) === '1',
  }
}

/** The first paragraph of a drawing's text, without the codes that only set its looks. */
export function cleanDxfText(text: string): string {
  return text
    .split('\\P')[0]
    .replace(
      /\\U\+([\dA-Fa-f]{4})|\\([\\{}])|(\\~)|\\[fFhHcCwWqQtTaAp][^;\\]*;|\\S([^;]*);|\\[LlOoKkN]|%%(?:\d{3}|.)|[{}]/g,
      (_all, hex?: string, escaped?: string, blank?: string, stacked?: string) =>
        hex ? String.fromCharCode(Number.parseInt(hex, 16)) : (escaped ?? stacked ?? (blank ? ' ' : '')),
    )
    .trim()
}

/** A text names the point that it stands at. */
const LABEL_DISTANCE_M = 0.05
const METRES_IN_A_DEGREE = 111_320

/**
 * Finds the nearest unused text at a place and marks it as used, those with codes and heights after all others. In a
 * drawing in degrees, `latDeg` tells how long they are.
 */
function labelFinder(labels: readonly DxfTextLabel[], latDeg?: number) {
  const isInDegrees = latDeg !== undefined
  // Coordinates of a grid have lost their last digits.
  const reachY = (LABEL_DISTANCE_M + 1e-6) / (isInDegrees ? METRES_IN_A_DEGREE : 1)
  const reachX = reachY / (isInDegrees ? Math.max(0.01, Math.cos(radians(latDeg))) : 1)
  const cells = new Map<string, DxfTextLabel[]>()
  const cellOf = (x: number, y: number, east = 0, north = 0) =>
    `${Math.floor(x / reachX) + east} ${Math.floor(y / reachY) + north}`
  for (const label of labels) {
    const key = cellOf(label.x, label.y)
    const cell = cells.get(key)
    if (cell) cell.push(label)
    else cells.set(key, [label])
  }
  return (x: number, y: number): DxfTextLabel | undefined => {
    let nearest: DxfTextLabel | undefined
    let least = Infinity
    for (const east of [-1, 0, 1]) {
      for (const north of [-1, 0, 1]) {
        for (const label of cells.get(cellOf(x, y, east, north)) ?? []) {
          const [offX, offY] = [Math.abs(label.x - x) / reachX, Math.abs(label.y - y) / reachY]
          if (label.used || offX > 1 || offY > 1) continue
          const rank = Math.hypot(offX, offY) + (isDetail(label.layer) ? 2 : 0)
          if (rank < least) {
            nearest = label
            least = rank
          }
        }
      }
    }
    if (nearest) nearest.used = true
    return nearest
  }
}
