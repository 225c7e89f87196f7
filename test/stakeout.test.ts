/*
 * Measures a point, stakes it out, then stakes a line from that point to the record just made, so
 * each part needs the rows of the one before. At the end it cuts the link and checks that guidance
 * stops and the table stays the same.
 */
import { expect, test } from 'vitest'
import { button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()

/**
 * The exact match keeps '1' from also finding '1_SO'.
 */
const point = (name: string) => page.getByRole('list', { name: 'Points' }).getByText(name, { exact: true })

test('a point and a line are staked out; a lost link guides nobody and records nothing', async () => {
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await page.getByRole('tab', { name: 'Survey' }).click()
  await button('Point Survey').click()
  await button('Measure').click()
  await page.getByText('Point 1 stored').waitFor()
  await button('Back').click()

  await button('Point Stake Out').click()
  await point('1').click()
  await page.getByText(/^Azimuth/).waitFor()
  await button('Collect').click()
  await page.getByText('Staked point recorded for 1').waitFor()
  await button('Back').click()
  await page.getByText(/^Azimuth/).waitFor({ state: 'detached' })
  await button('Back').click()

  await button('Line Stake Out').click()
  await point('1').click()
  await point('1_SO').click()
  await button('Stake line').click()
  await page.getByText(/^Distance to line/).waitFor()
  await button('Collect').click()
  await page.getByText('Staked point recorded on line 1–1_SO').waitFor()
  // A staked point adds _SO to its name; a line joins the names of both ends and adds _LSO, so 1
  // and 1_SO give 1_1_SO_LSO.
  const staked = [
    { name: '1', type: 'SURVEY', stat: 'FIXED' },
    { name: '1_SO', type: 'STAKEOUT', stat: 'FIXED' },
    { name: '1_1_SO_LSO', type: 'STAKEOUT', stat: 'FIXED' },
  ]
  expect(storedPoints('name, type, stat')).toEqual(staked)

  // The home screen, with the button that ends the link, lies below.
  await page.locator('[aria-label="Disconnect"]').dispatchEvent('click')
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click()
  await page.getByText('Waiting for position...').waitFor()
  // The last distance must not stay on the screen once there is no position behind it.
  expect(await page.getByText(/^Distance to line/).count()).toBe(0)
  await button('Collect').click()
  await page.getByText(/^Nothing recorded/).waitFor()
  expect(storedPoints('name, type, stat')).toEqual(staked)
})
