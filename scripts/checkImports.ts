/** Imports go down only: each folder may use its own line of this list and the lines below it. */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative } from 'node:path'

const levels = [
  ['main.tsx', 'screens.ts'],
  ['shell'],
  ['stakeout', 'cogo', 'gis', 'cad', 'import_media', 'totalstation'],
  [
    'receiver/status',
    'receiver/settings_dotted',
    'receiver/settings_flat',
    'receiver/settings_kv_hc',
    'receiver/rawfiles',
  ],
  ['survey'],
  ['receiver/strip'],
  ['map', 'corrections'],
  ['project', 'receiver/link', 'receiver/protocols'],
  ['geodesy'],
  ['app'],
  ['platform'],
]

const problems: string[] = []
const src = join(import.meta.dirname, '..', 'src')
const edges = new Map<string, Map<string, string>>()

for (const name of readdirSync(src, { recursive: true, encoding: 'utf8' }).sort()) {
  if (!/\.tsx?$/.test(name)) continue
  const text = readFileSync(join(src, name), 'utf8')
  const isTest = /\.test\.tsx?$/.test(name)
  const imports = text.matchAll(
    /^\s*(import|export)\s(type\s)?[^'"]*?['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]/gm,
  )
  for (const [, , typeOnly, from, lazy] of imports) checkImport(name, isTest, Boolean(typeOnly), from ?? lazy)
}
findCircles()

for (const problem of problems) console.error(problem)
console.log(problems.length ? `${problems.length} imports to mend` : 'Imports go down only.')
process.exitCode = problems.length ? 1 : 0

function checkImport(file: string, isTest: boolean, typeOnly: boolean, target: string): void {
  const isLogic = file.endsWith('.ts') && file !== 'screens.ts' && !isTest
  if (isLogic && /^(react|react-dom|@mui\/|@emotion\/)/.test(target)) {
    problems.push(`src/${file}: logic imports no ${target}; screens and building blocks end in .tsx`)
  }
  if (!target.startsWith('.')) return
  const path = normalize(join(dirname(file), target))
  if (path.startsWith('..')) {
    const place = relative('..', path)
    if (!isTest && !(typeOnly && place.startsWith('engine/')) && !/\.(svg|png|wav|json)$/.test(place)) {
      problems.push(`src/${file}: the app imports only types from outside src: ${target}`)
    }
    return
  }
  if (isLogic && path.endsWith('.tsx')) problems.push(`src/${file}: logic imports no screen: ${target}`)
  if (isTest || (file === 'app/navigation.ts' && path === 'screens.ts' && typeOnly)) return
  const [from, to] = [levelOf(file), levelOf(path)]
  if (from === undefined || to === undefined)
    problems.push(`src/${file}: no level for ${from === undefined ? file : path}`)
  else if (to.level < from.level) problems.push(`src/${file}: imports up: ${target}`)
  else if (to.level === from.level && to.folder !== from.folder && !typeOnly) {
    const known = edges.get(from.folder) ?? new Map<string, string>()
    edges.set(from.folder, known)
    if (!known.has(to.folder)) known.set(to.folder, `src/${file} -> ${target}`)
  }
}

function levelOf(path: string): { level: number; folder: string } | undefined {
  for (const [level, folders] of levels.entries()) {
    for (const folder of folders)
      if (path === folder || path.startsWith(`${folder}/`)) return { level, folder }
  }
}

/** Folders of one level may use each other, without circles. */
function findCircles(): void {
  for (const start of edges.keys()) {
    const visit = (folder: string, trail: string[]): void => {
      for (const [next, example] of edges.get(folder) ?? []) {
        if (next === start && start === [...trail, folder].sort()[0]) {
          problems.push(`a circle of folders: ${[...trail, folder, next].join(' -> ')} (${example})`)
        } else if (next !== start && !trail.includes(next) && next !== folder) visit(next, [...trail, folder])
      }
    }
    visit(start, [])
  }
}
