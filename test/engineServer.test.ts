import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { WebSocket } from 'ws'
import type { Engine } from '../engine/engine.ts'
import { startServer } from '../engine/server.ts'
import { startTestEngine, type TestEngine } from './engine.ts'

const TOKEN = 'the-token-of-this-folder'
let data: TestEngine
let server: Awaited<ReturnType<typeof startServer>>
let base: string

beforeAll(async () => {
  data = await startTestEngine()
  writeFileSync(join(data.dataFolder, 'Download/Orvane/points.csv'), 'P1,35,51')
  server = await startServer({
    engine: data.engine as Engine,
    token: TOKEN,
    dataFolder: data.dataFolder,
    appFolder: join(import.meta.dirname, '../public'),
    port: 0,
  })
  base = `http://127.0.0.1:${server.port}`
})
afterAll(async () => {
  await server.close()
  await data.close()
})

describe('the engine serves its own page only', () => {
  const own = () => ({ Origin: base })
  test.each([
    ['no token', () => `${base}/favicon.svg`, {}, 403],
    ['a wrong token', () => `${base}/favicon.svg?token=guess`, {}, 403],
    ['the token', () => `${base}/favicon.svg?token=${TOKEN}`, {}, 200],
    ['a file of the user', () => `${base}/data/Download/Orvane/points.csv?token=${TOKEN}`, {}, 200],
    ['the settings', () => `${base}/data/settings.json?token=${TOKEN}`, {}, 403],
    ['a path that climbs out', () => `${base}/data/Download/..%2Fsecrets.json?token=${TOKEN}`, {}, 403],
    ['a path out of the app folder', () => `${base}/..%2Fpackage.json?token=${TOKEN}`, {}, 404],
  ])('%s', async (_name, url, headers, status) => {
    expect((await fetch(url(), { headers })).status).toBe(status)
  })

  test.each([
    ['its own page', () => own(), `?token=${TOKEN}`, true],
    ['a page of another origin', () => ({ Origin: 'http://evil.example' }), `?token=${TOKEN}`, false],
    ['another host name', () => ({ ...own(), Host: 'evil.example' }), `?token=${TOKEN}`, false],
    ['no origin', () => ({}), `?token=${TOKEN}`, false],
    ['no token', () => own(), '', false],
  ])('a socket from %s', async (_name, headers, query, allowed) => {
    const socket = new WebSocket(`${base.replace('http', 'ws')}/engine${query}`, {
      headers: headers() as Record<string, string>,
    })
    const opened = await new Promise((resolve) => {
      socket.on('open', () => resolve(true))
      socket.on('error', () => resolve(false))
    })
    socket.terminate()
    expect(opened).toBe(allowed)
  })
})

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
