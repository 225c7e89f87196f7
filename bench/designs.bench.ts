import { expect, test } from 'vitest'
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

const EPOCHS = 1000
const utm39 = { zone: 39, south: false }

/** Milliseconds for each epoch while the rover walks north-east. */
function guidanceMs(guide: Guide): number {
  const places = Array.from({ length: EPOCHS }, (_, step) => ({
    ...projectGridToLatLon(utm39, { eastM: 530_010 + 0.4 * step, northM: 3_950_010 + 0.4 * step }),
    orthometricHeightM: 1180,
    geoidSeparationM: -12,
  })) as PositionEpoch[]
  const start = performance.now()
  const cuts = places.map((epoch) => guide(epoch)?.distanceM)
  const ms = (performance.now() - start) / EPOCHS
  expect(cuts.filter((cut) => cut === undefined)).toEqual([])
  return ms
}

test('a surface of half a million triangles opens within 5 s and then guides within 5 ms', async () => {
  const side = 500
  const pieces = ['<LandXML><CoordinateSystem epsgCode="32639"/><Surfaces><Surface name="Site">']
  pieces.push('<Definition surfType="TIN"><Pnts>')
  for (let row = 0; row <= side; row++) {
    for (let column = 0; column <= side; column++) {
      const height = 1180 + 5 * Math.sin(row / 25) * Math.cos(column / 25)
      const id = row * (side + 1) + column + 1
      pieces.push(`<P id="${id}">${3_950_000 + row} ${530_000 + column} ${height.toFixed(3)}</P>`)
    }
  }
  pieces.push('</Pnts><Faces>')
  for (let row = 0; row < side; row++) {
    for (let column = 1; column <= side; column++) {
      const [a, b] = [row * (side + 1) + column, (row + 1) * (side + 1) + column]
      pieces.push(`<F>${a} ${a + 1} ${b}</F><F>${a + 1} ${b + 1} ${b}</F>`)
    }
  }
  pieces.push('</Faces></Definition></Surface></Surfaces></LandXML>')
  const file = new Blob(pieces)

  const start = performance.now()
  const reader = landXmlReader()
  await readXmlStream(file.stream(), reader)
  const document = reader.finish()
  const [summary] = summariesOf(document)
  const { tin, mesh } = prepareSurface(document, summary, undefined)
  const seconds = (performance.now() - start) / 1000
  expect(mesh.surfaceIndexCount).toBe(3 * 500_000)

  const surface = { tin, record: { heightReference: 'orthometric' as const } }
  const epochMs = guidanceMs(guideToSurface(surface, 0))
  console.log(`a surface opens in ${seconds.toFixed(1)} s, then an epoch takes ${epochMs.toFixed(3)} ms`)
  expect(seconds).toBeLessThan(5)
  expect(epochMs).toBeLessThan(5)
})

test('a clothoid of 2 km guides within 5 ms', () => {
  const middle = projectGridToLatLon(utm39, { eastM: 530_000, northM: 3_950_000 })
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
