import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync } from 'node:fs'
import { basename, dirname, join, relative } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import { isDamage, MethodError } from './errors.ts'
import { applyMoves, beginMoves, endMoves, freePath, type MoveJournal, planMove, undoMoves } from './moves.ts'
import { type DataFolders, resolveDataPath, sharedFolders, userFolder } from './paths.ts'
import { isSafeProjectName, type ProjectPlaces, projectPlaces } from './projectPaths.ts'
import { createProjectSchema, keepsNewPoints, updateProjectSchema } from './projectSchema.ts'
import { moveIntoPlace, replaceFileSync, syncFolderSync } from './replaceFile.ts'
import type { SettingChanges } from './settings.ts'
import { freeSnapshotName, listSnapshots, type Snapshot, snapshotOf } from './snapshots.ts'
import { loadSpatialite } from './spatialite.ts'

export interface SnapshotGroup {
  project: string
  /** Newest first. */
  snapshots: Snapshot[]
  databaseExists: boolean
}

/** Size and time of a project's database at its last snapshot; what is unchanged needs no new one. */
type BackupState = Record<string, { size: number; modified: number }>

const KEPT_SNAPSHOTS = 7

export type ProjectFiles = ReturnType<typeof openProjectFiles>

/**
 * What is done with whole project files. It runs in the database's thread, one call after the other, so no
 * row is written while a file is copied, moved or replaced. `release` closes a database that is held open.
 */
