/*
 * Follows a user from the first start to leaving the app, on the home screen and the screens that
 * lie over it. The tests share one page and run in order: the connection and the language carry
 * over, so the last test looks for Persian texts after the menu test has switched to them.
 */
import { expect, test } from 'vitest'
import { button, page, shareTestApp } from './sharedApp.ts'

shareTestApp()

const position = /^\d+\.\d{7}° N\s+\d+\.\d{7}° E$/

/** Presses a button of the home screen while another screen lies over it. */
async function pressBelow(name: string): Promise<void> {
  // An attribute selector also finds a button that is hidden from role queries, and the event
  // needs no visible target.
  await page.locator(`[aria-label="${name}"]`).dispatchEvent('click')
}

async function disconnect(): Promise<void> {
  await pressBelow('Disconnect')
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click()
}

test('a new user sees a live position within 6 s and RTK Fixed within 20 s, without a tap', async () => {
  await page.getByRole('tab', { name: 'Project' }).waitFor()
  // Both waits start together, so both limits count from the same moment; one after the other, the
  // fix could take up to 26 s.
  await Promise.all([
    page.getByText(position).waitFor({ timeout: 6000 }),
    page.getByText('RTK Fixed').waitFor({ timeout: 20_000 }),
  ])
  expect(await page.getByRole('group', { name: 'Accuracy' }).innerText()).toMatch(/H\s*0\.0\d\d\s*m/)
  expect(await page.getByRole('group', { name: 'Receiver battery' }).innerText()).toMatch(/\d+%/)
})

test('the receiver is switched off and on from the home screen; an open sky plot follows it', async () => {
  await button('Skyplot').first().click()
  await page.getByText('RTK fixed', { exact: true }).waitFor()
  await disconnect()
  await page.getByText('No fix', { exact: true }).waitFor()
  await pressBelow('Connect receiver')
  // A new connection begins again with a plain GPS solution, not with the fix it had before.
  await page.getByText('GPS SPS').waitFor()
  await page.getByRole('tab', { name: 'Satellites' }).click()
  await expect.poll(() => page.getByRole('listitem').count()).toBeGreaterThan(5)

  await button('Back').click()
  await page.getByText('SINGLE').waitFor()
  await disconnect()
  await page.getByText('Bluetooth not connected').waitFor()
  await page.getByText('Ready to start the simulated receiver').waitFor()
  await button('Connect receiver').click()
  await page.getByText(position).waitFor()
  expect(await button('Connect receiver').count()).toBe(0)
})

test('a link that falls silent greys the position and counts its age', async () => {
  // An init script runs ahead of the page's own scripts, but only from the next load on; hence the
  // reload below. The app then sets its timers through this replacement.
  await page.addInitScript(() => {
    // The simulated receiver speaks once a second: its timers are among those that were set before the silence.
    const setTimer = window.setInterval
    const state = window as unknown as { silent?: boolean }
    window.setInterval = ((run: () => void, periodMs: number) => {
      const setBefore = !state.silent
      return setTimer(() => {
        // The timer ticks on and only its work is left out, so clearing the flag is enough to let
        // the receiver speak again. Timers set during the silence run normally.
        if (!(state.silent && setBefore && periodMs === 1000)) run()
      }, periodMs)
    }) as typeof window.setInterval
  })
  await page.reload()
  const shown = page.getByText(position)
  await shown.waitFor()
  await page.evaluate(() => Object.assign(window, { silent: true }))
  // Two values are allowed, since the text may be seen a second late; the later match on 5 or 6
  // shows that the age goes on counting.
  await page.getByText(/^No position for [34] s$/).waitFor({ timeout: 5000 })
  expect(Number(await shown.evaluate((element) => getComputedStyle(element).opacity))).toBeLessThan(0.7)
  await page.getByText('No Fix').waitFor()
  await page.getByText(/^No position for [56] s$/).waitFor()

  await page.evaluate(() => Object.assign(window, { silent: false }))
  await page.getByText(/Ellipsoidal height \d+\.\d{3} m/).waitFor()
})

test('all menus open in both languages', async () => {
  const openMenus = async (tabs: string[], aTileOfEach: string[]) => {
    for (const [index, tab] of tabs.entries()) {
      await page.getByRole('tab', { name: tab }).click()
      // A trial click checks that the tile is visible and can be reached, but does not press it,
      // so the menu stays open for the next tab.
      await button(aTileOfEach[index]).click({ trial: true })
    }
  }
  await openMenus(
    ['Device', 'Survey', 'COGO', 'Project'],
    ['Communication', 'Point Survey', 'Resection', 'Software Settings'],
  )
  await page.getByRole('tab', { name: 'COGO' }).click()
  await button('Post-Measure Correction').click()
  await page.getByText('coming soon').waitFor()
  await button('Back').click()

  await page.getByRole('tab', { name: 'Project' }).click()
  await button('Software Settings').click()
  await page.getByRole('button', { name: /^App language/ }).click()
  await button('فارسی (Persian)').click()
  await button('بازگشت').click()
  await openMenus(
    ['دستگاه', 'برداشت', 'محاسبات', 'پروژه'],
    ['ارتباط', 'برداشت نقطه', 'ترفیع', 'تنظیمات نرم‌افزار'],
  )
})

test('back twice leaves the app after a question; the tab may then be closed', async () => {
  await page.getByText('RTK Fixed').waitFor({ timeout: 20_000 })
  await page.keyboard.press('Escape')
  // The second press counts only after the first has been noticed, so the hint is awaited in
  // between.
  await page.getByText('برای خروج دوباره دکمه بازگشت را بزنید').waitFor()
  await page.keyboard.press('Escape')
  await button('انصراف').click()
  // The dialog has to be gone before the single look at the page, which does not wait.
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  expect(await page.getByText('RTK Fixed').count()).toBe(1)

  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').getByRole('button', { name: 'قطع اتصال' }).click()
  await page.getByText('اکنون می‌توانید Orvane را ببندید').waitFor()
  await button('تأیید').click()
  // Leaving has also ended the connection: the home screen reports that Bluetooth is not
  // connected.
  await page.getByText('بلوتوث متصل نیست').waitFor()
})
