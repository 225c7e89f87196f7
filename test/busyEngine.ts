/**
 * An engine that does one thing over and over until it is killed: `node test/busyEngine.ts <folder> <work>`.
 * It prints a line for everything that it was told is done.
 */
import { writeSync } from 'node:fs'
import { createEngine } from '../engine/engine.ts'

const [dataFolder, work] = process.argv.slice(2)
const engine = createEngine(dataFolder)
const done = (what: string) => writeSync(1, `${what}\n`)

async function insert(project: string, name: string): Promise<void> {
  const sql = 'INSERT INTO Point (name, geometry) VALUES (?, MakePoint(51.4, 35.7, 4326))'
  const path = `Download/Orvane/Projects/${project}.sqlite`
  await engine.call('database', 'execute', { path, statements: [{ sql, rows: [[name]] }] })
}

const rounds: Record<string, (round: number) => Promise<void>> = {
  async inserts(round) {
    await insert('Site', String(round))
    done(String(round))
  },
  async backups(round) {
    await insert('Site', String(round))
    await engine.call('projects', 'snapshot', { name: 'Site' })
    done(String(round))
  },
  async restores(round) {
    const fileName = round % 2 ? 'one.sqlite' : 'two.sqlite'
    await engine.call('projects', 'restore', { name: 'Site', fileName })
    done(fileName)
  },
  async renames(round) {
    const [from, to] = round % 2 ? ['Other', 'Site'] : ['Site', 'Other']
    const settings = { name_in_list: { kind: 'text', value: to } }
    await engine.call('projects', 'rename', { from, to, settings })
    done(to)
  },
}

for (let round = 0; ; round++) await rounds[work](round)
