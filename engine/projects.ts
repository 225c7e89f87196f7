import type { EngineErrorKind } from './api.ts'
import type { Databases } from './database.ts'
import { errorKindOf } from './errors.ts'
import { completeMoves, endMoves } from './moves.ts'
import type { DataFolders } from './paths.ts'
import { hasFilesToShare, moveOlderKeptFiles, removeLeftovers, type SnapshotGroup } from './projectFiles.ts'
import type { SettingChanges, Settings } from './settings.ts'
import type { Snapshot } from './snapshots.ts'

/** Whole projects: each is a database of its name, a folder with its photos and a folder with its snapshots. */
export interface ProjectsMethods {
  /** Names of the projects that have a database, in plain text order. */
  list(): Promise<string[]>
  /** `utm` is the zone's short label (empty for none), `srid` its EPSG code. */
  create(args: { name: string; utm: string; srid: number | null }): Promise<void>
  /** Moves everything of a project and writes the settings that name it, as one step: all of it or nothing. */
  rename(args: { from: string; to: string; settings: SettingChanges }): Promise<void>
  /** The same for what is kept of a deleted project: its snapshots and photos. */
  renameDeleted(args: { from: string; to: string; settings: SettingChanges }): Promise<void>
  /** Names under which snapshots or photos are kept, also those of deleted projects. */
  keptNames(): Promise<string[]>
  /** Deletes the database; snapshots and photos are kept. */
  remove(args: { name: string }): Promise<void>
  /** Copies the database to a path such as "Download/Orvane/exports/Site.sqlite". */
  exportDatabase(args: { name: string; to: string }): Promise<void>
  snapshots(): Promise<SnapshotGroup[]>
  snapshot(args: { name: string }): Promise<Snapshot | null>
  restore(args: { name: string; fileName: string }): Promise<void>
  /** Snapshots of all projects that changed since their last one, when the user wants them; answers what failed. */
  autoBackup(): Promise<BackupFailure[]>
}

export interface BackupFailure {
  project: string
  kind: EngineErrorKind
  message: string
}

interface Surroundings {
  databases: Databases
  settings: Settings
  log(text: string): void
}

export function openProjects(
  folders: DataFolders,
  { databases, settings, log }: Surroundings,
): ProjectsMethods {
  const { files } = databases
  let backup: Promise<BackupFailure[]> | undefined

  finishInterruptedRename()
  removeLeftovers(folders)
  try {
    moveOlderKeptFiles(folders)
  } catch (error) {
    log(`photos of deleted projects not moved: ${error}`)
  }
  if (hasFilesToShare(folders)) {
    files('shareOlderFiles').catch((error) =>
      log(`backups and exports not moved to the shared folder: ${error}`),
    )
  }

  /** Before the page reads its settings: `write` changes them in memory at once. */
  function finishInterruptedRename(): void {
    try {
      const journal = completeMoves(folders.own)
      if (!journal) return
      settings.write({ changes: journal.settings }).then(
        () => endMoves(folders.own),
        (error) => log(`projects: settings of a finished rename not saved: ${error}`),
      )
    } catch (error) {
      log(`projects: interrupted rename not finished: ${error}`)
    }
  }

  async function backUpChanged(): Promise<BackupFailure[]> {
    const done: string[] = []
    const failures: BackupFailure[] = []
    for (const name of await files('projectNames')) {
      try {
        if (await files('snapshotIfChanged', name)) done.push(name)
      } catch (error) {
        log(`backup of "${name}" failed: ${error}`)
        const message = error instanceof Error ? error.message : String(error)
        failures.push({ project: name, kind: errorKindOf(error), message })
      }
    }
    log(done.length > 0 ? `auto backup: ${done.join(', ')}` : 'auto backup: no modified projects')
    return failures
  }

  async function move(
    begin: 'beginMove' | 'beginMoveOfDeleted',
    { from, to, settings: changes }: { from: string; to: string; settings: SettingChanges },
  ): Promise<void> {
    const journal = await files(begin, from, to, changes)
    const before = Object.fromEntries(Object.keys(changes).map((key) => [key, settings.get(key) ?? null]))
    try {
      await settings.write({ changes })
    } catch (error) {
      await files('undoMove', journal)
      // The refused values would go out with the next change.
      settings.write({ changes: before }).catch(() => undefined)
      throw error
    }
    await files('endMove', from, to)
  }

  return {
    list: () => files('projectNames'),
    create: ({ name, utm, srid }) => files('createProject', name, utm, srid),
    rename: (args) => move('beginMove', args),
    renameDeleted: (args) => move('beginMoveOfDeleted', args),
    keptNames: () => files('keptNames'),
    remove: ({ name }) => files('removeProject', name),
    exportDatabase: ({ name, to }) => files('exportProject', name, to),
    snapshots: () => files('snapshotGroups'),
    snapshot: ({ name }) => files('snapshot', name),
    restore: ({ name, fileName }) => files('restore', name, fileName),
    async autoBackup() {
      if (settings.get('auto_backup_projects')?.value !== true) return []
      backup ??= backUpChanged().finally(() => {
        backup = undefined
      })
      return backup
    },
  }
}
