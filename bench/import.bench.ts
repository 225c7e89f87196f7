/*
 * Times large point imports in two ways. The first test goes through the page with a text file,
 * cancels one import midway and then measures a second one from opening to the last point. The
 * second works on the store without a page and checks that single measured points still get their
 * turn while blocks are written.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { storeMeasuredPoint, surveyPointList } from '../src/project/pointStore.ts'
import { storePointsInBlocks } from '../src/project/stagedPoints.ts'
import { closeBrowser, startTestApp } from '../test/browser.ts'
import { startTestProject } from '../test/project.ts'
import { surveyedPoints } from './surveyedPoints.ts'

afterAll(closeBrowser)

const COUNT = 100_000

test('100,000 points from a text file are in the project within 5 s', async () => {
  const app = await startTestApp()
  const { page } = app
  const path = join(app.dataFolder, 'points.csv')
  // The first line reads 1,536000.123,3951000,1200.5,EP. Eastings repeat after 500 points while
  // northings grow by 2 mm with each.
  const lines = Array.from(
    { length: COUNT },
    (_, index) => `${index + 1},${536000 + (index % 500)}.123,${3951000 + index / 500},1200.5,EP`,
  )
  writeFileSync(path, ['P,E,N,Z,C', ...lines].join('\n'))
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click()
  const openFile = async () => {
    // Waiting begins before the press, as the event could otherwise pass unseen.
    const chooser = page.waitForEvent('filechooser')
    await press('CSV File')
    await (await chooser).setFiles(path)
    const startMs = performance.now()
    await page.getByText(`Columns ( 5 detected, ${COUNT} rows )`).waitFor()
    return performance.now() - startMs
  }
  await page.getByRole('tab', { name: 'Project' }).click()
  await press('Import')

  await openFile()
  await press('Import')
  // Cancel is pressed only once storing has begun, so that there is something to undo.
  await page.getByText(/^Storing the points/).waitFor()
  await press('Cancel')
  await page.getByText('Importing…').waitFor({ state: 'detached' })

  const openMs = await openFile()
  const startMs = performance.now()
  await press('Import')
  await page.getByText(`${COUNT} points`, { exact: true }).waitFor()
  const storeMs = performance.now() - startMs
  console.log(`opened: ${openMs.toFixed(0)} ms, imported: ${storeMs.toFixed(0)} ms (limit for both 5000)`)
  await press('OK')
  await press('Back')
  await press('Database Points')
  // The first, cancelled import has left none.
  await page.getByRole('row').filter({ hasText: '536000.1230' }).first().waitFor()
  await app.close()
  expect(openMs + storeMs).toBeLessThan(5000)
})

test('a point that is measured during a large import is stored within half a second', async () => {
  const running = await startTestProject()
  // Twenty functions, each of which makes its 5000 points only when called; the fourth passes
  // 15000 as its start.
  const blocks = Array.from({ length: COUNT / 5000 }, (_, index) => () => surveyedPoints(5000, index * 5000))
  let isDone = false
  let longestMs = 0
  // Runs alongside the import: the loop gives way at each await and ends only after isDone is set.
  const measuring = (async () => {
    while (!isDone) {
      const startMs = performance.now()
      await storeMeasuredPoint({ type: 'SURVEY', latDeg: 35.7, lonDeg: 51.4 })
      longestMs = Math.max(longestMs, performance.now() - startMs)
      await new Promise((resolve) => setTimeout(resolve, 50))
    }
  })()
  await storePointsInBlocks('default', blocks)
  isDone = true
  // Lets the last point finish before the project is closed.
  await measuring
  console.log(`longest wait of a measured point: ${longestMs.toFixed(0)} ms (limit 500)`)
  // The blocks hold exactly COUNT points, so one more proves that a measured point came in too.
  expect(surveyPointList.value.length).toBeGreaterThan(COUNT)
  await running.close()
  expect(longestMs).toBeLessThan(500)
})
