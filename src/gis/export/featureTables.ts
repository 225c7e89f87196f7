/*
 * Makes the three kinds of text tables: a line for each feature, a line for each vertex with its
 * quality values, and the semicolon format with grid coordinates. The two CSV tables share one
 * builder for quoting and line breaks. In all three the cells have no names, so they must keep the
 * order and number of the header's columns.
 */
import { csvField } from '../../app/csv.ts'
import { localDateTimeText } from '../../app/dates.ts'
import { fixedText } from '../../app/numbers.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { type GridConverter, gridConverterToGrid } from '../../geodesy/gridConverter.ts'
import { polygonAreaSquareMeters, polylineLengthMeters } from '../../geodesy/measurements.ts'
import { textPieces } from '../../project/export/exportFiles.ts'
import { attributeValue } from '../attributeValues.ts'
import { closedRing, FEATURES_AT_ONCE, type FeatureGroup, type ObservedFeature } from './featureGroups.ts'

/** One line for each feature of a layer, with its attributes. */
export function featureCsv({ type, fields, features }: FeatureGroup): Iterable<string> {
  // These two decide about columns in the header and in the lines alike, which keeps both in step.
  const hasLength = type !== 'point'
  const hasArea = type === 'polygon'
  const header = [
    ...['Name', 'Layer', 'Type', 'Vertices', 'Latitude', 'Longitude', 'Height'],
    ...(hasLength ? ['Length'] : []),
    ...(hasArea ? ['Area'] : []),
    'Date',
    ...fields.map(({ name }) => name),
  ]
  return csvPieces(header, features, (feature) => {
    const { places, vertices, attributes } = feature
    // Position and height are those of the first observed vertex, while the count, length and area
    // come from the places. Without vertices the height is empty.
    const first = vertices[0]
    const positions = places.map(({ latDeg, lonDeg }) => [lonDeg, latDeg])
    // A polygon is closed before measuring, so its length includes the side back to the start.
    // Three corners are measured as four positions but still counted as 3.
    const outline = hasArea ? closedRing(positions) : positions
    return [
      ...[feature.name, feature.layerName, feature.type, String(places.length)],
      ...[...degreeTexts(first), first?.h ?? ''],
      ...(hasLength ? [fixedText(polylineLengthMeters(outline), 3)] : []),
      ...(hasArea ? [fixedText(polygonAreaSquareMeters(outline), 3)] : []),
      timeText(feature.date),
      ...fields.map((field) => attributeValue(attributes, field) ?? ''),
    ]
  })
}

/**
 * The order has to match the cells that vertexCsv puts together.
 */
const vertexHeader = [
  ...['Feature', 'Layer', 'Type', 'Vertex', 'Point', 'Latitude', 'Longitude', 'Ortho height'],
  ...['Ellipsoid height', 'Antenna height', 'Solution', 'HRMS', 'VRMS', 'PDOP', 'HDOP', 'VDOP'],
  ...['Satellites', 'Base distance', 'Time'],
]

/** One line for each vertex as it was observed. */
export function vertexCsv(features: readonly ObservedFeature[]): Iterable<string> {
  // Vertices are numbered from 1 within each feature.
  const rows = features.flatMap((feature) =>
    feature.vertices.map((vertex, index) => ({ feature, vertex, number: index + 1 })),
  )
  return csvPieces(vertexHeader, rows, ({ feature: { name, layerName, type }, vertex, number }) => {
    const { pt, h, he, ant, sol, hrms, vrms, pdop, hdop, vdop, sats, basedist, ts } = vertex
    const quality = [sol, hrms, vrms, pdop, hdop, vdop, sats, basedist]
    const place = [pt, ...degreeTexts(vertex), h, he, ant]
    return [name, layerName, type, String(number), ...place, ...quality, timeText(ts)]
  })
}

/** Lines end with CR LF, but for the last one. */
function csvPieces<T>(header: string[], rows: readonly T[], cellsOf: (row: T) => string[]): Iterable<string> {
  const line = (cells: string[]) => cells.map(csvField).join(',')
  // The line break comes before each row, so a table without rows is just the header.
  return textPieces(line(header), rows, (row) => `\r\n${line(cellsOf(row))}`)
}

/**
 * Gives two cells even when there is no place, so the columns behind them don't move.
 */
function degreeTexts(place: LatLon | undefined): string[] {
  return [place?.latDeg, place?.lonDeg].map((deg) => fixedText(deg, 9))
}

/** Local time; empty when it is unknown. */
function timeText(timeMs: number): string {
  return timeMs === 0 ? '' : localDateTimeText(new Date(timeMs))
}

/** The vertices of a layer in the grid, each line with the attributes of its feature: FID;VID;X;Y;Z;… */
export function surpadText({ fields, features }: FeatureGroup, grid: GridConverter): Iterable<string> {
  // What would end a column or a line is no part of a value here.
  const line = (cells: readonly string[]) =>
    `${cells.map((cell) => cell.trim().replace(/[;\r\n]+/g, ' ')).join(';')};\r\n`
  // Without fields there is still one empty column. The header and the lines both pass through
  // here and so have equally many.
  const columns = (names: readonly string[]) => (names.length > 0 ? names : [''])
  const header = line(['FID', 'VID', 'X', 'Y', 'Z', ...columns(fields.map(({ name }) => name))])
  const linesOf = ({ vertices, attributes }: ObservedFeature, index: number) => {
    const values = columns(fields.map((field) => attributeValue(attributes, field) ?? ''))
    // A feature without vertices adds no line but still uses up its number: if the second of three
    // has none, the FIDs are 1 and 3.
    return vertices
      .map((vertex, number) => {
        const { eastM, northM } = gridConverterToGrid(grid, vertex)
        // The height is the stored text, neither rounded nor converted, and an empty one becomes
        // 0.
        const place = [fixedText(eastM, 3), fixedText(northM, 3), vertex.h || '0']
        return line([String(index + 1), String(number + 1), ...place, ...values])
      })
      .join('')
  }
  return textPieces(header, features, linesOf, { rowsInPiece: FEATURES_AT_ONCE })
}
