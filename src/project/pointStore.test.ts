/*
 * Runs the point store against a test engine that is started anew before a test and closed after
 * it. Points go in through the store's functions or plain SQL, then two views are compared:
 * `surveyPointList`, which the app holds in memory, and the rows that `queryProjectPoints` reads
 * from the database. Further cases break the connection, overlap calls and switch projects while
 * an insert is under way.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { startTestProject } from '../../test/project.ts'
import { callEngine, EngineError, setEngineLink } from '../platform/engine.ts'
import {
  deletePointById,
  insertPoints,
  loadSurveyPointsFromDatabase,
  queryProjectPoints,
  storeMeasuredPoint,
  surveyPointList,
} from './pointStore.ts'
import { executeInProject } from './projectDatabase.ts'
import { newProjectRecord, projectList } from './projectList.ts'

let running: TestEngine

beforeEach(async () => {
  running = await startTestProject()
})
afterEach(() => running.close())

/**
 * It has no name on purpose: tests that spread it alone store an unnamed point.
 */
const place = { latDeg: 35.700000001, lonDeg: 51.4, type: 'SURVEY' }
const names = () => surveyPointList.value.map(({ name }) => name)

test('a stored point keeps every decimal and is in the list when the answer comes', async () => {
  // Month 2 is March. The 345 ms are lost in the stored date, which ends at the second; local time
  // on both sides makes the test hold in any time zone.
  const taken = new Date(2024, 2, 5, 9, 7, 2, 345)
  const result = await storeMeasuredPoint({
    ...place,
    name: ' P1 ',
    code: "O'Brien; DROP TABLE Point",
    altitude: '1234.567',
    hrms: '0.008',
    date: String(taken.getTime()),
    simulated: true,
  })
  expect(result).toMatchObject({ kind: 'stored', entry: { id: 1, name: 'P1', elevation: '1234.567' } })
  expect(surveyPointList.value).toEqual([result.kind === 'stored' && result.entry])
  expect(await queryProjectPoints('default')).toMatchObject([
    {
      ...place,
      id: 1,
      altitude: '1234.567',
      hrms: '0.008',
      code: "O'Brien; DROP TABLE Point",
      date: '2024-03-05 09:07:02',
      simulated: true,
      geoid_height: '',
    },
  ])
  // The entry made while storing must equal the one read back from the database.
  const before = surveyPointList.value
  await loadSurveyPointsFromDatabase()
  expect(surveyPointList.value).toEqual(before)
})

test('what cannot be stored says why and appears nowhere', async () => {
  expect(await storeMeasuredPoint({ ...place, latDeg: Number.NaN })).toMatchObject({ kind: 'failed' })
  expect(await storeMeasuredPoint({ ...place, lonDeg: 181 })).toMatchObject({ kind: 'failed' })
  // The project list still has this project as active, so the failure comes from its missing
  // database and not from `no-project`.
  await callEngine('projects', 'remove', { name: 'default' })
  expect(await storeMeasuredPoint(place)).toEqual({
    kind: 'failed',
    reason: 'Project database not found: default',
  })
  await projectList.replaceAll([], '')
  expect(await storeMeasuredPoint(place)).toEqual({ kind: 'no-project' })
  expect(surveyPointList.value).toEqual([])
})

test.each([true, false])(
  'a connection that breaks during the insert (done: %s) makes no second point',
  async (isDone) => {
    // Cuts the first `execute` and lets later ones through. With `isDone` the row is written and
    // just the answer is lost; without it the engine never gets the call. Either way one row with
    // id 1 must remain.
    let breaks = true
    setEngineLink({
      async call(channel, method, args) {
        const isCut = breaks && method === 'execute'
        breaks &&= !isCut
        const context = { progress: () => {}, signal: new AbortController().signal }
        const result =
          isCut && !isDone ? undefined : await running.engine.call(channel, method, args, context)
        if (isCut) throw new EngineError('offline', 'the connection to the engine was lost')
        return result
      },
      listen: (listener) => running.engine.listen(listener),
    })
    const result = await storeMeasuredPoint({ ...place, name: 'P1', date: String(Date.now()) })
    expect(result).toMatchObject({ kind: 'stored', entry: { id: 1 } })
    expect(names()).toEqual(['P1'])
    expect(await queryProjectPoints('default')).toHaveLength(1)
  },
)

// Nothing is awaited between the first load and the three inserts, so a load that began early must
// not wipe out points stored meanwhile.
test('the list follows loads, inserts and deletions that overlap', async () => {
  const loading = loadSurveyPointsFromDatabase()
  const storing = ['1', '2', '3'].map((name) => storeMeasuredPoint({ ...place, name }))
  await Promise.all([loading, ...storing, loadSurveyPointsFromDatabase()])
  expect(names()).toEqual(['1', '2', '3'])
  await insertPoints('default', [
    { ...place, name: '4' },
    { ...place, name: '5' },
  ])
  // Ids follow the order of the calls, so id 2 is the point named "2".
  await deletePointById('default', 2)
  expect(names()).toEqual(['1', '3', '4', '5'])
  // One without a name takes none that is taken.
  expect(await storeMeasuredPoint(place)).toMatchObject({ entry: { name: '6' } })
  // One bad position rejects the whole batch: the count stays at five, the points 1, 3, 4, 5 and
  // 6.
  await expect(insertPoints('default', [place, { ...place, latDeg: Infinity }])).rejects.toThrow('position')
  expect(await queryProjectPoints('default')).toHaveLength(5)
})

test('a point that was stored for another project does not join the list', async () => {
  await callEngine('projects', 'create', { name: 'B', utm: '', srid: null })
  // Not awaited, so that the active project changes while the insert is on its way; the point must
  // still land in the project it was stored for.
  const storing = storeMeasuredPoint({ ...place, name: 'of default' })
  await projectList.upsert(newProjectRecord({ id: 'b', name: 'B' }), true)
  await Promise.all([storing, loadSurveyPointsFromDatabase()])
  expect(names()).toEqual([])
  expect(await queryProjectPoints('default')).toHaveLength(1)
})

test('rows of other programs are read as they are', async () => {
  // The values are name and longitude; the latitude is 91 for both. A null longitude leaves the
  // row without a geometry, hence the NaN.
  const rows = [
    ['none', null],
    ['far', 190],
  ]
  await executeInProject('default', [
    {
      sql: 'INSERT INTO Point (name, geometry, altitude, simulated) VALUES (?, MakePoint(?, 91, 4326), 12, 1)',
      rows,
    },
  ])
  const [none, far] = await queryProjectPoints('default')
  expect(none).toMatchObject({ name: 'none', latDeg: Number.NaN, altitude: '12', simulated: true })
  expect(far).toMatchObject({ lonDeg: 190, latDeg: 91 })
  await loadSurveyPointsFromDatabase()
  // Unlike the query, the list drops the point without a place and brings the other into range:
  // 190 - 360 = -170, and 91 is held at 90.
  expect(surveyPointList.value).toMatchObject([{ name: 'far', lonDeg: -170, latDeg: 90 }])
})
