/*
 * Checks which permissions are requested at startup, and in what order, for different system
 * levels. A fresh test engine runs for each test, and a link in front of it answers the level
 * query itself, so settings are really stored while the level is chosen freely.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import { callEngine, setEngineLink } from '../../platform/engine.ts'
import type { PermissionName, PermissionStatus } from '../../platform/permissions.ts'
import { askStartupPermissions } from './startupPermissions.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestEngine()
})
afterEach(() => running.close())

/**
 * Returns the requested names in order, joined by spaces. A permission not listed in now counts as
 * denied and is therefore asked for.
 */
async function questions(sdkLevel: number, now: Partial<Record<PermissionName, PermissionStatus>> = {}) {
  const asked: string[] = []
  setEngineLink({
    async call(channel, method, args) {
      if (method === 'get_sdk_int') return sdkLevel
      if (method === 'dlog') return undefined
      return running.engine.call(channel, method, args, {
        progress() {},
        signal: new AbortController().signal,
      })
    },
    listen: () => () => {},
  })
  await askStartupPermissions({
    status: async (name) => now[name] ?? 'denied',
    async request(name) {
      asked.push(name)
      // Location comes first in the list, so its failure shows that the later questions still
      // follow.
      if (name === 'location') throw new Error('the dialog broke')
      return 'denied'
    },
    openSettings: async () => false,
    onMayHaveChanged: () => () => {},
  })
  return asked.join(' ')
}

test('each level of the system asks for what it knows, one failure does not end the list', async () => {
  expect(await questions(0)).toBe('location storage camera microphone')
  expect(
    await questions(32, { storage: 'granted', camera: 'permanentlyDenied', microphone: 'restricted' }),
  ).toBe('location bluetoothScan bluetoothConnect')
})

// Both calls share one engine. At level 33 the flag is stored; at level 30 storage is denied
// again, which would lead to the same question, but the flag stops it.
test('access to all files is asked for once per installation', async () => {
  expect(await questions(33)).toBe(
    'location bluetoothScan bluetoothConnect notification manageExternalStorage camera microphone',
  )
  expect(await questions(30)).toBe('location storage camera microphone')
  const { settings } = await callEngine('settings', 'load')
  expect(settings.startup_perms_all_files_asked).toEqual({ kind: 'flag', value: true })
})
