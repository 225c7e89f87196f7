/*
 * Scrolls a list of 500 large photos in a throttled page and measures the time between frames. One
 * picture is drawn in the page, then written under 500 names into the project's photo folder
 * before the list is opened. Scrolling comes first, and then the wait until the pictures at the
 * end are really visible. Only the frame times have a limit.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp } from '../test/browser.ts'

afterAll(closeBrowser)

const PHOTOS = 500

test('500 photos of 12 megapixels scroll without a stutter on a slow phone', async () => {
  const app = await startTestApp()
  const { page } = app
  await page.getByRole('tab', { name: 'Project' }).waitFor()
  const bytes = await page.evaluate(async () => {
    const canvas = new OffscreenCanvas(4000, 3000)
    const context = canvas.getContext('2d') as OffscreenCanvasRenderingContext2D
    // A thousand coloured patches give the JPEG some detail; a plain area would compress to very
    // little.
    for (let i = 0; i < 1000; i++) {
      context.fillStyle = `hsl(${(i * 47) % 360} 60% 50%)`
      context.fillRect((i * 977) % 4000, (i * 631) % 3000, 200, 150)
    }
    // Spread into plain numbers so that the bytes can cross from the page to Node.
    return [...new Uint8Array(await (await canvas.convertToBlob({ type: 'image/jpeg' })).arrayBuffer())]
  })
  const folder = join(app.dataFolder, 'Download/Orvane/Projects/default/photos')
  mkdirSync(folder, { recursive: true })
  for (let index = 0; index < PHOTOS; index++) {
    // Each photo is one minute after the one before: index 75 gives 011500.
    const time = `${String(Math.floor(index / 60)).padStart(2, '0')}${String(index % 60).padStart(2, '0')}00`
    writeFileSync(join(folder, `${index + 1}_20261201_${time}.jpg`), Buffer.from(bytes))
  }

  await page.getByRole('tab', { name: 'Project' }).click()
  await page.getByRole('button', { name: 'Media Database' }).click()
  const list = page.getByRole('list', { name: 'Photos' })
  await list.waitFor()
  const devtools = await app.context.newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  // A finger that throws the list down to its end, and then looks through what it sees there.
  const frames = await list.evaluate(async (element) => {
    const nextFrame = () => new Promise<number>(requestAnimationFrame)
    const times: number[] = []
    let last = await nextFrame()
    // The height is read anew in each turn, in case the list grows. The tolerance of 1 px is for
    // fractional scroll positions, which may stop just short of the end.
    while (element.scrollTop + element.clientHeight < element.scrollHeight - 1) {
      element.scrollTop += 120
      const now = await nextFrame()
      times.push(now - last)
      last = now
    }
    return times.sort((a, b) => a - b)
  })
  const start = performance.now()
  await page.waitForFunction(
    () => {
      const pictures = [...document.querySelectorAll<HTMLImageElement>('[role=listitem] img')]
      // An image that failed to load is also complete, but its width is 0. The length is checked
      // because every() is true for an empty list.
      return (
        pictures.length > 0 && pictures.every(({ complete, naturalWidth }) => complete && naturalWidth > 0)
      )
    },
    undefined,
    { timeout: 60_000 },
  )
  const shownMs = performance.now() - start
  await app.close()
  // The times are sorted, so with 200 frames these are entries 100 and 190.
  const [usualMs, slowMs] = [0.5, 0.95].map((share) => frames[Math.floor(share * frames.length)])
  const frameTexts = [usualMs, slowMs, frames.at(-1) ?? 0].map((ms) => ms.toFixed(0))
  console.log(
    `frames: half within ${frameTexts[0]} ms, 95 % within ${frameTexts[1]} ms, longest ${frameTexts[2]} ms`,
  )
  console.log(`the pictures at the list's end appear after ${shownMs.toFixed(0)} ms`)
  expect(slowMs).toBeLessThan(70)
})
