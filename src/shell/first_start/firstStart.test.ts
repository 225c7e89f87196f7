/*
 * Runs the first start and the splash in a real browser against a started test app. The first test
 * follows a new user through an interruption and checks what survives it; the second holds back
 * the engine's connection to see what the splash does meanwhile. Each test closes its app in a
 * finally block, and the shared browser closes after the last test.
 */
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp } from '../../../test/browser.ts'

afterAll(closeBrowser)

test('a new user chooses Persian, is interrupted, starts again and reaches the home screen for good', async () => {
  const app = await startTestApp({
    firstStart: true,
    permissions: ['geolocation'],
    browserArgs: ['--use-fake-device-for-media-stream'],
  })
  const { page } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  try {
    await page.locator('button[lang=fa]').click()
    await button('بعدی').click()
    expect(await page.locator('html').getAttribute('dir')).toBe('rtl')
    await page.getByRole('heading', { name: 'نقشه‌های CAD شما، در محل پروژه' }).waitFor()

    // The language was chosen but the welcome not finished, so after the restart the welcome must
    // appear again, already from right to left.
    await app.kill()
    await app.startEngine()
    await page.goto(app.address)
    await page.getByText('Choose your language').waitFor()
    expect(await page.locator('html').getAttribute('dir')).toBe('rtl')

    await button('صفحه 2').click()
    await button('رد شدن').click()
    // Camera and microphone are refused here; that must not keep anybody out.
    await page.getByText('3/5').waitFor()
    await button('شروع نقشه‌برداری').click()
    await page.getByText('Choose your language').waitFor({ state: 'detached' })

    await page.reload()
    await page.getByText('Orvix').waitFor()
    // Wait for the splash to go first; while it shows, the count below would be 0 in any case.
    await page.getByText('Orvix').waitFor({ state: 'detached' })
    expect(await page.getByText('Choose your language').count()).toBe(0)
  } finally {
    await app.close()
  }
})

test('the splash is there before the start-up, in the language of the last start; the home screen waits for its end', async () => {
  const app = await startTestApp({ language: 'fa' })
  const { page } = app
  const home = page.getByRole('tab', { name: 'برداشت' })
  try {
    await home.waitFor()
    let letThrough = () => {}
    const held = new Promise<void>((resolve) => {
      letThrough = resolve
    })
    // Must be in place before the reload, so that the new page's connection is the one held.
    await page.routeWebSocket(/\/engine/, async (socket) => {
      await held
      socket.connectToServer()
    })
    await page.reload()
    await page.getByText('Orvix').waitFor()
    expect(await page.locator('html').getAttribute('lang')).toBe('fa')
    // Longer than the splash's minimum of 3100 ms, so if it still shows, it is waiting for the
    // start-up.
    await page.waitForTimeout(4000)
    expect(await page.getByText('Orvix').count()).toBe(1)
    letThrough()
    await home.waitFor()
  } finally {
    await app.close()
  }
})
