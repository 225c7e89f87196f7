/*
 * Drives the COGO tools through the page and checks both the results shown and the rows stored.
 * Points saved by one tool are picked from the library in the next, so the order of the steps
 * matters. The typed coordinates are simple enough to work out each expected result by hand.
 */
import { beforeAll, expect, test } from 'vitest'
import { button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()
beforeAll(() => page.getByRole('tab', { name: 'COGO' }).click())

/**
 * When several buttons bear the name, the last one in the document is pressed.
 */
const press = (name: string) => button(name).last().click()

async function typePoint(index: number, north: string, east: string): Promise<void> {
  await page.getByRole('textbox', { name: 'Northing (N)' }).nth(index).fill(north)
  await page.getByRole('textbox', { name: 'Easting (E)' }).nth(index).fill(east)
}

test('a point is computed from typed and saved points, named and stored', async () => {
  await press('Offset Point Calculation')
  await typePoint(0, '3950412.862', '536187.417')
  await typePoint(1, '3950512.862', '536187.417')
  await press('Calculate')
  // With no mileage typed yet, Calculate answers with a request instead of a result.
  await page.getByText('Enter points A, B and the mileage L1.').waitFor()
  await page.getByRole('textbox', { name: 'Mileage L1' }).fill('50')
  // B lies 100 m north of A, so 50 m along the line gives N 3950462.862. Left of north is west, so
  // the easting becomes 536187.417 - 2.5 = 536184.917. The comma has to be read as a decimal
  // point.
  await page.getByRole('textbox', { name: 'Offset L2' }).fill('2,5')
  await press('L')
  await press('Calculate')
  await page.getByText('536184.917 m').waitFor()
  await press('Save')
  await press('OK')
  await page.getByText('Saved "P"').waitFor()

  // An edit takes the result away, and with it the way to save it.
  await page.getByRole('textbox', { name: 'Offset L2' }).fill('3')
  expect(await button('Save').last().isDisabled()).toBe(true)
  await press('Back')

  await press('Equal Point Calculation')
  await page.getByRole('button', { name: 'Library' }).first().click()
  await page.getByRole('button', { name: /^P\b/ }).last().click()
  // Halfway between P at N 3950462.862 and this point at N 3950562.862 lies N 3950512.862; both
  // have the same easting.
  await typePoint(1, '3950562.862', '536184.917')
  await press('Calculate')
  await page.getByText('N 3950512.862, E 536184.917').waitFor()
  await press('Save')
  await page.getByText('Saved 1 point').waitFor()
  await press('Back')

  const local = 'name, type, layer, local_n, local_e'
  // Only the two computed points are stored, not the typed ones they came from.
  expect(storedPoints(local)).toEqual([
    { name: 'P', type: 'COGO', layer: '0', local_n: '3950462.862', local_e: '536184.917' },
    { name: 'P1', type: 'COGO', layer: '', local_n: '3950512.862', local_e: '536184.917' },
  ])
})

test('a measured and a typed point are averaged; only the measured one has a height above the ellipsoid', async () => {
  const field = (name: string) => page.getByRole('textbox', { name }).last()
  const pickFromLibrary = async (name: string) => {
    await press('Library')
    // The pattern wants "35." somewhere after the name, so a button that bears just the name does
    // not match.
    await page
      .getByRole('button', { name: new RegExp(`^${name}.*35\\.`) })
      .last()
      .click()
  }
  await page.getByText('RTK Fixed').last().waitFor()
  await page.getByRole('tab', { name: 'Survey' }).click()
  await press('Point Survey')
  await press('Measure')
  await page.getByText(/^Point .+ stored/).waitFor()
  await press('Back')
  const lastStored = () => storedPoints('name, altitude, orthometric_height').at(-1) as Record<string, string>
  const measured = lastStored()

  await page.getByRole('tab', { name: 'COGO' }).click()
  await press('Average Calculation')
  await press('Add')
  await pickFromLibrary(measured.name)
  await expect.poll(() => field('Elevation').inputValue()).toBe(measured.orthometric_height)
  await press('OK')
  await press('Add')
  await field('Northing (N)').fill('3950689.900')
  await field('Easting (E)').fill('530596.600')
  // Both points have the same height h, so the average (h + h) / 2 has to be h again.
  await field('Elevation').fill(measured.orthometric_height)
  await press('OK')
  await press('Calculate')
  await press('Save')
  await press('OK')
  await page.getByText('Saved "AVG_P"').waitFor()
  // Compared as numbers, so trailing zeros in the stored text do not matter.
  expect(Number(lastStored().orthometric_height)).toBe(Number(measured.orthometric_height))
  await press('Back')

  await press('Coordinate Converter')
  await pickFromLibrary(measured.name)
  await expect.poll(() => field('Altitude').inputValue()).toBe(measured.altitude)
  // The measured point has just filled the altitude, so an empty field now shows that this pick
  // clears the old value.
  await pickFromLibrary('AVG_P')
  await expect.poll(() => field('Altitude').inputValue()).toBe('')
})
