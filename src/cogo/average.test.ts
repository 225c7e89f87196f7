/*
 * Checks that the mean of several points survives storing with its height counted from the right
 * surface. Each row's list entries become source points and then grid measurements; their mean, a
 * flag for whether all have a place and a geoid separation go into storage. The stored entry is
 * then read back as an orthometric and, where it can be told, an ellipsoidal height. Storing needs
 * a running engine and started projects, so both are set up afresh for each row.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { activeGridConverter } from '../geodesy/gridConverter.ts'
import { sourcePointOf } from '../map/sourcePoint.ts'
import { startProjects } from '../project/activeProjectData.ts'
import { storeCalculatedPoint } from '../project/calculatedPoints.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { heightIn } from '../survey/heights.ts'
import { meanOfMeasurements, measurementFrom, separationOfMean } from './average.ts'
import { toolHeightOf } from './toolPoint.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestEngine()
  await startProjects()
})
afterEach(() => running.close())

const place = { latDeg: 35.7, lonDeg: 51.4, name: '1', code: '', comment: '' }
/**
 * The two heights differ by 1170.5 - 1180.0 = -9.5 m, which is the separation this point brings
 * into the mean.
 */
const measured = { ...place, elevation: '1170.500', orthometricHeight: '1180.000', type: 'SURVEY' }
const imported = { ...place, elevation: '1180.100', type: 'IMPORT' }
/**
 * Having `entered` makes `hasPlace` false, so the separation of the whole mean becomes 0, even
 * beside a measured point.
 */
const typed = { ...imported, type: 'MANUAL', entered: { local_e: '1', local_n: '1', local_z: '1180.1' } }

test.each<[string, SurveyPointListEntry[], orthometricM: number, ellipsoidalM?: number]>([
  ['measured', [measured, { ...measured, elevation: '1170.7', orthometricHeight: '1180.2' }], 1180.1, 1170.6],
  ['measured and imported', [measured, imported], 1180.05, 1170.55],
  ['measured and typed', [measured, typed], 1180.05],
  ['imported', [imported, imported], 1180.1],
])('the mean of %s points is stored with a height of its own kind', async (_what, points, ...heights) => {
  const grid = activeGridConverter(place)
  const measurements = points.map((point) => measurementFrom(sourcePointOf(point, toolHeightOf), grid))
  const mean = meanOfMeasurements(measurements)
  expect(mean.elevationM).toBeCloseTo(heights[0], 6)
  const result = await storeCalculatedPoint({
    ...{ ...mean, name: 'AVG_P', timeMs: 0 },
    hasPlace: measurements.every(({ hasPlace }) => hasPlace),
    geoidSeparationM: separationOfMean(measurements),
  })
  if (result.kind !== 'stored') throw new Error(result.kind)
  // The separation where a receiver stands now must not matter.
  expect(heightIn('orthometric', result.entry, -20)).toBeCloseTo(heights[0], 3)
  // Only rows with a measured and no typed point expect this height: 1180.05 - 9.5 = 1170.55 for
  // the measured and imported pair.
  if (heights[1]) expect(heightIn('ellipsoidal', result.entry, -20)).toBeCloseTo(heights[1], 3)
})
