/*
 * Tries what can be reached through the engine's server: which files and sockets it grants, which
 * paths and SQL the engine refuses, and what happens when pages leave and return. One engine on a
 * temporary folder, its server and the address are set up once and shared. The test of returning
 * pages runs a second server over a stub engine that only records calls, and the last test starts
 * real processes.
 */
import { execFile } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { Packr } from 'msgpackr'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import { TAKEN_OVER } from '../engine/api.ts'
import type { Engine } from '../engine/engine.ts'
import { startServer } from '../engine/server.ts'
import { startTestEngine, type TestEngine } from './engine.ts'

const TOKEN = 'the-token-of-this-folder'
let data: TestEngine
let server: Awaited<ReturnType<typeof startServer>>
let base: string

beforeAll(async () => {
  data = await startTestEngine()
  // writeFileSync makes no folders, so this relies on the started engine having made
  // Download/Orvane.
  writeFileSync(join(data.dataFolder, 'Download/Orvane/points.csv'), 'P1,35,51')
  server = await startServer({
    engine: data.engine as Engine,
    token: TOKEN,
    appFolder: join(import.meta.dirname, '../public'),
    port: 0,
  })
  // Port 0 lets the system pick a free port, so the address is known only after the start.
  base = `http://127.0.0.1:${server.port}`
})
afterAll(async () => {
  await server.close()
  await data.close()
})

describe('the engine serves its own page only', () => {
  const own = () => ({ Origin: base })
  // The table is built while tests are collected, before beforeAll has set `base`. That is why it
  // holds functions: a plain string would read `undefined/favicon.svg`.
  test.each([
    ['no token', () => `${base}/favicon.svg`, {}, 403],
    ['a wrong token', () => `${base}/favicon.svg?token=guess`, {}, 403],
    ['the token', () => `${base}/favicon.svg?token=${TOKEN}`, {}, 200],
    ['a file of the user', () => `${base}/data/Download/Orvane/points.csv?token=${TOKEN}`, {}, 200],
    ['the settings', () => `${base}/data/settings.json?token=${TOKEN}`, {}, 403],
    ['a path that climbs out', () => `${base}/data/Download/..%2Fsecrets.json?token=${TOKEN}`, {}, 403],
    ['a path out of the app folder', () => `${base}/..%2Fpackage.json?token=${TOKEN}`, {}, 404],
  ])('%s', async (_name, url, headers, status) => {
    // fetch resolves a plain `../` itself and would send a path without the climb. Written as
    // `..%2F` it reaches the server as it stands.
    expect((await fetch(url(), { headers })).status).toBe(status)
  })

  test.each([
    ['its own page', () => own(), `?token=${TOKEN}`, true],
    ['a page of another origin', () => ({ Origin: 'http://evil.example' }), `?token=${TOKEN}`, false],
    ['another host name', () => ({ ...own(), Host: 'evil.example' }), `?token=${TOKEN}`, false],
    ['no origin', () => ({}), `?token=${TOKEN}`, false],
    ['no token', () => own(), '', false],
  ])('a socket from %s', async (_name, headers, query, allowed) => {
    // Unlike a script in a browser, this client can set Origin and Host freely, so each row can
    // pose as a different page.
    const socket = new WebSocket(`${base.replace('http', 'ws')}/engine${query}`, {
      headers: headers() as Record<string, string>,
    })
    // A refused handshake ends in `error` and a granted one in `open`; whichever comes first
    // settles the promise.
    const opened = await new Promise((resolve) => {
      socket.on('open', () => resolve(true))
      socket.on('error', () => resolve(false))
    })
    socket.terminate()
    expect(opened).toBe(allowed)
  })
})

// The last name has 200 characters but 400 bytes in UTF-8, more than the 255 bytes that common
// Linux file systems take for a name. Counting characters would not be enough to refuse it.
test.each([
  ['../settings.json'],
  ['settings.json'],
  ['Download/../secrets.json'],
  ['/etc/passwd'],
  ['Download\\..\\secrets.json'],
  ['Download/a\0b'],
  [`Download/${'ن'.repeat(200)}`],
])('the engine does not open %j', async (path) => {
  await expect(data.engine.call('files', 'read', { path })).rejects.toMatchObject({ kind: 'refused' })
})

