/*
 * Turns the features of one layer into the parts of a shapefile: shapes, index, attribute table,
 * code page and, for a grid without a site calibration, a projection. Each feature is first
 * projected into the shared grid and its values are made into cells; column widths are settled
 * only once all rows are known. Features whose geometry is incomplete or can't be projected are
 * left out and counted, and so are values that had to be blanked or shortened. The loop gives way
 * to the page at intervals, which is also where an abort takes effect.
 */
import { shortened } from '../../app/fileNames.ts'
import { clamp, numberFromText, toAsciiNumberText } from '../../app/numbers.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { type GridConverter, gridConverterToGrid } from '../../geodesy/gridConverter.ts'
import {
  type DbfField,
  dbfColumnNames,
  dbfPieces,
  LONGEST_TEXT_BYTES,
  textFields,
} from '../../project/export/dbfTable.ts'
import { type ShapePoint, shapeFiles, utmPrjText } from '../../project/export/shapefile.ts'
import { attributeValue } from '../attributeValues.ts'
import type { GisFeature } from '../features.ts'
import {
  closedRing,
  type ExportField,
  FEATURES_AT_ONCE,
  type FeatureGroup,
  isComplete,
  turnedRing,
} from './featureGroups.ts'

type Pieces = Iterable<string | Uint8Array>

export interface LayerShapefile {
  /** None without a feature that has its geometry. */
  files: [ending: string, content: Pieces][]
  /** Features without a complete geometry, which are not in it. */
  leftOut: number
  /** Values that the table's columns could not take as they are. */
  changedValues: number
}

/** Features of one layer in the grid, which they share with all layers of an export. */
export async function layerShapefile(
  { type, fields, features }: FeatureGroup,
  grid: GridConverter,
  signal?: AbortSignal,
): Promise<LayerShapefile> {
  // Both lists grow together, because a shapefile joins shape and table row by their position
  // alone.
  const shapes: ShapePoint[][] = []
  const cells: Cell[][] = []
  for (const [index, feature] of features.entries()) {
    // Index 0 counts too, so a signal that is already aborted ends the export before any feature
    // is converted.
    if (index % FEATURES_AT_ONCE === 0) await letPageBreathe(signal)
    const shape = shapeOf(feature, grid)
    if (!shape) continue
    shapes.push(shape)
    const textOf = (field: ExportField) => attributeValue(feature.attributes, field)?.trim() ?? ''
    // The name comes first, so the value of field i stands at i + 1; `tableColumns` relies on
    // this.
    cells.push([textCell(feature.name), ...fields.map((field) => tableCell(field, textOf(field)))])
  }
  const leftOut = features.length - shapes.length
  if (shapes.length === 0) return { files: [], leftOut, changedValues: 0 }

  const { shp, shx } = shapeFiles(type, shapes)
  const columns = tableColumns(fields, cells)
  const files: LayerShapefile['files'] = [
    ['.shp', [shp]],
    ['.shx', [shx]],
    ['.dbf', dbfPieces(columns, cells, (index) => cells[index].map(({ text }) => text))],
    ['.cpg', ['UTF-8']],
  ]
  // No program knows the site's own grid.
  if (!grid.calibration?.has_h) files.push(['.prj', [utmPrjText(grid.zone)]])
  // Counts values, not features: a feature with two blanked values adds 2.
  return { files, leftOut, changedValues: cells.flat().filter(({ isChanged }) => isChanged).length }
}

/**
 * A timer lets the page draw and handle input in between, which awaiting a settled promise would
 * not. The signal is looked at afterwards, so that an abort made during the pause is noticed.
 */
async function letPageBreathe(signal: AbortSignal | undefined): Promise<void> {
  await new Promise((resolve) => setTimeout(resolve))
  signal?.throwIfAborted()
}

function shapeOf(feature: GisFeature, grid: GridConverter): ShapePoint[] | undefined {
  if (!isComplete(feature)) return undefined
  const toGrid = (place: LatLon): ShapePoint => {
    const { eastM, northM } = gridConverterToGrid(grid, place)
    return [eastM, northM]
  }
  const points = (feature.type === 'point' ? feature.places.slice(0, 1) : feature.places).map(toGrid)
  // One coordinate that is not finite drops the whole feature, since leaving out just that vertex
  // would change its shape.
  if (!points.flat().every(Number.isFinite)) return undefined
  // Places do not repeat a polygon's first vertex, while a shapefile wants its outer ring closed
  // and clockwise.
  return feature.type === 'polygon' ? turnedRing(closedRing(points), true) : points
}

