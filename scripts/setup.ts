/**
 * Finds what npm can't bring: SpatiaLite for the project databases, and Chromium for the browser tests.
 * Installs it through the system's package manager where it may, or names the command to type.
 */
import { execFileSync } from 'node:child_process'
import { existsSync } from 'node:fs'
import { DatabaseSync } from 'node:sqlite'
import { findChromium } from './chromium.ts'

interface Need {
  name: string
  isThere(): boolean
  debian: string
  mac: string[]
}

const needs: Need[] = [
  {
    name: 'SpatiaLite',
    isThere: hasSpatialite,
    debian: 'libsqlite3-mod-spatialite',
    mac: ['install', 'libspatialite'],
  },
]
if (!process.argv.includes('--app-only')) {
  needs.push({
    name: 'Chromium',
    isThere: () => findChromium() !== undefined,
    debian: 'chromium',
    mac: ['install', '--cask', 'chromium'],
  })
}

const missing = needs.filter((need) => !need.isThere())
if (missing.length > 0) {
  install(missing)
  const still = missing.filter((need) => !need.isThere())
  if (still.length > 0) {
    console.error(
      `Missing: ${still.map((need) => need.name).join(', ')}. Install with:\n  ${commandFor(still)}`,
    )
    process.exit(1)
  }
}

function install(list: Need[]): void {
  try {
    if (existsSync('/usr/bin/apt-get') && process.getuid?.() === 0) {
      console.log(`Installing ${list.map((need) => need.name).join(' and ')} …`)
      const options = { stdio: 'ignore', env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } } as const
      execFileSync('apt-get', ['update'], options)
      execFileSync(
        'apt-get',
        ['install', '-y', '--no-install-recommends', ...list.map((need) => need.debian)],
        options,
      )
    } else if (process.platform === 'darwin') {
      for (const need of list) execFileSync('brew', need.mac, { stdio: 'inherit' })
    }
  } catch {
    // The command to type is named below.
  }
}

function commandFor(list: Need[]): string {
  if (process.platform === 'darwin') return list.map((need) => `brew ${need.mac.join(' ')}`).join(' && ')
  return `sudo apt-get install ${list.map((need) => need.debian).join(' ')}`
}

function hasSpatialite(): boolean {
  const database = new DatabaseSync(':memory:', { allowExtension: true })
  try {
    database.loadExtension('mod_spatialite')
    return true
  } catch {
    return false
  } finally {
    database.close()
  }
}