test('neither a link to a missing place nor SQL leads out of the data folder', async () => {
  const outside = mkdtempSync(join(tmpdir(), 'orvane-outside-'))
  // The target does not exist yet, so the link cannot be resolved to a real file, while an append
  // that followed it would create one outside.
  symlinkSync(join(outside, 'made.txt'), join(data.dataFolder, 'Download/link.txt'))
  const file = { path: 'Download/link.txt', content: 'x' }
  await expect(data.engine.call('files', 'append', file)).rejects.toMatchObject({ kind: 'refused' })

  writeFileSync(join(outside, 'secret.csv'), 'a\n1')
  const path = 'Download/Orvane/own.sqlite'
  const run = (sql: string) =>
    data.engine.call('database', 'execute', { path, statements: [{ sql }], create: true })
  // An ordinary statement has to pass first; otherwise the refusals below could come from the call
  // itself and not from the SQL.
  await run('CREATE TABLE own (a)')
  for (const sql of [
    `ATTACH '${outside}/made.sqlite' AS other`,
    `CREATE VIRTUAL TABLE other USING VirtualText('${outside}/secret.csv', 'UTF-8', 1)`,
  ]) {
    await expect(run(sql)).rejects.toThrow('not authorized')
  }
  // Neither the append nor ATTACH has left a file here: only the one this test wrote is found.
  expect(readdirSync(outside)).toEqual(['secret.csv'])
  rmSync(outside, { recursive: true })
})

test('a page that lies among the files of the user gets none of the rights of the app', async () => {
  writeFileSync(join(data.dataFolder, 'Download/page.html'), '<script>alert(1)</script>')
  const policy = async (path: string) =>
    (await fetch(`${base}${path}?token=${TOKEN}`)).headers.get('content-security-policy')
  // A bare `sandbox` lets the page run no script and gives it an origin of its own, apart from
  // that of the app.
  expect(await policy('/data/Download/page.html')).toBe('sandbox')
  expect(await policy('/favicon.svg')).toBeNull()
})

test('a page that returns in time finds its links; a newer page silences the older one', async () => {
  const calls: string[] = []
  const GRACE_MS = 400
  const own = await startServer({
    engine: {
      call: async (_channel, method) => void calls.push(method),
      listen: () => () => {},
      pageGone: async () => void calls.push('gone'),
      close: async () => {},
    },
    token: TOKEN,
    appFolder: data.dataFolder,
    port: 0,
    pageGraceMs: GRACE_MS,
  })
  const openPage = async () => {
    const address = `127.0.0.1:${own.port}`
    const headers = { Origin: `http://${address}` }
    const socket = new WebSocket(`ws://${address}/engine?token=${TOKEN}`, { headers })
    await new Promise((resolve) => socket.once('open', resolve))
    return socket
  }
  const say = (page: WebSocket, method: string) =>
    page.send(new Packr().pack(['call', 1, 'files', method, null]))

  const first = await openPage()
  first.close()
  await wait(GRACE_MS / 2)
  const second = await openPage()
  // With a grace of 400 ms, the second page comes 200 ms after the first has closed, and this wait
  // ends at about 600 ms. A departure still pending from the first page would have been recorded
  // as `gone` by then.
  await wait(GRACE_MS)
  expect(calls).toEqual([])

  // Listened for before the third page opens, since that is what ends the second and the event
  // could otherwise be missed.
  const secondEnd = new Promise((resolve) => second.once('close', resolve))
  const third = await openPage()
  say(second, 'from the older')
  say(third, 'from the newer')
  expect(await secondEnd).toBe(TAKEN_OVER)
  third.terminate()
  // `gone` comes once, for the third page; the second was replaced and is not counted as a
  // departure. Its late call does not reach the engine either.
  await expect.poll(() => calls).toEqual(['from the newer', 'gone'])
  await own.close()
})

test('of several starts on one folder at the same moment one runs, the others name its address', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'orvane-starts-'))
  const main = join(import.meta.dirname, '../engine/main.ts')
  const lines: string[] = []
  const starts = [1, 2, 3].map(() => {
    const child = execFile(process.execPath, [main, '--data', folder, '--port', '0'])
    // One chunk of output can hold several lines, so it is split before it is counted.
    child.stdout?.on('data', (text: string) => lines.push(...text.trim().split('\n')))
    return new Promise((resolve) => child.once('exit', resolve))
  })
  await expect.poll(() => lines.length, { timeout: 15_000 }).toBe(3)
  const { pid, address } = JSON.parse(readFileSync(join(folder, 'engine.json'), 'utf8'))
  // Which process wins is open, so the lines are sorted: "already" comes before "is ready". The
  // address in the file has to be the one all three name.
  expect(lines.sort()).toEqual([
    `Orvane already runs on this folder: ${address}`,
    `Orvane already runs on this folder: ${address}`,
    `Orvane is ready: ${address}`,
  ])
  process.kill(pid)
  // The losers end by themselves and the winner after the kill; the folder is removed only when no
  // process uses it any more.
  await Promise.all(starts)
  rmSync(folder, { recursive: true })
})
