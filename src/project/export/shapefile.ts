import { ExplainedError } from '../../app/failureReason.ts'
import { type TextPair, tr } from '../../app/texts.ts'
import { isPosition, type LatLon } from '../../geodesy/coordinates.ts'
import type { UtmDefinition } from '../../geodesy/utm.ts'

/** WGS 84 in degrees, as shapefiles name it in their .prj. */
export const wgs84PrjText =
  'GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",SPHEROID["WGS_1984",6378137.0,298.257223563]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]]'

/** A zone of UTM on WGS 84 for a .prj. */
export function utmPrjText({ zone, south }: UtmDefinition): string {
  const parameters = {
    False_Easting: '500000.0',
    False_Northing: south ? '10000000.0' : '0.0',
    Central_Meridian: (zone * 6 - 183).toFixed(1),
    Scale_Factor: '0.9996',
    Latitude_Of_Origin: '0.0',
  }
  const list = Object.entries(parameters).map(([name, value]) => `PARAMETER["${name}",${value}]`)
  return `PROJCS["WGS_1984_UTM_Zone_${zone}${south ? 'S' : 'N'}",${wgs84PrjText},PROJECTION["Transverse_Mercator"],${list.join(',')},UNIT["Meter",1.0]]`
}

const HEADER_BYTES = 100
const POINT_BYTES = 20
const NULL_BYTES = 4

/** The numbers that the format has for kinds of shapes. */
const shapeTypes = { point: 1, polyline: 3, polygon: 5 } as const
export type ShapeKind = keyof typeof shapeTypes

/** In the coordinates of the file: easting and northing, or longitude and latitude. */
export type ShapePoint = readonly [x: number, y: number]

/** The .shp and .shx files of points on WGS 84. A point without a place becomes a null shape. */
export function pointShapes(points: readonly LatLon[]): { shp: Uint8Array; shx: Uint8Array } {
  return shapeFiles(
    'point',
    points.map((point) => (isPosition(point) ? [[point.lonDeg, point.latDeg]] : [])),
  )
}

/**
 * The .shp and .shx files of shapes of one part each; one without a point becomes a null shape. The ring of a polygon
 * runs clockwise and ends with its first point.
 */
export function shapeFiles(
  kind: ShapeKind,
  shapes: readonly (readonly ShapePoint[])[],
): { shp: Uint8Array; shx: Uint8Array } {
  const lengths = shapes.map((points) => contentBytes(kind, points.length))
  const shpBytes = lengths.reduce((sum, length) => sum + 8 + length, HEADER_BYTES)
  const shp = new DataView(new ArrayBuffer(shpBytes))
  const shx = new DataView(new ArrayBuffer(HEADER_BYTES + shapes.length * 8))
  const extent = emptyBox()
  let offset = HEADER_BYTES
  for (const [index, points] of shapes.entries()) {
    const length = lengths[index]
    // Lengths and places count words of 16 bits, in the other byte order than the coordinates.
    shx.setInt32(HEADER_BYTES + index * 8, offset / 2)
    shx.setInt32(HEADER_BYTES + index * 8 + 4, length / 2)
    shp.setInt32(offset, index + 1)
    shp.setInt32(offset + 4, length / 2)
    offset += 8
    if (points.length > 0) writeShape(shp, offset, kind, points)
    for (const point of points) widen(extent, point)
    offset += length
  }
  for (const view of [shp, shx]) writeHeader(view, kind, extent)
  return { shp: new Uint8Array(shp.buffer), shx: new Uint8Array(shx.buffer) }
}

function contentBytes(kind: ShapeKind, pointCount: number): number {
  if (pointCount === 0) return NULL_BYTES
  return kind === 'point' ? POINT_BYTES : 48 + pointCount * 16
}

function writeShape(view: DataView, start: number, kind: ShapeKind, points: readonly ShapePoint[]): void {
  view.setInt32(start, shapeTypes[kind], true)
  let offset = start + 4
  if (kind !== 'point') {
    const box = emptyBox()
    for (const point of points) widen(box, point)
    writeNumbers(view, offset, box)
    view.setInt32(offset + 32, 1, true)
    view.setInt32(offset + 36, points.length, true)
    // The one part begins with point 0.
    offset += 44
  }
  for (const [index, point] of points.entries()) writeNumbers(view, offset + index * 16, point)
}

