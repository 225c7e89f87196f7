/*
 * Feeds CSV, Shapefile and KML files to the import screen, good ones and faulty ones, then checks
 * the database rows and an exported CSV. The imports add up in one project, so the order of the
 * steps decides the order of the points at the end.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { app, button, page, shareTestApp, storedPoints } from './sharedApp.ts'

shareTestApp()
beforeAll(() => page.getByRole('tab', { name: 'Project' }).click())

/**
 * A click throws when two buttons match; `last` settles it by taking the latest in the document.
 */
const press = (name: string | RegExp) => button(name).last().click()

interface PickedFile {
  name: string
  content: string | Buffer
}

async function pick(card: string, ...files: PickedFile[]): Promise<void> {
  // The wait must begin before the press, or the event could pass unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await press(card)
  const payloads = files.map(({ name, content }) => ({
    name,
    mimeType: 'application/octet-stream',
    buffer: Buffer.from(content),
  }))
  await (await chooser).setFiles(payloads)
}

test('points of a text file are mapped, stored and found in an export; other files as they are', async () => {
  await press('Import')
  await pick('CSV File', { name: 'points.txt', content: 'x' })
  await page.getByText('Please pick a CSV File file (.csv). You selected "points.txt".').waitFor()
  await press('OK')

  const content = 'نام;کد;y;x;z\nمیخ ۱;گوشه;3951234,456;536187,123;1200,5\nBM2;;;;\n'
  const file = { name: 'نقاط.csv', content }
  await pick('CSV File', file)
  await page.getByText('Columns ( 5 detected, 2 rows )').waitFor()
  // Picking the same file twice in a row has to open the mapping again.
  await press('Cancel')
  await pick('CSV File', file)
  // Puts name and height both on column 2. The import stays disabled until they are moved to
  // columns 1 and 5.
  await press(/^Name column/)
  await press(/2\..*کد/)
  await press(/^Height \(Z\) column/)
  await press(/2\..*کد/)
  await page.getByText('Name, X, Y and Z must be four different columns.').waitFor()
  expect(await button('Import').last().isDisabled()).toBe(true)
  await press(/^Name column/)
  await press(/1\..*نام/)
  await press(/^Height \(Z\) column/)
  await press(/5\..*z/)
  await press('Import')
  await page.getByText('Line 3: invalid coordinates "", "" — skipped.').waitFor()
  await page.getByRole('dialog').getByText('1 point', { exact: true }).waitFor()
  await press('OK')

  const sample = (ending: string) => ({
    name: `set.${ending}`,
    content: readFileSync(
      join(import.meta.dirname, '../src/import_media/point_import/samples', `cp1256.${ending}`),
    ),
  })
  await pick('Shape File', sample('shp'), sample('dbf'))
  await page.getByText(/Missing: \.shx\.$/).waitFor()
  await press('OK')
  await pick('Shape File', ...['shp', 'shx', 'dbf', 'prj', 'cpg'].map(sample))
  await page.getByText('2 points', { exact: true }).waitFor()
  await press('OK')
  await pick('KML', { name: 'half.kml', content: '<kml><Placemark>' })
  await page.getByText(/^Could not parse KML/).waitFor()
  await press('OK')
  await press('Back')

  // The first name is from the CSV file, the other two from the shapefile. This BM2 is therefore
  // not the skipped line of the same name.
  expect(storedPoints('name, type, stat')).toEqual(
    ['میخ ۱', 'بنچمارک', 'BM2'].map((name) => ({ name, type: 'Import', stat: 'Imported' })),
  )
  await press('Export')
  await press('CSV File')
  await press(/^P E N Z C/)
  await page.getByText('Exported as CSV File').waitFor()
  const exports = join(app.dataFolder, 'Download/Orvane/exports')
  // One export was made, so the first entry of the folder is the one to read.
  const [exported] = readdirSync(exports)
  expect(readFileSync(join(exports, exported), 'utf8').split('\n').slice(0, 3)).toEqual([
    'P,E,N,Z,C',
    'میخ ۱,536187.1230,3951234.4560,1200.5000,گوشه',
    'بنچمارک,536187.1234,3951234.4565,1200.2500,اپ',
  ])
})
