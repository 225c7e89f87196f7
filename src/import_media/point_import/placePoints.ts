import { type TextPair, tr } from '../../app/texts.ts'
import { isPosition, type LatLon } from '../../geodesy/coordinates.ts'
import { heightToElevation } from '../../geodesy/gridConverter.ts'
import { utmZoneLabel } from '../../geodesy/utm.ts'
import { buildCalculatedPointRow } from '../../project/calculatedPoints.ts'
import type { PointTableRow } from '../../project/pointRows.ts'
import { type ImportLog, skipRow } from './importLog.ts'
import { belongsToProject, distanceFromProject, type ImportTarget } from './importTarget.ts'
import { type PointFrame, placeInFrame } from './pointFrames.ts'

/** A point as a file gives it. */
export interface FilePoint
  extends Pick<PointTableRow, 'code' | 'description' | 'layer' | 'simulated' | 'orthometric_height'> {
  name: string
  /** Easting or longitude. */
  x: number
  /** Northing or latitude. */
  y: number
  /** In the height system of the file's coordinates; undefined when unknown. */
  heightM?: number
  /** The height is above the ellipsoid also where the site has elevations of its own. */
  isEllipsoidal?: boolean
  /** Number of the line, record or feature. */
  row: number
}

/** Where all heights are exactly 0, the file's program had none and the format has no word for that. */
export function dropFlatHeights(points: FilePoint[]): FilePoint[] {
  return points.some(({ heightM }) => heightM)
    ? points
    : points.map((point) => ({ ...point, heightM: undefined }))
}

/** What a file calls its rows. */
export const rowNames = {
  line: tr('Line', 'سطر'),
  record: tr('Record', 'رکورد'),
  feature: tr('Feature', 'عارضه'),
  point: tr('Point', 'نقطه'),
}

/** Turns the points of a file into rows to be stored; tells of those that lie nowhere, or far away. */
export function placePoints(
  points: readonly FilePoint[],
  frame: PointFrame,
  target: ImportTarget,
  log: ImportLog,
  { timeMs, rowName }: { timeMs: number; rowName: TextPair },
): PointTableRow[] {
  const rows: PointTableRow[] = []
  for (const point of points) {
    const placed = placedRow(point, frame, timeMs)
    if (isPosition(placed)) rows.push(placed)
    else {
      const { row, name, x, y } = point
      skipRow(
        log,
        tr(
          `${rowName.en} ${row} ("${name}"): ${x}, ${y} is no place on earth — skipped.`,
          `${rowName.fa} ${row} («${name}»): \u2066${x}, ${y}\u2069 جایی روی زمین نیست — رد شد.`,
        ),
      )
    }
  }
  if (rows.length > 0) {
    tellHeights(rows, frame, log)
    tellDistance(rows, target, log)
  }
  return rows
}

function placedRow(point: FilePoint, frame: PointFrame, timeMs: number): PointTableRow {
  const { grid, isInForce } = frame
  const { x, y, heightM, isEllipsoidal, row: _row, ...known } = point
  const common = { ...known, type: 'Import', stat: 'Imported' }
  if (!grid) {
    const altitude = heightM?.toFixed(6) ?? ''
    return { ...common, ...placeInFrame(frame, x, y), date: String(timeMs), altitude }
  }
  const elevationM =
    isEllipsoidal && heightM !== undefined
      ? heightToElevation(grid, { ...placeInFrame(frame, x, y), heightM })
      : heightM
  const gridPoint = { ...known, eastM: x, northM: y, elevationM, timeMs, hasPlace: !isInForce }
  return { ...common, ...buildCalculatedPointRow(grid, gridPoint, 'Import') }
}

function tellHeights(rows: readonly PointTableRow[], { grid }: PointFrame, log: ImportLog): void {
  if (grid) {
    const { en, fa } = grid.calibration ? siteGridName : tr(utmZoneLabel(grid.zone), utmZoneLabel(grid.zone))
    log.notes.push(tr(`Coordinates were read as ${en}.`, `مختصات به‌عنوان \u2068${fa}\u2069 خوانده شد.`))
  }
  const without = rows.filter(({ altitude, orthometric_height }) => !altitude && !orthometric_height).length
  if (without === rows.length) {
    log.notes.push(tr('The file holds no heights.', 'فایل ارتفاع ندارد.'))
    return
  }
  log.notes.push(
    grid?.calibration?.has_v
      ? tr("Heights were read as the site's elevations.", 'ارتفاع‌ها به‌عنوان ارتفاع کارگاه خوانده شدند.')
      : tr('Heights were stored as the file gives them.', 'ارتفاع‌ها همان‌طور که در فایل هستند ذخیره شدند.'),
  )
  if (without > 0) log.notes.push(tr(`Points without a height: ${without}.`, `نقاط بدون ارتفاع: ${without}.`))
}

const siteGridName = tr("the site's own grid", 'شبکه محلی کارگاه')

/** A wrong zone or swapped columns put points far away from the others. */
function tellDistance(rows: readonly PointTableRow[], target: ImportTarget, log: ImportLog): void {
  // One place for each twenty kilometres is enough.
  const places = new Map<string, { position: LatLon; count: number }>()
  for (const { latDeg, lonDeg } of rows) {
    const key = `${Math.round(latDeg * 5)} ${Math.round(lonDeg * 5)}`
    const known = places.get(key)
    if (known) known.count++
    else places.set(key, { position: { latDeg, lonDeg }, count: 1 })
  }
  const far = [...places.values()].filter(({ position }) => !belongsToProject(target, position))
  if (far.length === 0) return
  const count = far.reduce((sum, place) => sum + place.count, 0)
  const advice = tr(
    'Check the coordinate system and the order of the columns.',
    'سیستم مختصات و ترتیب ستون‌ها را بررسی کنید.',
  )
  if (target.places.length === 0) {
    const zone = target.utm ? utmZoneLabel(target.utm.zone) : ''
    log.warnings.push(
      tr(
        `Outside the project's zone ${zone}: ${count} of ${rows.length} points. ${advice.en}`,
        `بیرون از زون پروژه (\u2066${zone}\u2069): ${count} نقطه از ${rows.length}. ${advice.fa}`,
      ),
    )
    return
  }
  const farthestM = Math.max(...far.map(({ position }) => distanceFromProject(target, position)))
  const km = Math.round(farthestM / 1000)
  log.warnings.push(
    tr(
      `Up to ${km} km from the project's other points: ${count} of ${rows.length} points. ${advice.en}`,
      `تا ${km} کیلومتر دور از نقاط دیگر پروژه: ${count} نقطه از ${rows.length}. ${advice.fa}`,
    ),
  )
}
