/*
 * Drives the map screens in a browser and judges much of what is drawn by the colour of single
 * pixels, since a painted map leaves no text to look for. Each test calls `start`, which sets the
 * shared `app` and `page`; the helpers work on these and fail before it. Positions are counted
 * from the middle of the map, and colours are polled until they match, because maps draw late.
 */
import { writeFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { afterAll, afterEach, expect, test } from 'vitest'
import { openDatabases } from '../../engine/database.ts'
import { closeBrowser, startTestApp, type TestApp, type TestAppOptions } from '../../test/browser.ts'
import { insertPointsStatement } from '../project/pointRows.ts'

let app: TestApp
let page: Page
/**
 * Clean-ups that a test registers on its way, run once the app is closed. `splice(0)` empties the
 * list, so the next test does not run them again.
 */
const ends: (() => unknown)[] = []
afterEach(async () => {
  await app.close()
  for (const end of ends.splice(0)) await end()
})
afterAll(closeBrowser)

async function start(options: TestAppOptions = {}): Promise<void> {
  app = await startTestApp(options)
  page = app.page
  await openBlocks()
}

async function openBlocks(): Promise<void> {
  // The blank page in between forces a full load. Going to the same address with only a hash would
  // leave the running page, and all it holds in memory, in place.
  await page.goto('about:blank')
  await page.goto(`${app.address}#building-blocks`)
  await page.getByRole('banner').waitFor()
}

const press = (name: string) => page.getByRole('button', { name, exact: true }).click()

/** The middle of the map on top, moved by so many pixels. */
async function spot(right = 0, down = 0): Promise<[x: number, y: number]> {
  const box = await page
    .getByRole('region', { name: /Map|نقشه/ })
    .last()
    .boundingBox()
  if (!box) throw new Error('there is no map')
  return [box.x + box.width / 2 + right, box.y + box.height / 2 + down]
}

/**
 * Takes the pixel from a screenshot, which shows the map together with what lies over it. The
 * picture is decoded inside the page, so the test needs no PNG decoder of its own.
 */
async function colorAt(x: number, y: number): Promise<string> {
  const picture = await page.screenshot({ clip: { x, y, width: 1, height: 1 } })
  return page.evaluate(async (base64) => {
    const bitmap = await createImageBitmap(await (await fetch(`data:image/png;base64,${base64}`)).blob())
    const context = new OffscreenCanvas(1, 1).getContext('2d') as OffscreenCanvasRenderingContext2D
    context.drawImage(bitmap, 0, 0)
    const [red, green, blue] = context.getImageData(0, 0, 1, 1).data
    return `${red},${green},${blue}`
  }, picture.toString('base64'))
}

/**
 * The spot is measured anew at each attempt, so a layout that still moves does no harm.
 */
const shows = (color: string, right = 0, down = 0) =>
  expect.poll(async () => colorAt(...(await spot(right, down))), { timeout: 15_000 }).toBe(color)

const green = '0,128,0'
const blue = '0,0,255'

test('the vector map comes from its service, is there without it the next time, and makes way for other base maps', async () => {
  const world = [-180, -80, 180, 80]
  const style = {
    version: 8,
    sources: {
      land: {
        type: 'geojson',
        attribution: '© Test land',
        data: {
          type: 'Polygon',
          coordinates: [
            [
              [world[0], world[1]],
              [world[2], world[1]],
              [world[2], world[3]],
              [world[0], world[3]],
              [world[0], world[1]],
            ],
          ],
        },
      },
    },
    layers: [{ id: 'land', type: 'fill', source: 'land', paint: { 'fill-color': 'green' } }],
  }
  let asked = 0
  const service = createServer((_, answer) => {
    asked++
    answer.writeHead(200, { 'Access-Control-Allow-Origin': '*' }).end(JSON.stringify(style))
  })
  await new Promise<void>((listening) => service.listen(0, '127.0.0.1', listening))
  ends.push(() => service.close())
  await start()
  // Port 0 let the system choose a free port, so the address is known only now. The app puts the
  // service key in place of `{key}`, which makes the request end in `?key=7`.
  const vectorStyle = `http://127.0.0.1:${(service.address() as AddressInfo).port}/style?key={key}`
  writeFileSync(
    join(app.dataFolder, 'deployment.json'),
    JSON.stringify({ maps: { vectorStyle, serviceKey: '7' } }),
  )

  // `start` opened the page before deployment.json was written; a fresh load is needed for the new
  // address to count.
  await openBlocks()
  await press('Map blocks')
  await shows(green, 50, 50)
  // A trial click presses nothing, but fails if the attribution is hidden or covered.
  await page.getByText('© Test land').click({ trial: true })
  // The land lies inside the style itself, so the style is the one thing to ask this service for.
  expect(asked).toBe(1)

  service.close()
  // `close` alone keeps serving connections that are already busy; cutting them makes sure that
  // the next load has no service.
  service.closeAllConnections()
  await openBlocks()
  await press('Map blocks')
  await shows(green, 50, 50)
  await press('Map Layers')
  await page.getByRole('button', { name: /^No Map/ }).click()
  await shows('255,255,255', 51, 57)

  await openBlocks()
  await press('Map blocks')
  await shows('255,255,255', 51, 57)
  await press('Map Layers')
  await page.getByRole('button', { name: /^Default Map/ }).click()
  await shows(green, 50, 50)
})

test('a place is picked by a tap beside a saved point, the point by a tap on it', async () => {
  await start()
  const databases = openDatabases({ own: app.dataFolder })
  const point = { latDeg: 35.7, lonDeg: 51.4, name: 'نقطه ۱', type: 'SURVEY' }
  await databases.methods.execute({
    path: 'Download/Orvane/Projects/default.sqlite',
    statements: [insertPointsStatement([point])],
  })
  await databases.close()

  await press('Point on the map')
  const use = page.getByRole('button', { name: 'Use this location' })
  expect(await use.isDisabled()).toBe(true)
  await shows('30,136,229')
  // About 18 pixels off the middle, and still a hit on the point: its name and exact coordinates
  // appear, and its colour changes.
  await page.mouse.click(...(await spot(15, -10)))
  await page.getByText('نقطه ۱').waitFor()
  await page.getByText('35.70000000, 51.40000000').waitFor()
  await shows('229,57,53')

  // 80 pixels up is out of the point's reach. Only the latitude moves, so the longitude still
  // reads 51.4000.
  await page.mouse.click(...(await spot(0, -80)))
  await page.getByText('نقطه ۱').waitFor({ state: 'detached' })
  const place = await page.getByText(/^35\.700\d+, 51\.4000/).textContent()

  // Two quick taps zoom; they pick nothing.
  await page.mouse.dblclick(...(await spot(60, 60)))
  // A pick that was merely delayed would show up within this time; comparing at once could miss
  // it.
  await page.waitForTimeout(600)
  expect(await page.getByText(/^35\./).textContent()).toBe(place)
  await use.click()
  await page.getByText('A place').waitFor()
})

test('points outlive the loss of the graphics card, and hidden ones take no taps', async () => {
  await start()
  await press('Map blocks')
  await press('One more point')
  await shows(blue)
  await page.evaluate(() => {
    const context = document.querySelector('canvas')?.getContext('webgl2')
    const loss = context?.getExtension('WEBGL_lose_context')
    loss?.loseContext()
    setTimeout(() => loss?.restoreContext(), 800)
  })
  // The context is back after 800 ms, so the second point is meant to arrive while it is lost.
  await page.waitForTimeout(200)
  const [x, y] = await spot()
  await press('One more point')
  await shows(blue)
  await page.mouse.click(x + 20, y)
  await page.getByText(/^P[12]$/).waitFor()

  const hidden = { enabled: false }
  // Settings are handed over at start, so a second app is needed. The first is closed here because
  // `start` overwrites `app`, and `afterEach` would then miss it.
  await app.close()
  await start({
    settings: { display_settings: { kind: 'text', value: JSON.stringify({ survey: hidden, name: hidden }) } },
  })
  await press('Map blocks')
  await press('One more point')
  await page.mouse.click(...(await spot()))
  // Coordinates instead of a name: the tap went through the hidden point to the place beneath.
  await page.getByText(/^35\.7\d+, 51\.4\d+$/).waitFor()
})

test('a floating button stays where it was dragged, and hidden map buttons stay hidden', async () => {
  await start({ language: 'fa' })
  await press('اجزای نقشه')
  const button = page.getByRole('button', { name: 'برداشت', exact: true })
  await button.hover()
  await page.mouse.down()
  await page.mouse.move(300, 500, { steps: 4 })
  await page.mouse.move(900, 300, { steps: 4 })
  await page.mouse.up()
  const box = await button.boundingBox()
  // The pointer let go at x = 900, yet the button stands at 344: its position is limited, not
  // simply the pointer's.
  expect(box?.x).toBe(412 - 68)
  await press('پنهان کردن کنترل‌های نقشه')

  await openBlocks()
  await press('اجزای نقشه')
  await page.getByRole('button', { name: 'نمایش کنترل‌های نقشه' }).waitFor()
  // `count` does not wait, so it says something only after the line above has seen the controls
  // drawn.
  expect(await page.getByRole('button', { name: 'لایه‌های نقشه' }).count()).toBe(0)
  expect(await button.boundingBox()).toEqual(box)
})
