/*
 * Checks how a finished occupation becomes a point for its caller, against a real test project
 * instead of mocks. Each test passes a fixed solution, a request and a form to takeMeasuredPoint,
 * then looks at the returned value, the stored rows and what is remembered for the next point. The
 * project is new for each test, so names and rows do not carry over.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { TestEngine } from '../../../test/engine.ts'
import { startTestProject } from '../../../test/project.ts'
import { textIn } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { insertPoints, queryProjectPoints } from '../../project/pointStore.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { currentPointCode } from '../nextPoint.ts'
import type { OccupationResult } from '../occupation/occupationRun.ts'
import { PointKeeper } from '../occupation/pointKeeper.ts'
import type { EpochResidual, OccupationSolution } from '../occupation/solveOccupation.ts'
import { type MeasurePointRequest, readSaveChoice, takeMeasuredPoint } from './measuredPoint.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestProject()
  currentAntennaHeight.value = 1.8
})
afterEach(() => running.close())

const place = { latDeg: 35.7, lonDeg: 51.3 }
/**
 * The geoid separation is negative, so the ellipsoidal height is the lower one: 1200 + (-9.5) =
 * 1190.5.
 */
const result: OccupationResult = {
  solution: { ...place, orthometricHeightM: 1200, residuals: [] as EpochResidual[] } as OccupationSolution,
  quality: { geoidSeparationM: -9.5, columns: { stat: 'FIXED', date: '2024-01-31 12:00:00' } },
}
const surface: MeasurePointRequest = {
  title: 'Collect',
  type: 'SURFACE_STAKEOUT',
  codeSuffix: ({ orthometricHeightM }) => `cut ${orthometricHeightM}`,
  saveKey: 'measure_point_save_surface',
}
const rows = () => queryProjectPoints('default')

test('a point is stored for its purpose, under a new number unless it has a name', async () => {
  // The next number is 11 because names are compared as numbers; as text, '2' would come after
  // '10'. 'B5' does not count.
  const names = ['1', '2', '10', 'B5']
  await insertPoints(
    'default',
    names.map((name) => ({ ...place, name, type: 'SURVEY' })),
  )
  // A name of blanks counts as none, and the code is trimmed before the suffix joins it.
  const form = { name: ' ', code: ' S1 ', isStored: true }
  expect(await takeMeasuredPoint(surface, result, form, new PointKeeper())).toEqual({
    ...place,
    name: '11',
    code: 'S1 cut 1200',
    isStored: true,
    orthometricHeightM: 1200,
    ellipsoidalHeightM: 1190.5,
  })
  expect((await rows()).at(-1)).toMatchObject({
    name: '11',
    code: 'S1 cut 1200',
    type: 'SURFACE_STAKEOUT',
    altitude: '1190.500',
    antenna_height: '1.800',
    stat: 'FIXED',
  })
  // Only the typed part is remembered. With the suffix included, the next point's code would carry
  // this point's cut as well as its own.
  expect(currentPointCode.value).toBe('S1')
})

test('the choice not to store is remembered for its purpose alone', async () => {
  const form = { name: '', code: '', isStored: false }
  const point = await takeMeasuredPoint(surface, result, form, new PointKeeper())
  // A point that is not stored uses up no number, and a suffix without a typed code stands without
  // a leading space.
  expect(point).toMatchObject({ name: '', code: 'cut 1200', isStored: false })
  expect(await rows()).toEqual([])
  expect([readSaveChoice(surface), readSaveChoice({ title: '' })]).toEqual([false, true])
})

test('a point that cannot be stored goes to nobody, unless it need not be', async () => {
  // With its project gone, the row has nowhere to be written, so the keeper's save fails.
  await callEngine('projects', 'remove', { name: 'default' })
  const keeper = new PointKeeper()
  const form = { name: 'P', code: '', isStored: true }
  expect(await takeMeasuredPoint(surface, result, form, keeper)).toBeUndefined()
  expect(textIn('en', keeper.state.value.problem ?? '')).toMatch(/^Point not saved/)
  expect(await takeMeasuredPoint(surface, result, { ...form, isStored: false }, keeper)).toMatchObject(place)
})
