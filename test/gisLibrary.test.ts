/*
 * Builds a feature layer through the library's pages and compares it with the file the app writes.
 * A single test leads from an empty library to a layer in use, and each step needs the one before.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { beforeAll, expect, test } from 'vitest'
import type { GisLayer } from '../src/gis/layers.ts'
import { app, button, page, shareTestApp } from './sharedApp.ts'

shareTestApp()
beforeAll(async () => {
  await page.getByRole('tab', { name: 'Survey' }).click()
  await page.getByText('GIS Data Collection').click()
})

const press = (name: string | RegExp) => button(name).last().click()
const type = (name: string, text: string) =>
  page.getByRole('textbox', { name, exact: true }).last().fill(text)
const storedLayers = () =>
  JSON.parse(readFileSync(join(app.dataFolder, 'support/gis/feature_library.json'), 'utf8')) as GisLayer[]
const fieldNames = () => storedLayers()[0].fields.map(({ name }) => name)

test('a layer is made with its fields, which are sorted, renamed and found again', async () => {
  // A library without a layer opens by itself.
  await press('New layer')
  await type('Name', 'Tree')
  await press('Add')
  await type('Field name', 'Species')
  await press('Next')
  // The next form opens with an empty name; without this wait, the text below could still go into
  // the form of the first field.
  await expect.poll(() => page.getByRole('textbox', { name: 'Field name' }).last().inputValue()).toBe('')
  await type('Field name', 'Species')
  await press('OK')
  await page.getByText('Another field of this layer has this name').waitFor()
  await type('Field name', 'Height')
  // Enter moves the focus to the next input, which takes the typed text: the list later shows it
  // beside Height.
  await page.keyboard.press('Enter')
  await page.keyboard.type('In metres')
  await press('OK')

  await button('Move Height').focus()
  // Space picks the row up, the arrow moves it one place, and the second Space drops it. The
  // pauses let each step take effect before the next key.
  for (const key of ['Space', 'ArrowUp', 'Space']) {
    await page.keyboard.press(key)
    await page.waitForTimeout(300)
  }
  await page.getByRole('radio', { name: /^1\. Height.*In metres/ }).waitFor()
  await press('OK')
  await page.getByRole('radio', { name: /^1\. Tree/ }).waitFor()
  expect(fieldNames()).toEqual(['Height', 'Species'])

  await press('Edit')
  await page.getByRole('radio', { name: /Species/ }).click()
  await press('Edit')
  await type('Field name', 'Kind')
  await press('OK')
  await page.getByRole('radio', { name: /Kind/ }).waitFor()
  await press('Back')
  await press('Stay')
  await press('OK')
  await page.getByText('ARMED').waitFor()
  // Height was moved to the front, so the renamed field is at index 1. It keeps its old name
  // beside the new one.
  expect(storedLayers()[0].fields[1]).toMatchObject({ name: 'Kind', earlier_names: ['Species'] })

  await page.getByRole('radio', { name: /^1\. Tree/ }).dblclick()
  await page.getByText('[0] Tree').waitFor()
})
