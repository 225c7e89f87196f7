import { isPosition } from '../../geodesy/coordinates.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import { attributes, columnsOf, meansAttribute } from './attributeNames.ts'
import { cellNumber, decimalSigns, isNumberCell } from './columnNumbers.ts'
import type { ImportTarget } from './importTarget.ts'
import {
  fitsProject,
  frameOfSystem,
  hasSystem,
  type ImportCoordinateSystem,
  importCoordinateSystems,
  type PointFrame,
  placeInFrame,
} from './pointFrames.ts'
import type { ParsedPointTable } from './pointTable.ts'

/** Indexes of the columns; -1: none. */
export interface ImportColumnMap {
  nameColumn: number
  /** Easting or longitude. */
  xColumn: number
  /** Northing or latitude. */
  yColumn: number
  /** Not every file has heights. */
  zColumn: number
}

/** How a table of points is to be read. */
export interface TableReading {
  columns: ImportColumnMap
  system: ImportCoordinateSystem
}

export function columnMapIsDistinct({ nameColumn, xColumn, yColumn, zColumn }: ImportColumnMap): boolean {
  const mapped = [nameColumn, xColumn, yColumn, zColumn].filter((column) => column >= 0)
  return new Set(mapped).size === mapped.length
}

export function columnMapIsComplete({ nameColumn, xColumn, yColumn }: ImportColumnMap): boolean {
  return nameColumn >= 0 && xColumn >= 0 && yColumn >= 0
}

/** By the names of the columns; what they don't tell is expected in the order name, X, Y, Z. */
export function autoMapImportColumns({ header, rows, hasHeader }: ParsedPointTable): ImportColumnMap {
  const first = (...attributes: Parameters<typeof meansAttribute>[1][]) =>
    columnsOf(header, ...attributes)[0] ?? -1
  const axes = ['x', 'y'].map((axis) => header.findIndex((name) => name.toLowerCase() === axis))
  // In "N, X, Y, Z" the first one is the number of the point.
  const isNumbered = !axes.includes(-1) && axes.includes(first('east')) !== axes.includes(first('north'))
  const [east, north] = isNumbered ? axes : [first('east'), first('north')]
  const hasGrid = east >= 0 && north >= 0
  const columns: ImportColumnMap = {
    nameColumn: first('name', 'number'),
    xColumn: hasGrid ? east : first('longitude', 'east'),
    yColumn: hasGrid ? north : first('latitude', 'north'),
    zColumn: first('height'),
  }
  const holdsNumbers = (column: number) => {
    const cells = rows.slice(0, SAMPLE_ROWS).flatMap((row) => row[column] || [])
    // Some codes are numbers, some heights are missing.
    return !meansOther(header[column] ?? '') && cells.filter(isNumberCell).length > cells.length / 2
  }
  // Where nothing has a name, a date or a code may stand before the coordinates.
  const start = hasHeader
    ? 1
    : Math.max(
        1,
        header.findIndex((_, column) => column > 0 && holdsNumbers(column)),
      )
  const places = [0, start, start + 1, start + 2]
  const roles = Object.keys(columns) as (keyof ImportColumnMap)[]
  for (const [index, role] of roles.entries()) {
    const place = places[index]
    const isFree = place < header.length && !Object.values(columns).includes(place)
    if (columns[role] < 0 && isFree && (role === 'nameColumn' || holdsNumbers(place))) columns[role] = place
  }
  return columns
}

/** Codes and layers are often numbers, and a height is no longitude. A "level" may be a layer as well as a height. */
function meansOther(header: string): boolean {
  return !/^level$/i.test(header) && othersThanHeight.some((attribute) => meansAttribute(header, attribute))
}

const othersThanHeight = attributes.filter((attribute) => !/^(height|ellipsoidHeight)$/.test(attribute))

const SAMPLE_ROWS = 20

/**
 * The columns and the system to begin with: those that put the points where the project is, else the project's grid.
 * A table with longitudes and latitudes beside its grid coordinates tells itself in which grid they are.
 */
export function suggestTableReading(
  table: ParsedPointTable,
  target: ImportTarget,
  { isPlainUtm }: { isPlainUtm: boolean },
): TableReading {
  const columns = autoMapImportColumns(table)
  const { header } = table
  const rows = table.rows.slice(0, SAMPLE_ROWS)
  const [longitude = -1] = columnsOf(header, 'longitude')
  const [latitude = -1] = columnsOf(header, 'latitude')
  const hasDegrees = longitude >= 0 && latitude >= 0
  const inDegrees = { ...columns, xColumn: longitude, yColumn: latitude }
  const swapped = { ...columns, xColumn: columns.yColumn, yColumn: columns.xColumn }
  // Our exports have the site's own coordinates in columns of these names, plain UTM in the others.
  const isSite = /^el$/i.test(header[columns.xColumn] ?? '') && target.site !== undefined
  const usual: ImportCoordinateSystem = isSite || (target.isSiteApplied && !isPlainUtm) ? 'local' : 'utm'
  const systems = [...new Set([usual, ...importCoordinateSystems])].filter((each) => hasSystem(each, target))

  if (hasDegrees && columns.xColumn !== longitude) {
    const known = tableCoordinates(rows, inDegrees)
    const readings = [columns, swapped].flatMap((map) => {
      const coordinates = tableCoordinates(rows, map)
      return systems
        .filter((system) => system !== 'wgs84')
        .map((system) => {
          const frame = frameOfSystem(system, target)
          return { columns: map, system, offM: meanOffset(known, coordinates, frame) }
        })
    })
    const best = readings.sort((a, b) => a.offM - b.offM)[0]
    return best?.offM < SAME_PLACE_M
      ? { columns: best.columns, system: best.system }
      : { columns: inDegrees, system: 'wgs84' }
  }

  const first: TableReading = { columns, system: hasDegrees ? 'wgs84' : usual }
  const others = [columns, swapped].flatMap((map) => systems.map((system) => ({ columns: map, system })))
  const fits = (reading: TableReading) =>
    hasSystem(reading.system, target) &&
    fitsProject(frameOfSystem(reading.system, target), tableCoordinates(rows, reading.columns), target)
  return [first, ...others].find(fits) ?? first
}

/** Columns with few decimals may name the same place so far apart. */
const SAME_PLACE_M = 100

/** NaN where a row holds no number. */
export function tableCoordinates(
  rows: ParsedPointTable['rows'],
  { xColumn, yColumn }: ImportColumnMap,
): { x: number; y: number }[] {
  const [xSign, ySign] = decimalSigns(rows, [xColumn, yColumn])
  return rows.map((cells) => ({
    x: cellNumber(cells[xColumn] ?? '', xSign) ?? Number.NaN,
    y: cellNumber(cells[yColumn] ?? '', ySign) ?? Number.NaN,
  }))
}

/** How far the grid coordinates lie from the longitudes and latitudes of the same rows; infinite for none. */
function meanOffset(
  known: readonly { x: number; y: number }[],
  coordinates: readonly { x: number; y: number }[],
  frame: PointFrame,
): number {
  const offsets = coordinates.flatMap(({ x, y }, index) => {
    const here = placeInFrame(frame, x, y)
    const there = placeInFrame({}, known[index].x, known[index].y)
    return isPosition(here) && isPosition(there) ? distanceMeters(here, there) : []
  })
  return offsets.length === 0 ? Infinity : offsets.reduce((sum, offM) => sum + offM, 0) / offsets.length
}
