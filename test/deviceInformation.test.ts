/*
 * Reads what the app shows about its receiver: the values by group, the same page in Persian, and
 * the network check. Each test starts an app of its own and closes it at the end, so language,
 * permissions and connection do not carry over. The browser is closed once, after the last test.
 */
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp } from './browser.ts'

afterAll(closeBrowser)

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
/**
 * The value is the first dd after the label in document order. hasText also matches a part of a
 * label, so a name must fit one dt alone, or the read finds more than one value.
 */
const row = (page: Page, name: string) =>
  page.locator('dt', { hasText: name }).locator('xpath=following::dd[1]')

test('what the receiver tells is shown in groups, and again after a reconnect', async () => {
  // Without the read permission the test could not look at the clipboard below.
  const { page, close } = await startTestApp({ permissions: ['clipboard-read', 'clipboard-write'] })
  await page.getByRole('tab', { name: 'Device' }).click()
  await button(page, 'Device Information').click()
  await expect.poll(() => row(page, 'Firmware Version').innerText()).toBe('1.0.0-demo')
  await button(page, 'DEMO-0000000001').click()
  await page.getByText('Serial number copied').waitFor()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe('DEMO-0000000001')
  await page.getByRole('tab', { name: 'Radio info' }).click()
  await expect.poll(() => row(page, 'Radio Protocol').innerText()).toBe('TrimTalk 450S')

  // The buttons of the home screen, which lies below.
  const below = (name: string) => page.getByRole('button', { name, exact: true, includeHidden: true })
  // A normal click waits until the button is visible and uncovered, which it is not here; the
  // event goes straight to the element.
  await below('Disconnect').dispatchEvent('click')
  await page.getByRole('dialog').getByRole('button', { name: 'Disconnect' }).click()
  await page.getByText('Receiver not connected').waitFor()
  // The dash shows that the old value was dropped, so the value awaited next must come from the
  // new connection.
  await expect.poll(() => row(page, 'Radio Protocol').innerText()).toBe('—')
  await below('Connect receiver').dispatchEvent('click')
  await expect.poll(() => row(page, 'Radio Protocol').innerText(), { timeout: 8000 }).toBe('TrimTalk 450S')
  await close()
})

test('the page speaks Persian, also where the receiver answers in English', async () => {
  const { page, close } = await startTestApp({ language: 'fa' })
  await page.getByRole('tab', { name: 'دستگاه' }).click()
  await button(page, 'اطلاعات دستگاه').click()
  await expect.poll(() => row(page, 'لینک داده فعلی').innerText()).toBe('اینترنت گوشی')
  await page.getByRole('tab', { name: 'سایر' }).click()
  await expect.poll(() => row(page, 'IRNSS فعال').innerText()).toBe('خیر')
  await close()
})

test('the receiver’s network is restarted and looked at again', async () => {
  const { page, close } = await startTestApp()
  await page.getByRole('tab', { name: 'Device', exact: true }).click()
  await button(page, 'Work Mode Status').click()
  await page.getByRole('heading', { name: 'ROVER' }).waitFor()
  expect(await page.getByRole('listitem', { name: 'IRNSS: off' }).count()).toBe(1)
  await page.getByRole('tab', { name: 'Status' }).click()
  await page.getByText('Radio OK.').waitFor()
  await button(page, 'Restart').click()
  await page.getByText('Network restarted').waitFor()
  // Read once, without polling: the button has to be disabled already when the message is seen.
  expect(await button(page, 'Update').isDisabled()).toBe(true)
  await close()
})
