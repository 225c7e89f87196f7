import { csvField, readCsvLines } from '../app/csv.ts'
import { newTimestampId } from '../app/ids.ts'
import { numberFromText, readTypedCoordinate, realText } from '../app/numbers.ts'
import { isMeasuredPlace, type SiteCalibrationPoint } from './siteCalibration.ts'

const HEADER = 'name,local_n,local_e,local_h,lat,lon,measured_h,use_h,use_v'
const columns = HEADER.split(',')

export const CONTROL_POINTS_FILE_NAME = 'localization_points.csv'

/** One line for each point behind the header; an unknown height is an empty field. */
export function controlPointsCsv(points: readonly SiteCalibrationPoint[]): string {
  const height = (value: number | null) => (value === null ? '' : realText(value))
  const lines = points.map((point) =>
    [
      csvField(point.name),
      realText(point.local_n),
      realText(point.local_e),
      height(point.local_h),
      realText(point.lat),
      realText(point.lon),
      height(point.measured_h),
      point.use_h ? '1' : '0',
      point.use_v ? '1' : '0',
    ].join(','),
  )
  return [HEADER, ...lines, ''].join('\n')
}

/** What a file of control points holds. */
export interface ControlPointsFile {
  points: SiteCalibrationPoint[]
  /** How many lines have numbers, but no known or no measured place. */
  leftOut: number
}

/** By the names of its columns, or in our own order; also as a spreadsheet saves it where the decimal sign is a comma. */
export function readControlPointsCsv(text: string): ControlPointsFile {
  const read: ControlPointsFile = { points: [], leftOut: 0 }
  const delimiter = delimiterOf(text)
  // Between commas, "1,200" may be 1200 as well as 1.2.
  const numberOf = delimiter === ',' ? readTypedCoordinate : numberFromText
  let order = [...columns.keys()]
  for (const cells of readCsvLines(text, delimiter)) {
    const names = cells.map((cell) => cell.trim().toLowerCase())
    if (names.includes('local_n') && names.includes('local_e')) {
      order = columns.map((column) => names.indexOf(column))
      continue
    }
    const fields = order.map((index) => cells[index])
    const numbers = fields.slice(1, 7).map((field = '') => numberOf(field) ?? undefined)
    const [local_n, local_e, local_h, latDeg, lonDeg, measured_h] = numbers
    const isPair =
      local_n !== undefined && local_e !== undefined && latDeg !== undefined && lonDeg !== undefined
    if (!isPair || !isMeasuredPlace({ latDeg, lonDeg })) {
      // Headers and remarks are no points.
      if (numbers.some((number) => number !== undefined)) read.leftOut++
      continue
    }
    read.points.push({
      id: newTimestampId(),
      name: fields[0] ?? '',
      local_n,
      local_e,
      local_h: local_h ?? null,
      lat: latDeg,
      lon: lonDeg,
      measured_h: measured_h ?? null,
      use_h: fields[7]?.trim() !== '0',
      use_v: fields[8]?.trim() !== '0',
    })
  }
  return read
}

/** The most frequent one of the first line. */
function delimiterOf(text: string): string {
  const [line] = text.trimStart().split(/[\r\n]/, 1)
  const count = (delimiter: string) => line.split(delimiter).length
  return [',', ';', '\t'].reduce((best, next) => (count(next) > count(best) ? next : best))
}
