/*
 * Imports a LandXML surface and records a point against it, then edits a plane in the middle of
 * its stakeout. A fixed position comes first, as the guidance depends on it. The second test goes
 * on from the screen where the first one stopped.
 */
import { beforeAll, expect, test } from 'vitest'
import { button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()
beforeAll(async () => {
  await page.getByText('RTK Fixed').waitFor()
  await page.getByRole('tab', { name: 'Survey' }).click()
})

const press = (name: string | RegExp) => button(name).last().click()

/** A pad around the place where the demo receiver walks, 1 m above it or more. */
const landXml = `<LandXML><CoordinateSystem epsgCode="32639"/><Surfaces><Surface name="Pad">
  <Definition surfType="TIN"><Pnts>
    <P id="1">3950000 530000 1300</P><P id="2">3950000 532000 1300</P><P id="3">3952000 531000 1300</P>
  </Pnts><Faces><F>1 2 3</F></Faces></Definition></Surface></Surfaces></LandXML>`

async function importFile(text: string): Promise<void> {
  const chooser = page.waitForEvent('filechooser')
  await press('Import')
  await (await chooser).setFiles({ name: 'pad.xml', mimeType: 'text/xml', buffer: Buffer.from(text) })
}

test('a design surface is imported and staked out, and a recorded point says how it lies to it', async () => {
  await press('Surface Stakeout')
  await page.getByText('No saved surfaces yet.').waitFor()
  // Without its last 60 characters the text breaks off at `<F>1`, with its elements left open.
  await importFile(landXml.slice(0, -60))
  await page.getByText(/^Could not read that file/).waitFor()
  await importFile(landXml)
  await press(/^Pad .*LandXML/)
  // The three corners are all at 1300, so lowest and highest agree; EPSG code 32639 is shown as
  // UTM 39N.
  await page.getByText(/^Pad: 1 triangles, 1300.00–1300.00 m, in UTM 39N/).waitFor()
  await press('Show in 3D')
  await press('Collect')
  await press('Start')
  await press('Use this point')
  // The design at 1300 m lies 120 to 130 m above the recorded point. The other digits are left
  // open because the receiver moves.
  await page.getByText(/^Point 1 recorded \(FILL 12\d\.\d{3}\)/).waitFor()
  expect(storedPoints('name, type, code')).toEqual([
    { name: '1', type: 'SURFACE_STAKEOUT', code: expect.stringMatching(/FILL 12\d\.\d{3}$/) },
  ])
})

test('a plane that is edited while it is staked out guides by its new height', async () => {
  // `fill` replaces what the field holds, so 1190 does not end up behind the old 1180.
  const type = (name: string, text: string) => page.getByRole('textbox', { name, exact: true }).fill(text)
  await press('Back')
  await press('New')
  await press(/^One-point area/)
  await type('Surface name', 'Ramp')
  await type('Northing (N)', '3950694.291')
  await type('Easting (E)', '530587.314')
  await type('Elevation (above geoid)', '1180')
  await press('Save')
  await press(/^Ramp/)
  await page.getByText('1180.000 m').first().waitFor()

  // The list opens over the running stakeout. After the edit, Back returns to it without choosing
  // Ramp again, and it must show 1190 by itself.
  await press('Open a LandXML surface')
  await press('More: Ramp')
  await press('Edit')
  await type('Elevation (above geoid)', '1190')
  await press('Save')
  await page.getByText(/^Ramp: 2 triangles, 1190.00/).waitFor()
  await press('Back')
  await page.getByText('1190.000 m').first().waitFor()
})
