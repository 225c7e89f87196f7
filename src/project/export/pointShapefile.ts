import { isPosition, type LatLon } from '../../geodesy/coordinates.ts'

/** WGS 84 in degrees, as shapefiles name it in their .prj. */
export const wgs84PrjText =
  'GEOGCS["GCS_WGS_1984",DATUM["D_WGS_1984",SPHEROID["WGS_1984",6378137.0,298.257223563]],PRIMEM["Greenwich",0.0],UNIT["Degree",0.0174532925199433]]'

const HEADER_BYTES = 100
const POINT_BYTES = 20
const NULL_BYTES = 4

/** The .shp and .shx files of points on WGS 84. A point without a place becomes a null shape. */
export function pointShapes(points: readonly LatLon[]): { shp: Uint8Array; shx: Uint8Array } {
  const placed = points.filter(isPosition)
  const contentBytes = placed.length * POINT_BYTES + (points.length - placed.length) * NULL_BYTES
  const shp = new DataView(new ArrayBuffer(HEADER_BYTES + points.length * 8 + contentBytes))
  const shx = new DataView(new ArrayBuffer(HEADER_BYTES + points.length * 8))
  writeHeader(shp, placed)
  writeHeader(shx, placed)
  let offset = HEADER_BYTES
  for (const [index, point] of points.entries()) {
    const length = isPosition(point) ? POINT_BYTES : NULL_BYTES
    // Lengths and places count words of 16 bits, in the other byte order than the coordinates.
    shx.setInt32(HEADER_BYTES + index * 8, offset / 2)
    shx.setInt32(HEADER_BYTES + index * 8 + 4, length / 2)
    shp.setInt32(offset, index + 1)
    shp.setInt32(offset + 4, length / 2)
    offset += 8
    if (length === POINT_BYTES) {
      shp.setInt32(offset, 1, true)
      shp.setFloat64(offset + 4, point.lonDeg, true)
      shp.setFloat64(offset + 12, point.latDeg, true)
    }
    offset += length
  }
  return { shp: new Uint8Array(shp.buffer), shx: new Uint8Array(shx.buffer) }
}

function writeHeader(view: DataView, placed: readonly LatLon[]): void {
  const box = [Infinity, Infinity, -Infinity, -Infinity]
  for (const { latDeg, lonDeg } of placed) {
    box[0] = Math.min(box[0], lonDeg)
    box[1] = Math.min(box[1], latDeg)
    box[2] = Math.max(box[2], lonDeg)
    box[3] = Math.max(box[3], latDeg)
  }
  view.setInt32(0, 9994)
  view.setInt32(24, view.byteLength / 2)
  view.setInt32(28, 1000, true)
  view.setInt32(32, 1, true)
  if (placed.length > 0)
    for (const [index, edge] of box.entries()) view.setFloat64(36 + index * 8, edge, true)
}
