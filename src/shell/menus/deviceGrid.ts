/** How the tiles of the device menu fit into their page; all lengths in pixels. */
export interface DeviceGrid {
  compact: boolean
  fontSize: number
  /** Room for two lines. */
  titleHeight: number
  imageSize: number
  rowGap: number
  /** Above the first row and below the last one. */
  inset: number
  cellHeight: number
}

const COLUMNS = 3
const SIDE_INSET = 16
const GAP = 12
const IMAGE = 68
const SMALLEST_IMAGE = 34

/** Fits all tiles into the page as long as their images stay recognisable; then the page scrolls. */
export function layoutDeviceMenuGrid(
  page: { width: number; height: number },
  tiles: number,
  /** The widest word of all titles, measured at `baseFontSize`: no word may break. */
  widestWord: number,
  baseFontSize: number,
): DeviceGrid {
  const rows = Math.ceil(tiles / COLUMNS)
  const cellWidth = (page.width - 2 * SIDE_INSET - (COLUMNS - 1) * GAP) / COLUMNS
  const room = cellWidth - 19
  const fontSize = baseFontSize * (widestWord > room ? clamp(room / widestWord, 0.75, 1) : 1)
  const titleHeight = fontSize * 1.45 * 2
  const cellHeight = cellWidth / 0.85
  if (page.height >= rows * cellHeight + (rows - 1) * GAP + 2 * SIDE_INSET) {
    return {
      compact: false,
      fontSize,
      titleHeight,
      imageSize: IMAGE,
      rowGap: GAP,
      inset: SIDE_INSET,
      cellHeight,
    }
  }

  const tight = { compact: true, fontSize, titleHeight: titleHeight + 10, inset: 8 }
  const usable = page.height - 2 * tight.inset
  const left = usable - rows * (tight.titleHeight + IMAGE)
  if (left >= 0) {
    const rowGap = rows > 1 ? Math.min(GAP, left / (rows - 1)) : 0
    return { ...tight, imageSize: IMAGE, rowGap, cellHeight: tight.titleHeight + IMAGE }
  }
  const rowHeight = usable / rows
  return {
    ...tight,
    imageSize: clamp(rowHeight - tight.titleHeight, SMALLEST_IMAGE, IMAGE),
    rowGap: 0,
    cellHeight: Math.max(rowHeight, tight.titleHeight + SMALLEST_IMAGE),
  }
}

function clamp(value: number, min: number, max: number): number {
  return Math.min(max, Math.max(min, value))
}
