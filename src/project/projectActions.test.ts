/*
 * Runs the project actions and the point store against a test engine with a real data folder, and
 * checks the project list, the databases, the files and the stored points after each action.
 * Before a test the engine starts and `startProjects` leaves one active project, 'default'. Points
 * go to whichever project is active, so the order of saving, deleting and `setActive` calls
 * decides where a point lands. Many checks look at the disk or read the points back from the
 * database, because the list in memory could agree with itself while the files differ.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { siteCalibration } from '../../test/calibration.ts'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { activeProject } from '../geodesy/activeProject.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import { callEngine } from '../platform/engine.ts'
import { startProjects } from './activeProjectData.ts'
import { storeCalculatedPoint } from './calculatedPoints.ts'
import { queryProjectPoints, storeMeasuredPoint, surveyPointList } from './pointStore.ts'
import {
  deleteProject,
  type ProjectForm,
  restoreSnapshot,
  runProjectAutoBackup,
  saveProject,
  syncProjectsWithDatabaseFiles,
} from './projectActions.ts'
import { readProjectUtmSetting } from './projectDatabase.ts'
import { type ProjectRecord, projectList } from './projectList.ts'

let running: TestEngine
let home: string

beforeEach(async () => {
  running = await startTestEngine()
  home = join(running.dataFolder, 'Download/Orvane')
  await startProjects()
})
afterEach(() => running.close())

/**
 * The zone defaults to that of the first project, so saving it with `form('Site')` changes just
 * the name and re-places no grid points.
 */
const form = (name: string, coordinate_system = 'UTM 39N'): ProjectForm => ({
  name,
  coordinate_system,
  code_template_id: '',
  outsourcing: false,
  description: '',
})
const names = () => projectList.records.map(({ name }) => name)
/**
 * Looks the record up anew on each call, because an edit replaces it. The name must be listed:
 * `saveProject` takes undefined as the wish for a new project.
 */
const project = (name: string) => projectList.records.find((record) => record.name === name) as ProjectRecord
const place = { latDeg: 35.7, lonDeg: 51.4, type: 'SURVEY' }

async function databases(): Promise<string[]> {
  return callEngine('projects', 'list')
}

/** The site counts from 1000 and 5000 near `place`. */
const calibration = siteCalibration({ tx: -535_000, ty: -3_945_000 })

/**
 * The parameters come first, then the switch. They are separate so that a test can turn the
 * calibration off and keep its parameters.
 */
async function calibrate(params = calibration): Promise<void> {
  await siteCalibrationLibrary.setCalculatedCalibration(params)
  await siteCalibrationLibrary.setCalibrationApplied(true)
}

/**
 * With the zone UTM 39N this lies near `place`. With `calibration` applied the same spot is called
 * 1000 / 5000: 536 000 − 535 000 and 3 950 000 − 3 945 000.
 */
const gridPoint = { name: 'G', eastM: 536_000, northM: 3_950_000, elevationM: 100, timeMs: 0 }

test('on a first start the first point can be stored at once', async () => {
  expect(activeProject.value).toEqual({ id: 'default', zoneText: 'UTM 39N' })
  expect(await storeMeasuredPoint({ ...place, name: '1' })).toMatchObject({ kind: 'stored' })
})

// Settings and database are removed while the engine is down and the backup folder stays, as after
// a new installation. The new 'default' must not adopt those backups, so they move to the next
// free name, 'default (2)'.
test('backups that outlived their installation stay apart from its first project', async () => {
  await callEngine('projects', 'snapshot', { name: 'default' })
  await running.engine.close()
  rmSync(join(running.dataFolder, 'settings.json'))
  rmSync(join(home, 'Projects/default.sqlite'))
  await running.restart()
  await startProjects()
  expect(await databases()).toEqual(['default'])
  expect(await callEngine('projects', 'snapshots')).toMatchObject([{ project: 'default (2)' }])
})

