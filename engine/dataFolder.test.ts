/*
 * Checks on real temporary folders where data is put: home stands for the private side, phone for
 * the storage shared with other apps. One test covers how the data folder is chosen. The other
 * fills the private side through an engine without a shared folder, then starts a second engine
 * with one and takes a project through snapshot, export, rename, removal and restore. Along the
 * way it compares the listings of both sides.
 */
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openDataFolder } from './dataFolder.ts'
import { createEngine, type Engine } from './engine.ts'

let home: string
/** On another file system where this machine has one: a rename does not reach it. */
let phone: string

beforeEach(() => {
  home = mkdtempSync(join(tmpdir(), 'orvane-home-'))
  // Without /dev/shm both folders lie in the temporary folder, and the tests run without crossing
  // a file system border.
  phone = mkdtempSync(join(existsSync('/dev/shm') ? '/dev/shm' : tmpdir(), 'orvane-phone-'))
})
afterEach(() => {
  for (const folder of [home, phone]) rmSync(folder, { recursive: true, force: true })
})

test('new installations have a visible folder, a hidden one that holds data stays in use', () => {
  // A hidden folder without Download in it does not count as holding data, so the visible one is
  // made. Once Download exists, the hidden one wins, even though OrvaneData is there by then.
  mkdirSync(join(home, '.orvane/ports'), { recursive: true })
  expect(openDataFolder(undefined, home)).toBe(join(home, 'OrvaneData'))
  expect(statSync(join(home, 'OrvaneData')).isDirectory()).toBe(true)
  mkdirSync(join(home, '.orvane/Download'))
  expect(openDataFolder(undefined, home)).toBe(join(home, '.orvane'))
  expect(openDataFolder(join(home, 'chosen'), home)).toBe(join(home, 'chosen'))
})

test('backups and exports lie in the shared download folder, and nothing else does', async () => {
  const shared = join(phone, 'Download')
  mkdirSync(shared)
  const call = (engine: Engine, method: string, args?: unknown) => engine.call('projects', method, args)
  // What was kept inside before there was a shared folder.
  const first = createEngine(home)
  await call(first, 'create', { name: 'Site', utm: '', srid: null })
  await call(first, 'snapshot', { name: 'Site' })
  await first.close()
  const inside = join(home, 'Download/Orvane')
  // Gone has neither a project nor a database, just a photo among its backup files. It is expected
  // under Deleted at the end, not in the shared folder.
  mkdirSync(join(inside, 'Backup/Gone/files/photos'), { recursive: true })
  writeFileSync(join(inside, 'Backup/Gone/files/photos/P1.jpg'), 'photo')
  mkdirSync(join(inside, 'exports'))
  // Both sides get a points.csv with different content. Neither may replace the other, which is
  // why points(2).csv is expected next to points.csv below.
  writeFileSync(join(inside, 'exports/points.csv'), 'inside')
  mkdirSync(join(shared, 'Orvane/exports'), { recursive: true })
  writeFileSync(join(shared, 'Orvane/exports/points.csv'), 'shared')

  const engine = createEngine(home, shared)
  try {
    mkdirSync(join(inside, 'Projects/Site/photos'), { recursive: true })
    writeFileSync(join(inside, 'Projects/Site/photos/P1.jpg'), 'photo')
    await call(engine, 'snapshot', { name: 'Site' })
    await call(engine, 'exportDatabase', { name: 'Site', to: 'Download/Orvane/exports/Site.sqlite' })
    await call(engine, 'rename', { from: 'Site', to: 'West', settings: {} })
    await call(engine, 'remove', { name: 'West' })
    const [group] = (await call(engine, 'snapshots')) as { snapshots: { fileName: string }[] }[]
    // The two snapshots are the one made before there was a shared folder and the one made after.
    // Both were taken as Site and must be listed as West, although the project itself has been
    // removed.
    expect(group).toMatchObject({ project: 'West', databaseExists: false, snapshots: [{}, {}] })
    expect(readdirSync(join(shared, 'Orvane/Backup/West'))).toHaveLength(2)
    expect(readdirSync(join(shared, 'Orvane/exports')).sort()).toEqual([
      'Site.sqlite',
      'points(2).csv',
      'points.csv',
    ])
    expect(readdirSync(inside).sort()).toEqual(['Deleted', 'Projects'])
    expect(readdirSync(join(inside, 'Deleted')).sort()).toEqual(['Gone', 'West'])

    // The restore has to bring back the photo as well as the database, for a project that no
    // longer exists.
    await call(engine, 'restore', { name: 'West', fileName: group.snapshots[0].fileName })
    expect(readFileSync(join(inside, 'Projects/West/photos/P1.jpg'), 'utf8')).toBe('photo')
    const locate = (path: string) => engine.call('files', 'locate', { path: `Download/Orvane/${path}` })
    expect(await locate('exports')).toBe(join(shared, 'Orvane/exports'))
    // The text of this path stays within exports, but the link leads to the private folder. The
    // refusal therefore has to depend on where the path really ends.
    symlinkSync(home, join(shared, 'Orvane/exports/link'))
    await expect(locate('exports/link/settings.json')).rejects.toMatchObject({ kind: 'refused' })
  } finally {
    await engine.close()
  }
})
