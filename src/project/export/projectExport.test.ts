/*
 * Runs the project, point list and photo exports against a test engine and reads the written files
 * back from its data folder. Each test starts with a new project of three points, chosen for
 * awkward names, missing heights and one simulated point. The delimited files are compared cell by
 * cell, photo archives are unpacked, and the GIS formats are read by GDAL where it is installed.
 * Other tests cover refused and cancelled exports.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from 'node:fs'
import { basename, join } from 'node:path'
import { unzipSync } from 'fflate'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { siteCalibration } from '../../../test/calibration.ts'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import { readCsvLines } from '../../app/csv.ts'
import { writeProjectCalibration } from '../../geodesy/projectCalibration.ts'
import { callEngine } from '../../platform/engine.ts'
import { startProjects } from '../activeProjectData.ts'
import { exportsDirectory } from '../folders.ts'
import { listProjectPhotos } from '../photos.ts'
import { filterPointListRows, loadPointTable, pointListCells } from '../pointList.ts'
import { insertPoints } from '../pointStore.ts'
import { type PointTypeGroup, pointTypeGroups } from '../pointTypes.ts'
import { saveProject } from '../projectActions.ts'
import { type ProjectRecord, projectList } from '../projectList.ts'
import { exportProjectPhotos } from './photoExport.ts'
import { writePointListFile } from './pointListFile.ts'
import { exportProjects, type ProjectExportFormat } from './projectExport.ts'

let running: TestEngine
/**
 * Set anew before each test, so tests may add points or a calibration without affecting one
 * another.
 */
let project: ProjectRecord
const all = new Set<PointTypeGroup>(pointTypeGroups)

/**
 * Holds a comma, quotes, angle brackets, an ampersand, spaces and Persian letters, so one name
 * tries the escaping of the text formats and of XML.
 */
const oddName = 'دیوار, "شمالی" <1> & b'
/**
 * The types fall into different groups, one of them in lower case. The heights are a number, an
 * empty text and a text that is no number; the second point alone is simulated.
 */
const points = [
  {
    type: 'SURVEY',
    name: oddName,
    code: '',
    latDeg: 35.7,
    lonDeg: 51.4,
    altitude: '1234.567',
    hrms: '0.008',
  },
  {
    type: 'COGO',
    name: 'C 2',
    code: 'K;1',
    latDeg: 35.70001,
    lonDeg: 51.40001,
    altitude: '',
    simulated: true,
  },
  { type: 'import', name: "O'Brien", code: 'T', latDeg: 35.70002, lonDeg: 51.40002, altitude: 'abc' },
]

// The order matters: the engine must run before projects are started, and the project must be
// saved before it is active and can take points. Its name has a space and apostrophes, which also
// end up in file names and queries.
beforeEach(async () => {
  running = await startTestEngine()
  await startProjects()
  const form = { coordinate_system: 'UTM 39N', code_template_id: '', outsourcing: false, description: '' }
  await saveProject(undefined, { ...form, name: "پروژه 'الف'" })
  project = projectList.active as ProjectRecord
  await insertPoints(project.name, points)
})
afterEach(() => running.close())

/**
 * Simulated points are allowed by default, because the second point would otherwise keep the
 * project from being exported.
 */
const exportOf = (target: ProjectExportFormat, types = all, allowSimulated = true) =>
  exportProjects({ projects: [project], target, types, allowSimulated })
/**
 * Exports answer paths relative to the data folder.
 */
const textOf = (path: string) => readFileSync(join(running.dataFolder, path), 'utf8')

const csv = (layout: 'pen' | 'penzc' | 'full'): ProjectExportFormat => ({
  format: 'csv',
  job: { layout, delimiter: ',' },
})

/**
 * Answers the header line and the rows, without the comment lines at the top. A point whose name
 * begins with "#" would be dropped as well, so such a point has to be checked in the raw text.
 */
async function csvOf(layout: 'pen' | 'penzc' | 'full', types = all): Promise<string[][]> {
  const { files } = await exportOf(csv(layout), types)
  return readCsvLines(textOf(files[0])).filter(([first]) => first !== '' && !first.startsWith('#'))
}

