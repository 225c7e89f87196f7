/*
 * Exports small hand-made features into the data folder of a test project and reads the written
 * files back. The first tests look at the text of the tables, the grid of the coordinates and the
 * notes that come with the files; the last group hands files to the GDAL command line tools and is
 * skipped where ogr2ogr can't be run. The helpers build layers, vertices and features, run exports
 * them with two layers in the library, and textsOf reads the result. The project is opened anew
 * before each test and closed after it, while the feature numbers go on counting.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { unzipSync } from 'fflate'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { siteCalibration } from '../../../test/calibration.ts'
import type { TestEngine } from '../../../test/engine.ts'
import { startTestProject } from '../../../test/project.ts'
import { readCsvLines } from '../../app/csv.ts'
import { RecordReader } from '../../app/recordReader.ts'
import { textNow } from '../../app/texts.ts'
import { siteCalibrationLibrary } from '../../geodesy/siteCalibrationLibrary.ts'
import { dbfColumnNames } from '../../project/export/dbfTable.ts'
import { type GisVertex, gisVertexFromJson } from '../features.ts'
import { type GisFeatureType, type GisLayer, gisLayerFromJson } from '../layers.ts'
import { gisLayersFromJson } from '../library/libraryFile.ts'
import standard from '../library/networkStandard.json'
import { exportFeatures, type FeatureExportFormat } from './exportFeatures.ts'
import type { ObservedFeature } from './featureGroups.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestProject()
})
afterEach(() => running.close())

/**
 * The first two names are equal once cut to the short column names of a shapefile, so the export
 * has to number one of them. The first field also has an earlier name, under which one of the
 * features below still keeps its value.
 */
const fields = [
  { id: 'a', name: 'قطر لوله', type: 'integer', earlier_names: ['قطر'] },
  { id: 'b', name: 'قطر لوله‌ها', type: 'decimal' },
  { id: 'c', name: 'جنس', type: 'dropdown' },
  { id: 'd', name: 'سالم', type: 'checkbox' },
  { id: 'e', name: 'تاریخ', type: 'date' },
  { id: 'f', name: 'Name' },
]
const layer = (json: object): GisLayer => gisLayerFromJson(new RecordReader({ created_at: 1, ...json }))
const pipe = layer({ id: 'pipe', name: 'لوله آب', type: 'polyline', fields })
const zone = layer({ id: 'zone', name: 'زون فشار', type: 'polygon' })

/**
 * Starts from what gisVertexFromJson makes of an empty record at this place, so a test names just
 * the properties it is about.
 */
function vertex(latDeg: number, lonDeg: number, more: Partial<GisVertex> = {}): GisVertex {
  return { ...gisVertexFromJson({}, { latDeg, lonDeg }), ...more }
}

/**
 * It isn't set back between tests, so expectations match the number in a name by a pattern and not
 * by its value.
 */
let lastId = 0
/**
 * The vertices serve as the places too. The date is built from local parts, month 2 being March,
 * so the expected text 2024-03-07T09:05:01.250 holds in whatever time zone the test runs.
 */
function feature(
  of: Pick<GisLayer, 'id' | 'name' | 'type'>,
  vertices: GisVertex[],
  attributes: Record<string, string> = {},
  type: GisFeatureType = of.type,
): ObservedFeature {
  const id = ++lastId
  const common = { id, layerId: of.id, layerName: of.name, type, attributes, vertices, places: vertices }
  return { ...common, name: `F;${id}`, color: 0xff2196f3, date: new Date(2024, 2, 7, 9, 5, 1, 250).getTime() }
}

/** Across the edge of zone 39; its ring runs clockwise. */
const corners = [vertex(35, 53.999, { h: '12.5' }), vertex(35.001, 53.999), vertex(35.001, 54.001)]
/**
 * Each value is hard for some format: many digits, a negative decimal, quotes with a semicolon and
 * a line break, and 300 characters where a shapefile column takes 254. The first one is stored
 * under the earlier name of its field.
 */
const texts = {
  قطر: '123456789012345',
  'قطر لوله‌ها': '-1234567890.5',
  جنس: '"پلی‌اتیلن", <PE> & co;\r\n2',
  سالم: 'TRUE',
  تاریخ: '2024-03-05',
  Name: 'x'.repeat(300),
}
/**
 * A function, so that each export gets new features with new numbers. They have 2, 2, 3 and 1
 * vertices, and the layer of the last one is not in the library.
 */
const full = () => [
  feature(pipe, corners.slice(0, 2), texts),
  feature(pipe, corners.slice(1), { 'قطر لوله': 'abc', 'قطر لوله‌ها': '35.123456789' }),
  feature(zone, corners),
  feature({ id: 'gone', name: 'Old / layer', type: 'point' }, [corners[0]], { Note: 'n' }),
]

const run = (format: FeatureExportFormat, features = full()) =>
  exportFeatures(format, 'default', features, [pipe, zone])

/**
 * The folder is cut off the paths, since tests look files up by their bare names.
 */