describe('names', () => {
  test('one that cannot be a file name, or is taken, is refused with a reason', async () => {
    // Path parts, a lone dot, 120 letters that take 240 bytes in UTF-8, a name that differs from
    // an existing one by case alone, and blanks that trim to nothing.
    for (const name of ['../x', 'a/b', '.', 'سایت'.repeat(30), 'DEFAULT', '  ']) {
      const reason = { en: expect.stringMatching(/\w/), fa: expect.any(String) }
      expect(await saveProject(undefined, form(name)), name).toMatchObject({ ok: false, text: reason })
    }
    // A refusal comes before any database is made, so neither the list nor the folder may have
    // gained anything.
    expect(names()).toEqual(['default'])
    expect(await databases()).toEqual(['default'])
  })

  test('case may change, and another project keeps its name', async () => {
    await saveProject(undefined, form('Site'))
    expect(await saveProject(project('Site'), form('default'))).toMatchObject({ ok: false })
    // The project's own old name is left out of the comparison; otherwise 'SITE' would collide
    // with 'Site' and a change of case would be impossible.
    expect(await saveProject(project('Site'), form('SITE'))).toEqual({ ok: true })
    expect(await databases()).toEqual(['SITE', 'default'])
  })
})

test('a renamed project keeps its points, photos, snapshots, id and calibration', async () => {
  // The blanks around the name are trimmed before it becomes a file name, so the project is found
  // without them.
  await saveProject(undefined, form(' پروژه ۱ ', 'UTM 40S'))
  const { id } = project('پروژه ۱')
  expect(projectList.activeId).toBe(id)
  await storeMeasuredPoint({ ...place, name: 'P1' })
  mkdirSync(join(home, 'Projects/پروژه ۱/photos'), { recursive: true })
  writeFileSync(join(home, 'Projects/پروژه ۱/photos/P1.jpg'), 'photo')
  await callEngine('projects', 'snapshot', { name: 'پروژه ۱' })

  expect(await saveProject(project('پروژه ۱'), form('Site 2', 'UTM 40S'))).toEqual({ ok: true })
  expect(project('Site 2').id).toBe(id)
  expect(await queryProjectPoints('Site 2')).toHaveLength(1)
  expect(existsSync(join(home, 'Projects/Site 2/photos/P1.jpg'))).toBe(true)
  // The old folder name must be gone as well: the snapshots are moved, not copied.
  expect(readdirSync(join(home, 'Backup'))).toEqual(['Site 2', 'backup_state.json'])
  expect(await readProjectUtmSetting('Site 2')).toBe('UTM40S')

  // A rename that left the old database or the old record behind would show here, since the sync
  // lists files without a record and makes databases for records without one.
  await running.restart()
  await startProjects()
  await syncProjectsWithDatabaseFiles()
  expect(names()).toEqual(['default', 'Site 2'])
})

test('points entered in the grid follow the zone, measured ones stay', async () => {
  await storeCalculatedPoint(gridPoint)
  await storeMeasuredPoint({ ...place, name: 'M' })
  // With `hasPlace` the point is stored without grid coordinates, so a change of zone has nothing
  // to place it by and it stays, as a measured one does.
  await storeCalculatedPoint({ ...gridPoint, name: 'between measured ones', hasPlace: true })
  const [before] = await queryProjectPoints('default')
  expect(before).toMatchObject({ altitude: '100.0000', local_e: '536000', type: 'COGO' })
  await saveProject(project('default'), form('default', 'UTM 38N'))
  const [grid, measured, between] = await queryProjectPoints('default')
  // UTM zones are 6° wide. The same easting and northing lie equally far from the central
  // meridian, which moves from 51° to 45°.
  expect(grid.lonDeg).toBeCloseTo(before.lonDeg - 6, 9)
  expect(measured).toMatchObject(place)
  expect(between).toMatchObject({ lonDeg: before.lonDeg, local_e: '' })
  expect(surveyPointList.value[0].lonDeg).toBe(grid.lonDeg)
})