/** A value as it stands in the table. */
interface Cell {
  text: string
  /** It is not all that was entered. */
  isChanged: boolean
}

/**
 * Widths in characters, as the table holds numbers as text: sign and decimal point take their
 * share.
 */
const WHOLE_PLACES = 18
const DECIMAL_PLACES = 19
const DECIMALS = 8

function tableColumns(fields: readonly ExportField[], rows: readonly Cell[][]): DbfField[] {
  // A field keeps its own name where it is called like the column of the features' names.
  const names = dbfColumnNames([...fields.map(({ name }) => name), 'Name'])
  // `width` is a lower bound: where `textFields` gives 12 and the layer allows 50, the column gets
  // 50, but never more than LONGEST_TEXT_BYTES.
  const column = (name: string, index: number, width: number): DbfField => {
    const [field] = textFields([{ name, values: rows.map((row) => row[index].text) }])
    return { ...field, length: Math.min(LONGEST_TEXT_BYTES, Math.max(field.length, width)) }
  }
  return [
    column(names[fields.length], 0, 40),
    ...fields.map(({ type, text_length }, index): DbfField => {
      const name = names[index]
      if (type === 'integer') return { name, type: 'N', length: WHOLE_PLACES }
      if (type === 'decimal') return { name, type: 'N', length: DECIMAL_PLACES, decimals: DECIMALS }
      if (type === 'checkbox') return { name, type: 'L', length: 1 }
      if (type === 'date') return { name, type: 'D', length: 8 }
      return column(name, index + 1, text_length)
    }),
  ]
}

function tableCell({ type }: ExportField, value: string): Cell {
  if (type === 'checkbox') return { text: value.toLowerCase() === 'true' ? 'T' : 'F', isChanged: false }
  if (type === 'date') return cellOrBlank(value, dateText(value))
  if (type === 'integer') return cellOrBlank(value, wholeText(value))
  if (type === 'decimal') return cellOrBlank(value, decimalText(value))
  return textCell(value)
}

/**
 * An undefined `text` means that the column can't take the value. "abc" in an integer field
 * becomes a blank that counts as changed; an empty value is blank without counting.
 */
function cellOrBlank(value: string, text: string | undefined): Cell {
  return { text: text ?? '', isChanged: value !== '' && text === undefined }
}

function textCell(value: string): Cell {
  const text = shortened(value, LONGEST_TEXT_BYTES)
  return { text, isChanged: text !== value }
}

/**
 * Gives the eight digits of a date column, with or without hyphens entered: "2024-05-17" becomes
 * "20240517".
 */
function dateText(value: string): string | undefined {
  return /^(\d{4})-?(\d\d)-?(\d\d)$/.exec(value)?.slice(1).join('')
}

/** The digits as they were entered: as a number, a long one would change its last ones. */
function wholeText(value: string): string | undefined {
  const text = toAsciiNumberText(value)
  // A sign uses up one of the 18 characters, so 18 digits fit without one and 17 with one.
  return /^[+-]?\d+$/.test(text) && text.length <= WHOLE_PLACES ? text : undefined
}

function decimalText(value: string): string | undefined {
  const number = numberFromText(value)
  // Below this bound the whole part has at most 18 digits, which fit the 19 characters even with a
  // minus sign.
  if (number === undefined || Math.abs(number) >= 1e18) return undefined
  const entered = toAsciiNumberText(value).split('.')[1]?.length ?? 0
  // What is left beside the whole part, its sign and the point. For -123456789012.5 the whole part
  // takes 13 characters, which leaves 5 decimals, and the text "-123456789012.50000" fills all 19.
  const fitting = DECIMAL_PLACES - number.toFixed(0).length - 1
  return number.toFixed(clamp(Math.max(DECIMALS, entered), 0, Math.max(0, fitting)))
}
