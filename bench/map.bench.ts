/*
 * Compares the smoothness of a map that holds 50,000 points with that of the same map when empty.
 * The pan and zoom gestures are identical in each state, and frames counts the pictures during
 * them. Only panning with all points in view is judged; the other figures are for reading.
 */
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp } from '../test/browser.ts'
import { frames } from './frames.ts'

afterAll(closeBrowser)

async function pan(page: Page): Promise<void> {
  await page.mouse.move(300, 650)
  await page.mouse.down()
  for (let step = 0; step < 120; step++) {
    // The finger goes out for 60 steps and comes back, with its far point at 180, 410, so the map
    // ends almost where it began.
    const away = step < 60 ? step : 120 - step
    await page.mouse.move(300 - 2 * away, 650 - 4 * away)
    await page.waitForTimeout(8)
  }
  await page.mouse.up()
}

async function zoom(page: Page): Promise<void> {
  for (let step = 0; step < 24; step++) {
    // Six turns one way and six back, twice over, so the deltas cancel out.
    await page.mouse.wheel(0, step % 12 < 6 ? -100 : 100)
    await page.waitForTimeout(60)
  }
}

test('50,000 points move nearly as smoothly as an empty map', async () => {
  const app = await startTestApp()
  const { page } = app
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  // A change of the hash alone would not load the page anew, so it leaves for a blank one first.
  await page.goto('about:blank')
  await page.goto(`${app.address}#building-blocks`)
  await press('Map blocks')
  await page.waitForTimeout(2000)

  const figures: Record<string, { fps: number; longestMs: number }> = {}
  const measure = async (what: string, act: (page: Page) => Promise<void>) => {
    figures[what] = await frames(page, () => act(page))
  }
  await measure('empty map, pan', pan)
  await measure('empty map, zoom', zoom)
  await press('50,000 points')
  await press('Fit to Bounds')
  await page.waitForTimeout(3000)
  await measure('all 50,000 in view, pan', pan)
  await measure('all 50,000 in view, zoom', zoom)
  const store = async () => {
    await press('One more point')
    await page.waitForTimeout(1000)
  }
  await measure('one more point', store)
  for (let step = 0; step < 12; step++) {
    await page.mouse.wheel(0, -200)
    await page.waitForTimeout(200)
  }
  await page.waitForTimeout(1500)
  await measure('a part of them with names, pan', pan)
  await measure('one more point among them', store)
  console.table(figures)
  await app.close()
  // With 60 fps on the empty map, the full one must exceed 20.
  expect(figures['all 50,000 in view, pan'].fps).toBeGreaterThan(figures['empty map, pan'].fps / 3)
}, 120_000)