test('a calibration moves computed points with the grid, but never off the site', async () => {
  const positions = async () => (await queryProjectPoints('default')).map(({ latDeg }) => latDeg)
  await storeMeasuredPoint({ ...place, name: 'M' })
  await storeCalculatedPoint(gridPoint)
  const [measured, computed] = await positions()
  // A site that is named in UTM, 11.1 m north of it.
  await calibrate({ ...calibration, tx: 0, ty: -11.1 })
  // The site's northing is 11.1 m less than that of UTM, so the stored 3 950 000 now means 3 950
  // 011.1. At about 111 km per degree that is 0.0001° further north; six digits allow some 5 cm.
  expect(await positions()).toEqual([measured, expect.closeTo(computed + 0.0001, 6)])
  await siteCalibrationLibrary.setCalibrationApplied(false)
  expect(await positions()).toEqual([measured, computed])

  // Coordinates of UTM mean nothing in a grid that counts from 1000, nor the other way round.
  await calibrate()
  await storeCalculatedPoint({ ...gridPoint, eastM: 1000, northM: 5000 })
  const inBoth = await positions()
  // 1000 / 5000 was entered in the site's grid and lands where `gridPoint` lies in UTM.
  // `gridPoint` itself keeps its place, though read in this grid it would be hundreds of
  // kilometres away.
  expect(inBoth).toEqual([measured, computed, expect.closeTo(computed, 6)])
  await siteCalibrationLibrary.setCalibrationApplied(false)
  expect(await positions()).toEqual(inBoth)
  // A new zone takes the UTM point along, the one of the site's grid stays.
  const longitudes = async () => (await queryProjectPoints('default')).map(({ lonDeg }) => lonDeg)
  const [measuredLon, computedLon, siteLon] = await longitudes()
  await saveProject(project('default'), form('default', 'UTM 38N'))
  expect(await longitudes()).toEqual([measuredLon, expect.closeTo(computedLon - 6, 9), siteLon])
})

test('a point that is measured while its project is renamed waits and is kept', async () => {
  // Not awaited yet, so that the timer stores points while the files are being moved. Such a point
  // waits for the rename and then finds its project by id, under the new name.
  const renaming = saveProject(project('default'), form('Site'))
  const storing: Promise<unknown>[] = []
  const timer = setInterval(() => storing.push(storeMeasuredPoint(place)), 20)
  await renaming
  clearInterval(timer)
  const results = await Promise.all(storing)
  expect(results).toEqual(results.map(() => expect.objectContaining({ kind: 'stored' })))
  // One row for each answer: nothing was lost with the old file or written twice.
  expect(await queryProjectPoints('Site')).toHaveLength(results.length)
})

test('a rename that the engine finished but could not report is taken as done', async () => {
  // Taken before the spy replaces it; calling `running.engine.call` inside the mock would call the
  // mock again.
  const { call } = running.engine
  vi.spyOn(running.engine, 'call').mockImplementation(async (...request) => {
    const answer = await call(...request)
    // The files are moved by now and just the answer is lost. `changeDatabase` then looks at the
    // list of databases, finds 'Site' there and 'default' gone, and goes on to save the record.
    if (request[1] === 'rename') throw new Error('the connection to the engine was lost')
    return answer
  })
  expect(await saveProject(project('default'), form('Site'))).toEqual({ ok: true })
  expect(names()).toEqual(['Site'])
  expect(await storeMeasuredPoint(place)).toMatchObject({ kind: 'stored' })
})

