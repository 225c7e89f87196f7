import type { Databases } from './database.ts'
import { errorKindOf } from './errors.ts'
import { completeMoves, endMoves } from './moves.ts'
import type { Snapshot, SnapshotGroup } from './projectFiles.ts'
import type { SettingChanges, SettingsMethods } from './settings.ts'

/** Whole projects: each is a database of its name, a folder with its photos and a folder with its snapshots. */
export interface ProjectsMethods {
  /** Names of the projects that have a database, in plain text order. */
  list(): Promise<string[]>
  /** `utm` is the zone's short label (empty for none), `srid` its EPSG code. */
  create(args: { name: string; utm: string; srid: number | null }): Promise<void>
  /** Moves everything of a project and writes the settings that name it, as one step: all of it or nothing. */
  rename(args: { from: string; to: string; settings: SettingChanges }): Promise<void>
  /** Deletes the database; photos are kept beside the snapshots. */
  remove(args: { name: string }): Promise<void>
  snapshots(): Promise<SnapshotGroup[]>
  snapshot(args: { name: string }): Promise<Snapshot | null>
  restore(args: { name: string; fileName: string }): Promise<void>
  /** Snapshots of all projects that changed since their last one, when the user wants them. */
  autoBackup(): Promise<void>
}

interface Surroundings {
  databases: Databases
  settings: SettingsMethods & { isOn(key: string): boolean }
  log(text: string): void
}

export function openProjects(
  dataFolder: string,
  { databases, settings, log }: Surroundings,
): ProjectsMethods & { close(): Promise<void> } {
  const { files } = databases
  let backup: Promise<void> | undefined

  finishInterruptedRename()
  const cleaned = files('removeLeftovers').catch((error) => log(`projects: clean-up failed: ${error}`))

  /** Before the page reads its settings: `write` changes them in memory at once. */
  function finishInterruptedRename(): void {
    try {
      const journal = completeMoves(dataFolder)
      if (!journal) return
      settings.write({ changes: journal.settings }).then(
        () => endMoves(dataFolder),
        (error) => log(`projects: settings of a finished rename not saved: ${error}`),
      )
    } catch (error) {
      log(`projects: interrupted rename not finished: ${error}`)
    }
  }

  async function backUpChanged(): Promise<void> {
    const done: string[] = []
    try {
      for (const name of await files('projectNames')) {
        try {
          if (await files('snapshotIfChanged', name)) done.push(name)
        } catch (error) {
          log(`backup of "${name}" failed: ${error}`)
        }
      }
      log(done.length > 0 ? `auto backup: ${done.join(', ')}` : 'auto backup: no modified projects')
    } catch (error) {
      log(`auto backup failed: ${error}`)
    }
  }

  return {
    list: () => files('projectNames'),
    create: ({ name, utm, srid }) => files('createProject', name, utm, srid),
    async rename({ from, to, settings: changes }) {
      const journal = await files('beginMove', from, to, changes)
      try {
        await settings.write({ changes })
      } catch (error) {
        await files('undoMove', journal)
        throw error
      }
      await files('endMove', from, to)
    },
    remove: ({ name }) => files('removeProject', name),
    snapshots: () => files('snapshotGroups'),
    snapshot: ({ name }) => files('snapshot', name),
    restore: ({ name, fileName }) => files('restore', name, fileName),
    async autoBackup() {
      if (!settings.isOn('auto_backup_projects')) return
      backup ??= backUpChanged().finally(() => {
        backup = undefined
      })
      await backup
    },
    async close() {
      await cleaned
      await backup
    },
  }
}
