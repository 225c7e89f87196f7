import { csvField, readCsvLines } from '../app/csv.ts'
import { newTimestampId } from '../app/ids.ts'
import { numberFromText, realText } from '../app/numbers.ts'
import type { SiteCalibrationPoint } from './siteCalibration.ts'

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

/** The points of a file; lines without a known and a measured place, such as the header, are passed over. */
export function readControlPointsCsv(text: string): SiteCalibrationPoint[] {
  const points: SiteCalibrationPoint[] = []
  for (const fields of readCsvLines(text)) {
    const [local_n, local_e, local_h, lat, lon, measured_h] = fields.slice(1, 7).map(numberFromText)
    if (local_n === undefined || local_e === undefined || lat === undefined || lon === undefined) continue
    points.push({
      id: newTimestampId(),
      name: fields[0],
      local_n,
      local_e,
      local_h: local_h ?? null,
      lat,
      lon,
      measured_h: measured_h ?? null,
      use_h: fields[7]?.trim() !== '0',
      use_v: fields[8]?.trim() !== '0',
    })
  }
  return points
}