describe('deleting', () => {
  test('the last project leaves an empty one that inherits nothing', async () => {
    await storeMeasuredPoint({ ...place, name: '1' })
    await siteCalibrationLibrary.upsertWorkingPoint({
      ...{ id: 'a', name: 'A', local_n: 1, local_e: 2, local_h: null, lat: 35, lon: 51, measured_h: null },
      ...{ use_h: true, use_v: true },
    })
    expect(await deleteProject(project('default'))).toEqual({ kind: 'deleted' })
    // The name is the same but the id is new, so settings kept under the old id, such as the
    // calibration, do not reach this project.
    expect(names()).toEqual(['default'])
    expect(siteCalibrationLibrary.workingSetPoints).toEqual([])
    expect(settingGet('site_calibration_default', 'text')).toBeUndefined()
    // `deleteProject` does not wait for the point list to be read anew, so the check has to.
    await expect.poll(() => surveyPointList.value).toEqual([])
    expect(await storeMeasuredPoint({ ...place, name: '1' })).toMatchObject({ kind: 'stored' })
  })

  test('stops when the backup fails, until the user wants it without', async () => {
    await settingSet('auto_backup_projects', true)
    await saveProject(undefined, form('Site'))
    // A file of this name keeps the engine from making the folder, so any snapshot fails.
    writeFileSync(join(home, 'Backup'), 'a file where the folder should be')
    expect(await deleteProject(project('Site'))).toMatchObject({ kind: 'no-backup' })
    expect(await databases()).toEqual(['Site', 'default'])
    // Nor does leaving the app pass over it.
    const failures = ['Site', 'default'].map((name) => ({ en: expect.stringMatching(`^"${name}": .`) }))
    expect(await runProjectAutoBackup()).toMatchObject(failures)
    rmSync(join(home, 'Backup'))
    // The same call succeeds once the snapshot can be written, and that snapshot outlives the
    // database.
    expect(await deleteProject(project('Site'))).toEqual({ kind: 'deleted' })
    expect(await callEngine('projects', 'snapshots')).toMatchObject([
      { project: 'Site', databaseExists: false },
    ])
    expect(projectList.active?.name).toBe('default')
  })
})

test('a deleted project comes back from its snapshot as it was, with its calibration and local points', async () => {
  await saveProject(undefined, { ...form('Site', 'UTM 41N'), description: 'west gate' })
  const record = project('Site')
  // Must precede the computed point, whose 1000 / 5000 are coordinates of the site's grid.
  await calibrate()
  await storeMeasuredPoint({ ...place, name: 'P1' })
  await storeCalculatedPoint({ ...gridPoint, eastM: 1000, northM: 5000 })
  const places = async () => {
    const points = await queryProjectPoints('Site')
    // Heights are compared as numbers, so '100.0000' and '100' would count as equal.
    return points.map(({ latDeg, lonDeg, altitude }) => [latDeg, lonDeg, Number(altitude)])
  }
  const before = await places()
  const snapshot = await callEngine('projects', 'snapshot', { name: 'Site' })
  await deleteProject(record)
  expect(settingGet(`site_calibration_${record.id}`, 'text')).toBeUndefined()

  expect(await restoreSnapshot('Site', snapshot?.fileName ?? '')).toEqual({ ok: true })
  expect(project('Site')).toEqual({ ...record, updated_at: expect.any(Number) })
  expect(await places()).toEqual(before)
  // Deleting 'Site' made another project active, and the calibration is to be checked for 'Site'.
  await projectList.setActive(record.id)
  expect(siteCalibrationLibrary.appliedParams).toEqual(calibration)

  // Where its settings are lost, its points still lie where the snapshot says.
  await deleteProject(record)
  // Without this entry there is no record to bring back. The file is listed like a copied one: its
  // zone is read from the database, the description is empty, and the points are not placed anew.
  await settingSet('deleted_project_Site', undefined)
  await restoreSnapshot('Site', snapshot?.fileName ?? '')
  expect(project('Site')).toMatchObject({ coordinate_system: 'UTM 41N', description: '' })
  expect(await places()).toEqual(before)
  const gone = await restoreSnapshot('Site', 'gone.sqlite')
  expect(gone).toMatchObject({ text: { en: 'Restore failed: Backup file is gone: gone.sqlite' } })
})

