/*
 * Checks how curves survive the trip through CSV text and the settings, and how the tie point
 * places them on the earth. The tests run against a test engine, and the library is read from its
 * settings before each one, because curveLibrary and the unread lines are module state that
 * outlives a test. Calling a restore function again inside a test stands for a restart of the app:
 * what is found afterwards came from the stored text and not from memory.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { setEngineLink } from '../../platform/engine.ts'
import { curveToCsvLine, parseCurveCsvLine } from './curveCsv.ts'
import { emptyCurveDefinition } from './curveDefinition.ts'
import {
  curveLibrary,
  curveLibraryToCsv,
  deleteCurve,
  importCurveLibraryCsv,
  restoreCurveLibrary,
  saveCurve,
} from './curveLibrary.ts'
import { curvePlaneProjection, restoreCurveTiePoint, setCurveTiePoint } from './curvePlane.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestEngine()
  restoreCurveLibrary()
})
afterEach(() => running.close())

const spiral = {
  ...emptyCurveDefinition('JD1'),
  kind: 'spiral' as const,
  startChainage: 1250,
  middlePoint: { label: 'PI', northM: 5000, eastM: 3000, heightM: undefined },
  radiusM: 300,
  transitionLengthM: 60,
  cornerAngleDeg: 25.5,
  startAzimuthDeg: 45,
}
const exchanged =
  'JD1,1250.0000,32,,0.0000,0.0000,0.0000,PI,5000.0000,3000.0000,0.0000,,0.0000,0.0000,0.0000,300.0000,60.0000,25.5000,1,0,45.0000,0.0000,0.0000,0.0000'

test('an element in the text that controllers exchange', () => {
  expect(curveToCsvLine(spiral)).toBe(exchanged)
  expect(parseCurveCsvLine(exchanged)).toEqual(spiral)
  // Cutting the row to 21 fields drops the last three, and it must still be read. With the third
  // field as 32.0 the result is a line, and with -1 in the nineteenth it still turns right.
  const old = exchanged.split(',').slice(0, 21).join()
  expect(parseCurveCsvLine(`${old.replace(',32,', ',32.0,').replace(',1,0,', ',-1,0,')}`)).toMatchObject({
    kind: 'line',
    turnsRight: true,
    // A line needs its ends: there, 0 is a coordinate.
    startPoint: { northM: 0, eastM: 0 },
  })
  expect(parseCurveCsvLine('a,b,c')).toBeUndefined()
})

test('the library keeps every digit, and lines that it cannot read', async () => {
  // 30°20'10" is 30.33611… without end, so the four decimals of the exchanged text would lose part
  // of it.
  const azimuthDeg = 30 + 20 / 60 + 10 / 3600
  const labelled = { label: 'A,1', northM: 0, eastM: 0, heightM: 0 }
  // The stored form must keep a start point at 0, 0, 0 apart from the end point that was never
  // entered. Comma and line break would split the row, so csvSafeName turns the pair into one
  // space.
  await saveCurve({ ...spiral, name: 'ramp,\n2', startAzimuthDeg: azimuthDeg, startPoint: labelled })
  await settingSet('curve_library_csv', `${settingGet('curve_library_csv', 'text')}from a later version\r\n`)
  restoreCurveLibrary()
  expect(curveLibrary.value).toMatchObject([
    { name: 'ramp 2', startAzimuthDeg: azimuthDeg, startPoint: { label: 'A 1', eastM: 0, heightM: 0 } },
  ])
  expect(curveLibrary.value[0].endPoint).toBeUndefined()

  // An element that has left the library meanwhile is saved all the same.
  const [former] = curveLibrary.value
  // The library finds an element by identity, so `former` has to be the object it holds. Once
  // deleted, indexOf gives -1 and saveCurve appends. The unread line must outlast both writes and
  // stay last.
  await deleteCurve(former)
  await saveCurve({ ...former, name: 'again' }, former)
  expect(curveLibrary.value.map(({ name }) => name)).toEqual(['again'])
  expect(settingGet('curve_library_csv', 'text')).toMatch(/^again,.*\r\nfrom a later version\r\n$/)
})

test('an element that the disk refused is saved once when it is tried again', async () => {
  setEngineLink(undefined)
  const { saved, isOnDisk } = await saveCurve(spiral)
  expect(isOnDisk).toBe(false)
  await running.restart()
  // Passing `saved` is what prevents a second entry: saveCurve stored a new object, so `spiral`
  // itself would not be found and JD2 would be added beside JD1.
  await saveCurve({ ...spiral, name: 'JD2' }, saved)
  expect(curveLibrary.value.map(({ name }) => name)).toEqual(['JD2'])
})

test('an import without a readable line changes nothing', async () => {
  await saveCurve(spiral)
  expect(await importCurveLibraryCsv('name;x;y\n1;2;3', true)).toEqual({ count: 0, isSaved: true })
  expect(await importCurveLibraryCsv(`\n${exchanged}`, false)).toEqual({ count: 1, isSaved: true })
  expect(curveLibraryToCsv()).toBe(`${exchanged}\r\n${exchanged}\r\n`)
  await importCurveLibraryCsv(exchanged, true)
  expect(curveLibrary.value).toHaveLength(1)
})

test('without a grid of the project, the tie point places the curves in true metres', () => {
  expect(curvePlaneProjection()).toBeUndefined()
  setCurveTiePoint({ latDeg: 35, lonDeg: 51, northM: 1000, eastM: 2000 })
  // Setting the tie point already fills the holder, so only reading it back shows that it was
  // stored. Clearing it stores NaN for latitude and longitude, which restores as undefined.
  restoreCurveTiePoint()
  const plane = curvePlaneProjection()
  const north = plane?.toGrid({ latDeg: 35.01, lonDeg: 51 })
  expect([north?.northM, north?.eastM].map((value) => value?.toFixed(3))).toEqual(['2109.407', '2000.000'])
  expect(plane?.toGrid({ latDeg: 35, lonDeg: 51.01 }).eastM).toBeCloseTo(2912.882, 3)
  setCurveTiePoint(undefined)
  restoreCurveTiePoint()
  expect(curvePlaneProjection()).toBeUndefined()
})
