/*
 * Turns the parts of a shapefile into points and the frame their coordinates are in. Geometry and
 * attribute table are read separately and joined by index, so record n of one belongs to row n of
 * the other. Records without a usable point are logged and left out. The frame comes last, because
 * without a declared system it is judged from the points collected.
 */
import { decodeTextFile } from '../../app/textFiles.ts'
import { tr } from '../../app/texts.ts'
import { declaredProjection } from '../../geodesy/declaredProjection.ts'
import { readDbfTable } from '../../project/export/dbfTable.ts'
import { readShapes } from '../../project/export/shapefile.ts'
import { recordReader } from './attributeNames.ts'
import { type ImportLog, readHeight, skipRow } from './importLog.ts'
import type { ImportTarget } from './importTarget.ts'
import type { FilePoint } from './placePoints.ts'
import { type PointFrame, undeclaredFrame } from './pointFrames.ts'

/** The files of one shapefile by their endings. */
export interface ShapefileParts {
  shp: Uint8Array
  shx: Uint8Array
  dbf: Uint8Array
  prj?: Uint8Array
  cpg?: Uint8Array
}

export function readShapefilePoints(
  { shp, shx, dbf, prj, cpg }: ShapefileParts,
  target: ImportTarget,
  log: ImportLog,
): { points: FilePoint[]; frame: PointFrame } {
  const shapes = readShapes(shp, shx)
  const table = readDbfTable(dbf, cpg && decodeTextFile(cpg).trim())
  const attributesOf = recordReader(table.names)
  // Files of flat maps often come as points with heights, all of them 0.
  const hasHeights = shapes.some((shape) => shape.kind === 'point' && shape.z)
  const points: FilePoint[] = []
  for (const [index, shape] of shapes.entries()) {
    const row = index + 1
    const place = tr(`Record ${row}`, `رکورد ${row}`)
    // A shape beyond the end of the table is kept, just without attributes.
    const { cells, isDeleted } = table.rows[index] ?? { cells: [], isDeleted: false }
    // Deletion is tested first, so a deleted record without geometry is reported as deleted.
    if (shape.kind !== 'point' || isDeleted) {
      const { en, fa } = isDeleted ? deleted : shape.kind === 'empty' ? noGeometry : noPoint
      skipRow(log, tr(`${place.en}: ${en} — skipped.`, `${place.fa}: ${fa} — رد شد.`))
      continue
    }
    const { height, name, ...attributes } = attributesOf(cells)
    // Decided once for the whole file: with z values 0, 0 and 1200 the zeros count as real
    // heights, while with zeros alone the height attribute is read instead.
    const heightM = hasHeights ? shape.z : readHeight(log, place, height)
    // Skipped records count too: if the first is skipped, a nameless second one is still SHP2,
    // matching the number in the log.
    points.push({ ...attributes, name: name || `SHP${row}`, x: shape.x, y: shape.y, heightM, row })
  }
  return { points, frame: shapefileFrame(points, prj, target) }
}

const deleted = tr('deleted in its table', 'در جدول حذف شده است')
const noGeometry = tr('no geometry', 'هندسه ندارد')
const noPoint = tr('not a point geometry', 'هندسه آن نقطه نیست')

function shapefileFrame(
  points: readonly FilePoint[],
  prj: Uint8Array | undefined,
  target: ImportTarget,
): PointFrame {
  // A missing and a blank declaration both end as '' and are treated alike.
  const system = prj ? decodeTextFile(prj).trim() : ''
  // A local system says that its coordinates lie on the site, not where.
  if (system === '' || /^(LOCAL_CS|ENGCRS|ENGINEERINGCRS)\b/i.test(system))
    return undeclaredFrame(points, target)
  return { projection: declaredProjection(system) }
}
