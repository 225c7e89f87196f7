/*
 * Turns a GeoJSON text into named points and the frame their coordinates are in. The parsed
 * document is brought to one list of features, and each feature's geometry is flattened to
 * positions that share its attributes and row number. Features without usable positions are logged
 * and skipped, while a text that can't be parsed ends the import. Small helpers turn values of the
 * wrong type into empty ones, so the main loop needs no checks of its own.
 */
import { ExplainedError } from '../../app/failureReason.ts'
import { errorText } from '../../app/log.ts'
import { isObject } from '../../app/recordReader.ts'
import { tr } from '../../app/texts.ts'
import { declaredProjection } from '../../geodesy/declaredProjection.ts'
import { keyedRecordReader } from './attributeNames.ts'
import { type ImportLog, readHeight, skipRow } from './importLog.ts'
import { dropFlatHeights, type FilePoint } from './placePoints.ts'
import type { PointFrame } from './pointFrames.ts'

/** A feature collection, a lone feature or a bare geometry. */
export function readGeoJsonPoints(text: string, log: ImportLog): { points: FilePoint[]; frame: PointFrame } {
  const document = parseDocument(text)
  const features = document.type === 'FeatureCollection' ? list(document.features) : [document]
  const attributesOf = keyedRecordReader()
  const points: FilePoint[] = []
  for (const [index, feature] of features.entries()) {
    const row = index + 1
    const place = tr(`Feature ${row}`, `عارضه ${row}`)
    // An object of another type than "Feature" is taken as the geometry itself. An entry that is
    // no object becomes an empty record, yields no positions and is skipped below.
    const { geometry, properties, id } =
      isObject(feature) && feature.type !== 'Feature' ? { geometry: feature } : object(feature)
    const positions = geometryPointPositions(geometry)
    if (positions.length === 0) {
      skipRow(
        log,
        tr(
          `${place.en}: no importable point geometry — skipped.`,
          `${place.fa}: هندسه نقطه‌ای برای ورود ندارد — رد شد.`,
        ),
      )
      continue
    }
    const { height, name, ...attributes } = attributesOf(propertyTexts(properties))
    // A number 0 as id still counts, since `valueText` makes it the text "0".
    const known = name || valueText(id) || `GEOJSON${row}`
    // One height other than zero among the positions is enough to ignore the attribute. With
    // [51.4, 35.7, 0] and the height "1200", the point gets 1200, not 0.
    const attributeHeightM = positions.some(([, , z]) => z) ? undefined : readHeight(log, place, height)
    for (const [number, [x, y, z]] of positions.entries()) {
      points.push({
        ...attributes,
        name: positions.length === 1 ? known : `${known}-${number + 1}`,
        x: coordinate(x),
        y: coordinate(y),
        heightM: attributeHeightM ?? (typeof z === 'number' ? z : undefined),
        row,
      })
    }
  }
  return { points: dropFlatHeights(points), frame: declaredFrame(document.crs) }
}

function parseDocument(text: string): Record<string, unknown> {
  // Stays the reason for valid JSON that is no object with a `type`; a syntax error replaces it.
  let reason = 'no features'
  try {
    const document: unknown = JSON.parse(text)
    if (isObject(document) && typeof document.type === 'string') return document
  } catch (error) {
    reason = errorText(error)
  }
  throw new ExplainedError(
    tr(`Could not parse GeoJSON: ${reason}`, `خواندن GeoJSON ممکن نشد: \u2068${reason}\u2069`),
  )
}

/** Today's standard knows WGS 84 only; older files and most programs name other systems. */
function declaredFrame(crs: unknown): PointFrame {
  const name = object(object(crs).properties).name
  return typeof name === 'string' ? { projection: declaredProjection(name) } : {}
}

type Position = readonly unknown[]

/** The positions that a geometry yields; a ring repeats its first one at its end. */
function geometryPointPositions(geometry: unknown): Position[] {
  const { type, coordinates } = object(geometry)
  const positions = (value: unknown) => list(value).filter((item) => Array.isArray(item)) as Position[]
  switch (type) {
    case 'Point':
      return Array.isArray(coordinates) && coordinates.length > 0 ? [coordinates] : []
    case 'MultiPoint':
    case 'LineString':
      return positions(coordinates)
    case 'Polygon':
      // Joins the rings, holes included, into one list.
      return list(coordinates).flatMap(positions)
    default:
      return []
  }
}

/**
 * Numbers in quotes are not converted: "51.4" gives NaN, too.
 */
function coordinate(value: unknown): number {
  return typeof value === 'number' ? value : Number.NaN
}

function list(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : []
}

function object(value: unknown): Record<string, unknown> {
  return isObject(value) ? value : {}
}

function propertyTexts(properties: unknown): Record<string, string> {
  return Object.fromEntries(Object.entries(object(properties)).map(([key, value]) => [key, valueText(value)]))
}

function valueText(value: unknown): string {
  return value === null || value === undefined || typeof value === 'object' ? '' : String(value).trim()
}
