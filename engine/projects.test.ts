/*
 * Drives whole projects through the engine's `projects` channel and checks the outcome twice: by
 * further calls, and by looking at the data folder behind the engine's back. Each case gets a
 * freshly started engine whose folder starts without projects, and the helpers close over that
 * engine, so they work only inside a running case. Damaged, foreign or left-over files are written
 * straight to disk, while ordinary points go in through the `database` channel. Several cases
 * depend on the order of points and snapshots, since the number of points in a database tells
 * which copy it came from.
 */
import {
  copyFileSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  utimesSync,
  writeFileSync,
} from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../test/engine.ts'
import type { EngineChannels } from './api.ts'

let running: TestEngine
let home: string

beforeEach(async () => {
  running = await startTestEngine()
  // The data folder belongs to the engine just started, so this has to be worked out anew after
  // each start.
  home = join(running.dataFolder, 'Download/Orvane')
})
afterEach(() => running.close())

type Projects = EngineChannels['projects']

/**
 * `M` ties the method's name to its result type, but the cast is unchecked. `args` stays `unknown`
 * so that a case can also send malformed values, such as a setting that is a plain string.
 */
async function projects<M extends keyof Projects>(
  method: M,
  args?: unknown,
): Promise<Awaited<ReturnType<Projects[M]>>> {
  return (await running.engine.call('projects', method, args)) as Awaited<ReturnType<Projects[M]>>
}

const create = (name: string) => projects('create', { name, utm: 'UTM39S', srid: 32739 })

/**
 * Relative to the data folder, as the `database` channel takes it; direct disk access goes through
 * `home` instead.
 */
const path = (name: string) => `Download/Orvane/Projects/${name}.sqlite`

async function addPoint(project: string, name: string): Promise<void> {
  // One statement with one row of parameters. X is the longitude and Y the latitude, both in 4326
  // whatever the project's zone is.
  const statements = [
    { sql: 'INSERT INTO Point (name, geometry) VALUES (?, MakePoint(51.4, 35.7, 4326))', rows: [[name]] },
  ]
  await running.engine.call('database', 'execute', { path: path(project), statements })
}

async function rows(project: string, sql: string): Promise<unknown[][]> {
  const result = await running.engine.call('database', 'query', { path: path(project), sql })
  return (result as { rows: unknown[][] }).rows
}

/**
 * Ordering by id gives the order of insertion; `flat` turns the one-column rows into a plain list.
 */
const pointNames = async (project: string) =>
  (await rows(project, 'SELECT name FROM Point ORDER BY id')).flat()

test('a new database holds the schema, its zone and the zone of its map query', async () => {
  await create('Site A')
  expect(await rows('Site A', 'SELECT id, utm FROM setting')).toEqual([[1, 'UTM39S']])
  // The schema inserts a reference system only where it is not there yet, so the two codes must
  // come to exactly two rows.
  expect(await rows('Site A', 'SELECT count(*) FROM spatial_ref_sys WHERE srid IN (4326, 32739)')).toEqual([
    [2],
  ])
  // The zone's code ends up as the target of `ST_Transform`. With a null `srid` the query would
  // name 4326 instead.
  expect(await rows('Site A', 'SELECT sql FROM sql_queries')).toEqual([
    [
      'SELECT "1" AS layer, ST_Transform(geometry, 32739) AS geometry, name AS label, code AS height, altitude AS rotation FROM Point;',
    ],
  ])
  await addPoint('Site A', 'P1')
  // Points stay stored in 4326; only the map query converts them to the zone.
  expect(await rows('Site A', 'SELECT X(geometry), Y(geometry), SRID(geometry) FROM Point')).toEqual([
    [51.4, 35.7, 4326],
  ])
  await expect(create('Site A')).rejects.toMatchObject({ kind: 'exists' })
})

// The limit counts bytes, not characters: 91 of the Persian letter take 2 bytes each, 182 in all,
// which is over 180. The other names are blank, start with a dot, hold a forbidden character or
// are plainly too long.
test.each(['', ' ', '../x', 'a/b', '..', '.x', 'a\\b', 'a:b', 'a\nb', 'ن'.repeat(91), 'x'.repeat(300)])(
  'the name %j never reaches the disk',
  async (name) => {
    await expect(create(name)).rejects.toMatchObject({ kind: 'refused' })
    expect(readdirSync(join(home, 'Projects'))).toEqual([])
  },
)

