/*
 * Measures the time from a position's arrival in the page to the picture that shows the new
 * guidance. The project is first filled with 50,000 points while the app's engine is down. A
 * script placed in the page before its own code then notes when position data arrives, and an
 * observer on the guidance panel completes each measurement. The page is slowed only once the
 * panel is up.
 */
import { afterAll, expect, test } from 'vitest'
import { standardEpoch } from '../scripts/fake/epoch.ts'
import { plugInReceiver } from '../scripts/fake/fakeReceiver.ts'
import { insertPoints } from '../src/project/pointStore.ts'
import { closeBrowser, startTestApp } from '../test/browser.ts'
import { connectEngine } from '../test/engine.ts'

afterAll(closeBrowser)

const EPOCHS = 20

/**
 * Both members exist only in a page loaded after the init script was added.
 */
declare global {
  interface Window {
    /** From the receiver's bytes to the picture that shows where to go, in ms. */
    guidanceMs: number[]
    watchGuidance(panel: Element): void
  }
}

test('an epoch guides on a slow phone within 50 ms, among 50,000 points', async () => {
  const app = await startTestApp({
    settings: {
      autoconnect_on_launch: { kind: 'flag', value: false },
      autoconnect_default_on_migrated: { kind: 'flag', value: true },
      comm_manufacturer: { kind: 'text', value: 'General' },
    },
  })
  const { page } = app
  await page.getByRole('tab', { name: 'Survey' }).waitFor()
  // The app's engine is stopped before another one opens the same data folder, and starts again
  // only after that one has closed.
  await app.kill()
  const engine = connectEngine(app.dataFolder)
  await insertPoints(
    'default',
    Array.from({ length: 50_000 }, (_, index) => ({
      type: 'SURVEY',
      name: String(index + 1),
      latDeg: 35.6997 + (index % 250) * 2e-5,
      lonDeg: 51.3381 + Math.floor(index / 250) * 2e-5,
      altitude: '1170.500',
    })),
  )
  await engine.close()
  await app.startEngine()

  // Runs before the page's own scripts on each load, so the setter is replaced before a socket
  // gets its listener. It takes effect with the reload below.
  await page.addInitScript(() => {
    window.guidanceMs = []
    let arrivedMs: number | undefined
    const { set } = Object.getOwnPropertyDescriptor(WebSocket.prototype, 'onmessage') as PropertyDescriptor
    Object.defineProperty(WebSocket.prototype, 'onmessage', {
      set(this: WebSocket, listener: (event: MessageEvent<ArrayBuffer>) => void) {
        set?.call(this, (event: MessageEvent<ArrayBuffer>) => {
          // Noted before the page's listener runs, so that its work is part of the time. Latin-1
          // gives each byte a character, so binary data cannot fail here.
          if (new TextDecoder('latin1').decode(event.data).includes('GGA')) arrivedMs = performance.now()
          listener.call(this, event)
        })
      },
    })
    window.watchGuidance = (panel) =>
      new MutationObserver(() => {
        const fromMs = arrivedMs
        // Cleared at the first change, so that later changes from the same epoch are not counted
        // again.
        arrivedMs = undefined
        if (fromMs === undefined) return
        // A message that is sent before a picture comes right after it.
        const painted = new MessageChannel()
        painted.port1.onmessage = () => window.guidanceMs.push(performance.now() - fromMs)
        requestAnimationFrame(() => painted.port2.postMessage(undefined))
      }).observe(panel, { subtree: true, characterData: true, childList: true })
  })
  await page.reload()
  const receiver = await plugInReceiver(
    { name: 'Walker', onCommand: () => [], everySecond: () => standardEpoch() },
    app.dataFolder,
  )
  const top = page.locator('[data-layer]:not([inert])')
  const press = (name: string | RegExp) => top.getByRole('button', { name }).first().click()
  await page.getByRole('tab', { name: 'Device' }).click()
  await press('Communication')
  await press(/^Walker .*Tap to pair/)
  await page.getByText(/^35\.699\d+° N/).waitFor()
  await page.getByRole('tab', { name: 'Survey' }).click()
  await press('Point Stake Out')
  // Exact, because 1 is part of many other names.
  await top.getByText('1', { exact: true }).click()
  const panel = page.locator('section', { hasText: 'Azimuth' })
  await panel.waitFor()
  await page.waitForTimeout(5000)

  const devtools = await app.context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await panel.evaluate((element) => window.watchGuidance(element))
  // The count is passed as an argument because the function runs in the page, where EPOCHS does
  // not exist.
  await page.waitForFunction((count) => window.guidanceMs.length >= count, EPOCHS, { timeout: 60_000 })
  const times = (await page.evaluate(() => window.guidanceMs)).toSorted((a, b) => a - b)
  await receiver.unplug()
  await app.close()
  // With 20 times this is the eleventh smallest, so a few slow epochs do not fail the test.
  const medianMs = times[Math.floor(times.length / 2)]
  console.log(
    `from an epoch to the guidance on the screen: ${medianMs.toFixed(0)} ms, at most ${times.at(-1)?.toFixed(0)} ms (limit 50)`,
  )
  expect(medianMs).toBeLessThan(50)
})
