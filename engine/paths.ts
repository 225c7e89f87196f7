import { lstatSync, realpathSync } from 'node:fs'
import { dirname, join, relative, sep } from 'node:path'
import { MethodError } from './errors.ts'

/**
 * What the app may read and write of the data folder: these folders, and the installation's own addresses and
 * logins. Settings, secrets and the token lie beside them.
 */
const openFolders = ['Download', 'support', 'log', 'deployment.json']

/** What the user sees and copies lies here, one folder for each purpose. */
export const userFolder = 'Download/Orvane'

export interface DataFolders {
  /** Projects, photos, settings and secrets, and the rest where it is not shared. */
  own: string
  /** A download folder that other apps read too: backups and exports lie in it. */
  shared?: string
}

/** What lies in the shared download folder, where there is one. */
export const sharedFolders = [`${userFolder}/Backup`, `${userFolder}/exports`]

/**
 * The place of a file that the app names by a path such as "Download/Orvane/exports/points.csv".
 * Whatever would leave the open folders is refused, also by way of a link.
 */
export function resolveDataPath({ own, shared }: DataFolders, path: string): string {
  const parts = path.split('/')
  const bad = parts.find((part) => !isSafePathPart(part))
  if (bad !== undefined || !openFolders.includes(parts[0])) {
    throw new MethodError('refused', `not a path that the app may open: ${JSON.stringify(path)}`)
  }
  return shared !== undefined && sharedFolders.includes(parts.slice(0, 3).join('/'))
    ? placeInside(shared, parts.slice(1), [parts[1]])
    : placeInside(own, parts, openFolders)
}

function placeInside(root: string, parts: string[], open: string[]): string {
  const full = join(root, ...parts)
  let existing = full
  while (!isThere(existing) && existing !== root) existing = dirname(existing)
  const inside = relative(realpathSync(root), realPlace(existing))
  if (inside.startsWith('..') || (inside !== '' && !open.includes(inside.split(sep)[0]))) {
    throw new MethodError('refused', `outside the data folder: ${JSON.stringify(parts.join('/'))}`)
  }
  return full
}

/** True also for a link whose target is missing: writing would create it, wherever it is. */
function isThere(path: string): boolean {
  try {
    lstatSync(path)
    return true
  } catch {
    return false
  }
}

function realPlace(path: string): string {
  try {
    return realpathSync(path)
  } catch {
    throw new MethodError('refused', `a link to nowhere: ${JSON.stringify(path)}`)
  }
}

function isSafePathPart(part: string): boolean {
  return (
    part !== '' &&
    part !== '.' &&
    part !== '..' &&
    !/[\x00-\x1f\x7f\\:*?"<>|]/.test(part) &&
    Buffer.byteLength(part) <= 255
  )
}
