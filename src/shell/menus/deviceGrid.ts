import { clamp } from '../../app/numbers.ts'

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
const NARROWEST_GAP = 6
const SMALLEST_IMAGE = 34
/** What a compact tile needs besides its image and title. */
const TILE_FRAME = 12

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
  const image = 0.57 * cellWidth
  const normal = { imageSize: image, rowGap: GAP, cellHeight: cellWidth / 0.85 }
  if (page.height >= rows * normal.cellHeight + (rows - 1) * GAP + 2 * SIDE_INSET) {
    return { ...normal, compact: false, fontSize, titleHeight, inset: SIDE_INSET }
  }

  const tight = { compact: true, fontSize, titleHeight, inset: 8 }
  const besideImage = titleHeight + TILE_FRAME
  const usable = page.height - 2 * tight.inset
  const rowGap = (usable - rows * (besideImage + image)) / (rows - 1)
  if (rowGap >= NARROWEST_GAP) {
    return { ...tight, imageSize: image, rowGap: Math.min(GAP, rowGap), cellHeight: besideImage + image }
  }
  const rowHeight = (usable - (rows - 1) * NARROWEST_GAP) / rows
  const imageSize = clamp(rowHeight - besideImage, SMALLEST_IMAGE, image)
  return { ...tight, imageSize, rowGap: NARROWEST_GAP, cellHeight: besideImage + imageSize }
}
