/*
 * Checks where a project's coordinate system comes from: its stored definition, else its zone,
 * else the default. Assigning the active project makes the store load at once, so the store has to
 * exist first and settings have to be written before the switch.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { activeProject } from './activeProject.ts'
import { defaultCoordinateSystemDefinition } from './coordinateSystem.ts'
import { ProjectCoordinateSystemStore } from './projectCoordinateSystem.ts'

let engine: TestEngine

beforeEach(async () => {
  engine = await startTestEngine()
})
afterEach(() => engine.close())

test('each project has its definition, from its zone until one is saved', async () => {
  const store = new ProjectCoordinateSystemStore()
  activeProject.value = { id: 'a', zoneText: 'UTM 40S' }
  expect(store.definition.projection).toMatchObject({ mode: 'utmSouth', cm: 57, fn: 0 })
  // JSON has no number for infinity, so a sphere shows that the flattening survives storage.
  const sphere = { name: 'Sphere', a: 6371000, rf: Number.POSITIVE_INFINITY, key: null }
  await store.saveProjectCoordinateSystem({ ...store.definition, name: 'Plant', ellipsoid: sphere })

  activeProject.value = { id: 'b', zoneText: 'Geographic (WGS84)' }
  expect(store.definition).toEqual(defaultCoordinateSystemDefinition)
  // Project b has replaced the definition in memory, so coming back to a must read the saved one.
  activeProject.value = { id: 'a', zoneText: 'UTM 40S' }
  expect(store.definition).toMatchObject({ name: 'Plant', ellipsoid: sphere })

  // A damaged one gives way to the zone, and survives the next save under a side key.
  await settingSet('coordinate_system_c', '{"four":{"use":"true"}}')
  activeProject.value = { id: 'c', zoneText: '41' }
  expect(store.definition.projection).toMatchObject({ mode: 'utm', cm: 63 })
  // The copy is made on reading: nothing has been saved for c yet.
  expect(settingGet('coordinate_system_c_unreadable', 'text')).toBe('{"four":{"use":"true"}}')
})
