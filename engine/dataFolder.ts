import { accessSync, constants, existsSync, mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'

/**
 * The folder with all data, made when it is missing: the chosen one, else a visible one in the home folder. Earlier
 * versions had a hidden one there; where it is, it stays in use.
 */
export function openDataFolder(chosen?: string, home = homedir()): string {
  const earlier = join(home, '.orvane')
  const usual = existsSync(join(earlier, 'Download')) ? earlier : join(home, 'OrvaneData')
  const folder = resolve(chosen ?? usual)
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  return folder
}

/**
 * The phone's download folder, where Android shares it with the Linux system that runs in it. What lies there
 * outlives that system, and the phone's file manager shows it.
 */
export function phoneDownloadFolder(): string | undefined {
  const folder = '/mnt/shared/Download'
  try {
    accessSync(folder, constants.W_OK)
    return folder
  } catch {
    return undefined
  }
}
