/*
 * Measures how fast stakeout designs open and guide, for a surface of half a million triangles and
 * for a clothoid of 2 km. largeLandXml builds the surface in memory, once for an import through
 * the real page and once for the reader in this process. Both guidance tests hand their guide to
 * guidanceMs, which walks a rover over the square that the surface covers. The constants west and
 * south place the surface, the walk and the curve together.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, test } from 'vitest'
import { readXmlStream } from '../src/app/xmlReader.ts'
import { localPlane } from '../src/geodesy/localPlane.ts'
import { projectGridToLatLon } from '../src/geodesy/utm.ts'
import type { PositionEpoch } from '../src/receiver/link/epochs.ts'
import { emptyCurveDefinition } from '../src/stakeout/curves/curveDefinition.ts'
import { guideToCurve } from '../src/stakeout/curves/curveGuidance.ts'
import { computeAlignmentCurve } from '../src/stakeout/curves/curveLayout.ts'
import type { Guide } from '../src/stakeout/guidance.ts'
import { landXmlReader } from '../src/stakeout/surfaces/landXml.ts'
import { prepareSurface, summariesOf } from '../src/stakeout/surfaces/readSurfaces.ts'
import { guideToSurface } from '../src/stakeout/surfaces/surfaceGuidance.ts'
import { closeBrowser, startTestApp } from '../test/browser.ts'

afterAll(closeBrowser)

const EPOCHS = 1000
const [west, south] = [530_350, 3_950_450]
const utm39 = { zone: 39, south: false }

/** Milliseconds for each epoch while the rover walks north-east. */
function guidanceMs(guide: Guide): number {
  // The places are worked out before the clock starts, so the projection is not part of the
  // figure. Step 0 lies 10 m in from the south-west corner and step 999 lies 409.6 m in, which
  // keeps the walk inside the square of 500 m.
  const places = Array.from({ length: EPOCHS }, (_, step) => ({
    ...projectGridToLatLon(utm39, { eastM: west + 10 + 0.4 * step, northM: south + 10 + 0.4 * step }),
    orthometricHeightM: 1180,
    geoidSeparationM: -12,
  })) as PositionEpoch[]
  const start = performance.now()
  const cuts = places.map((epoch) => guide(epoch)?.distanceM)
  const ms = (performance.now() - start) / EPOCHS
  // An epoch without a distance fails the test, since a guide that gives up early would look fast.
  expect(cuts.filter((cut) => cut === undefined)).toEqual([])
  return ms
}

/** Half a million triangles in the middle of which the demo receiver walks. */
function largeLandXml(): Blob {
  const side = 500
  // The EPSG code means UTM zone 39 north, as utm39 does; if the two differed, the walk would miss
  // the surface.
  const pieces = ['<LandXML><CoordinateSystem epsgCode="32639"/><Surfaces><Surface name="Site">']
  pieces.push('<Definition surfType="TIN"><Pnts>')
  for (let row = 0; row <= side; row++) {
    for (let column = 0; column <= side; column++) {
      const height = 1180 + 5 * Math.sin(row / 25) * Math.cos(column / 25)
      // Ids start at 1 and run along rows of 501 points, so the first point of row 1 has id 502.
      // The faces below rely on this.
      const id = row * (side + 1) + column + 1
      pieces.push(`<P id="${id}">${south + row} ${west + column} ${height.toFixed(3)}</P>`)
    }
  }
  pieces.push('</Pnts><Faces>')
  for (let row = 0; row < side; row++) {
    // Column starts at 1 so that a is directly the id of a square's first corner. Row 0, column 1
    // gives a = 1 and b = 502, hence the triangles 1 2 502 and 2 503 502.
    for (let column = 1; column <= side; column++) {
      const [a, b] = [row * (side + 1) + column, (row + 1) * (side + 1) + column]
      pieces.push(`<F>${a} ${a + 1} ${b}</F><F>${a + 1} ${b + 1} ${b}</F>`)
    }
  }
  pieces.push('</Faces></Definition></Surface></Surfaces></LandXML>')
  return new Blob(pieces)
}

test('a surface of half a million triangles opens within 5 s while the page answers', async () => {
  const app = await startTestApp()
  const { page } = app
  await page.getByRole('tab', { name: 'Survey' }).click()
  await page.getByRole('button', { name: 'Surface Stakeout' }).click()
  await page.getByText('No saved surfaces yet.').waitFor()
  const file = join(app.dataFolder, 'site.xml')
  writeFileSync(file, Buffer.from(await largeLandXml().arrayBuffer()))
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Import', exact: true }).last().click()
  await (await chooser).setFiles(file)
  const surface = page.getByRole('button', { name: /^Site .*LandXML/ })
  await surface.waitFor()
  // Not awaited yet, so that it polls in the page during the click and the opening. An idle page
  // already reads about 10 ms because of the timer; a blocked one reads the length of the block.
  const longestWait = page.evaluate(async () => {
    let [longest, last] = [0, performance.now()]
    while (!/ triangles, /.test(document.body.textContent)) {
      await new Promise((resolve) => setTimeout(resolve, 10))
      longest = Math.max(longest, performance.now() - last)
      last = performance.now()
    }
    return longest
  })
  const start = performance.now()
  await surface.click()
  const waitMs = await longestWait
  const seconds = (performance.now() - start) / 1000
  await app.close()
  console.log(`opened in ${seconds.toFixed(1)} s; a touch waits ${waitMs.toFixed(0)} ms at most meanwhile`)
  expect(seconds).toBeLessThan(5)
})

test('the guidance over it costs less than 5 ms for each epoch', async () => {
  const reader = landXmlReader()
  await readXmlStream(largeLandXml().stream(), reader)
  const document = reader.finish()
  const { tin } = prepareSurface(document, summariesOf(document)[0], undefined)
  const surface = { tin, record: { heightReference: 'orthometric' as const } }
  // Reading and preparing the surface are done by now, so only the guide itself is timed.
  const epochMs = guidanceMs(guideToSurface(surface, 0))
  console.log(`an epoch over half a million triangles: ${epochMs.toFixed(3)} ms`)
  expect(epochMs).toBeLessThan(5)
})

test('a clothoid of 2 km guides within 5 ms', () => {
  // The plane's origin is the corner of the walk, so the curve starts there and the rover begins
  // 10 m east and 10 m north of it.
  const middle = projectGridToLatLon(utm39, { eastM: west, northM: south })
  const curve = computeAlignmentCurve({
    ...emptyCurveDefinition('Ramp'),
    kind: 'clothoid',
    startPoint: { label: '', eastM: 0, northM: 0 },
    lengthM: 2000,
    endRadiusM: 400,
  })
  const epochMs = guidanceMs(guideToCurve(curve, localPlane(middle), { offsetM: 3, crossSlope: 2 }))
  console.log(`an epoch along a clothoid of 2 km: ${epochMs.toFixed(3)} ms`)
  expect(epochMs).toBeLessThan(5)
})
