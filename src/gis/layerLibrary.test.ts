/*
 * Runs the layer library against a real engine and data folder, and looks at the file it leaves
 * there as well as at its state in memory. Each test prepares settings or files first and then
 * calls `open`, which imports the modules afresh as a restart of the app would. Loading is a
 * separate step, so that a test can watch it fail.
 */
import { mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { RecordReader } from '../app/recordReader.ts'
import { settingSet } from '../app/settings.ts'
import { gisLayerFromJson } from './layers.ts'

let running: TestEngine
let folder: string
/**
 * A function, because `folder` is set anew before each test.
 */
const file = () => join(folder, 'feature_library.json')

beforeEach(async () => {
  // Without this, `open` would get the library of the test before, with its layers still in
  // memory.
  vi.resetModules()
  running = await startTestEngine()
  folder = join(running.dataFolder, 'support/gis')
  mkdirSync(folder, { recursive: true })
})
afterEach(() => running.close())

/** The library as a newly started app has it. */
async function open() {
  const library = await import('./layerLibrary.ts')
  // The reloaded modules have an engine link and settings of their own.
  const [{ connectEngine }, { openSettingsStore }] = await Promise.all([
    import('../../test/engine.ts'),
    import('../app/settings.ts'),
  ])
  // The first link is closed before another one opens the same data folder; the settings are read
  // through the new one.
  await running.engine.close()
  running.engine = connectEngine(running.dataFolder)
  await openSettingsStore()
  return library
}

const layer = (id: string, name: string) => gisLayerFromJson(new RecordReader({ id, name, created_at: 1 }))

test('layers of earlier versions move from the settings into the file', async () => {
  await settingSet('gis_layers_json', '[{"id":"a","name":"Pipe","type":"LineString"}]')
  // An id that no layer has: the only layer is expected to become the active one all the same.
  await settingSet('gis_active_layer_id', 'gone')
  const { gisLayerLibrary, loadGisLayerLibrary } = await open()
  await loadGisLayerLibrary()
  expect(gisLayerLibrary.active).toMatchObject({ name: 'Pipe', type: 'polyline' })
  expect(JSON.parse(readFileSync(file(), 'utf8'))).toMatchObject([{ id: 'a', type: 'polyline' }])
  const settings = await import('../app/settings.ts')
  expect(settings.settingGet('gis_layers_json', 'text')).toBe('')
})

test('of two saves at once the second stays', async () => {
  const { gisLayerLibrary, loadGisLayerLibrary } = await open()
  await loadGisLayerLibrary()
  // The second save starts without waiting for the first, so both are under way together.
  const saves = [gisLayerLibrary.upsert(layer('a', 'Old')), gisLayerLibrary.upsert(layer('a', 'New'))]
  expect(await Promise.all(saves)).toEqual([true, true])
  expect(JSON.parse(readFileSync(file(), 'utf8'))).toMatchObject([{ name: 'New' }])
})

test('a library that can not be read is told and never replaced; one that is damaged is kept', async () => {
  // A folder in the file's place makes reading fail, which is a different case from a file with
  // damaged content.
  mkdirSync(file())
  const { gisLayerLibrary, loadGisLayerLibrary } = await open()
  await expect(loadGisLayerLibrary()).rejects.toThrow()
  expect(await gisLayerLibrary.upsert(layer('a', 'New'))).toBe(false)
  rmSync(file(), { recursive: true })
  writeFileSync(file(), '[{"id":"b"')
  await loadGisLayerLibrary()
  expect(gisLayerLibrary.records).toEqual([])
  const kept = readdirSync(folder).find((name) => name.endsWith('.unreadable')) ?? ''
  expect(readFileSync(join(folder, kept), 'utf8')).toBe('[{"id":"b"')
})

test('a change that can not be saved is told and undone', async () => {
  const { changeGisLibrary, gisLayerLibrary, loadGisLayerLibrary } = await open()
  await loadGisLayerLibrary()
  await gisLayerLibrary.upsert(layer('a', 'Old'))
  rmSync(file())
  // The folder is not empty, so a file can't simply take its place and saving fails.
  mkdirSync(join(file(), 'in the way'), { recursive: true })
  expect(await changeGisLibrary(() => gisLayerLibrary.upsert(layer('a', 'New')))).toBe(false)
  expect(gisLayerLibrary.find('a')?.name).toBe('Old')
  rmSync(file(), { recursive: true })
  expect(await changeGisLibrary(() => gisLayerLibrary.upsert(layer('a', 'New')))).toBe(true)
})
