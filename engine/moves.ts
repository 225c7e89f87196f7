import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  rmSync,
  statSync,
} from 'node:fs'
import { dirname, extname, join, relative, sep } from 'node:path'
import { userFolder } from './paths.ts'
import { replaceFileSync, syncFolderSync } from './replaceFile.ts'
import type { SettingChanges } from './settings.ts'

/**
 * Several renames and the settings that go with them, as one step. The journal names all of it before the
 * first rename, so that a start after a crash finishes what had begun.
 */
export interface MoveJournal {
  /** Paths below the data folder. */
  moves: [from: string, to: string][]
  settings: SettingChanges
}

const journalPath = (dataFolder: string) => join(dataFolder, 'support', 'moves.json')

/** The renames that bring `from` to `to`; a folder that is there already takes in the content of the other. */
export function planMove(dataFolder: string, from: string, to: string): [string, string][] {
  if (!existsSync(from)) return []
  const pair = (target: string): [string, string] => [
    relative(dataFolder, from),
    relative(dataFolder, target),
  ]
  if (!existsSync(to) || isSameFile(from, to)) return [pair(to)]
  if (statSync(from).isDirectory() && statSync(to).isDirectory()) {
    return readdirSync(from).flatMap((name) => planMove(dataFolder, join(from, name), join(to, name)))
  }
  return [pair(freePath(to))]
}

export function beginMoves(dataFolder: string, journal: MoveJournal): void {
  replaceFileSync(journalPath(dataFolder), JSON.stringify(journal))
  try {
    applyMoves(dataFolder, journal.moves)
  } catch (error) {
    undoMoves(dataFolder, journal)
    throw error
  }
}

/** To be called when the settings are written too. */
export function endMoves(dataFolder: string): void {
  rmSync(journalPath(dataFolder), { force: true })
}

export function undoMoves(dataFolder: string, { moves }: MoveJournal): void {
  applyMoves(dataFolder, moves.map(([from, to]): [string, string] => [to, from]).reverse())
  endMoves(dataFolder)
}

/** What a crash left unfinished: the renames are completed here, the settings by the caller. */
export function completeMoves(dataFolder: string): MoveJournal | undefined {
  if (!existsSync(journalPath(dataFolder))) return undefined
  const journal = JSON.parse(readFileSync(journalPath(dataFolder), 'utf8')) as MoveJournal
  applyMoves(dataFolder, journal.moves)
  return journal
}

/** Does what is left to do: a rename that has happened, or whose place is taken, is passed over. */
export function applyMoves(dataFolder: string, moves: [string, string][]): void {
  const folders = new Set<string>()
  for (const [from, to] of moves) {
    const source = join(dataFolder, from)
    const target = join(dataFolder, to)
    if (!existsSync(source) || (existsSync(target) && !isSameFile(source, target))) continue
    mkdirSync(dirname(target), { recursive: true })
    renameSync(source, target)
    folders.add(dirname(source)).add(dirname(target))
  }
  for (const folder of folders) {
    syncFolderSync(folder)
    removeEmptyFolders(folder)
  }
}

/** On systems where "Site" and "site" name one file, that name is free for the file itself. */
function isSameFile(a: string, b: string): boolean {
  const [first, second] = [statSync(a), statSync(b)]
  return first.ino === second.ino && first.dev === second.dev
}

/** The path itself where nothing lies there, else one with a number. */
export function freePath(path: string): string {
  if (!existsSync(path)) return path
  const ending = extname(path)
  const stem = path.slice(0, path.length - ending.length)
  let number = 2
  while (existsSync(`${stem}(${number})${ending}`)) number++
  return `${stem}(${number})${ending}`
}

/** Removes what a merge emptied, up to the folders that always stay (Download/Orvane/Projects). */
function removeEmptyFolders(folder: string): void {
  if (dirname(folder).endsWith(join(sep, userFolder))) return
  try {
    rmdirSync(folder)
  } catch {
    return // It holds something, as most folders do.
  }
  removeEmptyFolders(dirname(folder))
}
