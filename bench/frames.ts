/*
 * Counts a page's animation frames while an action runs outside it.
 */
import type { Page } from 'playwright-core'

/** Pictures per second while something happens, and the longest wait between two of them. */
export async function frames(
  page: Page,
  act: () => Promise<void>,
): Promise<{ fps: number; longestMs: number }> {
  // The handle keeps the counter alive in the page between the two calls.
  const counted = page.evaluateHandle(() => {
    const times: number[] = []
    const count = { times, running: true }
    const tick = (time: number) => {
      times.push(time)
      if (count.running) requestAnimationFrame(tick)
    }
    requestAnimationFrame(tick)
    return count
  })
  await act()
  const times = await (await counted).evaluate((count) => {
    count.running = false
    return count.times
  })
  // Frames at 0, 16 and 50 ms give waits of 16 and 34, so 40 fps and a longest wait of 34 ms.
  const waits = times.slice(1).map((time, index) => time - times[index])
  const seconds = (times[times.length - 1] - times[0]) / 1000
  return { fps: Math.round(waits.length / seconds), longestMs: Math.round(Math.max(...waits)) }
}
