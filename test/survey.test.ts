/*
 * Walks a browser through a point survey and checks each outcome twice: in the texts on screen and
 * in the rows or files the app has stored. Both tests use one app and its data, so their order
 * matters: the second counts on the single point that the first one stored.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { app, button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()

async function openSurvey(): Promise<void> {
  await page.getByRole('tab', { name: 'Survey' }).click()
  await button('Point Survey').click()
  await button('Measure').waitFor()
}

test('from the first start to a measured point on the map, in the project and in a CSV file', async () => {
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await openSurvey()
  await button('Measure').click()
  // The simulated receiver walks.
  await page.getByText('Point 1 stored. Moved while measuring').waitFor()
  // Only the whole metres are fixed, as the simulated height varies: 1168.042 passes, 1169.001 and
  // 1168.04 do not.
  const height = expect.stringMatching(/^1168\.\d{3}$/)
  expect(storedPoints('name, type, stat, simulated, altitude')).toEqual([
    { name: '1', type: 'SURVEY', stat: 'FIXED', simulated: 'YES', altitude: height },
  ])
  expect(await page.getByLabel('Name', { exact: true }).inputValue()).toBe('2')

  // The map was opened at the receiver, which has hardly moved since.
  await page.getByLabel('Map', { exact: true }).click()
  await page.getByText('Point Details').waitFor()
  expect(await page.getByRole('dialog').innerText()).toMatch(/^1\n.*ELEVATION\s+1168\.\d{3} m/s)
  await page.keyboard.press('Escape')
  await button('Back').click()

  await page.getByRole('tab', { name: 'Project' }).click()
  await button('Export').click()
  await button(/^CSV/).click()
  await button(/^P E N Z C/).click()
  await button('Export anyway').click()
  await page.getByText('Exported as CSV File').waitFor()
  const folder = join(app.dataFolder, 'Download/Orvane/exports')
  // Without a CSV file the empty name makes the path the folder itself, and reading that throws,
  // so the test still fails.
  const file = readdirSync(folder).find((name) => name.endsWith('.csv')) ?? ''
  expect(readFileSync(join(folder, file), 'utf8')).toMatch(/^1,5305\d\d\.\d+,39506\d\d\.\d+,1168\.\d+,None/m)
  await button('OK').click()
  await button('Back').click()
})

test('a receiver that goes away, a reload and a hasty finger make no wrong point', async () => {
  await openSurvey()
  await button('Measure').click()
  // The home screen, with the button that ends the link, lies below.
  await page.locator('[aria-label="Disconnect"]').dispatchEvent('click')
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click()
  await button('Cancel — waiting for GPS Data').click()
  await page.getByText('Recording cancelled.').waitFor()
  // The one row is the point of the first test; the cancelled measurement added none.
  expect(storedPoints('name')).toHaveLength(1)

  await page.reload()
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await openSurvey()
  await button('Measure').click()
  // The reload has to come while the measurement is running, before its point is stored.
  await page.waitForTimeout(1000)
  await page.reload()
  await openSurvey()
  await page.getByText('RTK Fixed').last().waitFor({ timeout: 30_000 })
  expect(storedPoints('name')).toHaveLength(1)

  // The second click must not start another measurement; a point 3 would break the exact
  // comparison below.
  await button('Measure').dblclick()
  await page.getByText('Point 2 stored').waitFor()
  await button('Measure').waitFor()
  expect(storedPoints('name')).toEqual([{ name: '1' }, { name: '2' }])
})
