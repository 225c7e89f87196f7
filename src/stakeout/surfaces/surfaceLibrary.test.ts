/*
 * Tests the surface library against a real store: saving, order, exchange files, deletion and
 * records it can't decode. The library is one object shared by all tests, so each starts a fresh
 * engine first and then loads the list anew from it.
 */
import { existsSync, mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import { settingGet, settingSet } from '../../app/settings.ts'
import { setEngineLink } from '../../platform/engine.ts'
import {
  activeSurfaceId,
  addSurface,
  deleteSurface,
  exportPlanesJson,
  importPlanesJson,
  surfaceFilePath,
  surfaceLibrary,
  updateSurface,
} from './surfaceLibrary.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestEngine()
  await surfaceLibrary.load()
})
afterEach(() => running.close())

const names = () => surfaceLibrary.records.map(({ name }) => name)
const plane = {
  points: [{ northM: 3950412.123456, eastM: 536187.5, heightM: 1200 }],
  azimuthDeg: 45,
  slopeAlong: 0.0125,
  slopeAcross: 0,
  radiusM: 150,
}
const pad = {
  name: 'پد شمالی',
  kind: 'plane' as const,
  heightReference: 'ellipsoidal' as const,
  plane,
  sourceName: '',
  surfaceName: '',
}

test('the library keeps planes exactly, newest first, and shares them', async () => {
  await addSurface(pad)
  await addSurface({ ...pad, name: 'second' })
  // Loading again shows what was stored, not just what was left in memory.
  await surfaceLibrary.load()
  expect(names()).toEqual(['second', 'پد شمالی'])
  expect(surfaceLibrary.records[1]).toMatchObject(pad)

  const file = exportPlanesJson(surfaceLibrary.records)
  expect(await importPlanesJson(file)).toEqual({ count: 2, isSaved: true })
  // The export lists "second" first. The import reverses that order and puts its planes before the
  // existing ones.
  expect(names()).toEqual(['پد شمالی', 'second', 'second', 'پد شمالی'])
  // Imported planes get new ids, so a file can be taken in beside its own originals.
  expect(new Set(surfaceLibrary.records.map(({ id }) => id)).size).toBe(4)

  // One bad item, and nothing of the file is taken.
  expect(await importPlanesJson(file.replace('45', '"45"'))).toBeUndefined()
  // Only the first item loses its height. Its plane then throws, which drops the intact second
  // item as well.
  expect(await importPlanesJson(file.replace('"h": 1200', '"h": null'))).toBeUndefined()
  expect(await importPlanesJson(file.replace('orvane', 'other'))).toBeUndefined()
  expect(names()).toHaveLength(4)
})

test('a surface takes its file with it, and comes back when it is saved again', async () => {
  const filePath = surfaceFilePath('7')
  const copy = join(running.dataFolder, filePath)
  mkdirSync(join(copy, '..'), { recursive: true })
  writeFileSync(copy, '<LandXML/>')
  // The given id wins over a generated one, so that the record and the file path agree.
  await addSurface({ ...pad, id: '7', kind: 'file', plane: undefined, filePath })
  const [surface] = surfaceLibrary.records
  activeSurfaceId.value = '7'
  expect(await deleteSurface(surface)).toBe(true)
  expect([existsSync(copy), activeSurfaceId.value, names()]).toEqual([false, undefined, []])
  // The id is no longer listed, so updateSurface adds the record anew; the deleted file does not
  // return.
  await updateSurface({ ...surface, name: 'again' })
  expect(names()).toEqual(['again'])
})

test('a surface that the disk refused is not listed', async () => {
  // Without an engine nothing can be saved, and addSurface has to put the former list back.
  setEngineLink(undefined)
  expect(await addSurface(pad)).toBe(false)
  expect(names()).toEqual([])
})

test('records of another kind, and damaged ones, are kept as they stand', async () => {
  const later = { id: '1', kind: 'mesh', name: 'later' }
  // A known kind, but a plane without points can't be decoded.
  const damaged = { id: '2', kind: 'plane', name: 'damaged', plane: { points: [], radius: 7 } }
  await settingSet('surface_library', JSON.stringify([later, damaged]))
  await surfaceLibrary.load()
  expect(names()).toEqual([])
  await addSurface(pad)
  // The new plane stands first; after it the two undecoded records must follow unchanged, unknown
  // fields included.
  expect(JSON.parse(settingGet('surface_library', 'text') ?? '').slice(1)).toEqual([later, damaged])
  await surfaceLibrary.load()
  expect(JSON.parse(exportPlanesJson(surfaceLibrary.records)).items).toHaveLength(1)
})
