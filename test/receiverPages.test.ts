/*
 * Checks the receiver screens against fake receivers that are plugged in beside the app, and
 * against the demo receiver. Settings and language differ, so each test starts and closes an app
 * of its own, while the browser is closed once at the end. With a plugged receiver the order is
 * fixed: open Communication, plug in, tap to pair, work, unplug, close.
 */
import { afterAll, expect, test } from 'vitest'
import { createReceiver } from '../scripts/fake/dotted.ts'
import { plugInReceiver } from '../scripts/fake/fakeReceiver.ts'
import { createReceiver as createSandingReceiver } from '../scripts/fake/sic.ts'
import { closeBrowser, startTestApp } from './browser.ts'

afterAll(closeBrowser)

test('device settings: only what was changed is sent, and a refusal stands at its row', async () => {
  // With the automatic connection off, no link is begun until the test taps the receiver it has
  // plugged in.
  const app = await startTestApp({
    settings: {
      autoconnect_on_launch: { kind: 'flag', value: false },
      autoconnect_default_on_migrated: { kind: 'flag', value: true },
      comm_manufacturer: { kind: 'text', value: 'STONEX' },
    },
  })
  // Covered layers stay in the document but are inert. Leaving them out keeps a press from finding
  // a button on a screen below.
  const top = app.page.locator('[data-layer]:not([inert])')
  // Without `exact`, a string matches any part of a name, whatever its case, and `first` takes the
  // earliest match.
  const press = (name: string | RegExp) => top.getByRole('button', { name }).first().click()
  const receiver = createReceiver()
  const taken: string[] = []
  // Wraps the receiver's own handler: the lines are noted first, then answered as before. One call
  // may carry several lines.
  const { onCommand } = receiver
  receiver.onCommand = (bytes) => {
    taken.push(...Buffer.from(bytes).toString().trim().split('\r\n'))
    return onCommand(bytes)
  }

  await app.page.getByRole('tab', { name: 'Device' }).click()
  await press('Communication')
  const { unplug } = await plugInReceiver(receiver, app.dataFolder, 0, { refuse: ['SET,GPS.GLONASS'] })
  await press(/Tap to pair/)
  await press('Device Settings')
  // What each link begins with goes out beside the page.
  const ofLink = ['SET,DEVICE.ANT_HEIGHT', 'SET,SENSOR.FREQUENCY']
  const isTaken = (start: string) => taken.some((line) => line.startsWith(start))
  // Both commands must have gone out before `taken` is emptied, or they could turn up later among
  // those the page sent.
  await expect.poll(() => ofLink.every(isTaken), { timeout: 30_000 }).toBe(true)
  await press('Positioning data output frequency 1 Hz')
  taken.length = 0
  await press('5 Hz')
  await top.getByRole('switch', { name: 'GLONASS' }).click()
  await press('Apply to device')
  const refusal = top.getByText('Refused by the receiver. The receiver has ENABLE')
  await refusal.waitFor()
  // The refused one never reaches the receiver behind the fault.
  const sent = taken.filter((line) => line.startsWith('SET'))
  // 5 Hz is one sentence per 200 ms, hence GGA:200. A second SET line would mean that an untouched
  // setting was sent along.
  expect(sent).toEqual([expect.stringContaining('SET,DEVICE.LOGLIST,GGA:200|')])

  // Turned back, the switch agrees with the ENABLE that the receiver still has, and the frequency
  // was already taken, so nothing is left to send.
  await top.getByRole('switch', { name: 'GLONASS' }).click()
  await press('Apply to device')
  await app.page.getByText('Nothing was changed').waitFor()
  await press('Back')
  await press('Device Settings')
  await top.getByRole('button', { name: 'Positioning data output frequency 5 Hz' }).waitFor()
  await unplug()
  await app.close()
}, 120_000)

test('a static session of the demo receiver, in Persian', async () => {
  const app = await startTestApp({ language: 'fa' })
  const top = app.page.locator('[data-layer]:not([inert])')
  const press = (name: string | RegExp) => top.getByRole('button', { name }).first().click()
  await app.page.getByRole('tab', { name: 'دستگاه' }).click()
  await press(/^استاتیک/)
  await press('ارتفاع اندازه‌گیری‌شده آنتن')
  // Persian digits are read as 1.5. The screen answers with 1.579 m before anything is applied,
  // while the row keeps the measured 1.500 m.
  await top.getByRole('textbox').fill('۱٫۵')
  await top.getByRole('textbox').press('Enter')
  await top.getByText('1.579 m').waitFor()
  await press('اعمال روی دستگاه')
  await app.page.getByText('تنظیمات اعمال شد').waitFor()
  await top.getByRole('button', { name: 'ارتفاع اندازه‌گیری‌شده آنتن 1.500 m' }).waitFor()
  await app.close()
}, 120_000)

test('a SANDING base transmits when the receiver says so, and asks before it starts at another site', async () => {
  const app = await startTestApp({
    settings: {
      autoconnect_on_launch: { kind: 'flag', value: false },
      autoconnect_default_on_migrated: { kind: 'flag', value: true },
      comm_manufacturer: { kind: 'text', value: 'SANDING' },
    },
  })
  const top = app.page.locator('[data-layer]:not([inert])')
  const press = (name: string | RegExp) => top.getByRole('button', { name }).first().click()
  // Waits until the row shows the value, so that the next step does not run ahead of the entry.
  const enter = async (row: string, value: string) => {
    await press(row)
    await top.getByRole('textbox').fill(value)
    await top.getByRole('textbox').press('Enter')
    await top.getByRole('button', { name: new RegExp(`^${row}.*${value}`) }).waitFor()
  }
  await app.page.getByRole('tab', { name: 'Device' }).click()
  await press('Communication')
  const { unplug } = await plugInReceiver(createSandingReceiver(), app.dataFolder)
  await press(/Tap to pair/)
  // The distance warned of below needs a position. From 35.7° to 36.5° is 0.8° of latitude, at
  // about 111 km each, which makes the 89 km.
  await app.page.getByText(/^35\.(699|700)\d+° N/).waitFor()
  await press(/^Base/)
  await press(/^Internal Radio UHF/)
  await enter('Latitude', '36.5')
  await enter('Longitude', '51.3')
  // The altitude is still missing, so this press must end in the alert.
  await press('Apply')
  await top.getByRole('alert').getByText('Enter the height above the ellipsoid').waitFor()
  await enter('Altitude', '1170.5')
  await press('Apply')
  await press('Confirm')
  await top.getByText(/^The receiver stands 89 km from the base coordinates/).waitFor()
  await press('Start all the same')
  await top.getByText('In base mode, not transmitting').waitFor()

  // Base mode and transmitting are separate steps: the first consent did not start the
  // corrections, and the distance is asked about again. Cancel leaves things as they were, so the
  // same question returns at the next press.
  await press('Start')
  await top.getByText(/^The receiver stands 89 km/).waitFor()
  await press('Cancel')
  await press('Start')
  await press('Start all the same')
  await top.getByText('Base is transmitting corrections').waitFor()
  await press('Stop')
  await top.getByText('In base mode, not transmitting').waitFor()
  await unplug()
  await app.close()
}, 120_000)
