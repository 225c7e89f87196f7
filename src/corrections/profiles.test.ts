/*
 * Checks how stored NTRIP casters and TCP servers are loaded, saved, chosen and deleted. Each test
 * gets its own engine, puts profiles in through raw settings or the save functions, and then
 * compares the records, the active id and the single settings. The installation's caster hosts sit
 * in one shared object that tests overwrite, so the hook after each test must put them back.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { deployment } from '../app/deployment.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { textIn } from '../app/texts.ts'
import {
  deleteNtripProfile,
  loadNtripProfiles,
  type NtripCasterEntry,
  ntripProfileDisplayName,
  ntripProfileStore,
  saveNtripProfile,
  setActiveNtripProfile,
} from './ntripProfiles.ts'
import { loadTcpServerProfiles, setActiveTcpServerProfile, tcpServerProfileStore } from './tcpServers.ts'

let engine: TestEngine
/**
 * A copy is needed here: the tests change the shared object in place, and a mere reference would
 * change with it.
 */
const delivered = { ...deployment.builtinCasters }
/**
 * Same order as in builtinCasters, since loading lists the built-in ones in that order, ahead of
 * the user's own.
 */
const builtinIds = ['orvane_cors', 'shamim', 'hoda_pro', 'sahab', 'samt'].map((name) => `builtin:${name}`)

beforeEach(async () => {
  engine = await startTestEngine()
})
afterEach(async () => {
  Object.assign(deployment.builtinCasters, delivered)
  await engine.close()
})

/**
 * The defaults include a host, so a profile counts as callable unless a test blanks it.
 */
const profile = (fields: Partial<NtripCasterEntry>): NtripCasterEntry => ({
  ...{ id: '1', label: '', host: 'h', port: '2101', mountpoint: '', user: '', pass: '' },
  ...fields,
})

const ids = () => ntripProfileStore.records.map(({ id }) => id)
const single = (...names: string[]) => names.map((name) => settingGet(`ntrip_${name}`, 'text'))
/**
 * Writes the list setting directly, past saveNtripProfile, so that loading can meet duplicates and
 * outdated built-in values.
 */
const stored = (...profiles: Partial<NtripCasterEntry>[]) =>
  settingSet('ntrip_profiles_json', JSON.stringify(profiles.map(profile)))

test('without known hosts, the built-in casters are listed and none is chosen; the first own one is', async () => {
  await loadNtripProfiles()
  expect([ids(), ntripProfileStore.activeId]).toEqual([builtinIds, ''])
  expect(settingGet('ntrip_legacy_igs_pruned', 'flag')).toBe(true)
  expect(await setActiveNtripProfile('builtin:sahab')).toBe(false)
  expect(await setActiveNtripProfile('nobody')).toBe(false)
  // The host 'h' given here is replaced by the installation's empty one before saving, so the
  // record cannot be called and does not become active.
  await saveNtripProfile(profile({ id: 'builtin:sahab', mountpoint: 'M' }))
  expect(ntripProfileStore.activeId).toBe('')
  // Nothing is active yet and this one has a host, so saving activates it without being asked.
  await saveNtripProfile(profile({ id: '7', mountpoint: 'M', pass: 'open sesame' }))
  expect(ntripProfileStore.activeId).toBe('7')
  expect(single('host', 'port', 'mountpoint', 'user', 'pass')).toEqual(['h', '2101', 'M', '', 'open sesame'])
  const settings = readFileSync(join(engine.dataFolder, 'settings.json'), 'utf8')
  expect(settings).toContain('ntrip_profiles_json')
  expect(settings).not.toContain('open sesame')
  await engine.engine.call('com.orvane.plovex/engine', 'dlog', { msg: 'an engine with ntrip_pass=sesame' })
  expect(readFileSync(join(engine.dataFolder, 'log/orvane.log'), 'utf8')).not.toContain('sesame')
  await engine.restart()
  // After the restart the password has to come back from what was kept on disk, although
  // settings.json does not show it in clear.
  await loadNtripProfiles()
  expect(ntripProfileStore.active).toEqual(profile({ id: '7', mountpoint: 'M', pass: 'open sesame' }))
})

