/**
 * Imports go down only: each folder may use its own line of this list and the lines below it. Neither folders of one
 * line nor files import each other in a circle; types may.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, normalize, relative } from 'node:path'

/**
 * The index is the level: 0 is the top, and a larger number lies further down. A file or folder
 * that no line covers is reported once it takes part in an import within src.
 */
const levels = [
  ['main.tsx', 'screens.ts'],
  ['shell'],
  ['stakeout', 'cogo', 'gis', 'cad', 'import_media', 'totalstation', 'coordinate_systems'],
  [
    'receiver/status',
    'receiver/settings',
    'receiver/settings_dotted',
    'receiver/settings_sanding',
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
/** What each file and each folder imports. */
const files = new Map<string, Set<string>>()
/**
 * Holds only imports between different folders of one level, as the level check already rules out
 * circles across levels.
 */
const folders = new Map<string, Set<string>>()

for (const name of readdirSync(src, { recursive: true, encoding: 'utf8' }).sort()) {
  if (!/\.tsx?$/.test(name)) continue
  const text = readFileSync(join(src, name), 'utf8')
  const isTest = /\.test\.tsx?$/.test(name)
  // The second group is set for "import type", the third holds the target of a static import, the
  // fourth that of import(). A static import may span several lines, since its middle part matches
  // line breaks. With "type" only inside the braces it counts as an import of values.
  const imports = text.matchAll(
    /^\s*(import|export)\s(type\s)?[^'"]*?['"]([^'"]+)['"]|\bimport\(\s*['"]([^'"]+)['"]/gm,
  )
  for (const [, , typeOnly, from, lazy] of imports) {
    checkImport(name, isTest, Boolean(typeOnly), lazy !== undefined, from ?? lazy)
  }
}
// The search stops at its first circle, so each of the two maps adds at most one problem per run.
for (const imports of [files, folders]) {
  const circle = findCircle(imports)
  if (circle) problems.push(`a circle: ${circle.join(' -> ')}`)
}

for (const problem of problems) console.error(problem)
console.log(problems.length ? `${problems.length} imports to mend` : 'Imports go down only.')
process.exitCode = problems.length ? 1 : 0

function checkImport(
  file: string,
  isTest: boolean,
  typeOnly: boolean,
  isLazy: boolean,
  target: string,
): void {
  const isLogic = file.endsWith('.ts') && file !== 'screens.ts' && !isTest
  if (isLogic && /^(react|react-dom|@mui\/|@emotion\/)/.test(target)) {
    problems.push(`src/${file}: logic imports no ${target}; screens and building blocks end in .tsx`)
  }
  // Packages have no level, so the rules below concern relative targets only.
  if (!target.startsWith('.')) return
  const path = normalize(join(dirname(file), target))
  if (path.startsWith('..')) {
    // Turns "../engine/api.ts" into "engine/api.ts", a path from the project's root.
    const place = relative('..', path)
    if (!isTest && !(typeOnly && place.startsWith('engine/')) && !/\.(svg|png|wav|json)$/.test(place)) {
      problems.push(`src/${file}: the app imports only types from outside src: ${target}`)
    }
    return
  }
  if (isLogic && path.endsWith('.tsx')) problems.push(`src/${file}: logic imports no screen: ${target}`)
  // Tests are held to no level and add nothing to the circles.
  if (isTest || (file === 'app/navigation.ts' && path === 'screens.ts' && typeOnly)) return
  // Types vanish before the program runs and import() loads later, so neither makes files wait for
  // each other while loading.
  if (!typeOnly && !isLazy) note(files, file, path)
  // Types and lazy imports must still go down: "map" is at level 6 and "survey" at 4, so "map"
  // importing "survey" is reported.
  const [from, to] = [levelOf(file), levelOf(path)]
  if (from === undefined || to === undefined)
    problems.push(`src/${file}: no level for ${from === undefined ? file : path}`)
  else if (to.level < from.level) problems.push(`src/${file}: imports up: ${target}`)
  else if (to.level === from.level && to.folder !== from.folder && !typeOnly) {
    // A folder's imports of itself are left out, as they would show up as a circle of one.
    note(folders, from.folder, to.folder)
  }
}

function note(imports: Map<string, Set<string>>, from: string, to: string): void {
  imports.set(from, (imports.get(from) ?? new Set()).add(to))
}

function levelOf(path: string): { level: number; folder: string } | undefined {
  for (const [level, folders] of levels.entries()) {
    // The slash keeps "receiver/settings" from claiming files of "receiver/settings_flat".
    for (const folder of folders)
      if (path === folder || path.startsWith(`${folder}/`)) return { level, folder }
  }
}

/** The first way that leads back to where it began. */
function findCircle(imports: Map<string, Set<string>>): string[] | undefined {
  // Names whose imports were all followed without meeting a circle; skipping them keeps shared
  // imports from being walked again on every path.
  const done = new Set<string>()
  const follow = (name: string, trail: string[]): string[] | undefined => {
    // Cuts off the way that led to the circle: with the trail a, b, c and b coming next, the
    // result is b, c, b.
    if (trail.includes(name)) return [...trail.slice(trail.indexOf(name)), name]
    if (done.has(name)) return undefined
    for (const next of imports.get(name) ?? []) {
      const circle = follow(next, [...trail, name])
      if (circle) return circle
    }
    done.add(name)
  }
  for (const name of imports.keys()) {
    const circle = follow(name, [])
    if (circle) return circle
  }
}
