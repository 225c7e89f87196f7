/*
 * Drives one shared app in a real browser through double taps, the browser's own back, Escape,
 * reloads, a stopped engine, a failing sheet and a rival page. The tests run in order on the same
 * page, so one begins where the one before it ended. Page errors are gathered meanwhile and fail
 * the file at its end.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { app, button, page, shareTestApp } from './sharedApp.ts'

shareTestApp()

async function tapTwice(name: string): Promise<void> {
  // Both clicks go to the same spot without a wait between them, so the second hits whatever the
  // first has put there.
  const box = await button(name).boundingBox()
  if (!box) throw new Error(`${name} is not on the screen`)
  await page.mouse.dblclick(box.x + box.width / 2, box.y + box.height / 2)
}

test('a double tap opens one screen, and closes one', async () => {
  await page.getByRole('tab', { name: 'Project' }).click()
  await tapTwice('Software Settings')
  await page.getByRole('heading', { name: 'Software Settings', exact: true }).waitFor()
  await button('Display settings').click()
  await button('Display settings').waitFor({ state: 'hidden' })
  await tapTwice('Back')
  // Software Settings must still be open under the screen that the double tap closed; its 'Back'
  // is the one counted here and pressed next.
  await expect.poll(() => button('Back').count()).toBe(1)
  await button('Back').click()
  // A trial click checks that the button can be reached, with nothing lying over it, but does not
  // press it.
  await button('Software Settings').click({ trial: true })
})

test('the phone closes what lies on top, the rest is as it was; a reload starts at home', async () => {
  await page.goto(`${app.address}#building-blocks`)
  // When only the hash differs, `goto` stays in the loaded document; the reload makes the app
  // start with this hash.
  await page.reload()
  await button('Typed point').click()
  const pointName = page.getByRole('textbox', { name: 'Point name' })
  await pointName.fill('Corner')
  await button('Map').click()
  await button('Map Layers').click()
  await page.getByRole('dialog').waitFor()

  // Going back takes off one layer at a time, first the dialog and then the map. 'Corner' must
  // survive below them.
  await page.goBack()
  await button('Map Layers').click({ trial: true })
  await page.goBack()
  await pointName.click()
  expect(await pointName.inputValue()).toBe('Corner')
  await page.keyboard.press('Escape')
  await expect.poll(() => page.evaluate(() => document.activeElement?.textContent)).toBe('Typed point')

  await button('Question').click()
  // Takes the hash out of the address but keeps the history state, so the reload starts at home
  // while the entry still carries what the open dialog left in it.
  await page.evaluate(() => history.replaceState(history.state, '', '/'))
  await page.reload()
  await page.getByRole('tab', { name: 'Project' }).waitFor()
  expect(await page.getByRole('dialog').count()).toBe(0)
})

test('without its engine the app says so and keeps its screen; later all goes on', async () => {
  await page.getByRole('tab', { name: 'Project' }).click()
  await app.kill()
  await page.getByText('Orvane does not answer').waitFor()
  await button('Quick Code').click()
  await button('Back').click()
  await button('Software Settings').click()
  const compass = page.getByRole('switch', { name: 'Show compass' })
  await compass.click()
  expect(await compass.isChecked()).toBe(false)
  await button('Back').click()
  await button('Quick Code').click()
  await page.getByRole('progressbar', { name: 'Loading' }).waitFor()

  // Nothing is pressed again after the restart: the screen that was loading has to fill by itself.
  await app.startEngine()
  await page.getByRole('heading', { name: 'Quick Code', exact: true }).waitFor()
  await button('Back').click()
  // Reads the file anew at each poll. The switch was turned while no engine ran, so `false` in
  // here means the change was kept and written later.
  const settings = () => JSON.parse(readFileSync(join(app.dataFolder, 'settings.json'), 'utf8'))
  await expect.poll(() => settings().show_compass).toEqual({ kind: 'flag', value: false })
})

test('a sheet that fails says so and closes; the screen below keeps its entries', async () => {
  await page.goto(`${app.address}#building-blocks`)
  await page.reload()
  await button('Sheet that fails').click()
  await page.getByText('This window has failed: an example').waitFor()
  await expect.poll(() => page.getByRole('textbox', { name: 'Name' }).inputValue()).toBe('cancelled')
  await expect.poll(() => page.getByRole('dialog').count()).toBe(0)
  // An address without a hash loads a new document, which brings the next test to the home screen.
  await page.goto(app.address)
})

test('a newer page takes over, and the older one can take back', async () => {
  const newer = await app.context.newPage()
  await newer.goto(app.address)
  await page.getByText('Orvane is open in another window').waitFor()
  await newer.getByRole('tab', { name: 'Project' }).click()
  // `button` belongs to the shared `page`, so this is pressed in the older one.
  await button('Use it here').click()
  await newer.getByText('Orvane is open in another window').waitFor()
  await page.getByRole('tab', { name: 'Project' }).click()
  await newer.close()
})