test('built-in casters take name, host and login from the installation; what the user adds to them is kept', async () => {
  Object.assign(deployment.builtinCasters, { shamimHost: 's', sahabHost: 'h2', orvaneCorsHost: 'o' })
  // Of the two sahab entries the later one counts, which gives M2, u and p. The entry
  // 'builtin:gone' matches no known caster and is dropped, as ids with the built-in prefix never
  // pass as own profiles.
  await stored(
    { id: 'builtin:sahab', label: 'X', host: 'old', mountpoint: 'M1' },
    { id: '5', label: 'mine' },
    { id: 'builtin:sahab', mountpoint: 'M2', user: 'u', pass: 'p' },
    { id: 'builtin:orvane_cors', mountpoint: '123', user: 'a', pass: 'b' },
    { id: 'builtin:gone' },
  )
  await loadNtripProfiles()
  expect(ids()).toEqual([...builtinIds, '5'])
  // No active id was stored, so the default applies: the national network comes first if it has a
  // host, even though orvane_cors stands before it in the list.
  expect(ntripProfileStore.activeId).toBe('builtin:shamim')
  expect(ntripProfileStore.find('builtin:sahab')).toEqual(
    profile({ id: 'builtin:sahab', label: 'Sahab', host: 'h2', mountpoint: 'M2', user: 'u', pass: 'p' }),
  )
  // The caster brings its own login, which overrides the stored 'a' and 'b'; only the mount point
  // remains the user's.
  const login = { user: delivered.orvaneCorsUser, pass: delivered.orvaneCorsPassword }
  expect(ntripProfileStore.find('builtin:orvane_cors')).toMatchObject({
    host: 'o',
    mountpoint: '123',
    ...login,
  })

  await saveNtripProfile(profile({ id: 'builtin:shamim', label: 'Y', host: 'evil', mountpoint: 'M3' }))
  expect(ntripProfileStore.active).toMatchObject({ label: 'Shamim', host: 's', mountpoint: 'M3' })
  expect(await deleteNtripProfile('builtin:sahab')).toBe(false)
  await setActiveNtripProfile('5')
  await deleteNtripProfile('5')
  // Deleting the active profile falls back to the default, and the single host setting follows it
  // to 's'.
  expect([ids(), ntripProfileStore.activeId, ...single('host')]).toEqual([builtinIds, 'builtin:shamim', 's'])

  // The installation forgets a host: the row is off, and keeps what the user entered.
  Object.assign(deployment.builtinCasters, { shamimHost: '' })
  await loadNtripProfiles()
  // The stored choice, shamim, has lost its host, so the first caster in list order that still has
  // one takes over.
  expect(ntripProfileStore.activeId).toBe('builtin:orvane_cors')
  expect(ntripProfileStore.find('builtin:shamim')).toMatchObject({ host: '', mountpoint: 'M3' })
})

test('the one caster of earlier versions becomes a profile; its clear password moves', async () => {
  for (const [name, value] of Object.entries({ host: ' c.example ', port: '2101', pass: 'pw' })) {
    await settingSet(`ntrip_${name}`, value)
  }
  await loadNtripProfiles()
  // With an empty list, the single settings supply the profile; the host is trimmed and also
  // serves as label.
  expect(ntripProfileStore.active).toMatchObject({ label: 'c.example', host: 'c.example', pass: 'pw' })
  expect(readFileSync(join(engine.dataFolder, 'settings.json'), 'utf8')).not.toContain('pw')
})

test('untouched copies of a retired public caster go once, all others stay', async () => {
  Object.assign(deployment.builtinCasters, { retiredPublicHost: 'public.example' })
  const copy = { host: ' Public.example', port: '' }
  // Only '1' is untouched: its host matches after trimming and lowercasing, and the rest is empty.
  // A mount point saves '2' and a label of its own saves '3'.
  await stored({ id: '1', ...copy }, { id: '2', ...copy, mountpoint: 'M' }, { id: '3', ...copy, label: 'L' })
  await loadNtripProfiles()
  expect(ids()).toEqual([...builtinIds, '2', '3'])
  // The first load set the pruned flag, so an identical copy that is added later survives the next
  // load.
  await saveNtripProfile(profile({ id: '4', ...copy }))
  await loadNtripProfiles()
  expect(ids()).toEqual([...builtinIds, '2', '3', '4'])
})

test('names of casters', () => {
  const name = (fields: Partial<NtripCasterEntry>) => ntripProfileDisplayName(profile(fields))
  expect(textIn('fa', name({ id: 'builtin:samt', label: 'Samt' }))).toBe('سمت')
  // The label is trimmed and wins; without one the address stands in, and an empty port leaves
  // just the host.
  expect([name({ label: ' A ' }), name({}), name({ port: '' })]).toEqual(['A', 'h:2101', 'h'])
  expect(textIn('en', name({ host: '' }))).toBe('Untitled profile')
})

test('TCP servers: a saved one becomes active; after its end the first one is; none may be chosen', async () => {
  await loadTcpServerProfiles()
  const server = (id: string) => ({ id, label: '', host: 'h', port: '1' })
  for (const id of ['a', 'b', 'c']) await tcpServerProfileStore.upsert(server(id))
  // Each upsert activated its server, so 'c' was the active one when it is deleted.
  await tcpServerProfileStore.delete('c')
  expect(tcpServerProfileStore.activeId).toBe('a')
  expect(await setActiveTcpServerProfile('x')).toBe(false)
  // An empty id is a stored choice of no server and outlives a reload, whereas the unknown id 'x'
  // below falls back to the first server.
  await setActiveTcpServerProfile('')
  await loadTcpServerProfiles()
  expect(tcpServerProfileStore.activeId).toBe('')
  await settingSet('tcp_active_profile_id', 'x')
  await loadTcpServerProfiles()
  expect(tcpServerProfileStore.activeId).toBe('a')
})
