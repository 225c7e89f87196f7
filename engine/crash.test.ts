/*
 * Kills a child process in the middle of its work on a data folder and checks what is left on
 * disk. Before each test an engine creates the project Site and closes again, so the child works
 * on a folder that no other engine has open. killDuring runs and kills the child, then starts an
 * engine on the same folder and closes it, so the assertions read files that nothing is changing.
 * The rounds of a test share one folder: each begins with what the one before left behind.
 */
import { spawn } from 'node:child_process'
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../test/engine.ts'

let running: TestEngine
let home: string

beforeEach(async () => {
  running = await startTestEngine()
  home = join(running.dataFolder, 'Download/Orvane')
  await running.engine.call('projects', 'create', { name: 'Site', utm: 'UTM39', srid: 32639 })
  await running.engine.close()
})
afterEach(() => running.close())

/** Lets an engine work on the folder, kills it at some moment and starts another; answers what it had reported. */
async function killDuring(work: string, afterMs: number): Promise<string[]> {
  const script = join(import.meta.dirname, '../test/busyEngine.ts')
  const child = spawn(process.execPath, [script, running.dataFolder, work], {
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  let output = ''
  child.stdout.on('data', (text) => {
    // The delay counts from the first output and not from the spawn, so the start-up time of the
    // child plays no part. The test for '' must come before the text is added: after it, output
    // would no longer be empty, no timer would start and the child would run on.
    if (output === '') setTimeout(() => child.kill('SIGKILL'), afterMs)
    output += text
  })
  // 'close' comes after stdout has ended, so the last lines are in output by then; 'exit' could
  // come earlier. The signal name is null when the child ended by itself, which fails the
  // expectation below.
  const signal = await new Promise((resolve) => child.on('close', (_code, name) => resolve(name)))
  expect(signal).toBe('SIGKILL')
  await running.restart()
  await running.engine.call('projects', 'list', undefined)
  await running.engine.close()
  return output.trim().split('\n')
}

/**
 * Reads the file without an engine and answers the names in the order of their ids. A damaged file
 * fails the test here, so callers that need only this check drop the result.
 */
function soundPoints(path: string): string[] {
  const database = new DatabaseSync(path)
  try {
    expect(database.prepare('PRAGMA integrity_check').get()).toEqual({ integrity_check: 'ok' })
    return database
      .prepare('SELECT name FROM Point ORDER BY id')
      .all()
      .map((row) => String(row.name))
  } finally {
    database.close()
  }
}

/**
 * Milliseconds between the child's first output and the kill; each test runs one round per entry.
 */
const moments = [3, 30, 80]
const options = { timeout: 60_000 }

test('every point that was reported as stored is there', options, async () => {
  const reported: string[] = []
  for (const moment of moments) {
    reported.push(...(await killDuring('inserts', moment)))
    const stored = soundPoints(join(home, 'Projects/Site.sqlite'))
    // One more may have been written before the engine could say so.
    expect(stored.length - reported.length).toBeOneOf([0, 1])
    // With 5 names reported and 6 stored, the difference of 1 is allowed, but the first 5 must be
    // the reported ones in the same order.
    expect(stored.slice(0, reported.length)).toEqual(reported)
    // The next round adds to the same file, so a stored but unreported row has to count as known
    // from here on. Otherwise two such rows in two rounds would make a difference of 2.
    reported.splice(0, reported.length, ...stored)
  }
})

test('every snapshot is whole', options, async () => {
  for (const moment of moments) {
    await killDuring('backups', moment)
    const files = readdirSync(join(home, 'Backup/Site'))
    for (const file of files) soundPoints(join(home, 'Backup/Site', file))
    expect(files.length).toBeGreaterThan(0)
    soundPoints(join(home, 'Projects/Site.sqlite'))
  }
})

test('a restored project is the old one or the new one', options, async () => {
  const live = join(home, 'Projects/Site.sqlite')
  mkdirSync(join(home, 'Backup/Site'), { recursive: true })
  // Both rows go into the same live file, so the copy "one" holds one point and the copy "two"
  // holds both. These are the two states accepted after a kill.
  for (const name of ['one', 'two']) {
    const database = new DatabaseSync(live)
    database.exec(`INSERT INTO Point (name) VALUES ('${name}')`)
    database.close()
    copyFileSync(live, join(home, `Backup/Site/${name}.sqlite`))
  }
  for (const moment of moments) {
    const restored = await killDuring('restores', moment)
    const points = soundPoints(live)
    expect([['one'], ['one', 'two']]).toContainEqual(points)
    expect(restored.length).toBeGreaterThan(0)
  }
})

test('a rename happens to everything or to nothing', options, async () => {
  mkdirSync(join(home, 'Projects/Site/photos'), { recursive: true })
  writeFileSync(join(home, 'Projects/Site/photos/P1.jpg'), 'photo')
  mkdirSync(join(home, 'Backup/Site'), { recursive: true })
  writeFileSync(join(home, 'Backup/Site/old.sqlite'), 'snapshot')
  for (const moment of moments) {
    const names = await killDuring('renames', moment)
    const settings = JSON.parse(readFileSync(join(running.dataFolder, 'settings.json'), 'utf8'))
    const name = settings.name_in_list.value
    // The name in the settings decides what the rest is measured by: project folder, database and
    // backups must all carry it. The exact listings also fail on leftovers, such as a journal file
    // or a folder under the other name.
    expect(['Site', 'Other']).toContain(name)
    expect(readdirSync(join(home, 'Projects')).sort()).toEqual([name, `${name}.sqlite`])
    expect(existsSync(join(home, `Projects/${name}/photos/P1.jpg`))).toBe(true)
    expect(readdirSync(join(home, `Backup/${name}`))).toEqual(['old.sqlite'])
    expect(names.length).toBeGreaterThan(0)
    // Takes the finished rename back, so that the next round begins with Site again.
    if (name === 'Other') {
      await running.restart()
      const settings = { name_in_list: { kind: 'text', value: 'Site' } }
      await running.engine.call('projects', 'rename', { from: 'Other', to: 'Site', settings })
      await running.engine.close()
    }
  }
})