export function openProjectFiles(folders: DataFolders, release: (path: string) => void) {
  const dataFolder = folders.own
  const projectsFolder = resolveDataPath(folders, `${userFolder}/Projects`)
  const backupFolder = resolveDataPath(folders, `${userFolder}/Backup`)
  const deletedFolder = resolveDataPath(folders, `${userFolder}/Deleted`)
  const statePath = join(backupFolder, 'backup_state.json')
  const places = (name: string) => projectPlaces(folders, name)

  function projectNames(): string[] {
    return readdirSync(projectsFolder, { withFileTypes: true })
      .filter((entry) => entry.isFile() && entry.name.endsWith('.sqlite'))
      .map((entry) => basename(entry.name, '.sqlite'))
      .filter(isSafeProjectName)
      .sort((a, b) => (a < b ? -1 : 1))
  }

  function readState(): BackupState {
    if (!existsSync(statePath)) return {}
    try {
      const state: unknown = JSON.parse(readFileSync(statePath, 'utf8'))
      return typeof state === 'object' && state !== null && !Array.isArray(state)
        ? (state as BackupState)
        : {}
    } catch {
      return {}
    }
  }

  /** Not worth failing for: without its entry a project gets one more snapshot than it needs. */
  function writeState(state: BackupState): void {
    try {
      replaceFileSync(statePath, JSON.stringify(state))
    } catch {}
  }

  function remember(name: string): void {
    writeState({ ...readState(), [name]: databaseStats(places(name).database) })
  }

  /** Photos that cannot be moved stay where they are: the database is done with, and nothing is lost. */
  function moveFiles(from: string, to: string): void {
    try {
      applyMoves(dataFolder, planMove(dataFolder, from, to))
    } catch {}
  }

  /**
   * Copies a database by SQLite itself, which reads one consistent state and fails on a damaged page. The copy is
   * made beside the projects: SQLite may not work in a shared folder.
   */
  function copyDatabase(database: string, target: string): void {
    const temporary = `${database}.copy.part`
    rmSync(temporary, { force: true })
    mkdirSync(dirname(target), { recursive: true })
    try {
      const source = new DatabaseSync(database, { timeout: 5000 })
      try {
        source.prepare('VACUUM INTO ?').run(temporary)
      } finally {
        source.close()
      }
      moveIntoPlace(temporary, target)
    } catch (error) {
      rmSync(temporary, { force: true })
      throw error
    }
  }

  function takeSnapshot(name: string, kept?: string): Snapshot {
    const { database, snapshots } = places(name)
    const fileName = freeSnapshotName(snapshots, name)
    copyDatabase(database, join(snapshots, fileName))
    for (const old of listSnapshots(snapshots).slice(KEPT_SNAPSHOTS)) {
      if (old.fileName === kept) continue
      try {
        rmSync(join(snapshots, old.fileName))
      } catch {} // One too many does no harm; the next snapshot tries again.
    }
    remember(name)
    return snapshotOf(snapshots, fileName)
  }

  /** Saves the file that a restore replaces; one that SQLite cannot read any more is kept as it is. */
  function saveReplaced({ database, snapshots }: ProjectPlaces, name: string, kept: string): void {
    if (!existsSync(database)) return
    try {
      takeSnapshot(name, kept)
    } catch (error) {
      if (!isDamage(error)) throw error
      const copy = join(snapshots, freeSnapshotName(snapshots, name).replace(/\.sqlite$/, '.damaged'))
      copyFileSync(database, `${copy}.part`)
      moveIntoPlace(`${copy}.part`, copy)
    }
  }

  return {
    projectNames,

    /** Brings out what was kept inside while there was no shared folder. */
    shareOlderFiles(): void {
      for (const folder of sharedFolders) {
        const inside = join(dataFolder, folder)
        // Without it each project gets one more snapshot than it needs.
        rmSync(join(inside, basename(statePath)), { force: true })
        for (const entry of filesBelow(inside)) {
          const target = freePath(join(resolveDataPath(folders, folder), entry))
          mkdirSync(dirname(target), { recursive: true })
          moveIntoPlace(join(inside, entry), target)
        }
        rmSync(inside, { recursive: true, force: true })
      }
    },

    createProject(name: string, utm: string, srid: number | null): void {
      const { database } = places(name)
      if (existsSync(database)) throw new MethodError('exists', `a project named "${name}" exists`)
      mkdirSync(projectsFolder, { recursive: true })
      const temporary = `${database}.part`
      removeDatabase(temporary)
      try {
        const created = new DatabaseSync(temporary, { allowExtension: true })
        try {
          loadSpatialite(created)
          created.exec('PRAGMA journal_mode=MEMORY; PRAGMA synchronous=OFF')
          createProjectSchema(created, utm, srid)
        } finally {
          created.close()
        }
        removeSideFiles(database)
        moveIntoPlace(temporary, database)
      } catch (error) {
        removeDatabase(temporary)
        throw error
      }
    },

    /** Moves database, photos and snapshots to another name; `endMove` or `undoMove` must follow. */
    beginMove(from: string, to: string, settings: SettingChanges): MoveJournal {
      const [old, next] = [places(from), places(to)]
      if (!existsSync(old.database)) throw new MethodError('not-found', `Project database not found: ${from}`)
      const moves = planMove(dataFolder, old.database, next.database)
      if (join(dataFolder, moves[0][1]) !== next.database) {
        throw new MethodError('exists', `a project named "${to}" exists`)
      }
      release(old.database)
      closeCleanly(old.database)
      moves.push(...planMove(dataFolder, old.files, next.files))
      moves.push(...planMove(dataFolder, old.snapshots, next.snapshots))
      const journal: MoveJournal = { moves, settings }
      beginMoves(dataFolder, journal)
      return journal
    },
    /** The same for what is kept of a deleted project. */
    beginMoveOfDeleted(from: string, to: string, settings: SettingChanges): MoveJournal {
      const [old, next] = [places(from), places(to)]
      const moves = [
        ...planMove(dataFolder, old.keptFiles, next.keptFiles),
        ...planMove(dataFolder, old.snapshots, next.snapshots),
      ]
      const journal: MoveJournal = { moves, settings }
      beginMoves(dataFolder, journal)
      return journal
    },
    undoMove: (journal: MoveJournal): void => undoMoves(dataFolder, journal),
    endMove(from: string, to: string): void {
      endMoves(dataFolder)
      const { [from]: last, ...others } = readState()
      if (last) writeState({ ...others, [to]: last })
    },

    /** Names under which snapshots or files are kept, of deleted projects and of others. */
    keptNames(): string[] {
      const names = [backupFolder, deletedFolder].flatMap(folderNames)
      return [...new Set(names)]
    },

    /** Deletes the database. Its photos come back with a restored snapshot. */
    removeProject(name: string): void {
      const { database, files, keptFiles } = places(name)
      release(database)
      removeDatabase(database)
      syncFolderSync(projectsFolder)
      moveFiles(files, keptFiles)
    },

    snapshotGroups(): SnapshotGroup[] {
      return folderNames(backupFolder)
        .map((name) => ({
          project: name,
          snapshots: listSnapshots(join(backupFolder, name)),
          databaseExists: existsSync(places(name).database),
        }))
        .filter((group) => group.snapshots.length > 0)
        .sort((a, b) => (a.project.toLowerCase() < b.project.toLowerCase() ? -1 : 1))
    },

    /** A snapshot of the project as it is; none when it has no database. */
    snapshot(name: string): Snapshot | null {
      return existsSync(places(name).database) ? takeSnapshot(name) : null
    },

    /** The whole project as one file for others. */
    exportProject(name: string, to: string): void {
      const { database } = places(name)
      if (!existsSync(database)) throw new MethodError('not-found', `Project database not found: ${name}`)
      copyDatabase(database, resolveDataPath(folders, to))
    },

    /** A snapshot when the newest one no longer shows the project as it is; answers whether it took one. */
    snapshotIfChanged(name: string): boolean {
      const { database, snapshots } = places(name)
      if (!existsSync(database)) return false
      const last = readState()[name]
      const now = databaseStats(database)
      const isUnchanged = last?.size === now.size && last.modified === now.modified
      if (isUnchanged && listSnapshots(snapshots).length > 0) return false
      takeSnapshot(name)
      return true
    },

    /** Puts a snapshot in the place of the project's database, after it has proved sound. */
    restore(name: string, fileName: string): void {
      const project = places(name)
      const source = resolveDataPath(folders, `${userFolder}/Backup/${name}/${fileName}`)
      if (!existsSync(source)) throw new MethodError('not-found', `Backup file is gone: ${fileName}`)
      const temporary = `${project.database}.part`
      try {
        copyFileSync(source, temporary)
        checkSoundness(temporary, fileName)
        release(project.database)
        saveReplaced(project, name, fileName)
        removeSideFiles(project.database)
        moveIntoPlace(temporary, project.database)
      } catch (error) {
        removeDatabase(temporary)
        throw error
      }
      moveFiles(project.keptFiles, project.files)
      remember(name)
    },
  }
}

