/*
 * Exports a small project in one format after another, feeds the files to the import job and
 * compares the result with the points first inserted. One engine and one project serve the whole
 * run; the calibration is rewritten before each test, so export and import work under the same
 * one. Positions are compared as distances in metres, heights as numbers and texts as strings,
 * with looser expectations where a format holds less. Points are matched by index, so their order
 * has to survive the trip too.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { siteCalibration } from '../../../test/calibration.ts'
import type { TestEngine } from '../../../test/engine.ts'
import { startTestProject } from '../../../test/project.ts'
import { textIn } from '../../app/texts.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import { noCalibration, writeProjectCalibration } from '../../geodesy/projectCalibration.ts'
import { writePointListFile } from '../../project/export/pointListFile.ts'
import { exportProjects, type ProjectExportFormat } from '../../project/export/projectExport.ts'
import { loadPointTable } from '../../project/pointList.ts'
import type { PointTableRow } from '../../project/pointRows.ts'
import { insertPoints } from '../../project/pointStore.ts'
import { pointTypeGroups } from '../../project/pointTypes.ts'
import { type ProjectRecord, projectList } from '../../project/projectList.ts'
import { fileEnding, type ImportJob, type ReadPoints, runImportJob, unpackBlock } from './importJob.ts'
import { readImportTarget } from './importTarget.ts'

/** What leaves a project as a file comes into another one as it was. */

const surveyed: PointTableRow[] = [
  { type: 'SURVEY', name: 'میخ ۱', code: 'گوشه', latDeg: 35.7, lonDeg: 51.4, altitude: '1234.567' },
  { type: 'SURVEY', name: 'میخ ۱', latDeg: 35.70001, lonDeg: 51.40002, description: '5" pipe; "a", b' },
  { type: 'COGO', name: '#12', code: 'K;1', latDeg: 35.71, lonDeg: 51.41, altitude: '1200', layer: 'راه' },
  { type: 'SURVEY', name: 'D', latDeg: 35.7, lonDeg: 51.4, altitude: '1', simulated: true },
]

let running: TestEngine
let project: ProjectRecord
beforeAll(async () => {
  running = await startTestProject()
  // The active project is taken only after the engine has started, and the points are inserted
  // under its name.
  project = projectList.active as ProjectRecord
  await insertPoints(project.name, surveyed)
})
afterAll(() => running.close())

/**
 * Asks for all point types and allows simulated points, so that the whole of `surveyed` is
 * written, and expects an export without notes. Texts ending in _SIMULATED.txt or _calibration.txt
 * are dropped, since they would otherwise be handed to the import along with the points.
 */
async function exported(target: ProjectExportFormat): Promise<File[]> {
  const types = new Set(pointTypeGroups)
  const { files, notes } = await exportProjects({ projects: [project], target, types, allowSimulated: true })
  expect(notes).toEqual([])
  return files.filter((path) => !/_(SIMULATED|calibration)\.txt$/.test(path)).map(fileAt)
}

/**
 * The path is relative to the data folder and becomes the file's name, from whose ending
 * `readBack` picks the job.
 */
function fileAt(path: string): File {
  return new File([readFileSync(join(running.dataFolder, path))], path)
}

/** Read into an empty project of the same zone and calibration. */
async function readBack(files: File[]): Promise<PointTableRow[]> {
  const target = { ...(await readImportTarget(project)), places: [] }
  // The first file decides for the whole set. The cast below only satisfies the type checker; at
  // run time the kind is whatever ending the file has.
  const ending = fileEnding(files[0].name)
  const common = { files, target, timeMs: 0 }
  let job: ImportJob = { kind: ending as 'kml', ...common }
  // A table needs two jobs: the preview finds the delimiter, the columns and the system, and the
  // second job reads with them. The suggested reading is thereby tested along with the conversion.
  if (ending === 'csv' || ending === 'txt') {
    const preview = await runImportJob({ kind: 'preview', files, target })
    if (!('table' in preview)) throw new Error('no preview')
    job = { kind: 'table', delimiter: preview.table.delimiter, reading: preview.reading, ...common }
  }
  const { blocks, log } = (await runImportJob(job)) as ReadPoints
  // Without this a dropped row would show only as a wrong count later, and a message not at all.
  // Other warnings are tolerated, except those that speak of remarks.
  expect([log.skippedCount, log.messageCount]).toEqual([0, 0])
  expect(log.warnings.filter((text) => /remarks/.test(textIn('en', text)))).toEqual([])
  return blocks.flatMap(unpackBlock)
}

