/*
 * Connects and disconnects receivers through the user interface, once with a simulated one on a
 * cable and once with the demo receiver in Persian. Each test starts its own app, which is closed
 * after it, and the shared browser ends last. A live latitude on the page serves as the proof of a
 * connection.
 */
import { afterAll, afterEach, test } from 'vitest'
import { plugInReceiver } from '../scripts/fake/fakeReceiver.ts'
import { createReceiver } from '../scripts/fake/recording.ts'
import { closeBrowser, startTestApp, type TestApp } from './browser.ts'

let app: TestApp
afterEach(() => app.close())
afterAll(closeBrowser)

/** Otherwise the demo receiver is connected at start-up. */
const stayDisconnected = {
  autoconnect_on_launch: { kind: 'flag', value: false },
  autoconnect_default_on_migrated: { kind: 'flag', value: true },
} as const

test('a receiver on a cable: chosen, live, still there after a reload, noticed when pulled, and connected again', async () => {
  app = await startTestApp({ settings: stayDisconnected })
  const { page } = app
  // Layers marked inert are left out, so a button of the same name in one of them is not found.
  const top = page.locator('[data-layer]:not([inert])')
  const button = (name: string | RegExp) => top.getByRole('button', { name })
  const live = page.getByText(/^35\.699\d+° N/)

  await page.getByRole('tab', { name: 'Device' }).click()
  await button('Communication').click()
  await button('Device Manufacturer').click()
  await button('General').click()
  const first = await plugInReceiver(createReceiver(), app.dataFolder)
  await button(/^Recording .*Tap to pair/).click()
  await page.getByRole('heading', { name: 'Communication' }).waitFor({ state: 'detached' })
  await live.waitFor()

  // Nothing is chosen again after the reload: the position has to come back by itself.
  await page.reload()
  await live.waitFor()
  await first.unplug()
  await button('Connect receiver').waitFor()
  // A new receiver in the same data folder plays the part of the cable being plugged in again.
  const second = await plugInReceiver(createReceiver(), app.dataFolder)
  await button('Connect receiver').click()
  await live.waitFor()
  await second.unplug()
})

test('the demo receiver in Persian: chosen among brands, connected and let go', async () => {
  app = await startTestApp({
    language: 'fa',
    settings: { ...stayDisconnected, comm_manufacturer: { kind: 'text', value: 'VOREV' } },
  })
  const { page } = app
  const top = page.locator('[data-layer]:not([inert])')
  // Names must match whole, or "اتصال" would also find "نوع اتصال بلوتوث".
  const press = (name: string) => top.getByRole('button', { name, exact: true }).click()

  await page.getByRole('tab', { name: 'دستگاه' }).click()
  await press('ارتباط')
  await press('نوع مدل AP10')
  await press('VOR1')
  await press('نوع اتصال بلوتوث')
  await press('بلوتوث کم‌مصرف (BLE)')
  await top.getByRole('heading', { name: 'دستگاه‌های BLE نزدیک' }).waitFor()
  await press('سازنده دستگاه VOREV')
  await press('DEMO')
  await press('اتصال')
  await page.getByText(/^35\.699\d+° N/).waitFor()
  await press('ارتباط')
  // With gloves one taps twice: the second tap must not connect again.
  await top.getByRole('button', { name: 'قطع اتصال', exact: true }).dblclick()
  // The name with DEMO in it shows that the chosen brand outlasts the disconnection.
  await press('سازنده دستگاه DEMO')
})