/** Removes what an earlier run left half-made; to be called before anything writes. */
export function removeLeftovers(folders: DataFolders): void {
  for (const name of ['Projects', 'Backup']) {
    const folder = resolveDataPath(folders, `${userFolder}/${name}`)
    for (const entry of filesBelow(folder)) {
      if (/\.part(-journal)?$/.test(entry)) rmSync(join(folder, entry), { force: true })
    }
  }
}

/** Earlier versions kept the photos of deleted projects among their snapshots. */
export function moveOlderKeptFiles(folders: DataFolders): void {
  const backups = join(folders.own, userFolder, 'Backup')
  for (const name of folderNames(backups)) {
    const older = join(backups, name, 'files')
    applyMoves(folders.own, planMove(folders.own, older, projectPlaces(folders, name).keptFiles))
  }
}

export function hasFilesToShare({ own, shared }: DataFolders): boolean {
  return shared !== undefined && sharedFolders.some((folder) => existsSync(join(own, folder)))
}

/** Paths of all files in a folder and its subfolders, from there; none when it is missing. */
function filesBelow(folder: string): string[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => !entry.isDirectory())
    .map((entry) => relative(folder, join(entry.parentPath, entry.name)))
}

/** The folders that belong to projects. */
function folderNames(folder: string): string[] {
  if (!existsSync(folder)) return []
  return readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isDirectory() && isSafeProjectName(entry.name))
    .map(({ name }) => name)
}

function databaseStats(path: string): { size: number; modified: number } {
  const { size, mtimeMs } = statSync(path)
  return { size, modified: Math.floor(mtimeMs) }
}

/** Opening rolls back what a crash left in the journal, so that the file alone is the whole project. */
function closeCleanly(path: string): void {
  const database = new DatabaseSync(path, { timeout: 5000 })
  try {
    database.exec('PRAGMA journal_mode=DELETE; SELECT count(*) FROM sqlite_schema')
  } finally {
    database.close()
  }
}

function checkSoundness(path: string, fileName: string): void {
  let finding: string
  try {
    closeCleanly(path)
    const database = new DatabaseSync(path, { allowExtension: true, returnArrays: true })
    try {
      finding = String(database.prepare('PRAGMA integrity_check').all().flat()[0])
      if (finding === 'ok') {
        loadSpatialite(database)
        updateProjectSchema(database)
        if (!keepsNewPoints(database)) finding = 'points stored in it would be changed or lost'
      }
    } finally {
      database.close()
    }
  } catch (error) {
    finding = error instanceof Error ? error.message : String(error)
  }
  if (finding !== 'ok') throw new MethodError('failed', `the backup file ${fileName} is damaged: ${finding}`)
}

function removeDatabase(path: string): void {
  rmSync(path, { force: true })
  removeSideFiles(path)
}

/** A journal that outlives its database would be played into the next file of that name. */
function removeSideFiles(path: string): void {
  for (const ending of ['-journal', '-wal', '-shm']) rmSync(`${path}${ending}`, { force: true })
}
