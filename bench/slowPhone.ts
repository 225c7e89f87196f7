import type { Page } from 'playwright-core'

/** From now on the page has a quarter of this machine's processor, as on a plain phone. */
export async function slowDown(page: Page): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
}