test('an older file gains the columns it lacks', async () => {
  // `vdop` is there already although it belongs to the later columns. Adding it again would fail
  // and roll back the whole update, so the update has to skip it.
  const statements = [
    { sql: 'CREATE TABLE Point (id INTEGER PRIMARY KEY, name TEXT, vdop TEXT, geometry POINT)' },
    { sql: "INSERT INTO Point (name) VALUES ('old')" },
  ]
  await running.engine.call('database', 'execute', { path: path('Old'), statements, create: true })
  await running.engine.call('database', 'release', { path: path('Old') })
  // A row from before the update reads the added columns as null.
  expect(await rows('Old', 'SELECT name, local_e, simulated FROM Point')).toEqual([['old', null, null]])
  const columns = (await rows('Old', "SELECT name FROM pragma_table_info('Point')")).flat()
  // `ALTER TABLE` appends, so the file's own four columns keep their places and the added ones
  // follow in the order of the schema's list.
  expect(columns.slice(0, 6)).toEqual(['id', 'name', 'vdop', 'geometry', 'base_lat', 'base_lon'])
  // Of the 16 later columns one exists already, which leaves 15 to add to the 4.
  expect(columns).toHaveLength(4 + 15)
  // A count of 0 rather than an error shows that the missing table was created too.
  expect(await rows('Old', 'SELECT count(*) FROM gis_features')).toEqual([[0]])
})

describe('renaming', () => {
  test('takes photos, snapshots, backup state and settings along', async () => {
    await create('Alt')
    await addPoint('Alt', 'P1')
    mkdirSync(join(home, 'Projects/Alt/photos'), { recursive: true })
    writeFileSync(join(home, 'Projects/Alt/photos/P1.jpg'), 'photo')
    // Gives the old name a snapshot folder and an entry in the backup state, both of which the
    // rename has to carry over.
    await projects('snapshot', { name: 'Alt' })
    // Left over from a deleted project: what is there stays, and the moved files join it.
    mkdirSync(join(home, 'Backup/پروژه'), { recursive: true })
    writeFileSync(join(home, 'Backup/پروژه/old.sqlite'), 'old')

    await projects('rename', {
      from: 'Alt',
      to: 'پروژه',
      settings: { note: { kind: 'text', value: 'پروژه' } },
    })

    expect(await projects('list')).toEqual(['پروژه'])
    expect(await pointNames('پروژه')).toEqual(['P1'])
    expect(readFileSync(join(home, 'Projects/پروژه/photos/P1.jpg'), 'utf8')).toBe('photo')
    // The left-over `old.sqlite` and the one snapshot that moved in from the old name.
    expect(readdirSync(join(home, 'Backup/پروژه'))).toHaveLength(2)
    // False only if both old folders are gone.
    expect(existsSync(join(home, 'Projects/Alt')) || existsSync(join(home, 'Backup/Alt'))).toBe(false)
    expect(Object.keys(JSON.parse(readFileSync(join(home, 'Backup/backup_state.json'), 'utf8')))).toEqual([
      'پروژه',
    ])
    expect(JSON.parse(readFileSync(join(running.dataFolder, 'settings.json'), 'utf8')).note.value).toBe(
      'پروژه',
    )
  })

  test('is undone as a whole when the settings cannot be written', async () => {
    await create('Alt')
    mkdirSync(join(home, 'Projects/Alt/photos'), { recursive: true })
    writeFileSync(join(home, 'Projects/Alt/photos/P1.jpg'), 'photo')
    // The value has not the shape of a setting. The settings are written after `beginMove`, so by
    // the time they are refused the move has to be taken back with `undoMove`.
    const rename = projects('rename', { from: 'Alt', to: 'Neu', settings: { note: 'no setting' } })
    await expect(rename).rejects.toThrow('not a setting')
    expect(await projects('list')).toEqual(['Alt'])
    expect(readFileSync(join(home, 'Projects/Alt/photos/P1.jpg'), 'utf8')).toBe('photo')
  })

  test('never replaces another project', async () => {
    await create('A')
    await create('B')
    await addPoint('B', 'P1')
    await expect(projects('rename', { from: 'A', to: 'B', settings: {} })).rejects.toMatchObject({
      kind: 'exists',
    })
    expect(await projects('list')).toEqual(['A', 'B'])
    expect(await pointNames('B')).toEqual(['P1'])
  })
})

