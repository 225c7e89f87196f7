/*
 * Turns the points of a project into the files of a spatial format, as pairs of ending and content
 * for the caller to write in turn. KML and GeoJSON are text made point by point with progress; the
 * shapefile and the plain table use the same attribute table. Row n of that table and shape n of
 * the .shp belong to the same point, so both must take the points unfiltered and in the same
 * order.
 */
import { fixedText } from '../../app/numbers.ts'
import { xmlText } from '../../app/xmlText.ts'
import { isPosition } from '../../geodesy/coordinates.ts'
import { type ProjectPointRow, pointTextColumns } from '../pointRows.ts'
import { type DbfField, dbfPieces, textFields } from './dbfTable.ts'
import { textPieces } from './exportFiles.ts'
import { pointShapes, wgs84PrjText } from './shapefile.ts'

export type SpatialFormat = 'kml' | 'geojson' | 'dbf' | 'shp'

type Pieces = Iterable<string | Uint8Array>

/** The files of a format by their endings. All of them show every point, on WGS 84. */
export function spatialFiles(
  format: SpatialFormat,
  points: readonly ProjectPointRow[],
  onProgress?: (fraction: number) => void,
): [ending: string, content: Pieces][] {
  switch (format) {
    case 'kml':
      return [['.kml', kmlPieces(points, onProgress)]]
    case 'geojson':
      return [['.geojson', geoJsonPieces(points, onProgress)]]
    case 'dbf':
      return [
        ['.dbf', attributeTable(points)],
        ['.cpg', ['UTF-8']],
      ]
    case 'shp': {
      const { shp, shx } = pointShapes(points)
      return [
        ['.shp', [shp]],
        ['.shx', [shx]],
        ['.dbf', attributeTable(points)],
        ['.prj', [wgs84PrjText]],
        ['.cpg', ['UTF-8']],
      ]
    }
  }
}

function kmlPieces(points: readonly ProjectPointRow[], onProgress?: (fraction: number) => void): Pieces {
  const head =
    '<?xml version="1.0" encoding="UTF-8"?>\n<kml xmlns="http://www.opengis.net/kml/2.2">\n<Document>\n'
  const lineOf = ({ name, stat, lonDeg, latDeg }: ProjectPointRow) =>
    `<Placemark><name>${xmlText(name)}</name><description>${xmlText(stat)}</description>` +
    `<Point><coordinates>${lonDeg.toFixed(8)},${latDeg.toFixed(8)}</coordinates></Point></Placemark>\n`
  return textPieces(head, points.filter(isPosition), lineOf, { tail: '</Document>\n</kml>\n', onProgress })
}

function geoJsonPieces(points: readonly ProjectPointRow[], onProgress?: (fraction: number) => void): Pieces {
  // Whatever else a row holds becomes a property, so a new field of ProjectPointRow shows up in
  // the file by itself.
  const lineOf = ({ lonDeg, latDeg, simulated, ...properties }: ProjectPointRow, index: number) => {
    // Rounds to 10 decimals and drops trailing zeros: 51.4 becomes "51.4000000000" and then 51.4
    // again.
    const place = [lonDeg, latDeg].map((deg) => Number(deg.toFixed(10)))
    const geometry = isPosition({ lonDeg, latDeg }) ? { type: 'Point', coordinates: place } : null
    const feature = {
      type: 'Feature',
      geometry,
      properties: { ...properties, simulated: simulated ? 'YES' : '' },
    }
    // The comma goes before each feature but the first, since JSON allows none after the last.
    return `${index === 0 ? '' : ',\n'}${JSON.stringify(feature)}`
  }
  return textPieces('{"type":"FeatureCollection","features":[\n', points, lineOf, {
    tail: '\n]}\n',
    onProgress,
  })
}

/**
 * The values of these stand first in each row, in this order. A width of 15 just holds the longest
 * longitude: -180.0000000000 has 15 characters.
 */
const numberFields: DbfField[] = [
  { name: 'id', type: 'N', length: 10 },
  { name: 'latitude', type: 'N', length: 15, decimals: 10 },
  { name: 'longitude', type: 'N', length: 15, decimals: 10 },
]

function attributeTable(points: readonly ProjectPointRow[]): Pieces {
  const columns: { name: string; values: string[] }[] = pointTextColumns.map((name) => ({
    name,
    values: points.map((point) => point[name]),
  }))
  // Added before the fields are derived, so that simulated gets both a field and a value in each
  // row.
  columns.push({ name: 'simulated', values: points.map((point) => (point.simulated ? 'YES' : '')) })
  return dbfPieces([...numberFields, ...textFields(columns)], points, (index) => {
    const { id, latDeg, lonDeg } = points[index]
    const texts = columns.map(({ values }) => values[index])
    return [String(id), fixedText(latDeg, 10), fixedText(lonDeg, 10), ...texts]
  })
}