test('a new project with the name of a deleted one shares nothing with it, and both can be restored', async () => {
  const photos = (name: string) => join(home, `Projects/${name}/photos`)
  // Works on whichever project is called 'default' at the time, which must be the active one. The
  // photo bears the point's name, so it shows later whose folder it lies in.
  async function fill(point: string): Promise<void> {
    await storeMeasuredPoint({ ...place, name: point })
    mkdirSync(photos('default'), { recursive: true })
    writeFileSync(join(photos('default'), `${point}.jpg`), point)
    await callEngine('projects', 'snapshot', { name: 'default' })
  }
  await saveProject(project('default'), { ...form('default', 'UTM 40N'), description: 'west gate' })
  await calibrate()
  await fill('old')
  const old = project('default')
  await deleteProject(old)
  await fill('new')
  expect(siteCalibrationLibrary.params).toBeUndefined()

  const groups = await callEngine('projects', 'snapshots')
  // The live project keeps the plain name. What is left of the deleted one was set aside as
  // 'default (2)' when its successor was made.
  expect(groups.map((group) => [group.project, group.snapshots.length, group.databaseExists])).toEqual([
    ['default', 1, true],
    ['default (2)', 1, false],
  ])
  expect(await restoreSnapshot('default (2)', groups[1].snapshots[0].fileName)).toEqual({ ok: true })
  expect(project('default (2)')).toEqual({ ...old, name: 'default (2)', updated_at: expect.any(Number) })
  expect(readdirSync(photos('default (2)'))).toEqual(['old.jpg'])
  expect(readdirSync(photos('default'))).toEqual(['new.jpg'])
  expect((await queryProjectPoints('default (2)')).map(({ name }) => name)).toEqual(['old'])
  expect((await queryProjectPoints('default')).map(({ name }) => name)).toEqual(['new'])
  await projectList.setActive(old.id)
  expect(siteCalibrationLibrary.appliedParams).toEqual(calibration)

  // A rename and a file from elsewhere take such a name too.
  await deleteProject(project('default (2)'))
  // The deleted 'default (2)' still has a snapshot, so it gives way to the renamed project and
  // becomes 'default (3)'.
  expect(await saveProject(project('default'), form('default (2)'))).toEqual({ ok: true })
  await saveProject(undefined, form('Other'))
  await deleteProject(project('default (2)'))
  // The second deleted 'default (2)' gives way to this file in turn and becomes 'default (4)'.
  // Hence 'old.jpg' is expected under (3) and 'new.jpg' under (4).
  copyFileSync(join(home, 'Projects/Other.sqlite'), join(home, 'Projects/default (2).sqlite'))
  await syncProjectsWithDatabaseFiles()
  expect(project('default (2)').description).toBe('')
  expect(readdirSync(join(home, 'Backup')).sort()).toEqual([
    'backup_state.json',
    'default (3)',
    'default (4)',
  ])
  expect(readdirSync(join(home, 'Deleted/default (3)/photos'))).toEqual(['old.jpg'])
  expect(readdirSync(join(home, 'Deleted/default (4)/photos'))).toEqual(['new.jpg'])
})

test('databases in the folder and records in the list find each other', async () => {
  await saveProject(undefined, form('Site', 'UTM 41N'))
  await callEngine('files', 'copy', {
    from: 'Download/Orvane/Projects/Site.sqlite',
    to: 'Download/Orvane/Projects/Copy.sqlite',
  })
  rmSync(join(home, 'Projects/default.sqlite'))
  await syncProjectsWithDatabaseFiles()
  // 'Copy' had a file but no record and is appended. 'default' had a record but no file and gets
  // an empty database, keeping its place in the list.
  expect(names()).toEqual(['default', 'Site', 'Copy'])
  expect(project('Copy').coordinate_system).toBe('UTM 41N')
  expect(await queryProjectPoints('default')).toEqual([])
})
