/*
 * Times the app's start and the engine's answers in a browser, and fails when a limit is passed.
 * The first test starts four fresh apps, adds up the scripts fetched until the splash had arrived,
 * and times calls over a WebSocket of its own. The second slows one page down and reloads it four
 * times. Times are judged by the best round, and the figures are printed before the limits are
 * checked, so a failed run still shows them.
 */
import { Packr } from 'msgpackr'
import { afterAll, expect, test } from 'vitest'
import { closeBrowser, startTestApp, type TestApp } from '../test/browser.ts'
import { slowDown } from './slowPhone.ts'

afterAll(closeBrowser)

const ROUNDS = 40
const CALLS = 100

test('the first screen is there at once, a call of the engine costs next to nothing', async () => {
  // The first run also starts the browser. The best one counts: in the others, the machine was busy.
  let app: TestApp | undefined
  let shownMs = Number.POSITIVE_INFINITY
  for (let run = 0; run < 4; run++) {
    // Closing the previous app stays outside the timed span; the last app is left open for the
    // measurements below.
    await app?.close()
    const startedMs = performance.now()
    app = await startTestApp()
    await app.page.getByText('Orvix').waitFor()
    shownMs = Math.min(shownMs, Math.round(performance.now() - startedMs))
  }
  const { page } = app as TestApp

  const scriptKb = await page.evaluate(() => {
    const entries = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const scripts = entries.filter((entry) => /\.m?js$/.test(entry.name))
    const splash = scripts.find((entry) => entry.name.includes('SplashScreen'))
    if (!splash) throw new Error('the splash has no script of its own any more')
    // A script that began to load before the splash's script had fully arrived counts, even if it
    // ended later.
    const before = scripts.filter((entry) => entry.startTime <= splash.responseEnd)
    return Math.round(before.reduce((sum, entry) => sum + entry.encodedBodySize, 0) / 1000)
  })

  const call = [...new Packr().pack(['call', 1, 'com.orvane.plovex/engine', 'get_sdk_int', null])]
  const callMs = await page.evaluate(
    async ([bytes, rounds, calls]) => {
      const socket = new WebSocket(`ws://${location.host}/engine${location.search}`)
      await new Promise((resolve) => {
        socket.onopen = resolve
      })
      let best = Number.POSITIVE_INFINITY
      for (let round = 0; round < rounds; round++) {
        const begin = performance.now()
        for (let done = 0; done < calls; done++) {
          await new Promise((resolve) => {
            // Calls go strictly one after another, so the id 1 serves for all of them. The handler
            // is set before sending, so it is there when the answer comes.
            socket.onmessage = resolve
            socket.send(new Uint8Array(bytes))
          })
        }
        // The average of one round: 100 calls in 25 ms give 0.25 ms.
        best = Math.min(best, (performance.now() - begin) / calls)
      }
      return best
    },
    [call, ROUNDS, CALLS] as const,
  )

  console.log(`first start of the engine to the first screen in the browser: ${shownMs} ms (limit 3000)`)
  console.log(`script before the first screen, compressed: ${scriptKb} kB (limit 300)`)
  console.log(`a call of the engine and its answer: ${callMs.toFixed(3)} ms (limit 1)`)
  await app?.close()
  expect(shownMs).toBeLessThan(3000)
  expect(scriptKb).toBeLessThan(300)
  expect(callMs).toBeLessThan(1)
})

test('a slow phone shows the home screen right after the splash', async () => {
  const { page, close } = await startTestApp()
  const home = page.getByRole('tab', { name: 'Survey' })
  await home.waitFor()
  await slowDown(page)
  const starts: { splash: number; home: number }[] = []
  for (let round = 0; round < 4; round++) {
    // Returns once the new document has begun; waiting for the whole load could miss the splash.
    await page.reload({ waitUntil: 'commit' })
    // The page's clock starts anew with each navigation, so this is the time since the reload.
    const shownAfter = () => page.evaluate(() => Math.round(performance.now()))
    await page.getByText('Orvix').waitFor()
    const splash = await shownAfter()
    await home.waitFor()
    starts.push({ splash, home: await shownAfter() })
  }
  console.log("from the page's start to the splash and to the home screen, in ms (limit 6000)")
  console.table(starts)
  await close()
  expect(Math.min(...starts.map((start) => start.home))).toBeLessThan(6000)
})
