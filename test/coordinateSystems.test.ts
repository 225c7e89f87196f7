/*
 * Checks the coordinate system editor and the localization against a site whose true parameters
 * are known. The benchmarks are computed from that site, with one easting spoiled, and go in as a
 * CSV file. Once the spoiled one is left out, a newly measured point must get the same local
 * coordinates from the app as from the known site, both in the point table and in the exported
 * file.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { readCsvLines } from '../src/app/csv.ts'
import { controlPointsCsv } from '../src/geodesy/controlPointsCsv.ts'
import { geographicToLocalGrid, projectLocalGridToLatLon } from '../src/geodesy/siteCalibration.ts'
import { siteCalibration } from './calibration.ts'
import { app, button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()

/** A site turned by 30 degrees, in which the simulated receiver stands at 5000 east, 2000 north. */
const turned = { a: Math.cos(Math.PI / 6), b: Math.sin(Math.PI / 6) }
const receiver = { latDeg: 35.6997, lonDeg: 51.3381 }
/**
 * With tx and ty at 0, this is where the receiver lands by the rotation alone. The shifts below
 * make up the difference: an easting of e here gets 5000 - e added and ends at 5000.
 */
const origin = geographicToLocalGrid(siteCalibration(turned), receiver)
const site = siteCalibration({ ...turned, tx: 5000 - origin.eastM, ty: 2000 - origin.northM })

/** Four benchmarks at the corners of the site, the first one with 10 cm too much in its easting. */
const benchmarks = [
  [5000, 2000],
  [5800, 2000],
  [5800, 2600],
  [5000, 2600],
].map(([eastM, northM], index) => {
  // Latitude and longitude come from the exact grid position. The 10 cm are added only to the
  // local easting afterwards, so the two disagree for BM1 alone.
  const { latDeg, lonDeg } = projectLocalGridToLatLon(site, { eastM, northM })
  return {
    id: '',
    name: `BM${index + 1}`,
    local_n: northM,
    local_e: eastM + (index === 0 ? 0.1 : 0),
    local_h: 68,
    lat: latDeg,
    lon: lonDeg,
    measured_h: 1168,
    use_h: true,
    use_v: true,
  }
})

const press = (name: string | RegExp) => button(name).last().click()

/**
 * The row that opens the dialog and the text field in it bear the same name, so one argument finds
 * both.
 */
async function typeInDialog(row: string, text: string): Promise<void> {
  await page.getByRole('button', { name: row }).last().click()
  await page.getByRole('textbox', { name: row }).fill(text)
  await press('OK')
}

test('a combined factor belongs to its place; the editor loses no change and moves no coordinate', async () => {
  await page.getByRole('tab', { name: 'Project' }).click()
  await press('Coordinate System')
  await page.getByText(/^These settings change no coordinates.*\(UTM 39N, no localization\)/).waitFor()
  await press(/^Grid to Ground/)
  await typeInDialog('Latitude', '35.42')
  await press('Calculate')
  await page.getByText('1000 m on the grid is 1000.400 m on the ground.').waitFor()
  await typeInDialog('Ellipsoidal Height', '1000')
  // An edited height outdates the computed factor, so it cannot be applied until Calculate has run
  // again.
  expect(await button('Apply').last().isDisabled()).toBe(true)
  await press('Calculate')
  await page.getByText('1000 m on the grid is 1000.557 m on the ground.').waitFor()
  await press('Apply')
  // This is the factor behind the ground distance above: 1000 / 0.99944313 = 1000.557.
  await page.getByText('Combined factor 0.99944313 set').waitFor()
  await press('Back')
  // The factor is applied but not saved yet, so leaving the editor has to ask first. Stay must
  // keep the change for Confirm to save.
  await press('Back')
  await page.getByText('Discard your changes?').waitFor()
  await press('Stay')
  await press('Confirm')
  await page.getByText('Coordinate system "default" saved').waitFor()
  await press('Coordinate System')
  await page.getByRole('button', { name: /^Grid to Ground.*0\.99944313/ }).waitFor()
  await press('Back')
})

