/*
 * Compares the GIS screens of a throttled page with no features and with 10,000 lines. The lines
 * go straight into the project's database through startAppWithFeatures, as collecting them by hand
 * would take far too long. Each run then times the map, the list and one more feature, and the run
 * without features sets the limits for the full one. The longest waits between frames are only
 * printed.
 */
import type { Page } from 'playwright-core'
import { afterAll, expect, test } from 'vitest'
import { openDatabases } from '../engine/database.ts'
import { insertGisFeatureStatement } from '../src/gis/featureStore.ts'
import type { GisVertex } from '../src/gis/features.ts'
import { closeBrowser, startTestApp } from '../test/browser.ts'
import { frames } from './frames.ts'
import { slowDown } from './slowPhone.ts'

afterAll(closeBrowser)

const COUNT = 10_000
const layers = [
  { id: 'tree', name: 'Tree', type: 'point', fields: [] },
  { id: 'pipe', name: 'Pipe', type: 'polyline', fields: [] },
]

/** Lines of 20 vertices in rows of a hundred, around the place of the demo receiver. */
function collectedLines(count: number) {
  // Shared by all vertices, so that each one carries a full set of quality values as text.
  const quality = { ant: '2.000', pt: '', sol: 'FIXED', hrms: '0.008', vrms: '0.012', pdop: '1.40' }
  const statements = Array.from({ length: count }, (_, index) => {
    const vertices = Array.from({ length: 20 }, (_, vertex) => ({
      latDeg: 35.6955 + Math.floor(index / 100) * 1e-4 + 2e-5 * Math.sin(vertex),
      lonDeg: 51.3326 + (index % 100) * 3e-4 + vertex * 1e-5,
      ...quality,
      h: '1200.123',
      he: '1190.123',
    })) as unknown as GisVertex[]
    const attributes = { Material: 'PE', Diameter: '110', Depth: '1.2', Note: `Line ${index}` }
    const line = { layerId: 'pipe', layerName: 'Pipe', type: 'polyline', color: 0xff1e88e5, date: 1 } as const
    return insertGisFeatureStatement({ ...line, name: `Pipe${index + 1}`, attributes, vertices }, '1', [])
  })
  // One SQL text serves the rows of all lines, which holds because they differ only in their
  // values. It needs at least one line; the caller skips a count of 0.
  return { sql: statements[0].sql, rows: statements.flatMap(({ rows }) => rows ?? []) }
}

async function startAppWithFeatures(count: number): Promise<Awaited<ReturnType<typeof startTestApp>>> {
  const app = await startTestApp({
    settings: {
      gis_layers_json: { kind: 'text', value: JSON.stringify(layers) },
      gis_average_count: { kind: 'text', value: '1' },
      gis_prompt_attributes: { kind: 'flag', value: false },
    },
  })
  await app.page.getByRole('tab', { name: 'Survey' }).waitFor()
  if (count > 0) {
    const databases = openDatabases({ own: app.dataFolder })
    const path = 'Download/Orvane/Projects/default.sqlite'
    await databases.methods.execute({ path, statements: [collectedLines(count)] })
    await databases.close()
  }
  await app.page.getByText('RTK Fixed').waitFor()
  await app.page.getByRole('tab', { name: 'Survey' }).click()
  // Throttled only now, so that starting the app and filling the database run at full speed.
  await slowDown(app.page)
  return app
}

// The fixed pauses alone add up to 20 s for each count, 40 s in all, hence the long timeout at the
// end of this test.
test('on a slow phone, 10,000 features of 20 vertices hold up neither map, list nor the next feature', async () => {
  const figures: Record<string, object> = {}
  const waits: Record<string, number> = {}
  for (const count of [0, COUNT]) {
    const app = await startAppWithFeatures(count)
    const { page } = app
    const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).last().click()
    const measure = async (what: string, act: (page: Page) => Promise<unknown>) => {
      const startMs = performance.now()
      let ms = 0
      const { longestMs } = await frames(page, async () => {
        await act(page)
        // Taken as soon as the action ends, so that fetching the frame times from the page is not
        // counted.
        ms = Math.round(performance.now() - startMs)
      })
      figures[`${what}, ${count}`] = { ms, longestMs }
      waits[`${what}, ${count}`] = ms
    }
    await measure('map ready', async () => {
      await press('GIS Data Collection')
      await page.getByRole('button', { name: 'Measure', exact: true }).waitFor()
    })
    await page.waitForTimeout(2000)
    await press('Fit to Bounds')
    // Without a graphics chip the machine draws them for a while.
    await page.waitForTimeout(15_000)
    await measure('list', async () => {
      await press('Collected Features')
      // The match is exact, as Pipe1 would otherwise also find Pipe10 and others.
      await page.getByText(count > 0 ? 'Pipe1' : 'Nothing collected yet', { exact: true }).waitFor()
    })
    await press('Back')
    await page.waitForTimeout(1000)
    await measure('one more feature', async () => {
      await press('Measure')
      // The stored lines are all in the pipe layer, so the first tree has the same name in both
      // runs.
      await page.getByText('Tree1 saved').waitFor()
    })
    await page.waitForTimeout(2000)
    await app.close()
  }
  console.table(figures)
  for (const what of ['map ready', 'list', 'one more feature']) {
    // If the empty run takes 400 ms, the full one may take up to 1800. The fixed second keeps
    // small figures from failing on noise. The names here must match those given to measure.
    expect(waits[`${what}, ${COUNT}`], what).toBeLessThan(2 * waits[`${what}, 0`] + 1000)
  }
}, 240_000)