describe('delimited files', () => {
  test('layouts, odd characters and unknown heights', async () => {
    const [header, first, second, third] = await csvOf('penzc')
    expect(header).toEqual(['P', 'E', 'N', 'Z', 'C'])
    expect(first).toEqual([oddName, '536187.1895', '3950748.6130', '1234.5670', ''])
    // Both the empty height and "abc" must become blank cells, not 0 or NaN.
    expect(second[3] + third[3]).toBe('')
    // The header and the single COGO point, which belongs to the group Calculate.
    expect(await csvOf('pen', new Set(['Calculate']))).toHaveLength(2)
    await insertPoints(project.name, [{ ...points[0], type: 'MANUAL', name: '#12' }])
    // Without its quotes the line would be a comment.
    expect(textOf((await exportOf(csv('pen'), new Set(['Input']))).files[0])).toContain(
      '\n"#12",536187.1895,',
    )
    // The keys are given as code, name, but the file has P before CODE, as custom columns follow
    // the catalogue. A space as delimiter also means that spaces within a cell need replacing.
    const target = {
      format: 'txt',
      job: { layout: 'custom', delimiter: ' ', customKeys: ['code', 'name'] },
    } as const
    const { files } = await exportOf(target)
    // Skips the four lines of the warning about simulated points. Spaces in cells become
    // underscores, an empty code is written as "_" so that the columns stay aligned, and the last
    // empty entry comes from the final line break.
    expect(textOf(files[0]).split('\n').slice(4)).toEqual([
      'P CODE',
      'دیوار,_"شمالی"_<1>_&_b _',
      'C_2 K;1',
      "O'Brien T",
      '"#12" _',
      '',
    ])
  })

  // Exports two projects with the same points, of which only the first has a calibration, so
  // differences between the files must come from it.
  test("each project's own calibration, and its points of the demo receiver, are told", async () => {
    await writeProjectCalibration(project.id, {
      ...{ pairs: [], unreadablePairs: [], loaded: null },
      ...{ apply: true, params: siteCalibration({ tx: -500_000, ty: -3_900_000, has_v: true, v0: 0.5 }) },
    })
    await insertPoints('default', points)
    const target = { format: 'csv', job: { layout: 'full', delimiter: ',' } } as const
    const other = projectList.records[0]
    const request = { projects: [project, other], target, types: all, allowSimulated: true }
    const { files, pointCount } = await exportProjects(request)
    expect(pointCount).toBe(6)
    // Removes the time stamp, which changes with each run.
    const endings = files.map((file) => basename(file).replace(/_\d{8}_\d{6}/, ''))
    expect(endings).toEqual([
      "پروژه 'الف'.csv",
      "پروژه 'الف'_SIMULATED.txt",
      "پروژه 'الف'_calibration.txt",
      'default.csv',
      'default_SIMULATED.txt',
    ])
    // Positions 0 and 3 are the two CSV files; the files between them belong to the first project.
    // Each CSV becomes an object from header to the value of its first point.
    const [calibrated, plain] = [files[0], files[3]].map((file) => {
      const lines = readCsvLines(textOf(file)).filter(([first]) => !first.startsWith('#'))
      return Object.fromEntries(lines[0].map((header, index) => [header, lines[1][index]]))
    })
    // The calibration shifts by -500000, -3900000 and 0.5: E 536187.1895 gives EL 36187.189, N
    // 3950748.6130 gives NL 50748.613, and the height 1234.567 gives ZL 1235.067. E itself stays
    // unshifted.
    expect(calibrated).toMatchObject({ E: '536187.1895', EL: '36187.189', NL: '50748.613', ZL: '1235.067' })
    expect(plain).toMatchObject({ E: '536187.1895', EL: '', ZL: '' })
    expect(textOf(files[0])).toMatch(/^# WARNING: 1 of the 3 point\(s\)/)
    expect(textOf(files[2])).toContain(`  ${basename(files[0])}\n`)

    const notLocalized = 'nothing is localized: E/N are plain UTM'
    for (const path of [files[0], files[2]]) expect(textOf(path)).not.toContain(notLocalized)
    // `penzc` has no local columns, so here both the CSV and the calibration file must say that
    // the coordinates are plain UTM. The file skipped between them is the warning about simulated
    // points.
    const [short, , besides] = (await exportOf(csv('penzc'))).files
    for (const path of [short, besides]) expect(textOf(path)).toContain(notLocalized)
  })

  // One simulated point holds back the whole project, including its two other points. Not even the
  // exports folder may be created.
  test('without consent no point of the demo receiver leaves the app', async () => {
    const { files, notes } = await exportOf({ format: 'geojson' }, all, false)
    expect(files).toEqual([])
    expect(notes).toEqual([expect.stringContaining('demo simulator')])
    expect(readdirSync(`${running.dataFolder}/Download/Orvane`)).not.toContain('exports')
  })
})

test('a cancelled export leaves no file behind', async () => {
  // Makes 3003 points with the three from the setup, more than the 2000 rows that `textPieces`
  // puts in a piece by default.
  await insertPoints(project.name, Array(3000).fill(points[0]))
  const controller = new AbortController()
  const target = { format: 'csv', job: { layout: 'pen', delimiter: ',' } } as const
  // Cancels at the first report of progress, while the export is under way.
  const work = { signal: controller.signal, onProgress: () => controller.abort() }
  await expect(
    exportProjects({ projects: [project], target, types: all, allowSimulated: true }, work),
  ).rejects.toThrow('abort')
  // Covers the temporary ".part" file as well as the finished one. The folder itself must exist,
  // or reading it would throw.
  expect(readdirSync(join(running.dataFolder, exportsDirectory))).toEqual([])
})

test('the point list is written as it is shown', async () => {
  const table = await loadPointTable(project)
  // The slice starts at E. The height appears as stored, without the padding to four decimals of
  // the project export. The last of the three factors is the product of the two before it.
  expect(pointListCells(table.points[0], table.grid).slice(3, 12)).toEqual([
    ...['536187.1895', '3950748.6130', '1234.567', '0.99961614', '0.99980627', '0.99942248', '', '', ''],
  ])
  // The search ignores case and outer spaces, and the empty set of codes filters nothing out.
  const shown = filterPointListRows(table.points, ' c 2 ', new Set())
  const path = await writePointListFile(project, table, { format: 'csv', delimiter: ',', points: shown })
  const lines = textOf(path).split('\n')
  // The note about the filter comes after the four lines of the simulated warning. The row keeps
  // its Id 2 although it is the first one written.
  expect(lines[4]).toMatch(/^# Filtered view: 1 of 3 point/)
  expect(lines[5]).toMatch(/^Id,Name,code,E,N,/)
  expect(lines[6]).toMatch(/^2,C 2,K;1,/)
})

/**
 * When the program is missing the status is null, so the tests below are skipped instead of
 * failing.
 */
const hasGdal = spawnSync('ogr2ogr', ['--version']).status === 0

describe.skipIf(!hasGdal)('read back by GDAL', () => {
  test.each(['shp', 'kml', 'geojson', 'dbf'] as const)('%s', async (format) => {
    const { files } = await exportOf({ format })
    const path = join(running.dataFolder, files[0])
    const args = ['-f', 'GeoJSON', '-t_srs', 'EPSG:4326', '/vsistdout/', path]
    // Takes out `-t_srs` and its value, since a plain table has no geometry to transform.
    if (format === 'dbf') args.splice(2, 2)
    const { features } = JSON.parse(
      execFileSync('ogr2ogr', args, { encoding: 'utf8' }),
    ) as GeoJSON.FeatureCollection
    // GDAL gives the placemark name of a KML file as "Name".
    const nameField = format === 'kml' ? 'Name' : 'name'
    expect(features.map(({ properties }) => properties?.[nameField])).toEqual(points.map(({ name }) => name))
    if (format !== 'kml')
      expect(features[0].properties).toMatchObject({ altitude: '1234.567', hrms: '0.008' })
    // Here the position is in ordinary columns, and there is no geometry for the comparison
    // further down.
    if (format === 'dbf') {
      expect(features[0].properties).toMatchObject({ latitude: 35.7, longitude: 51.4 })
      return
    }
    // Positions are longitude first, and the slice leaves out a height if there is one.
    expect(
      features.map(({ geometry }) => geometry.type === 'Point' && geometry.coordinates.slice(0, 2)),
    ).toEqual(points.map(({ lonDeg, latDeg }) => [lonDeg, latDeg]))
  })
})

test('the project itself can be taken to another device, also without a point', async () => {
  const { files } = await exportOf({ format: 'sqlite' })
  // Putting the file among the projects under a new name and loading it by that name shows that
  // the export is a complete project.
  await callEngine('files', 'copy', { from: files[0], to: 'Download/Orvane/Projects/Copy.sqlite' })
  expect((await loadPointTable({ ...project, name: 'Copy' })).points).toHaveLength(3)
  // The default project, which has no points in this test. It must still give one file and no
  // note.
  const [empty] = projectList.records
  const request = {
    projects: [empty],
    target: { format: 'sqlite' },
    types: all,
    allowSimulated: false,
  } as const
  expect(await exportProjects(request)).toMatchObject({ files: [expect.any(String)], notes: [] })
})

test('photos know their points and go into one archive', async () => {
  const folder = join(running.dataFolder, `Download/Orvane/Projects/${project.name}/photos`)
  mkdirSync(folder, { recursive: true })
  // Two photos of the same point, one with a number after the time and an upper-case extension,
  // and a text file that must not be listed.
  const photos = {
    'C 2_20240131_120000.jpg': 'older',
    'C 2_20240201_120000_2.PNG': 'newer',
    'note.txt': 'no photo',
  }
  for (const [name, content] of Object.entries(photos)) writeFileSync(join(folder, name), content)
  // Sets the file time to 1970, so that this photo is the older one by its time as well as by its
  // name.
  utimesSync(join(folder, 'C 2_20240131_120000.jpg'), 0, 0)
  const { photos: listed } = await listProjectPhotos(project)
  expect(listed.map(({ fileName }) => fileName)).toEqual([
    'C 2_20240201_120000_2.PNG',
    'C 2_20240131_120000.jpg',
  ])
  expect(listed[0]).toMatchObject({
    pointName: 'C 2',
    point: { code: 'K;1' },
    zone: { zone: 39, south: false },
  })

  // The project without photos comes first, to show that it leaves a note and the next one is
  // still packed.
  const result = await exportProjectPhotos([projectList.records[0], project])
  // Ten bytes are the contents "older" and "newer", five each.
  expect(result).toMatchObject({
    photoCount: 2,
    totalBytes: 10,
    files: [expect.stringContaining(exportsDirectory)],
  })
  expect(result.notes).toMatchObject([{ en: 'default: no photos to export.' }])
  // Entries lie in a folder with the project's name inside the archive.
  const archive = unzipSync(readFileSync(join(running.dataFolder, result.files[0])))
  expect(new TextDecoder().decode(archive[`${project.name}/C 2_20240131_120000.jpg`])).toBe('older')
})
