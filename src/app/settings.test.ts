import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { RecordStore } from './recordStore.ts'
import {
  openSettingsStore,
  real,
  registerSettingDefaults,
  settingGet,
  settingSet,
  watchSetting,
} from './settings.ts'

let engine: TestEngine

beforeEach(async () => {
  engine = await startTestEngine()
})
afterEach(() => engine.close())

test('values keep their kind through a restart, secrets lie apart', async () => {
  await settingSet('device_cep', '5.0')
  await settingSet('stakeout_remind_range', real(5))
  await settingSet('curve_azimuth', real(Number.NaN))
  await settingSet('ntrip_password', 'opensesame')
  await engine.restart()
  expect(settingGet('device_cep', 'text')).toBe('5.0')
  expect(settingGet('stakeout_remind_range', 'real')).toBe(5)
  expect(settingGet('curve_azimuth', 'real')).toBeNaN()
  expect(settingGet('ntrip_password', 'text')).toBe('opensesame')
  expect(readFileSync(join(engine.dataFolder, 'settings.json'), 'utf8')).not.toContain('opensesame')
})

test('a default replaces a value of another kind only, listeners hear real changes only', async () => {
  await settingSet('device_cep', 5)
  await settingSet('app_language', 'fa')
  await registerSettingDefaults([
    ['device_cep', '5.0'],
    ['app_language', 'system'],
  ])
  expect(settingGet('device_cep', 'text')).toBe('5.0')
  expect(settingGet('app_language', 'text')).toBe('fa')
  let calls = 0
  const stop = watchSetting('app_language', () => calls++)
  await settingSet('app_language', 'fa')
  await settingSet('app_language', 'en')
  stop()
  await settingSet('app_language', 'fa')
  expect(calls).toBe(1)
})

test('a damaged settings file is set aside and reported, the app starts with defaults', async () => {
  await settingSet('app_language', 'fa')
  await engine.engine.close()
  writeFileSync(join(engine.dataFolder, 'settings.json'), '{"app_language":')
  expect(await engine.restart()).toMatchObject([{ kind: 'settings-damaged' }])
  expect(settingGet('app_language', 'text')).toBeUndefined()
  await engine.engine.close()
  writeFileSync(join(engine.dataFolder, 'settings.json'), 'x')
  writeFileSync(join(engine.dataFolder, 'secrets.json.1a2b.part'), '{"ntrip_password": {')
  expect(await engine.restart()).toMatchObject([{ kind: 'settings-damaged' }])
  expect(await openSettingsStore()).toEqual([])
  expect(readdirSync(engine.dataFolder).filter((name) => name.endsWith('.part'))).toEqual([])
})

test('a record that cannot be read survives the next save; passwords leave the list', async () => {
  interface Profile {
    id: string
    port: number
    password: string
  }
  const open = () =>
    new RecordStore<Profile>({
      listKey: 'profiles_json',
      activeKey: 'active_profile',
      decode: (r) => ({ id: r.text('id'), port: r.integer('port', 2101), password: r.text('password') }),
      secretFields: ['password'],
      upsertActivates: 'when-none',
    })
  await settingSet(
    'profiles_json',
    '[{"id":"1","port":2101,"password":"pw1"},{"id":"2","port":"x","password":"pw2"},7,{"id":"3","port":9.7}]',
  )
  const store = open()
  await store.load()
  expect(store.records.map((r) => [r.id, r.port, r.password])).toEqual([
    ['1', 2101, 'pw1'],
    ['3', 9, ''],
  ])
  await store.upsert({ id: '4', port: 1, password: 'pw4' })
  expect(store.activeId).toBe('4')
  const text = settingGet('profiles_json', 'text') ?? ''
  expect(text).toContain('{"id":"2","port":"x"},7')
  expect(text).not.toContain('pw')
  const again = open()
  await again.load()
  expect(again.records.map((r) => r.password)).toEqual(['pw1', '', 'pw4'])

  // Each text that is no list is kept, once, and out of the open settings.
  for (const damaged of ['[{"password":"pw5"', '[{"password":"pw6"', '[{"password":"pw5"']) {
    await settingSet('profiles_json', damaged)
    await open().load()
  }
  await settingSet('profiles_json', '[]')
  const settingsFile = join(engine.dataFolder, 'settings.json')
  expect(readFileSync(settingsFile, 'utf8')).not.toContain('pw')
  expect(settingGet('profiles_json_unreadable', 'text')).toContain('pw5')
  expect(settingGet('profiles_json_unreadable_2', 'text')).toContain('pw6')
  expect(settingGet('profiles_json_unreadable_3', 'text')).toBeUndefined()

  // Earlier versions kept one among the settings.
  await engine.engine.close()
  writeFileSync(settingsFile, '{"old_unreadable":{"kind":"text","value":"pw7"}}')
  await engine.restart()
  expect(settingGet('old_unreadable', 'text')).toBe('pw7')
  await engine.restart()
  expect(settingGet('old_unreadable', 'text')).toBe('pw7')
  expect(readFileSync(settingsFile, 'utf8')).not.toContain('pw7')
})
