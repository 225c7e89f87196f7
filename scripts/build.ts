/** Builds the app into dist/ when something has changed since the last build. */
import { existsSync, readdirSync, readFileSync, statSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { brotliCompressSync, constants } from 'node:zlib'
import { build } from 'vite'

const root = join(import.meta.dirname, '..')
const dist = join(root, 'dist')
const stamp = join(dist, '.built')

const startedMs = Date.now()
if (newestChange() > (existsSync(stamp) ? statSync(stamp).mtimeMs : 0)) {
  console.log('Building the app …')
  await build({ root, logLevel: 'warn' })
  compressFiles()
  writeFileSync(stamp, '')
  // What is saved during a build belongs to the next one.
  utimesSync(stamp, startedMs / 1000, startedMs / 1000)
}

function newestChange(): number {
  const sources = ['src', 'public', 'engine'].flatMap((folder) =>
    existsSync(join(root, folder))
      ? readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' }).map((name) =>
          join(root, folder, name),
        )
      : [],
  )
  const others = ['index.html', 'package.json', 'vite.config.ts', 'deployment.json'].map((name) =>
    join(root, name),
  )
  const times = [...sources, ...others].filter(existsSync).map((path) => statSync(path).mtimeMs)
  return Math.max(...times)
}

/** The engine sends these copies to browsers that take them. */
function compressFiles(): void {
  for (const name of readdirSync(dist, { recursive: true, encoding: 'utf8' })) {
    if (!/\.(js|mjs|css|html|svg|json)$/.test(name)) continue
    const content = readFileSync(join(dist, name))
    if (content.length < 1000) continue
    const packed = brotliCompressSync(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } })
    writeFileSync(join(dist, `${name}.br`), packed)
  }
}
