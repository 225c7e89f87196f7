/** The app from its sources with live changes, beside an engine of its own. */
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { createServer } from 'vite'

const root = join(import.meta.dirname, '..')
const vite = await createServer({
  root,
  server: {
    host: '127.0.0.1',
    port: 8490,
    proxy: {
      '/engine': { target: 'ws://127.0.0.1:8480', ws: true, changeOrigin: true },
      '/data': 'http://127.0.0.1:8480',
    },
  },
})
await vite.listen()
const origin = `http://127.0.0.1:${vite.config.server.port}`
const engine = spawn(
  process.execPath,
  [join(root, 'engine/main.ts'), '--dev-origin', origin, ...process.argv.slice(2)],
  {
    stdio: ['ignore', 'pipe', 'inherit'],
  },
)
engine.stdout.on('data', (data: Buffer) => {
  const token = /token=\S+/.exec(String(data))?.[0]
  if (token) console.log(`Orvane from its sources: ${origin}/?${token}`)
})
engine.on('exit', (code) => process.exit(code ?? 0))
process.on('SIGINT', () => engine.kill())