test('a wrong benchmark is found and left out, and points have the coordinates of the site', async () => {
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await page.getByRole('tab', { name: 'Survey' }).click()
  await press('Localization')
  await press('New')
  await press('More')
  // The wait begins before the press, so the event cannot slip by; it is awaited only when the
  // file is handed over.
  const chooser = page.waitForEvent('filechooser')
  await press('Import points (CSV)')
  // The added line has 95 in the place of the latitude, beyond the limit of 90, so four points are
  // imported and one line is left out.
  const csv = `${controlPointsCsv(benchmarks)}BM5,2600,5000,68,95,51,1168,1,1\n`
  await (await chooser).setFiles({ name: 'points.csv', mimeType: 'text/csv', buffer: Buffer.from(csv) })
  await page.getByText(/^Imported 4 control point\(s\)\n1 line\(s\) left out/).waitFor()

  await press('Calculate')
  // Shift, rotation and scale fitted to four corners take up half of the squared error of 0.01 m².
  // The other half over four points leaves the root of 0.005 / 4, about 0.035 m.
  await page.getByText('0.035 m', { exact: true }).waitFor()
  // The other three benchmarks fit the site exactly, so the error without BM1 is zero.
  await page.getByRole('button', { name: /BM1.*Horizontal error without it: .0\.000 m/ }).click()
  await page.getByRole('switch', { name: 'Use in horizontal localization' }).click()
  await press('Save')
  await page.getByText('Points changed, calculate again').waitFor()
  const apply = page.getByRole('switch', { name: /^Show and enter survey coordinates/ })
  // The parameters still date from before BM1 was switched off, so applying them brings a warning.
  // After Cancel and a new calculation the same switch goes through.
  await apply.click()
  await page.getByText(/changed after these parameters were calculated/).waitFor()
  await press('Cancel')
  await press('Calculate')
  await page.getByText('Points changed, calculate again').waitFor({ state: 'detached' })
  await apply.click()
  await page.getByText('Applied to survey coordinates').waitFor()
  await press('Back')
  await page.getByText("This project's localization, not saved yet").waitFor()
  await press('Back')

  await press('Point Survey')
  await press('Measure')
  await page.getByText(/^Point 1 stored/).waitFor()
  await press('Back')

  await page.getByRole('tab', { name: 'Project' }).click()
  await press('Database Points')
  await page.getByRole('cell').first().waitFor()
  const cells = await page.getByRole('cell').allInnerTexts()
  // The first three cells of the row are skipped; the fourth is read as the easting and the fifth
  // as the northing.
  const [eastM, northM] = cells.slice(3).map(Number)
  const [{ geometry }] = storedPoints('geometry') as { geometry: Uint8Array }[]
  // SpatiaLite's form of a point: a head of 6 bytes, then its box, which begins with longitude and latitude.
  const [lonDeg, latDeg] = new Float64Array(geometry.slice(6, 22).buffer)
  // The stored position goes through the true site parameters, not those the app calculated, so
  // agreement within 1 mm shows that the fit recovered them.
  const known = geographicToLocalGrid(site, { latDeg, lonDeg })
  expect(Math.hypot(eastM - known.eastM, northM - known.northM)).toBeLessThan(0.001)
  await press('Back')

  await press('Export')
  await press(/^CSV/)
  await press(/^Full/)
  await press('Export anyway')
  await page.getByText('Exported as CSV File').waitFor()
  const folder = join(app.dataFolder, 'Download/Orvane/exports')
  const file = readdirSync(folder).find((name) => name.endsWith('.csv')) ?? ''
  // Without the lines that start with #, the first line is the header and the second the measured
  // point.
  const lines = readCsvLines(readFileSync(join(folder, file), 'utf8')).filter(
    ([start]) => !start.startsWith('#'),
  )
  const [easting, northing, elevation] = ['EL', 'NL', 'ZL'].map((name) => lines[1][lines[0].indexOf(name)])
  expect([easting, northing]).toEqual([known.eastM.toFixed(3), known.northM.toFixed(3)])
  // The benchmarks set a measured height of 1168 against a local one of 68, so the exported
  // elevation has to be 1100 m lower than the measured height.
  expect(elevation).toMatch(/^68\.4/)
})
