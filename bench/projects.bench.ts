/*
 * Times the project's point functions without a page, on one test project that both tests share.
 * The first test fills it up to 50,010 points and the second lists, searches and exports them, so
 * the order matters and the second cannot run alone. Each step goes through timed, which holds it
 * to its own limit.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { exportProjects } from '../src/project/export/projectExport.ts'
import { filterPointListRows, loadPointTable, pointListCells } from '../src/project/pointList.ts'
import {
  insertPoints,
  loadSurveyPointsFromDatabase,
  queryProjectPoints,
  storeMeasuredPoint,
  surveyPointList,
} from '../src/project/pointStore.ts'
import { pointTypeGroups } from '../src/project/pointTypes.ts'
import { projectList } from '../src/project/projectList.ts'
import type { TestEngine } from '../test/engine.ts'
import { startTestProject } from '../test/project.ts'
import { surveyedPoints } from './surveyedPoints.ts'

let running: TestEngine

beforeAll(async () => {
  running = await startTestProject()
})
// Wrapped in a function because running has no value until beforeAll is done.
afterAll(() => running.close())

async function timed<T>(what: string, limitMs: number, work: () => Promise<T>): Promise<T> {
  const start = performance.now()
  const result = await work()
  const tookMs = performance.now() - start
  // Printed before the check, so that the figure is also there when the limit is missed.
  console.log(`${what}: ${tookMs.toFixed(1)} ms (limit ${limitMs})`)
  expect(tookMs).toBeLessThan(limitMs)
  return result
}

test('points go in and come back quickly', async () => {
  await timed('20,000 points inserted in one transaction', 1000, () =>
    insertPoints('default', surveyedPoints(20_000)),
  )
  const points = await timed('20,000 points read with all columns', 500, () => queryProjectPoints('default'))
  expect(points).toHaveLength(20_000)
  // Numbering goes on at 20,001, after the first 20,000.
  await insertPoints('default', surveyedPoints(30_000, 20_001))
  await timed('the list of 50,000 points loaded', 1000, loadSurveyPointsFromDatabase)
  const storeTen = async () => {
    // Each point waits for the one before, so the limit of 200 ms means 20 ms for a single store.
    for (const point of surveyedPoints(10, 50_001)) await storeMeasuredPoint(point)
  }
  await timed('10 points stored beside 50,000, one after the other', 200, storeTen)
  expect(surveyPointList.value).toHaveLength(50_010)
})

test('50,000 points are listed, searched and exported', async () => {
  const [project] = projectList.records
  const table = await timed('the point list of 50,000 opened', 1000, () => loadPointTable(project))
  // The filter itself is synchronous; async only gives timed the promise it expects.
  await timed('searched', 100, async () => filterPointListRows(table.points, '4999', new Set()))
  await timed('30 rows drawn', 50, async () => {
    // Builds only the cells of 30 rows from the middle, about what a screen shows.
    for (const point of table.points.slice(20_000, 20_030)) pointListCells(point, table.grid)
  })
  const job = { layout: 'full', delimiter: ',' } as const
  for (const target of [{ format: 'csv', job }, { format: 'shp' }] as const) {
    const request = { projects: [project], target, types: new Set(pointTypeGroups), allowSimulated: false }
    const { pointCount } = await timed(`exported as ${target.format}`, 10_000, () => exportProjects(request))
    // All type groups are chosen, so the export must hold the 50,000 points and the ten stored
    // singly.
    expect(pointCount).toBe(50_010)
  }
})