/** How far the farthest point lies from where it was, and whether the heights are the same. */
function changes(points: readonly PointTableRow[]): { offM: number; heights: (number | undefined)[] } {
  // Checked first because the distances below pair each point with `surveyed[index]`.
  expect(points).toHaveLength(surveyed.length)
  return {
    offM: Math.max(...points.map((point, index) => distanceMeters(point, surveyed[index]))),
    heights: points.map(({ altitude }) => (altitude ? Number(altitude) : undefined)),
  }
}

/**
 * The altitudes of `surveyed` as numbers, in its order; the second point has none and must not
 * come back as 0.
 */
const heights = [1234.567, undefined, 1200, 1]
/**
 * Missing texts become '' and a missing flag false, so a reader may leave a field out or give it
 * empty.
 */
const texts = (points: readonly PointTableRow[]) =>
  points.map(({ name, code, description, layer, simulated }) => [
    name,
    code ?? '',
    description ?? '',
    layer ?? '',
    simulated ?? false,
  ])

// In the last case a mix-up of site grid and UTM moves points by only 2.5 m: still a plausible
// place, yet far beyond the tolerances below.
describe.each([
  ['without a calibration', undefined],
  ['on a site that counts from 1000', siteCalibration({ tx: -535_000, ty: -3_950_000, has_v: true, v0: 7 })],
  ['on a site that lies 2.5 m beside UTM', siteCalibration({ tx: 2.5, has_v: true, v0: 7 })],
])('%s', (_name, params) => {
  // Must run before the export, as both directions depend on the calibration in force. Without
  // params null is written, which clears that of the case before.
  beforeEach(() =>
    writeProjectCalibration(project.id, { ...noCalibration, params: params ?? null, apply: true }),
  )

  test.each<ProjectExportFormat>([
    { format: 'csv', job: { layout: 'full', delimiter: ',' } },
    { format: 'shp' },
    { format: 'geojson' },
  ])('$format', async (target) => {
    const points = await readBack(await exported(target))
    // `closeTo(0, 3)` accepts less than 0.0005 m for the farthest point.
    expect(changes(points)).toEqual({ offM: expect.closeTo(0, 3), heights })
    expect(texts(points)).toEqual(texts(surveyed))
  })

  test('files with fewer columns', async () => {
    // Only the position is compared here, to within 2 mm.
    const places = await readBack(await exported({ format: 'kml' }))
    expect(changes(places).offM).toBeLessThan(0.002)
    for (const layout of ['pen', 'penz', 'penzc'] as const) {
      const points = await readBack(await exported({ format: 'csv', job: { layout, delimiter: ',' } }))
      // The layout `pen` carries no height, so each one must come back undefined, not 0.
      const expected = layout === 'pen' ? heights.map(() => undefined) : heights
      expect(changes(points)).toEqual({ offM: expect.closeTo(0, 3), heights: expected })
      expect(points.map(({ name }) => name)).toEqual(surveyed.map(({ name }) => name))
      // Which ones the demo receiver made, no column says.
      expect(points.every(({ simulated }) => simulated)).toBe(true)
    }
    // Where a space parts the columns, a space inside a name would split it; such names come back
    // with an underscore, the others unchanged.
    const spaced = await readBack(await exported({ format: 'txt', job: { layout: 'full', delimiter: ' ' } }))
    expect(changes(spaced)).toEqual({ offM: expect.closeTo(0, 3), heights })
    expect(spaced.map(({ name }) => name)).toEqual(['میخ_۱', 'میخ_۱', '#12', 'D'])
  })

  // Runs only with a calibration, as the columns hold site coordinates. The tolerance is wider
  // than above: 0.005 m.
  test.skipIf(!params)('columns of the site', async () => {
    const customKeys = ['name', 'localE', 'localN', 'localZ']
    const points = await readBack(
      await exported({ format: 'csv', job: { layout: 'custom', delimiter: ',', customKeys } }),
    )
    expect(changes(points)).toEqual({ offM: expect.closeTo(0, 2), heights })
  })

  test('the point list, which shows the grid in force', async () => {
    const table = await loadPointTable(project)
    const choice = { format: 'csv', delimiter: ',', points: table.points } as const
    const points = await readBack([fileAt(await writePointListFile(project, table, choice))])
    expect(changes(points)).toEqual({ offM: expect.closeTo(0, 3), heights })
    // The flag is compared as it is read, without a default: a point not simulated must come back
    // with an explicit false.
    expect(points.map(({ name, simulated }) => [name, simulated])).toEqual(
      surveyed.map(({ name, simulated = false }) => [name, simulated]),
    )
  })
})
