import { afterAll, expect, test } from 'vitest'
import { createReceiver } from '../scripts/fake/dotted.ts'
import { plugInReceiver } from '../scripts/fake/fakeReceiver.ts'
import { closeBrowser, startTestApp, type TestApp } from './browser.ts'

afterAll(closeBrowser)

/** What can be tapped on the page or dialog on top. */
function hands({ page }: TestApp) {
  const top = page.locator('[data-layer]:not([inert])').last()
  const tap = (name: string | RegExp) => top.getByRole('button', { name, exact: true }).first().click()
  return {
    top,
    tap,
    async enter(row: RegExp, value: string): Promise<void> {
      await tap(row)
      await top.getByRole('textbox').fill(value)
      await tap('OK')
      await top.getByRole('dialog').waitFor({ state: 'detached' })
    },
  }
}

test('a base on entered coordinates is asked for them and for its place, runs, and comes back with one tap', async () => {
  const app = await startTestApp()
  const { top, tap, enter } = hands(app)
  const { page } = app
  await page.getByText(/^35\.69\d+° N/).waitFor()
  await page.getByRole('tab', { name: 'Device' }).click()
  await tap('Base')
  await tap(/^Internal Radio/)
  await tap(/^Start up mode/)
  await tap('Input Base Coordinates')
  await tap('Apply')
  await top.getByRole('alert').getByText('Enter the latitude of the base').first().waitFor()
  await enter(/^Latitude/, '35.8')
  await enter(/^Longitude/, '51.3381')
  await enter(/^Altitude/, '1168.4')
  await enter(/^Antenna height/, '1.5')
  await top.getByText('The base sends 1169.9000 m as the height of its antenna.').waitFor()
  await tap('Apply')
  await top.getByText(/^The receiver stands 11 km from the base coordinates/).waitFor()
  await tap('Cancel')

  await tap('Current')
  expect(await top.getByRole('button', { name: /^Altitude/ }).innerText()).toContain('Not set')
  await enter(/^Altitude/, '1168.4')
  await tap('Apply')
  await top.getByText('TRANSMITTING').waitFor()

  await tap('Back')
  await tap('Rover')
  await tap(/^Phone Internet/)
  await tap('Apply')
  await top.getByText('Rover_Phone Internet').waitFor()
  await tap('Back')
  await tap('Base')
  await top.getByRole('tab', { name: 'CONFIGURATIONS' }).click()
  await tap(/^Base_Internal Radio/)
  await top.getByText('TRANSMITTING').waitFor()
  await tap(/^More for Base_Internal Radio/)
  await tap('Edit')
  expect(await top.getByRole('button', { name: /^Altitude/ }).innerText()).toContain('1168.4000 m')
  await app.close()
}, 180_000)

test('what a receiver refuses is said at its row, and a broken link at the top', async () => {
  const app = await startTestApp({
    language: 'fa',
    settings: {
      autoconnect_on_launch: { kind: 'flag', value: false },
      autoconnect_default_on_migrated: { kind: 'flag', value: true },
      comm_manufacturer: { kind: 'text', value: 'STONEX' },
    },
  })
  const { top, tap } = hands(app)
  const trouble = { refuse: ['GPS.ELE_MASK,10'], cut: ['CUR_DATALINK,NO_DATALINK'] }
  const { unplug } = await plugInReceiver(createReceiver(), app.dataFolder, undefined, trouble)
  await app.page.getByRole('tab', { name: 'دستگاه' }).click()
  await tap('ارتباط')
  await tap(/^STONEX .*/)
  await app.page.getByText(/^35\.69\d+° N/).waitFor()
  await tap(/^روور/)
  await tap(/^رادیو خارجی/)
  await tap(/^زاویه قطع/)
  await tap('10°')
  await tap('اعمال')
  await top.getByText(/^گیرنده نپذیرفت. مقدار گیرنده: .*5/).waitFor()
  await tap(/^زاویه قطع/)
  await tap('15°')
  await tap(/^لینک داده/)
  await tap('هیچ')
  await tap('اعمال')
  await top.getByRole('alert').getByText('پیش از ارسال همه تنظیمات، اتصال قطع شد').first().waitFor()
  await unplug()
  await app.close()
}, 180_000)