describe('snapshots', () => {
  test('the 7 newest are kept, the one being restored among them', async () => {
    await create('Site')
    // Snapshot n holds the points P1 to Pn. Eight are taken and seven kept, so the one with P1
    // alone drops out and the oldest left holds P1 and P2.
    for (let point = 1; point <= 8; point++) {
      await addPoint('Site', `P${point}`)
      await projects('snapshot', { name: 'Site' })
    }
    const [group] = await projects('snapshots')
    expect(group).toMatchObject({ project: 'Site', databaseExists: true })
    expect(group.snapshots).toHaveLength(7)
    // Newest first. `map` makes a new array, so sorting it leaves the list under test as it is.
    expect(group.snapshots.map(({ timeMs }) => timeMs)).toEqual(
      group.snapshots.map(({ timeMs }) => timeMs).sort((a, b) => b - a),
    )

    const oldest = group.snapshots[6].fileName
    // Exists in no snapshot yet, so it can come back later only if restoring first saves the
    // present state.
    await addPoint('Site', 'P9')
    await projects('restore', { name: 'Site', fileName: oldest })
    expect(await pointNames('Site')).toEqual(['P1', 'P2'])
    const after = (await projects('snapshots'))[0].snapshots
    // Saving the present state makes one snapshot too many, and the oldest would be the one to go.
    // It must survive because it is the one being restored.
    expect(after.map(({ fileName }) => fileName)).toContain(oldest)
    // The newest is now the state saved just before the first restore, with all nine points.
    await projects('restore', { name: 'Site', fileName: after[0].fileName })
    expect(await pointNames('Site')).toHaveLength(9)
  })

  test('files from elsewhere are dated by their names, else by the file', async () => {
    mkdirSync(join(home, 'Backup/Site'), { recursive: true })
    // The time stands after the last `__`, as a project's name may contain that too, and may end
    // in milliseconds: 007 gives the 7 below. `copy.sqlite` has no time in its name, and
    // `note.txt` is no snapshot and is left out.
    for (const name of [
      'a__b__20240131-235959.sqlite',
      'a__20240131-235959007.sqlite',
      'copy.sqlite',
      'note.txt',
    ]) {
      writeFileSync(join(home, 'Backup/Site', name), '')
      // Sets the files' own time to 0, so a time taken from a name cannot be mistaken for it.
      utimesSync(join(home, 'Backup/Site', name), 0, 0)
    }
    const [{ snapshots }] = await projects('snapshots')
    // Local time, with months counted from 0: this is 31 January.
    const lastSecond = new Date(2024, 0, 31, 23, 59, 59).getTime()
    expect(snapshots.map(({ timeMs }) => timeMs)).toEqual([lastSecond + 7, lastSecond, 0])
  })

  test('a damaged one replaces nothing, a damaged database can be replaced', async () => {
    await create('Site')
    await addPoint('Site', 'P1')
    const snapshot = await projects('snapshot', { name: 'Site' })
    const file = join(home, 'Backup/Site', snapshot?.fileName ?? '')
    const broken = readFileSync(file)
    // The first 4096 bytes stay, so the file still begins like a database and only its later
    // content is ruined. `fill` throws if the end lies beyond the buffer, so the snapshot must
    // have at least 3,000,000 bytes.
    broken.fill(0x5a, 4096, 3_000_000)
    writeFileSync(join(home, 'Backup/Site/broken.sqlite'), broken)
    await expect(projects('restore', { name: 'Site', fileName: 'broken.sqlite' })).rejects.toThrow('damaged')
    expect(await pointNames('Site')).toEqual(['P1'])

    // Has the engine let go of the database before the file is overwritten beneath it.
    await running.engine.call('database', 'release', { path: path('Site') })
    // Now the beginning is ruined as well. `fill` returns the same buffer, so the rest is still
    // the damaged content from above.
    writeFileSync(join(home, 'Projects/Site.sqlite'), broken.fill(0x5a, 0, 4096))
    await expect(pointNames('Site')).rejects.toMatchObject({ kind: 'damaged' })
    await projects('restore', { name: 'Site', fileName: snapshot?.fileName })
    expect(await pointNames('Site')).toEqual(['P1'])
    // The unreadable database is not thrown away: it is set aside among the snapshots.
    expect(readdirSync(join(home, 'Backup/Site')).filter((name) => name.endsWith('.damaged'))).toHaveLength(1)
  })

  // Only the first case fails with an error about the table itself. Two triggers let the insert
  // pass and then delete or change the row, one skips it silently, and one ends the whole
  // transaction, savepoint included. That is why `keepsNewPoints` reads the point back and checks
  // `isTransaction` before it rolls back.
  test.each([
    ['refuses points', 'DROP TABLE Point; CREATE TABLE Point (id INTEGER PRIMARY KEY, other TEXT NOT NULL)'],
    ['deletes them', 'CREATE TRIGGER t AFTER INSERT ON Point BEGIN DELETE FROM Point WHERE id = new.id; END'],
    ['ignores them', 'CREATE TRIGGER t BEFORE INSERT ON Point BEGIN SELECT RAISE(IGNORE); END'],
    ['rolls back', "CREATE TRIGGER t AFTER INSERT ON Point BEGIN SELECT RAISE(ROLLBACK, 'no'); END"],
    ['moves them', 'CREATE TRIGGER t AFTER INSERT ON Point BEGIN UPDATE Point SET geometry = NULL; END'],
  ])('a file that %s is not restored, and no point counts as stored in it', async (_what, sql) => {
    await create('Site')
    const snapshot = await projects('snapshot', { name: 'Site' })
    const backup = join(home, 'Backup/Site', snapshot?.fileName ?? '')
    // Opened without the engine, as a file changed by another program would be.
    const database = new DatabaseSync(backup)
    database.exec(sql)
    database.close()
    const restoring = projects('restore', { name: 'Site', fileName: snapshot?.fileName })
    await expect(restoring).rejects.toThrow('damaged')
    // The refused restore left the present database in place, and it still takes points.
    await addPoint('Site', 'P1')

    // Puts the same file among the projects without a restore, so that storing a point meets the
    // trigger directly.
    copyFileSync(backup, join(home, 'Projects/Copied.sqlite'))
    await expect(addPoint('Copied', 'P1')).rejects.toThrow()
    expect(await rows('Copied', 'SELECT count(*) FROM Point')).toEqual([[0]])
  })

  test('a stale journal is not played into a restored file', async () => {
    await create('Site')
    const snapshot = await projects('snapshot', { name: 'Site' })
    await projects('remove', { name: 'Site' })
    // SQLite takes a journal of this name beside a database for an unfinished transaction and
    // would roll it back into the restored file.
    writeFileSync(join(home, 'Projects/Site.sqlite-journal'), 'stale')
    await projects('restore', { name: 'Site', fileName: snapshot?.fileName })
    expect(existsSync(join(home, 'Projects/Site.sqlite-journal'))).toBe(false)
  })

  test('photos of a deleted project come back with it, and a new one of its name has none', async () => {
    await create('Site')
    mkdirSync(join(home, 'Projects/Site/photos'), { recursive: true })
    writeFileSync(join(home, 'Projects/Site/photos/P1.jpg'), 'photo')
    const snapshot = await projects('snapshot', { name: 'Site' })
    await projects('remove', { name: 'Site' })
    // The photo folder has left `Projects` as well, so a new project of this name would not find
    // the old photos.
    expect(readdirSync(join(home, 'Projects'))).toEqual([])
    expect(await projects('snapshots')).toMatchObject([{ project: 'Site', databaseExists: false }])
    await projects('restore', { name: 'Site', fileName: snapshot?.fileName })
    expect(readFileSync(join(home, 'Projects/Site/photos/P1.jpg'), 'utf8')).toBe('photo')
  })

  test('the automatic run copies what changed, when it is switched on', async () => {
    await create('A')
    await create('B')
    await projects('autoBackup')
    expect(await projects('snapshots')).toEqual([])
    await running.engine.call('settings', 'write', {
      changes: { auto_backup_projects: { kind: 'flag', value: true } },
    })
    // B ends with two snapshots, and the first of them has to be made here, before P1 is added.
    await running.engine.pageGone()
    await addPoint('B', 'P1')
    // A has not changed since, but without its snapshot it must be copied again.
    rmSync(join(home, 'Backup/A'), { recursive: true })
    copyFileSync(join(home, 'Projects/A.sqlite'), join(home, 'Projects/Broken.sqlite'))
    writeFileSync(
      join(home, 'Projects/Broken.sqlite'),
      'no database at all, but long enough to be read as one',
    )
    // One unreadable project is reported and does not keep the others from being copied.
    expect(await projects('autoBackup')).toMatchObject([{ project: 'Broken', kind: 'damaged' }])
    // Nothing has changed since the last run, so the counts below must not grow.
    await projects('autoBackup')
    const counts = (await projects('snapshots')).map((group) => [group.project, group.snapshots.length])
    expect(counts).toEqual([
      ['A', 1],
      ['B', 2],
    ])
  })
})