function writeNumbers(view: DataView, offset: number, numbers: readonly number[]): void {
  for (const [index, value] of numbers.entries()) view.setFloat64(offset + index * 8, value, true)
}

const emptyBox = () => [Infinity, Infinity, -Infinity, -Infinity]

function widen(box: number[], [x, y]: ShapePoint): void {
  box[0] = Math.min(box[0], x)
  box[1] = Math.min(box[1], y)
  box[2] = Math.max(box[2], x)
  box[3] = Math.max(box[3], y)
}

function writeHeader(view: DataView, kind: ShapeKind, extent: readonly number[]): void {
  view.setInt32(0, 9994)
  view.setInt32(24, view.byteLength / 2)
  view.setInt32(28, 1000, true)
  view.setInt32(32, shapeTypes[kind], true)
  if (extent[0] <= extent[2]) writeNumbers(view, 36, extent)
}

/** Why a shapefile can't be read: it is damaged, or only a part of it is there. */
export class ShapefileDataError extends ExplainedError {
  constructor(file: '.shp' | '.shx', { en, fa }: TextPair) {
    super(tr(`The ${file} cannot be read: ${en}`, `فایل \u2066${file}\u2069 خوانده نشد: ${fa}`))
  }
}

/** A point in the file's own coordinates; what has no place on a map, and what is no point. */
export type ShapeRecord =
  { kind: 'point'; x: number; y: number; z?: number } | { kind: 'empty' } | { kind: 'other' }

/** The records in the order of the index, each read where the index says. */
export function readShapes(shp: Uint8Array, shx: Uint8Array): ShapeRecord[] {
  const [shapes, index] = [shp, shx].map(
    ({ buffer, byteOffset, byteLength }) => new DataView(buffer, byteOffset, byteLength),
  )
  checkHeader('.shp', shapes)
  checkHeader('.shx', index)
  const records: ShapeRecord[] = []
  for (let entry = HEADER_BYTES; entry + 8 <= index.byteLength; entry += 8) {
    const start = index.getInt32(entry) * 2 + 8
    const end = start + index.getInt32(entry + 4) * 2
    if (start < HEADER_BYTES + 8 || end < start + 4 || end > shapes.byteLength) {
      const number = records.length + 1
      throw new ShapefileDataError(
        '.shp',
        tr(`record ${number} lies beyond its end`, `رکورد ${number} بیرون از آن است`),
      )
    }
    records.push(readShape(shapes, start, end))
  }
  return records
}

function checkHeader(file: '.shp' | '.shx', view: DataView): void {
  const code = view.byteLength < HEADER_BYTES ? 0 : view.getInt32(0)
  if (code !== 9994) {
    throw new ShapefileDataError(
      file,
      tr(`wrong magic number, expected 9994, got ${code}`, `این شیپ‌فایل نیست (\u20669994, ${code}\u2069)`),
    )
  }
  const version = view.getInt32(28, true)
  if (version !== 1000) {
    throw new ShapefileDataError(
      file,
      tr(`wrong version, expected 1000, got ${version}`, `نسخه ناشناخته (\u20661000, ${version}\u2069)`),
    )
  }
  if (view.getInt32(24) * 2 > view.byteLength) {
    throw new ShapefileDataError(file, tr('it is incomplete', 'ناقص است'))
  }
}

/** Without heights, with measures, with heights and measures. */
const POINT_TYPES = [1, 21, 11]
/** Stands for "none" in the format, as does anything below. */
const NO_VALUE = -1e38

function readShape(view: DataView, start: number, end: number): ShapeRecord {
  const type = view.getInt32(start, true)
  if (type === 0) return { kind: 'empty' }
  if (!POINT_TYPES.includes(type) || end < start + POINT_BYTES) return { kind: 'other' }
  const z = type === 11 && end >= start + 28 ? view.getFloat64(start + 20, true) : Number.NaN
  return {
    kind: 'point',
    x: view.getFloat64(start + 4, true),
    y: view.getFloat64(start + 12, true),
    z: z > NO_VALUE ? z : undefined,
  }
}
