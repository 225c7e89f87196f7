/*
 * Runs the calibration library on a test engine that is started anew for each test, with project
 * p1 open. Changes go in through the library's methods and are awaited, since each writes the
 * project's calibration before it answers. The outcome is then read from the getters, from the
 * settings underneath, or from a second library that has to read the store again. Opening another
 * project is done by setting `activeProject`, to which the library listens.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { siteCalibration } from '../../test/calibration.ts'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { activeProject } from './activeProject.ts'
import { controlPointsCsv } from './controlPointsCsv.ts'
import { loadAppliedCalibrationParams } from './projectCalibration.ts'
import { exportLocalizationLibraryJson, localizationFileName } from './savedLocalization.ts'
import type { SiteCalibrationPoint } from './siteCalibration.ts'
import { SiteCalibrationLibrary } from './siteCalibrationLibrary.ts'

let engine: TestEngine
let library: SiteCalibrationLibrary

beforeEach(async () => {
  engine = await startTestEngine()
  // The library has to exist before the project opens: its constructor only starts listening, and
  // the calibration is read when the project's id changes.
  library = new SiteCalibrationLibrary()
  openProject('p1')
})
afterEach(() => engine.close())

function openProject(id: string): void {
  activeProject.value = { id, zoneText: 'UTM 39N' }
}

const params = siteCalibration({ tx: 10, ty: 20 })
/**
 * The name holds a comma, quotes and a line break, which a CSV field must carry unharmed; the
 * missing local_h and the two different flags must survive as well.
 */
const point: SiteCalibrationPoint = {
  id: '1',
  name: 'میخ ۱, "شمالی"\nکنار جاده',
  local_n: 3950000,
  local_e: 536000.125,
  local_h: null,
  lat: 35.7,
  lon: 51.4,
  measured_h: 1180.5,
  use_h: true,
  use_v: false,
}

test('each project keeps its own calibration, the saved ones belong to all', async () => {
  await library.upsertWorkingPoint(point)
  // With no parameters calculated yet this changes nothing, so a later calculation does not come
  // into force by itself.
  await library.setCalibrationApplied(true)
  expect(library.isApplied).toBe(false)
  expect(await library.saveSiteCalibrationAs('too early')).toBeUndefined()
  await library.setCalculatedCalibration(params)
  await library.setCalibrationApplied(true)
  const saved = await library.saveSiteCalibrationAs(' Site A ')
  expect(library.loadedSavedLocalization).toMatchObject({ id: saved?.id, name: 'Site A', pairs: [point] })

  openProject('p2')
  expect(library.workingSetPoints).toEqual([])
  expect(library.appliedParams).toBeUndefined()
  expect(loadAppliedCalibrationParams('p1')).toEqual(params)

  await engine.restart()
  library = new SiteCalibrationLibrary()
  openProject('p1')
  expect(library.appliedParams).toEqual(params)
  await library.renameSavedLocalization(saved!.id, 'Site B')
  expect(library.savedLocalizations).toMatchObject([{ name: 'Site B', saved_at: saved?.saved_at }])
  await library.deleteSavedSiteCalibration(saved!.id)
  // Deleting the saved entry only cuts the link to it; the project holds its own copy of the
  // parameters, and they stay in force.
  expect(library.loadedSavedLocalization).toBeUndefined()
  expect(library.appliedParams).toEqual(params)
  await library.clearSiteCalibration()
  expect(loadAppliedCalibrationParams('p1')).toBeUndefined()
})

test('points entered in the grid are placed again only when the calibration in force changes', async () => {
  const placed: (number | undefined)[] = []
  library.replaceGridPoints = async () => {
    // The new parameters are already in place when this runs, so it records the tx that the points
    // would be placed with. It records before it throws, which is why 99 appears in the list
    // below.
    placed.push(library.appliedParams?.tx)
    if (library.appliedParams?.tx === 99) throw new Error('database is locked')
    return 3
  }
  await library.setCalculatedCalibration(params)
  expect(placed).toEqual([])
  await library.setCalibrationApplied(true)
  expect(library.replacedPointCount).toBe(3)
  // A copy with equal values counts as no change, because the parameters in force are compared as
  // JSON text; the count goes back to 0 and nothing is placed again.
  await library.setCalculatedCalibration({ ...params })
  expect(library.replacedPointCount).toBe(0)
  await library.setCalculatedCalibration({ ...params, tx: 99 })
  expect(library.replacedPointCount).toBeUndefined()
  await library.unloadSiteCalibration()
  expect(placed).toEqual([10, 99, undefined])
})

test('what cannot be read stays in the store', async () => {
  const stored = { pairs: [point, { id: '2', lat: 'x' }, 7], params, apply: true, loaded: null }
  await settingSet('site_calibration_p3', JSON.stringify(stored))
  await settingSet('site_calibration_p4', JSON.stringify({ ...stored, params: { utm_zone: 99 } }))
  openProject('p3')
  expect(library.workingSetPoints).toEqual([point])
  expect(library.appliedParams).toEqual(params)
  // Removing the last readable point writes the set again, and the two unreadable items have to be
  // written along with it.
  await library.removeWorkingPoint('1')
  expect(settingGet('site_calibration_p3', 'text')).toContain('"pairs":[{"id":"2","lat":"x"},7]')

  openProject('p4')
  expect(library.workingSetPoints).toEqual([point])
  expect(library.appliedParams).toBeUndefined()
  await library.clearSiteCalibration()
  expect(settingGet('site_calibration_p4_unreadable', 'text')).toContain('"utm_zone":99')
})

