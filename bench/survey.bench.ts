/*
 * Measures how quickly the survey screen opens and how many pictures are drawn meanwhile. The
 * first test opens it six times and takes the time until the Measure control is there. The second
 * opens it by turns in two apps, one of them with 50,000 added points, and compares the best
 * opening of each. Clicks and clocks run inside the page, so the round trips between test and
 * browser are not in the figures.
 */
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp } from '../test/browser.ts'
import { slowDown } from './slowPhone.ts'
import { startAppWithPoints } from './surveyedPoints.ts'

afterAll(closeBrowser)

test('the survey screen opens within half a second', async () => {
  const app = await startTestApp()
  const { page } = app
  const button = (name: string) => page.getByRole('button', { name, exact: true })
  await page.getByRole('tab', { name: 'Survey' }).click()
  await page.waitForTimeout(2000)

  const openings: number[] = []
  for (let round = 0; round < 6; round++) {
    openings.push(
      await button('Point Survey').evaluate(async (entry: HTMLElement) => {
        const startMs = performance.now()
        entry.click()
        const frame = () => new Promise(requestAnimationFrame)
        while (!document.querySelector('[aria-label="Measure"]')) await frame()
        // Frame callbacks run before painting, so only the next one shows that the picture with
        // the control was drawn.
        await frame()
        return Math.round(performance.now() - startMs)
      }),
    )
    await page.waitForTimeout(1500)
    await button('Back').click()
    await page.waitForTimeout(500)
  }
  console.table({ 'until points can be measured, in ms': openings })
  await app.close()
  // The fourth of six sorted times: two openings may be slow. 210, 220, 240, 260, 700 and 900 ms
  // pass with 260.
  expect(openings.toSorted((a, b) => a - b)[3]).toBeLessThan(500)
})

const SECONDS = 4

/** Opens the survey screen, closes it, and answers the pictures drawn in each of its first seconds. */
async function firstSeconds(page: Page): Promise<number[]> {
  const entry = page.getByRole('button', { name: 'Point Survey', exact: true })
  const pictures = await entry.evaluate(async (element: HTMLElement, seconds) => {
    const counts = new Array<number>(seconds).fill(0)
    const startMs = performance.now()
    element.click()
    for (;;) {
      await new Promise(requestAnimationFrame)
      const second = Math.floor((performance.now() - startMs) / 1000)
      // The first frame at or after 4000 ms ends the count and is not counted itself, so the index
      // stays within the array.
      if (second >= seconds) return counts
      counts[second]++
    }
  }, SECONDS)
  await page.getByRole('button', { name: 'Back', exact: true }).click()
  await page.waitForTimeout(1000)
  return pictures
}

test('on a slow phone the survey screen opens with 50,000 points as smoothly as with none', async () => {
  const apps = { none: await startTestApp(), '50,000': await startAppWithPoints(50_000) }
  for (const { page } of Object.values(apps)) {
    await page.getByRole('tab', { name: 'Survey' }).click()
    await slowDown(page)
  }
  const best = { none: 0, '50,000': 0 }
  const figures: Record<string, number[]> = {}
  // They take turns, so a busy machine slows both; the first opening counts too.
  for (let round = 1; round <= 4; round++) {
    for (const points of ['none', '50,000'] as const) {
      const { page } = apps[points]
      // Browsers hold back animation frames in a page that is not in front, which would spoil its
      // count.
      await page.bringToFront()
      const pictures = await firstSeconds(page)
      figures[`${points}, opening ${round}`] = pictures
      best[points] = Math.max(
        best[points],
        pictures.reduce((sum, count) => sum + count, 0),
      )
    }
  }
  console.log('pictures in each of the first seconds, by the number of points')
  console.table(figures)
  for (const app of Object.values(apps)) await app.close()
  // With 200 pictures at best without points, more than 140 are needed with them.
  expect(best['50,000']).toBeGreaterThan(best.none * 0.7)
})
