import { randomBytes } from 'node:crypto'
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { DatabaseSync } from 'node:sqlite'
import { setTimeout as wait } from 'node:timers/promises'
import { parseArgs } from 'node:util'
import { openDataFolder, phoneDownloadFolder } from './dataFolder.ts'
import { createEngine } from './engine.ts'
import { lockFolder } from './folderLock.ts'
import { startServer } from './server.ts'

const DEFAULT_PORT = 8480
const PORTS_TO_TRY = 20
/** How long another engine on the folder may take to start, or to finish its backup and end. */
const PATIENCE_MS = 15_000

const { values } = parseArgs({
  options: { port: { type: 'string' }, data: { type: 'string' }, 'dev-origin': { type: 'string' } },
})
const dataFolder = openDataFolder(values.data)
const firstPort = values.port === undefined ? DEFAULT_PORT : Number(values.port)
if (!Number.isInteger(firstPort) || firstPort < 0 || firstPort > 65535) {
  console.error(`not a port: ${values.port}`)
  process.exit(2)
}

const runningFile = join(dataFolder, 'engine.json')
const lock = await takeFolder()
// What a killed engine has left behind would send the next start to a wrong address.
rmSync(runningFile, { force: true })

const token = keptToken()
// A folder that was chosen by name holds everything.
const engine = createEngine(dataFolder, values.data === undefined ? phoneDownloadFolder() : undefined)
const server = await listen()
const address = `http://127.0.0.1:${server.port}/?token=${token}`
try {
  writeFileSync(runningFile, JSON.stringify({ pid: process.pid, address }), { mode: 0o600 })
} catch (error) {
  // On a full disk the app must still start: it shows what is there, and lets room be made.
  console.error(`a second start will not find this one: ${error}`)
}
console.log(`Orvane is ready: ${address}`)

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => void stop())

// A fault in one place must not end the links and recordings of all others.
process.on('uncaughtException', (error) => {
  console.error(error)
  const msg = `engine fault: ${error instanceof Error ? error.stack : error}`
  engine.call('com.orvane.plovex/engine', 'dlog', { msg }).catch(() => undefined)
})

let stopping = false

async function stop(): Promise<void> {
  if (stopping) return
  stopping = true
  try {
    await server.close()
    await engine.pageGone()
    await engine.close()
  } catch (error) {
    console.error(error)
  }
  rmSync(runningFile, { force: true })
  lock.close()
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
        appFolder: resolve(import.meta.dirname, '../dist'),
        port,
        otherOrigins,
      })
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
      if (port < last) continue
      console.error(`Port ${port} is taken by another program. Choose one with --port.`)
      process.exit(1)
    }
  }
}

/** The folder's lock; when another engine has it, its address is printed and this process ends. */
async function takeFolder(): Promise<DatabaseSync> {
  for (const startedMs = Date.now(); Date.now() - startedMs < PATIENCE_MS; await wait(200)) {
    const taken = lockFolder(dataFolder)
    if (taken) return taken
    const running = await runningEngine()
    if (running) {
      console.log(`Orvane already runs on this folder: ${running}`)
      process.exit(0)
    }
  }
  console.error(`Another Orvane holds ${dataFolder} and does not answer. End it, then start again.`)
  process.exit(1)
}

/** The address of the engine that runs on this folder, once it answers there. */
async function runningEngine(): Promise<string | undefined> {
  try {
    const { address } = JSON.parse(readFileSync(runningFile, 'utf8'))
    const answer = await fetch(address, { method: 'HEAD', signal: AbortSignal.timeout(2000) })
    return answer.status === 403 ? undefined : address
  } catch {
    return undefined
  }
}

/** The same at every start, so that bookmarks last. */
function keptToken(): string {
  const file = join(dataFolder, 'token')
  const kept = existsSync(file) ? readFileSync(file, 'utf8').trim() : ''
  if (kept) return kept
  const made = randomBytes(24).toString('base64url')
  writeFileSync(file, made, { mode: 0o600 })
  return made
}
