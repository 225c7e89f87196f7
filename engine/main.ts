import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { parseArgs } from 'node:util'
import { createEngine } from './engine.ts'
import { readToken, startServer } from './server.ts'

const DEFAULT_PORT = 8480
const PORTS_TO_TRY = 20

const { values } = parseArgs({
  options: { port: { type: 'string' }, data: { type: 'string' }, 'dev-origin': { type: 'string' } },
})
const dataFolder = resolve(values.data ?? join(homedir(), '.orvane'))
const firstPort = values.port === undefined ? DEFAULT_PORT : Number(values.port)
if (!Number.isInteger(firstPort) || firstPort < 0 || firstPort > 65535) {
  console.error(`not a port: ${values.port}`)
  process.exit(2)
}
mkdirSync(dataFolder, { recursive: true, mode: 0o700 })

const token = readToken(join(dataFolder, 'token')) ?? makeToken()
const runningFile = join(dataFolder, 'engine.json')

const running = await runningEngine()
if (running) {
  console.log(`Orvane already runs on this folder: ${running}`)
  process.exit(0)
}

const engine = createEngine(dataFolder)
const server = await listen()
const address = `http://127.0.0.1:${server.port}/?token=${token}`
writeFileSync(runningFile, JSON.stringify({ pid: process.pid, address }), { mode: 0o600 })
console.log(`Orvane is ready: ${address}`)

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void stop())

async function stop(): Promise<void> {
  await server.close()
  await engine.pageGone()
  await engine.close()
  rmSync(runningFile, { force: true })
  process.exit(0)
}

async function listen(): ReturnType<typeof startServer> {
  // A port that was asked for by name is taken or refused; the default one may move.
  const last = values.port === undefined ? firstPort + PORTS_TO_TRY : firstPort
  for (let port = firstPort; ; port++) {
    try {
      const otherOrigins = values['dev-origin'] ? [values['dev-origin']] : []
      return await startServer({
        engine,
        token,
        dataFolder,
        appFolder: resolve(import.meta.dirname, '../dist'),
        port,
        otherOrigins,
      })
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE' || port >= last) throw error
    }
  }
}

/** The address of an engine that runs on this folder, or undefined when the last one has ended. */
async function runningEngine(): Promise<string | undefined> {
  try {
    const { address } = JSON.parse(readFileSync(runningFile, 'utf8'))
    const answer = await fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(2000) })
    return answer.status === 403 ? undefined : address
  } catch {
    return undefined
  }
}

function makeToken(): string {
  const made = randomBytes(24).toString('base64url')
  writeFileSync(join(dataFolder, 'token'), made, { mode: 0o600 })
  return made
}
