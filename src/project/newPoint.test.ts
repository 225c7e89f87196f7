/*
 * Checks how a typed point is validated and stored: first the form alone, then storing against a
 * test engine started anew for each test. The storing tests follow a point from the form through
 * the grid into the database and back, including how it moves when the calibration changes.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { siteCalibration } from '../../test/calibration.ts'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'
import { startProjects } from './activeProjectData.ts'
import { emptyPointForm, type NewPointForm, newPointProblems, storeNewPoint } from './newPoint.ts'
import { queryProjectPoints, surveyPointList } from './pointStore.ts'
import { saveProject } from './projectActions.ts'
import { projectList } from './projectList.ts'

let running: TestEngine

const typed = (fields: Partial<NewPointForm>): NewPointForm => ({ ...emptyPointForm(), ...fields })
// Reference values of PROJ's cs2cs for zone 39 north.
const utm = { first: '536187.18947', second: '3950748.61304' }
const place = { latDeg: expect.closeTo(35.7, 9), lonDeg: expect.closeTo(51.4, 9) }

// Persian digits and a decimal comma are accepted. A comma that could separate thousands is
// refused, as in 536,187 and 1,200, but not in 3950748,613 nor in the degrees 51,400.
test.each<[Partial<NewPointForm>, string[]]>([
  [{ first: '۵۳۶۱۸۷٫۱۸۹', second: '3950748,613', third: '' }, []],
  [{ name: ' ', first: '', second: '12x' }, ['name', 'first', 'second']],
  [{ ...utm, third: '12.5m' }, ['third']],
  [{ first: '536,187', second: '3950748,613', third: '1,200' }, ['first', 'third']],
  [{ system: 'geographic', first: '90.1', second: '180.1' }, ['first', 'second']],
  [{ system: 'geographic', first: '-90', second: '51,400' }, []],
])('%j has problems in %j', (fields, problems) => {
  expect(Object.keys(newPointProblems(typed(fields)))).toEqual(problems)
})

describe('storing', () => {
  beforeEach(async () => {
    running = await startTestEngine()
    await startProjects()
  })
  afterEach(() => running.close())

  // The shifts leave 187.18947 and 748.61304 of the coordinates in utm, and v0 turns the local
  // height 110 into the altitude 100.
  const calibration = siteCalibration({ tx: -536_000, ty: -3_950_000, has_v: true, v0: 10 })

  test('local coordinates go through the calibration and follow it, UTM stays UTM', async () => {
    await siteCalibrationLibrary.setCalculatedCalibration(calibration)
    await siteCalibrationLibrary.setCalibrationApplied(true)
    await storeNewPoint(typed({ system: 'local', first: '187.18947', second: '748.61304', third: '110' }))
    await storeNewPoint(typed({ ...utm, third: '۱۰۰٫۲۵' }))
    const [local, plain] = await queryProjectPoints('default')
    expect(local).toMatchObject({ ...place, altitude: '100.0000', local_e: '187.18947', type: 'MANUAL' })
    expect(plain).toMatchObject({ ...place, altitude: '100.25', local_e: '' })

    // With ty 1000 higher the same local northing means a place 1000 m farther south, about
    // 0.00902 degrees: 35.7 becomes 35.69098. Only the point with local_e is placed again.
    await siteCalibrationLibrary.setCalculatedCalibration({ ...calibration, ty: calibration.ty + 1000 })
    expect(siteCalibrationLibrary.replacedPointCount).toBe(1)
    const [moved, unmoved] = await queryProjectPoints('default')
    expect(moved.latDeg).toBeCloseTo(35.69098, 4)
    expect(unmoved).toEqual(plain)
    expect(surveyPointList.value[0].latDeg).toBe(moved.latDeg)
  })

  test('a project without a zone takes grid coordinates only when a point shows the zone', async () => {
    const [project] = projectList.records
    await saveProject(project, { ...project, coordinate_system: 'Geographic (WGS84)' })
    // No zone is set and no point is there yet. The point at 51.4 degrees stored next lies in zone
    // 39, whose central meridian is 51, and from then on the same form is accepted.
    expect(await storeNewPoint(typed(utm))).toEqual({ kind: 'no-zone' })
    const byPlace = typed({ system: 'geographic', first: '35.70', second: '51.4' })
    expect(await storeNewPoint(byPlace)).toMatchObject({ kind: 'stored', entry: { elevation: '' } })
    expect(await storeNewPoint(typed(utm))).toMatchObject({ kind: 'stored' })
    expect((await queryProjectPoints('default'))[1]).toMatchObject(place)
  })
})
