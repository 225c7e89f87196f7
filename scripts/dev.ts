/** The app from its sources with live changes, beside an engine of its own. */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { createServer } from 'vite'

const root = join(import.meta.dirname, '..')
const port = 8490
const origin = `http://127.0.0.1:${port}`

/**
 * Only the standard output is piped, because the engine's address is read from it; further
 * arguments of this script go on to the engine.
 */
const engine = spawn(
  process.execPath,
  [join(root, 'engine/main.ts'), '--dev-origin', origin, ...process.argv.slice(2)],
  { stdio: ['ignore', 'pipe', 'inherit'] },
)
engine.on('exit', (code) => process.exit(code ?? 0))
// A signal ends only the engine; its exit then ends this process.
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => engine.kill())

/**
 * Gathers the output, since the line with the address may arrive in several pieces.
 */
let output = ''
engine.stdout.on('data', async (data: Buffer) => {
  output += data
  const [, address] = /ready: (\S+)\n/.exec(output) ?? []
  if (!address) {
    process.stdout.write(data)
    return
  }
  // Emptied before the first await, so later output does not match the old line and start a second
  // server.
  output = ''
  const { host, port: enginePort, search, searchParams } = new URL(address)
  const cookie = `orvane_${enginePort}=${searchParams.get('token')}`
  // The engine was told this origin at its start, so the server must fail rather than move to
  // another port.
  const server = { host: '127.0.0.1', port, strictPort: true }
  const proxy = {
    '/engine': { target: `ws://${host}`, ws: true, changeOrigin: true },
    '/data': { target: `http://${host}`, changeOrigin: true, headers: { cookie } },
  }
  await (await createServer({ root, server: { ...server, proxy } })).listen()
  console.log(`Orvane from its sources: ${origin}/${search}`)
})
