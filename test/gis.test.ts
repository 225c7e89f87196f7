/*
 * Collects GIS features in a browser and compares them with the project's database. The tests
 * share one app and build on each other: a line survives a kill and is stored, a point follows it,
 * and that point is then corrected and deleted. Point numbers and the order of features run on
 * between the tests, so none can be run alone or moved.
 */
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { expect, test } from 'vitest'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { app, button, page, projectsFolder, shareTestApp, storedPoints } from './sharedApp.ts'

/**
 * The fields take different ways through the form: Material must be chosen, Depth is typed, Serial
 * is scanned, and Length is filled in from the measured line.
 */
const pipe = {
  id: 'pipe',
  name: 'Pipe',
  type: 'polyline',
  fields: [
    { id: 'm', name: 'Material', type: 'dropdown', options: ['PE', 'PVC'], input_limit: 'required' },
    { id: 'd', name: 'Depth', type: 'decimal' },
    { id: 's', name: 'Serial', type: 'integer', scan_code: true },
    { id: 'l', name: 'Length', type: 'integer', default_mode: 'auto', auto_value: 'length2d' },
  ],
}
const tree = { id: 'tree', name: 'Tree', type: 'point', fields: [{ id: 'k', name: 'Kind' }] }

/** A busy machine takes its time. */
const patient = { timeout: 30_000 }

shareTestApp({
  settings: {
    gis_layers_json: { kind: 'text', value: JSON.stringify([pipe, tree]) },
    gis_average_count: { kind: 'text', value: '2' },
    gis_save_to_points: { kind: 'flag', value: true },
  },
})

function storedFeatures(): { name: string; attributes: object; vertices: { pt: string }[] }[] {
  // Opened anew for each look, and read-only because the running engine works on the same file.
  // Sorting by id lets the tests pick a feature by the order in which it was stored.
  const database = new DatabaseSync(join(projectsFolder(), 'default.sqlite'), { readOnly: true })
  try {
    const rows = database.prepare('SELECT name, attributes, vertices FROM gis_features ORDER BY id').all()
    return rows.map(({ name, attributes, vertices }) => ({
      name: String(name),
      attributes: JSON.parse(String(attributes)),
      vertices: JSON.parse(String(vertices)),
    }))
  } finally {
    database.close()
  }
}

async function openGisMap(): Promise<void> {
  await page.getByText('RTK Fixed').waitFor({ timeout: 30_000 })
  await page.getByRole('tab', { name: 'Survey' }).click()
  await button('GIS Data Collection').click()
}

test('a line goes on after the engine and the page were killed, with what was typed into its form', async () => {
  await openGisMap()
  await button('Measure').click()
  await button('[0] Pipe  ·  1 point').waitFor()
  await button('Measure').click()
  await button('[0] Pipe  ·  2 points').waitFor()
  await button('Attributes').click()
  // Persian digits with a slash as the decimal sign: the form has to store this as 1.2.
  await page.getByRole('textbox', { name: 'Depth' }).fill('۱/۲')
  await button('Back').last().click()
  await button('Measure').waitFor()

  // The engine goes down without a chance to save, so points and typed text must have been stored
  // before. It has to run again before the page is reloaded, as the page needs it.
  await app.kill()
  await app.startEngine()
  await page.reload()
  await openGisMap()
  await page.getByText('The unfinished feature is here again: Pipe  ·  2 points').waitFor()
  await button('Measure').click()
  await button('[0] Pipe  ·  3 points').waitFor()
  await button('Undo last point').click()
  await button('[0] Pipe  ·  2 points').waitFor()

  await button('Attributes').click()
  // Material is still empty, so this first attempt must be turned down and the form stay open for
  // the rest.
  await button('Save').click()
  await page.getByText('Material is required').first().waitFor()
  await button(/^Material/).click()
  await page.getByText('PVC').click()
  // This number is above 2^53, so a JavaScript number would round it; it comes back digit for
  // digit only if it stays text.
  await scanInto('Serial', '123456789012345678')
  await button('Save').click()
  await page.getByText('Pipe1 saved').waitFor()
  const [feature] = storedFeatures()
  expect(feature).toMatchObject({
    name: 'Pipe1',
    attributes: {
      Material: 'PVC',
      Depth: '1.2',
      Serial: '123456789012345678',
      Length: expect.stringMatching(/^\d+$/),
    },
    vertices: [{ pt: '1' }, { pt: '2' }],
  })
  // The undone vertex left the line, but its survey point remains: three points for two vertices.
  expect(storedPoints('name, type, code')).toEqual(
    ['1', '2', '3'].map((name) => ({ name, type: 'GIS', code: 'Pipe' })),
  )
})

/** Gives the field a picture of a barcode. */
async function scanInto(field: string, text: string): Promise<void> {
  // The WebAssembly file is read from the installed package and handed over, so the writer has no
  // need to fetch it.
  const wasm = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm')
  prepareZXingModule({ overrides: { wasmBinary: readFileSync(wasm).buffer as ArrayBuffer } })
  const { image } = await writeBarcode(text, { format: 'Code128', scale: 4 })
  await button(`Scan QR — ${field}`).click()
  // The wait starts before the click that opens the chooser and is awaited afterwards; started
  // later, it could miss the event.
  const chooser = page.waitForEvent('filechooser')
  await page.getByText('Choose an image').click()
  const buffer = Buffer.from(await (image as Blob).arrayBuffer())
  await (await chooser).setFiles({ name: 'code.png', mimeType: 'image/png', buffer })
  const value = () => page.getByRole('textbox', { name: field }).inputValue()
  await expect.poll(value, patient).toBe(text)
}

test('a point is finished at once; leaving its form stores nothing, and the next measurement replaces it', async () => {
  await button(/^\[1\] Pipe/).click()
  await button('Tree').click()
  await button('Measure').click()
  await page.getByRole('textbox', { name: 'Kind' }).fill('Oak')
  await button('Back').last().click()
  await button('[0] Tree  ·  1 point').waitFor()
  await button('Measure').click()
  await button('Save').click()
  await page.getByText('Tree1 saved').waitFor()
  // Points 1 to 3 belong to the line, 4 is the measurement whose form was left, and 5 the one that
  // replaced it. Oak was typed for point 4 and is kept for point 5.
  expect(storedFeatures()[1]).toMatchObject({ attributes: { Kind: 'Oak' }, vertices: [{ pt: '5' }] })
})

test('a stored feature is corrected; leaving changes asks', async () => {
  await button('Collected Features').click()
  await button(/^Tree1/).click()
  await page.getByRole('textbox', { name: 'Kind' }).fill('Elm')
  await button('Back').last().click()
  // Staying must keep the typed Elm, which the next step saves.
  await page.getByRole('dialog').getByRole('button', { name: 'Stay' }).click()
  await button('Save').click()
  await button(/^Tree1.*Kind: Elm/).waitFor()
  expect(storedFeatures()[1].attributes).toEqual({ Kind: 'Elm' })
  await button('Delete').last().click()
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  // Polled because no message is awaited after the deletion, and the row may go a moment later.
  await expect.poll(() => storedFeatures().map(({ name }) => name), patient).toEqual(['Pipe1'])
})
