/*
 * Follows a project from its creation through export, deletion and restoring, then a quick code
 * template from one export to its import as a copy. Both tests share one app, and the first goes
 * back to the Project tab, where the second starts. Results are read from the screen and from the
 * files written.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import { app, button, page, shareTestApp } from './sharedApp.ts'

shareTestApp({ settings: { auto_backup_projects: { kind: 'flag', value: true } } })
beforeAll(() => page.getByRole('tab', { name: 'Project' }).click())

const press = (name: string | RegExp) => button(name).last().click()
const field = (name: string) => page.getByRole('textbox', { name, exact: true })
const exportsFolder = () => join(app.dataFolder, 'Download/Orvane/exports')
/**
 * Gives the contents of all exports with this ending, so comparing it with a list of one text also
 * shows that there is no second file.
 */
const exported = (ending: string) =>
  readdirSync(exportsFolder())
    .filter((name) => name.endsWith(ending))
    .map((name) => readFileSync(join(exportsFolder(), name), 'utf8'))

test('a project is created, filled, exported, deleted and brought back with its points', async () => {
  await press('Projects')
  await press('New project')
  // Case does not make a name new, as DEFAULT meets `default`, and a lone space counts as no name.
  // The 300 letters take two bytes each in UTF-8. `as const` keeps the pairs typed, so that `name`
  // is a string.
  const refused = [
    ['DEFAULT', 'A project named "DEFAULT" already exists.'],
    ['شهرک/۲', /^A name cannot begin with/],
    ['..', /^A name cannot begin with/],
    ['ن'.repeat(300), 'The name is too long'],
    [' ', 'Project name is required'],
  ] as const
  for (const [name, message] of refused) {
    await field('Project name').fill(name)
    await press('Create project')
    await page.getByText(message).waitFor()
  }
  await field('Project name').fill('شهرک آزادی')
  await press('Create project')
  await page.getByRole('button', { name: /^شهرک آزادی ACTIVE/ }).waitFor()
  await press('Back')

  await press('Database Points')
  await press('Add point')
  // The values are in each other's fields: an easting of 3950748.5 is far too large for a UTM
  // zone. After the correction, Persian digits and either decimal sign are understood, and
  // ۵۳۶۱۸۷٫۱۲۳ is listed as 536187.1230.
  await field('Easting').fill('3950748,5')
  await field('Northing').fill('۵۳۶۱۸۷٫۱۲۳')
  await press('Add')
  await page.getByText('Easting and northing swapped?').waitFor()
  await press('Correct it')
  await field('Easting').fill('۵۳۶۱۸۷٫۱۲۳')
  await field('Northing').fill('3950748,5')
  await field('Elevation').fill('1200.25')
  await field('Code').fill('EP')
  await press('Add')
  await page.getByRole('row', { name: /MANUAL1.*EP.*536187\.1230.*3950748\.5000/ }).waitFor()
  await press('Back')

  await press('Export')
  await press('CSV File')
  await press(/^P E N Z C/)
  await page.getByText('Exported as CSV File').waitFor()
  await press('OK')
  expect(exported('.csv')).toEqual(['P,E,N,Z,C\nMANUAL1,536187.1230,3950748.5000,1200.2500,EP\n'])
  await press('Back')

  await press('Projects')
  await press('More: شهرک آزادی')
  await press('Delete')
  await press('Delete')
  await page.getByRole('button', { name: /^default ACTIVE/ }).waitFor()
  await press('More')
  await press('Restore projects')
  await page.getByText('1 snapshot · project deleted').waitFor()
  // The snapshot's button goes on after these characters, so its start has to do. The plain
  // 'Restore' below is matched exactly and cannot hit this button again.
  await press(/^Restore 20/)
  await press('Restore')
  await page.getByText('Restored "شهرک آزادی"').waitFor()
  await press('Back')
  // Restoring does not make the project active; it has to be chosen before its points can be
  // looked up.
  await press(/^شهرک آزادی/)
  await press('Change project')
  await press('Back')
  await press('Database Points')
  await press('Select point MANUAL1')
  await press('Back')
})

test('quick codes go to another device as a file and come in as a copy', async () => {
  await press('Quick Code')
  await press('New template')
  await field('New template').fill('راه')
  await press('Create')
  await press('Add code')
  await press('Save')
  await page.getByText('Code is required').waitFor()
  await field('Code').fill('EP')
  await press('Save')
  await page.getByRole('listitem').getByText('EP').waitFor()
  await press('Back')

  await press('More: راه')
  await press('Export / Share')
  // Listens before the click that starts the download; `path` then waits until the file is
  // complete.
  const download = page.waitForEvent('download')
  await page.getByRole('link', { name: 'Download quickcode_راه.json' }).click()
  const file = await (await download).path()
  await press('OK')

  const chooser = page.waitForEvent('filechooser')
  await press('Import')
  const buffer = readFileSync(file)
  await (await chooser).setFiles({ name: 'راه.json', mimeType: 'application/json', buffer })
  await page.getByText('It will be imported as a copy.').waitFor()
  await press('Import as copy')
  // The original keeps its name and the copy gets (2). The count of 1 is the code EP that was
  // saved before the export.
  await page.getByRole('button', { name: /^راه \(2\) ACTIVE Points\s+1/ }).waitFor()
})