async function textsOf(format: FeatureExportFormat, features = full()): Promise<Record<string, string>> {
  const { files } = await run(format, features)
  return Object.fromEntries(
    files.map((path) => [path.replace(/.*\//, ''), readFileSync(join(running.dataFolder, path), 'utf8')]),
  )
}

test('tables of a layer have all its fields, also those renamed since; a layer that is gone has those found', async () => {
  const files = await textsOf('csv')
  expect(Object.keys(files)).toEqual(['لوله_آب.csv', 'زون_فشار.csv', 'Old_layer.csv'])
  // The header has Name twice, for the feature and for a field of the layer; in the object made
  // below, the later column wins.
  const [header, first] = readCsvLines(files['لوله_آب.csv'])
  const row = Object.fromEntries(header.map((name, index) => [name, first[index]]))
  expect(row).toMatchObject({
    Type: 'polyline',
    Vertices: '2',
    Latitude: '35.000000000',
    Height: '12.5',
    Length: '110.941',
    Date: '2024-03-07T09:05:01.250',
    'قطر لوله': texts.قطر,
    جنس: texts.جنس,
  })
  expect(readCsvLines(files['Old_layer.csv'])[0].at(-1)).toBe('Note')
  // The zone layer has no fields, so the attribute found follows right after Date. The blank one
  // gets no column.
  const ofDeletedField = [feature(zone, corners, { Deleted: 'x', Blank: '' })]
  expect(readCsvLines((await textsOf('csv', ofDeletedField))['زون_فشار.csv'])[0].slice(-2)).toEqual([
    'Date',
    'Deleted',
  ])
  // The header and 2 + 2 + 3 + 1 vertices.
  expect(readCsvLines((await textsOf('vertices'))['gis_vertices.csv'])).toHaveLength(9)
})

test('a value can not shift the columns of the text format, and all vertices lie in one grid', async () => {
  const lines = (await textsOf('surpad'))['لوله_آب.txt'].split('\r\n')
  expect(lines[0]).toBe('FID;VID;X;Y;Z;قطر لوله;قطر لوله‌ها;جنس;سالم;تاریخ;Name;')
  // Five fixed columns and six fields make 11, and the semicolon at the end of a line adds an
  // empty twelfth part. The slice drops the empty text behind the last line break.
  expect(new Set(lines.slice(0, -1).map((line) => line.split(';').length))).toEqual(new Set([12]))
  const eastings = lines.slice(1, -1).map((line) => Number(line.split(';')[2]))
  // The corners are 0.002 degrees of longitude apart, about 182.6 m here. Had each been put into
  // its own zone, the eastings would differ by hundreds of kilometres.
  expect(Math.max(...eastings) - Math.min(...eastings)).toBeCloseTo(182.6, 0)
  // The second vertex has no height, which this format writes as 0.
  expect(lines[2].split(';')[4]).toBe('0')
  // A layer without fields still gets one empty attribute column, in the header as in the lines.
  expect((await textsOf('surpad'))['زون_فشار.txt']).toMatch(
    /^FID;VID;X;Y;Z;;\r\n1;1;[\d.]+;[\d.]+;12.5;;\r\n/,
  )
})

test("no file claims to be in UTM when it is in the site's own grid", async () => {
  // The shift takes the easting of the first corner from about 773 km in UTM to about 273 km,
  // which the pattern below looks for. The vertical part is there for the note about heights.
  await siteCalibrationLibrary.setCalculatedCalibration(siteCalibration({ tx: -500_000, has_v: true, v0: 7 }))
  await siteCalibrationLibrary.setCalibrationApplied(true)
  const { files, notes } = await run('shp')
  expect(Object.keys(unzipSync(readFileSync(join(running.dataFolder, files[0]))))).not.toContain(
    'زون_فشار.prj',
  )
  // The note about the grid is added before those of the single layers, so it comes first.
  expect(textNow(notes[0])).toMatch(/site's own grid/)
  expect((await textsOf('surpad'))['زون_فشار.txt']).toMatch(/\r\n1;1;273\d{3}\.\d{3};/)
  expect((await run('surpad')).notes.map(textNow)).toContainEqual(expect.stringMatching(/above the geoid/))
  // The tests below expect plain UTM again.
  await siteCalibrationLibrary.clearSiteCalibration()
})

test('features of the demo receiver are told beside the files', async () => {
  // One of the two vertices is simulated, and the warning counts vertices, not features.
  const simulated = [feature(pipe, [vertex(35, 51, { sim: true }), vertex(35, 52)])]
  expect((await textsOf('kml', simulated))['SIMULATED.txt']).toContain('1 point(s) in project "default"')
})

test('ready-made layers fit into the tables of other programs', () => {
  for (const { name, fields, label1 } of gisLayersFromJson(standard) ?? []) {
    // Name is added because the feature's own name needs a column beside the fields.
    const names = [...fields.map((field) => field.name), 'Name']
    const columns = dbfColumnNames(names)
    // None of them needed a number to be told from another.
    expect(
      columns.filter((column) => /\d$/.test(column)),
      name,
    ).toEqual([])
    expect(fields.length, name).toBeLessThanOrEqual(10)
    expect(fields.map(({ id }) => id)).toContain(label1)
  }
})

/**
 * When the program isn't installed, spawnSync doesn't throw but returns a null status, so the
 * comparison is simply false.
 */
const hasGdal = spawnSync('ogr2ogr', ['--version']).status === 0

describe.skipIf(!hasGdal)('read back by GDAL', () => {
  /** As GeoJSON in degrees, whatever the file is in. */
  function read(path: string, ...options: string[]): GeoJSON.FeatureCollection {
    // The result goes to standard output, from where it is parsed. Further options come behind the
    // source, where ogr2ogr takes the names of the layers to read.
    const args = ['-f', 'GeoJSON', '-t_srs', 'EPSG:4326', '/vsistdout/', path, ...options]
    return JSON.parse(execFileSync('ogr2ogr', args, { encoding: 'utf8' }))
  }

  test('shapefiles', async () => {
    const { files, notes } = await run('shp')
    expect(files).toHaveLength(1)
    // The two values are the text abc in an integer column and the 300 characters cut to 254.
    expect(notes.map(textNow)).toEqual(['لوله آب: 2 value(s) were cut or did not fit their column'])
    const folder = mkdtempSync(join(running.dataFolder, 'unzipped-'))
    const archive = unzipSync(readFileSync(join(running.dataFolder, files[0])))
    for (const [name, bytes] of Object.entries(archive)) writeFileSync(join(folder, name), bytes)

    const pipes = read(join(folder, 'لوله_آب.shp'))
    // The field keeps the column Name, so the feature's own name moves to Name1. The two long
    // names are both cut to the same start, and the second gets a 1. A checkbox without a value
    // reads as F, other missing or unfit values as null.
    expect(pipes.features.map(({ properties }) => properties)).toEqual([
      {
        Name1: expect.stringMatching(/^F;\d+$/),
        قطر_ل: Number(texts.قطر),
        قطر_ل1: -1234567890.5,
        جنس: texts.جنس,
        سالم: 'T',
        تاریخ: '2024-03-05',
        Name: 'x'.repeat(254),
      },
      expect.objectContaining({ قطر_ل: null, قطر_ل1: 35.123456789, سالم: 'F', Name: null }),
    ])
    const [line] = pipes.features
    expect(line.geometry.type).toBe('LineString')
    const [[lon, lat]] = (line.geometry as GeoJSON.LineString).coordinates
    expect([lon, lat]).toEqual([expect.closeTo(53.999, 8), expect.closeTo(35, 8)])
    const summary = execFileSync('ogrinfo', ['-so', '-al', join(folder, 'زون_فشار.shp')], {
      encoding: 'utf8',
    })
    expect(summary).toMatch(/Geometry: Polygon/)
    // GDAL may report the zone under either of these names.
    expect(summary).toMatch(/WGS 84 \/ UTM zone 39N|WGS_1984_UTM_Zone_39N/)
    expect(read(join(folder, 'Old_layer.shp')).features).toMatchObject([
      { geometry: { type: 'Point' }, properties: { Note: 'n' } },
    ])
  })

  test('GeoJSON and KML', async () => {
    // Two vertices make no polygon, so this one has to come out without a geometry.
    const incomplete = feature(zone, corners.slice(0, 2))
    const features = [...full(), incomplete]
    const path = async (format: FeatureExportFormat) =>
      join(running.dataFolder, (await run(format, features)).files[0])
    const text = readFileSync(await path('geojson'), 'utf8')
    const json = JSON.parse(text) as GeoJSON.FeatureCollection
    expect(json.features[0].properties).toMatchObject({ 'قطر لوله': texts.قطر, layer: 'لوله آب' })
    expect(json.features.map(({ geometry }) => geometry?.type)).toEqual([
      ...['LineString', 'LineString', 'Polygon', 'Point'],
      undefined,
    ])
    const [ring] = (json.features[2].geometry as GeoJSON.Polygon).coordinates
    // The corners run clockwise as a, b, c. Closed they are a, b, c, a and turned a, c, b, a,
    // which gives these longitudes.
    expect(ring.map(([lon]) => lon)).toEqual([53.999, 54.001, 53.999, 53.999])
    expect(read(await path('geojson')).features).toHaveLength(5)

    const kml = await path('kml')
    // The colour 0xff2196f3 with red and blue swapped; the area has the same colour with 7f as its
    // alpha.
    expect(readFileSync(kml, 'utf8')).toContain(
      '<color>fff39621</color><width>2</width></LineStyle><PolyStyle><color>7ff39621<',
    )
    // GDAL shows a folder as a layer, so the folder's name selects the features.
    const [first] = read(kml, 'لوله آب').features
    expect(first.properties?.description ?? first.properties?.Description).toContain(
      'جنس: "پلی‌اتیلن", <PE> & co;',
    )
    // The file has no height for the second vertex; the 0 comes from reading it as part of a line
    // with heights.
    expect((first.geometry as GeoJSON.LineString).coordinates).toEqual([
      [53.999, 35, 12.5],
      [53.999, 35.001, 0],
    ])
  })
})
