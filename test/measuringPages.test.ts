/*
 * Measures points on the survey pages and checks the rows and photos they leave: one point broken
 * off, one with a photo, and a control point whose first save fails. The settings keep the
 * occupations down to a few epochs, so they end within the waits. The second test goes on from the
 * first one's page and point name, T 78 being followed by T 79.
 */
import { readdirSync, renameSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { button, page, projectsFolder, shareTestApp, storedPoints } from './sharedApp.ts'

const settings = {
  ps_survey_mode: 'topo',
  ps_occupation_epochs: '3',
  cp_sessions: '1',
  cp_epochs_per_session: '2',
  cp_interval_sec: '1',
  cp_fixed_age_sec: '1',
  // The simulated receiver walks.
  cp_plane_limit: '30',
}
// The browser supplies a made-up camera picture and answers the question for access itself, so no
// device or person is needed.
shareTestApp({
  browserArgs: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  permissions: ['camera'],
  settings: Object.fromEntries(
    Object.entries(settings).map(([key, value]) => [key, { kind: 'text', value }]),
  ),
})

test('a topo point with a photo; one that is left half-way is not stored', async () => {
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await page.getByRole('tab', { name: 'Survey' }).click()
  await button('Point Survey').click()
  await button('Measure').click()
  await page.getByText('Collecting').waitFor()
  await page.goBack()
  await page.getByText('Occupation cancelled.').waitFor()

  await button('Measure').click()
  await page.getByLabel('Name').fill('T 7/8')
  await button('Add Photo').click()
  await button('Take photo').click()
  await button('Add Photo (1)').waitFor()
  await button('OK').click()
  await page.getByText('Point T 78 stored').waitFor()
  // A single row also proves that the occupation left half-way stored nothing.
  expect(storedPoints('name, type, stat, antenna_height, simulated')).toEqual([
    { name: 'T 78', type: 'SURVEY', stat: 'FIXED', antenna_height: '2.000', simulated: 'YES' },
  ])
  expect(readdirSync(join(projectsFolder(), 'default/photos'))).toEqual([
    expect.stringMatching(/^T 78_\d{8}_\d{6}\.jpg$/),
  ])
})

test('a control point that cannot be stored waits on its page until it can', async () => {
  await button('Recording method').click()
  await page.getByRole('button', { name: /^Control/ }).click()
  await button('Measure').click()
  await page.getByText('This point is usable.').waitFor({ timeout: 40_000 })
  const database = join(projectsFolder(), 'default.sqlite')
  // With the file moved away the save must fail, and the page has to keep the measurement. Once it
  // is back, the same OK stores it without measuring again.
  renameSync(database, `${database}.away`)
  await button('OK').click()
  await page.getByText('Point not saved').waitFor()
  renameSync(`${database}.away`, database)
  await button('OK').click()
  await page.getByText('Point T 79 stored').waitFor()
  expect(storedPoints('name, type, stat').slice(1)).toEqual([
    { name: 'T 79', type: 'CONTROL', stat: 'FIXED' },
  ])
})