test('an exchange file comes in as often as it is read, another file not at all', async () => {
  await library.setCalculatedCalibration(params)
  await library.saveSiteCalibrationAs('Site/A 1')
  await library.saveSiteCalibrationAs('')
  const text = exportLocalizationLibraryJson(library.savedLocalizations)
  expect((await library.importLocalizationLibrary(text))?.entries).toHaveLength(2)
  expect((await library.importLocalizationLibrary(text))?.entries).toHaveLength(2)
  // An import puts the file's entries in reverse order before the list, and the entry saved
  // without a name comes in as "Localization". Two saved and twice two imported make six, each
  // with an id of its own, so a repeated import replaces nothing.
  expect(library.savedLocalizations.map(({ name }) => name).slice(0, 3)).toEqual([
    'Site/A 1',
    'Localization',
    'Site/A 1',
  ])
  expect(new Set(library.savedLocalizations.map(({ id }) => id)).size).toBe(6)
  for (const other of ['', '[]', text.replace('orvane-', ''), text.replace('"items"', '"i"')]) {
    expect(await library.importLocalizationLibrary(other)).toBeUndefined()
  }
  expect(localizationFileName(library.savedLocalizations[0])).toBe('Site_A_1.json')
  expect(localizationFileName({ ...library.savedLocalizations[0], name: 'کارگاه ۲' })).toBe('کارگاه_۲.json')
  expect(localizationFileName()).toBe('localizations.json')
})

test('of a file from elsewhere the sound entries and pairs come in, the others are named', async () => {
  const unsound = [{ lat: undefined }, { lat: 95 }, { lat: 0, lon: 0 }, { local_e: undefined }]
  const pairs = [point, ...unsound.map((change) => ({ ...point, ...change }))]
  const { utm_zone, ...withoutZone } = params
  const items = [
    { name: 'sound', pairs, params },
    { name: 'no zone', pairs, params: withoutZone },
    { pairs, params: { ...params, tx: '7' } },
    { name: 'no parameters', pairs },
  ]
  const text = JSON.stringify({ format: 'orvane-localization', items })
  // All four items carry the same four unsound pairs, yet only those of the accepted entry are
  // counted. A tx of "7" is refused rather than converted, and a missing zone reads as 0, outside
  // 1 to 60.
  expect(await library.importLocalizationLibrary(text)).toMatchObject({
    leftOutPairs: 4,
    refused: [
      { name: 'no zone', reason: 'it names no UTM zone' },
      { name: 'Localization', reason: 'tx is not a number' },
      { name: 'no parameters', reason: 'it has no parameters' },
    ],
  })
  expect(library.savedLocalizations).toMatchObject([{ name: 'sound', params: { utm_zone } }])
  expect(library.savedLocalizations[0].pairs).toHaveLength(1)

  // In the app's own list an unsound pair stays.
  await settingSet('site_calibration_library', JSON.stringify([{ ...items[0], id: 's' }]))
  // A library reads the saved list only once, and the import above has made the old one do so;
  // only a new one sees what was just written to the setting.
  library = new SiteCalibrationLibrary()
  await library.renameSavedLocalization('s', 'renamed')
  // The trip through JSON drops the undefined fields, as storing the list did. The sound pair
  // comes first in `pairs`, so the order is the same even though unsound pairs are kept apart
  // after reading.
  expect(JSON.parse(settingGet('site_calibration_library', 'text')!)).toMatchObject([
    { name: 'renamed', pairs: JSON.parse(JSON.stringify(pairs)) },
  ])
})

test('control points come back from their CSV file as they went', async () => {
  await library.upsertWorkingPoint(point)
  const text = controlPointsCsv(library.workingSetPoints)
  expect(text).toMatch(/^name,local_n,local_e,local_h,lat,lon,measured_h,use_h,use_v\n/)
  expect(text).toContain(',3950000.0,536000.125,,35.7,51.4,1180.5,1,0\n')
  expect(await library.importControlPointsCsv(text)).toMatchObject({ leftOut: 0 })
  // An import adds to the working set, so the point read back is the second. The file has no id
  // column, hence the id is set equal before comparing.
  const [, read] = library.workingSetPoints
  expect({ ...read, id: '1' }).toEqual(point)

  // By hand: bare line ends, an open quote, short lines, a place beyond the pole, one that was never measured.
  const lines = [
    '5" pipe,1,2,,35,51',
    'B,1,2,3,35',
    'C,1,2,3,35,51,9,false,0',
    'D,1,2,3,95,51',
    'E,1,2,3,0,0',
    '',
  ]
  // B has no longitude, D lies beyond the pole and E is at 0, 0: three left out, while the empty
  // last line is not counted. Without a header the columns are taken in the order of the exported
  // file.
  expect(await library.importControlPointsCsv(lines.join('\r'))).toMatchObject({ leftOut: 3 })
  expect(library.workingSetPoints.slice(2)).toMatchObject([
    { name: '5" pipe', local_h: null, measured_h: null, use_h: true, use_v: true },
    { name: 'C', local_h: 3, measured_h: 9, use_h: true, use_v: false },
  ])
  // As other programs save it.
  const benchmark = { name: 'K', local_n: 3950000.5, local_e: 536000, lat: 35.7, lon: 51.4 }
  // The first has semicolons and decimal commas; the second swaps local_e and local_n, so columns
  // must be found by their header names.
  for (const other of [
    'name;local_n;local_e;local_h;lat;lon\nK;3950000,5;536000;;35,7;51,4',
    'name,local_e,local_n,lat,lon\nK,536000,3950000.5,35.7,51.4',
  ]) {
    const { points } = await library.importControlPointsCsv(other)
    expect(points).toMatchObject([{ ...benchmark, local_h: null, use_v: true }])
  }
})
