import { type TextPair, tr } from '../../app/texts.ts'
import { isPosition, type LatLon } from '../../geodesy/coordinates.ts'
import { heightToElevation } from '../../geodesy/gridConverter.ts'
import { utmZoneLabel } from '../../geodesy/utm.ts'
import { buildCalculatedPointRow } from '../../project/calculatedPoints.ts'
import { formatPointDate, type PointTableRow } from '../../project/pointRows.ts'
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

/** So many points at once are turned into rows, sent to the engine and stored. */
const BLOCK_SIZE = 5000

/** What the report says of all points together. */
interface Placed {
  count: number
  withoutHeight: number
  /** Points whose name another one had already. */
  equalNames: number
  names: Set<string>
  /** One for each twenty kilometres, with the number of points there. */
  places: Map<string, { position: LatLon; count: number }>
}

/**
 * Turns the points of a file into rows to be stored, in blocks. Tells of those that lie nowhere, and at the end of
 * heights and of points far away.
 */
export function* placePoints(
  points: readonly FilePoint[],
  frame: PointFrame,
  target: ImportTarget,
  log: ImportLog,
  { timeMs, rowName }: { timeMs: number; rowName: TextPair },
): Generator<PointTableRow[]> {
  const date = formatPointDate(String(timeMs))
  const placed: Placed = {
    count: 0,
    withoutHeight: 0,
    equalNames: 0,
    names: new Set(target.names),
    places: new Map(),
  }
  for (let start = 0; start < points.length; start += BLOCK_SIZE) {
    const rows: PointTableRow[] = []
    for (const point of points.slice(start, start + BLOCK_SIZE)) {
      const row = placedRow(point, frame, date)
      if (isPosition(row)) {
        rows.push(row)
        addPlaced(placed, row)
      } else tellNoPlace(point, rowName, log)
    }
    if (rows.length > 0) yield rows
  }
  if (placed.count === 0) return
  const isSiteElevation = frame.grid?.calibration?.has_v && !points[0].isEllipsoidal
  tellFrame(frame, log)
  tellHeights(placed, isSiteElevation ?? false, log)
  if (placed.equalNames > 0) {
    log.notes.push(
      tr(
        `Points with a name that another one has too: ${placed.equalNames}.`,
        `نقاطی که نقطه دیگری هم نام آن‌ها را دارد: ${placed.equalNames}.`,
      ),
    )
  }
  tellDistance(placed, target, log)
}

function addPlaced(
  placed: Placed,
  { name, latDeg, lonDeg, altitude, orthometric_height }: PointTableRow,
): void {
  placed.count++
  if (name && placed.names.has(name)) placed.equalNames++
  else if (name) placed.names.add(name)
  if (!altitude && !orthometric_height) placed.withoutHeight++
  const key = `${Math.round(latDeg * 5)} ${Math.round(lonDeg * 5)}`
  const known = placed.places.get(key)
  if (known) known.count++
  else placed.places.set(key, { position: { latDeg, lonDeg }, count: 1 })
}

function tellNoPlace({ row, name, x, y }: FilePoint, rowName: TextPair, log: ImportLog): void {
  skipRow(
    log,
    tr(
      `${rowName.en} ${row} ("${name}"): ${x}, ${y} is no place on earth — skipped.`,
      `${rowName.fa} ${row} («\u2068${name}\u2069»): \u2066${x}, ${y}\u2069 جایی روی زمین نیست — رد شد.`,
    ),
  )
}

function placedRow(point: FilePoint, frame: PointFrame, date: string): PointTableRow {
  const { grid, isInForce } = frame
  const { x, y, heightM, isEllipsoidal, row: _row, ...known } = point
  const common = { ...known, type: 'Import', stat: 'Imported', date }
  if (!grid) {
    const altitude = heightM?.toFixed(6) ?? ''
    return { ...common, ...placeInFrame(frame, x, y), altitude }
  }
  const elevationM =
    isEllipsoidal && heightM !== undefined
      ? heightToElevation(grid, { ...placeInFrame(frame, x, y), heightM })
      : heightM
  const gridPoint = { ...known, eastM: x, northM: y, elevationM, timeMs: 0, hasPlace: !isInForce }
  return { ...buildCalculatedPointRow(grid, gridPoint, 'Import'), ...common }
}

function tellFrame({ grid }: PointFrame, log: ImportLog): void {
  if (!grid) return
  const { en, fa } = grid.calibration ? siteGridName : tr(utmZoneLabel(grid.zone), utmZoneLabel(grid.zone))
  log.notes.push(tr(`Coordinates were read as ${en}.`, `مختصات به‌عنوان \u2068${fa}\u2069 خوانده شد.`))
}

const siteGridName = tr("the site's own grid", 'شبکه محلی کارگاه')

function tellHeights({ count, withoutHeight }: Placed, isSiteElevation: boolean, log: ImportLog): void {
  if (withoutHeight === count) {
    log.notes.push(tr('The file holds no heights.', 'فایل ارتفاع ندارد.'))
    return
  }
  log.notes.push(
    isSiteElevation
      ? tr("Heights were read as the site's elevations.", 'ارتفاع‌ها به‌عنوان ارتفاع کارگاه خوانده شدند.')
      : tr('Heights were stored as the file gives them.', 'ارتفاع‌ها همان‌طور که در فایل هستند ذخیره شدند.'),
  )
  if (withoutHeight > 0) {
    log.notes.push(tr(`Points without a height: ${withoutHeight}.`, `نقاط بدون ارتفاع: ${withoutHeight}.`))
  }
}

/** A wrong zone or swapped columns put points far away from the others. */
function tellDistance({ count: total, places }: Placed, target: ImportTarget, log: ImportLog): void {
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
        `Outside the project's zone ${zone}: ${count} of ${total} points. ${advice.en}`,
        `بیرون از زون پروژه (\u2066${zone}\u2069): ${count} نقطه از ${total}. ${advice.fa}`,
      ),
    )
    return
  }
  const farthestM = Math.max(...far.map(({ position }) => distanceFromProject(target, position)))
  const km = Math.round(farthestM / 1000)
  log.warnings.push(
    tr(
      `Up to ${km} km from the project's other points: ${count} of ${total} points. ${advice.en}`,
      `تا ${km} کیلومتر دور از نقاط دیگر پروژه: ${count} نقطه از ${total}. ${advice.fa}`,
    ),
  )
}
