/*
 * Enters one road curve through the app's pages in a browser, has a spiral that does not fit
 * turned down, and stakes and stores one peg. The steps share one page, and each starts where the
 * one before left it, so their order counts. The hook waits for a fix first, because the test
 * takes a position.
 */
import { beforeAll, expect, test } from 'vitest'
import { button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()
beforeAll(async () => {
  await page.getByText('RTK Fixed').waitFor()
  await page.getByRole('tab', { name: 'Survey' }).click()
})

const press = (name: string | RegExp) => button(name).last().click()
const type = (name: string, text: string) => page.getByRole('textbox', { name, exact: true }).fill(text)

test('a road curve is entered and staked out from peg to peg', async () => {
  await press('Spiral Stakeout')
  await press('New Curve')
  await page.getByText('Enter the middle point.').waitFor()
  await type('Intersection Mileage', '500')
  await type('Radius (m)', '60')
  await type('Spiral Length (m)', '50')
  await type('Corner Angle (°)', '40')
  const takePosition = async () => {
    await press('Use current position')
    return page.getByRole('textbox', { name: 'North (m)', exact: true }).inputValue()
  }
  // Each poll presses the button again before it reads the field, so a press that came too early
  // is made good by a later one.
  await expect.poll(takePosition).toMatch(/^3950\d{3}\.\d{3}$/)
  // Where the demo receiver walks.
  await type('North (m)', '3950694.291')
  await type('East (m)', '530587.314')
  await type('Elevation (m)', '1180')
  // Two spirals of 50 m on a radius of 60 m turn 50 / 60 = 0.833 rad together, more than the
  // corner's 40° (0.698 rad).
  await page.getByText(/^Spiral length is too long/).waitFor()
  await type('Spiral Length (m)', '20')
  // The length is 60 × 0.6981 + 20 = 61.888 m, which is 529.958 − 468.070.
  await page.getByText('K0+468.070 → K0+529.958').waitFor()
  await press('Save')

  await press('Spiral Stakeout Settings')
  await page.getByRole('switch', { name: 'Stake the peg list' }).click()
  await press('Back')
  await press(/^JD1/)
  await press('Previous point')
  await page.getByText('HZ (K0+529.958)').waitFor()
  await press('Collect')
  await page.getByText('Staked point recorded at K0+529.958').waitFor()
  expect(storedPoints('name, type')).toEqual([{ name: 'JD1_K0+529.958', type: 'STAKEOUT' }])
})
