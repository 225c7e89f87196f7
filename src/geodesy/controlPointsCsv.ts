import { csvField, readCsvLines } from '../app/csv.ts'
import { newTimestampId } from '../app/ids.ts'
import { numberFromText, realText } from '../app/numbers.ts'
import { isMeasuredPlace, type SiteCalibrationPoint } from './siteCalibration.ts'

const HEADER = 'name,local_n,local_e,local_h,lat,lon,measured_h,use_h,use_v'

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

export function readControlPointsCsv(text: string): ControlPointsFile {
  const read: ControlPointsFile = { points: [], leftOut: 0 }
  for (const fields of readCsvLines(text)) {
    const numbers = fields.slice(1, 7).map(numberFromText)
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
      name: fields[0],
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
