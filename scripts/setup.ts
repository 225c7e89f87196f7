/**
 * Finds what npm can't bring: SpatiaLite for the project databases; for the tests Chromium, and Python, which
 * makes the pseudo-terminals that stand in for receivers on a cable.
 * Installs it through the system's package manager where it may, or names the command to type.
 */
import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { loadSpatialite } from '../engine/spatialite.ts'
import { findChromium } from './chromium.ts'

interface Need {
  name: string
  isThere(): boolean
  debian: string
  mac: string[]
}

const needs: Need[] = [
  { name: 'SpatiaLite', isThere: hasSpatialite, debian: 'libsqlite3-mod-spatialite', mac: ['libspatialite'] },
]
if (!process.argv.includes('--app-only')) {
  needs.push(
    {
      name: 'Chromium',
      isThere: () => findChromium() !== undefined,
      debian: 'chromium',
      mac: ['--cask', 'chromium'],
    },
    { name: 'Python', isThere: hasPython, debian: 'python3', mac: ['python3'] },
  )
}

const missing = needs.filter((need) => !need.isThere())
if (missing.length > 0) {
  const names = missing.map((need) => need.name).join(' and ')
  const commands = commandsFor(missing)
  console.log(`Installing ${names} …`)
  try {
    for (const [program, ...args] of commands) execFileSync(program, args, { stdio: 'ignore' })
  } catch {
    // The command to type is named below.
  }
  if (missing.some((need) => !need.isThere())) {
    const typed = commands.map((command) => command.join(' ').replace('sudo -n', 'sudo')).join(' && ')
    console.error(`Missing: ${names}. Install with:\n  ${typed || "your system's package manager"}`)
    process.exit(1)
  }
}

function commandsFor(list: Need[]): string[][] {
  if (process.platform === 'darwin') return list.map((need) => ['brew', 'install', ...need.mac])
  if (!existsSync('/usr/bin/apt-get')) return []
  // Where sudo would ask for a password, it gives up at once.
  const apt = process.getuid?.() === 0 ? ['apt-get'] : ['sudo', '-n', 'apt-get']
  return [
    [...apt, 'update'],
    [...apt, 'install', '-y', '--no-install-recommends', ...list.map((need) => need.debian)],
  ]
}

function hasPython(): boolean {
  return spawnSync('python3', ['--version']).status === 0
}

function hasSpatialite(): boolean {
  const database = new DatabaseSync(':memory:', { allowExtension: true })
  try {
    loadSpatialite(database)
    return true
  } catch {
    return false
  } finally {
    database.close()
  }
}
