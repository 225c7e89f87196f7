import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp } from '../test/browser.ts'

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
  expect(openings.toSorted((a, b) => a - b)[3]).toBeLessThan(500)
})
