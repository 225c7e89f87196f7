import type { SqlStatement, SqlValue } from '../../engine/database.ts'
import { clockPart, datePart } from '../app/dates.ts'
import { isPosition, type LatLon } from '../geodesy/coordinates.ts'

/**
 * Columns of the Point table that hold text. Numbers lie there with all the decimals that were stored, so the
 * millimetres of a height survive every list and export; only screens and file formats round them.
 * `altitude` is the height above the ellipsoid, `orthometric_height` the one above the geoid, `prms` the
 * vertical RMS, `stat` the solution ("FIXED") and `local_*` the grid coordinates a point was entered with.
 */
export const pointTextColumns = [
  'code',
  'name',
  'date',
  'pdop',
  'hdop',
  'hrms',
  'prms',
  'satellite_number',
  'altitude',
  'antenna_height',
  'age',
  'stat',
  'type',
  'base_lat',
  'base_lon',
  'base_alt',
  'sats_in_view',
  'vdop',
  'geoid_height',
  'orthometric_height',
  'description',
  'local_e',
  'local_n',
  'local_z',
  'scale_factor',
  'elevation_mask',
  'correction_source',
  'layer',
] as const

export type PointTextColumn = (typeof pointTextColumns)[number]

/** A point to be stored: its place, its type, and the texts that are known. */
export interface PointTableRow extends LatLon, Partial<Record<PointTextColumn, string>> {
  /** How the point came about: "SURVEY", "AUTO", "CONTROL", "STAKEOUT", "GIS", "COGO", "MANUAL", "IMPORT"… */
  type: string
  /** Made by the demo receiver, not measured. */
  simulated?: boolean
}

/** A point as it is stored. Its place is NaN when the file holds none. */
export interface ProjectPointRow extends LatLon, Record<PointTextColumn, string> {
  id: number
  simulated: boolean
}

/** All columns but the id. */
export const pointTableColumns = `geometry, simulated, ${pointTextColumns.join(', ')}`

/** The insert of any number of points; throws for a point without a place on earth. */
export function insertPointsStatement(
  points: readonly PointTableRow[],
  { table = 'Point', columns = pointTextColumns as readonly PointTextColumn[] } = {},
): SqlStatement {
  return {
    sql: `INSERT INTO ${table} (geometry, simulated, ${columns.join(', ')})
VALUES (MakePoint(?, ?, 4326), ?${', ?'.repeat(columns.length)})`,
    rows: points.map((point) => {
      if (!isPosition(point)) throw new RangeError(`the point "${point.name ?? ''}" has no valid position`)
      const texts = columns.map((column) =>
        column === 'date' ? formatPointDate(point.date ?? '') : (point[column] ?? ''),
      )
      return [point.lonDeg, point.latDeg, point.simulated ? 'YES' : '', ...texts]
    }),
  }
}

/** Reads the rows behind an id, in id order, at most as many as the second value says. */
export const pointBlockSql = `SELECT id, X(geometry), Y(geometry), simulated, ${pointTextColumns.join(', ')}
FROM Point WHERE id > ? ORDER BY id LIMIT ?`

const emptyPoint = {
  id: 0,
  lonDeg: Number.NaN,
  latDeg: Number.NaN,
  simulated: false,
  ...Object.fromEntries(pointTextColumns.map((column) => [column, ''])),
} as ProjectPointRow

export function projectPointFromRow(row: SqlValue[]): ProjectPointRow {
  const [id, lon, lat, simulated] = row
  // Filling a copy is several times quicker than adding one property after the other.
  const point = { ...emptyPoint }
  point.id = Number(id)
  if (typeof lon === 'number') point.lonDeg = lon
  if (typeof lat === 'number') point.latDeg = lat
  point.simulated = parseFlagText(simulated)
  for (let index = 0; index < pointTextColumns.length; index++) {
    point[pointTextColumns[index]] = storedText(row[index + 4])
  }
  return point
}

export function storedText(value: SqlValue | undefined): string {
  return value === null || value === undefined ? '' : String(value)
}

/** Milliseconds since 1970 become "2024-03-05 09:07:02" in local time; any other text stays as it is. */
export function formatPointDate(text: string): string {
  const date = new Date(/^\s*[+-]?\d+\s*$/.test(text) ? Number(text) : Number.NaN)
  if (Number.isNaN(date.getTime())) return text
  return `${datePart(date, '-')} ${clockPart(date, ':')}`
}

export function parseFlagText(value: SqlValue): boolean {
  if (typeof value === 'number') return value !== 0
  return ['YES', 'TRUE', '1'].includes(storedText(value).trim().toUpperCase())
}
