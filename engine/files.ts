/*
 * Gives the app its file operations on the data folder. The methods turn each path they are given
 * into a full one through `at`, so `resolveDataPath` can refuse it before the disk is changed at
 * that place. Those that create something make the parent folders first. `entryOf` serves listing,
 * `stat`, removal and the check for taken names; nothing is remembered between calls.
 */
import { copyFile, mkdir, open, readdir, readFile, rename, rm, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { CallContext } from './api.ts'
import { MethodError } from './errors.ts'
import { type DataFolders, resolveDataPath } from './paths.ts'
import { replaceFile } from './replaceFile.ts'
import { type ZipResult, zipFiles } from './zip.ts'

/** Paths are relative to the data folder, with "/" between their parts. */
export interface FilesMethods {
  list(args: { folder: string }): Promise<FileEntry[]>
  read(args: { path: string }): Promise<Uint8Array>
  /** Writes the whole file; a reader sees the old content or the new one. */
  write(args: { path: string; content: Uint8Array | string; mayReplace?: boolean }): Promise<void>
  append(args: { path: string; content: Uint8Array | string }): Promise<void>
  makeFolder(args: { folder: string }): Promise<void>
  /** Refuses to replace something that is there, unless told so. */
  rename(args: { from: string; to: string; mayReplace?: boolean }): Promise<void>
  copy(args: { from: string; to: string }): Promise<void>
  /** Removes a file or a folder with its content; answers false when there was none. */
  remove(args: { path: string }): Promise<boolean>
  stat(args: { path: string }): Promise<FileEntry | null>
  /** Where people find a file or folder on the device. */
  locate(args: { path: string }): string
  /** Packs files into a ZIP archive, inside `folder` when given; tells `{ doneBytes, totalBytes }` on the way. */
  zip(args: { files: string[]; to: string; folder?: string }, context?: CallContext): Promise<ZipResult>
}

export interface FileEntry {
  name: string
  isFolder: boolean
  /**
   * In bytes; for a folder it is what the system reports for the folder itself, not the sum of its
   * content.
   */
  size: number
  modifiedMs: number
}

export function openFiles(folders: DataFolders): FilesMethods {
  const at = (path: string) => resolveDataPath(folders, path)

  async function entryOf(path: string, name: string): Promise<FileEntry | null> {
    // ENOTDIR comes when a parent in the path is a plain file, as in "log/a.txt/b"; that counts as
    // absent too. Other errors go on to the caller.
    const found = await stat(path).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return null
      throw error
    })
    return (
      found && {
        name,
        isFolder: found.isDirectory(),
        size: found.size,
        modifiedMs: Math.floor(found.mtimeMs),
      }
    )
  }

  async function refuseExisting(path: string): Promise<void> {
    if (await entryOf(path, '')) throw new MethodError('exists', 'there is already a file of this name')
  }

  return {
    async list({ folder }) {
      const full = at(folder)
      const names = await readdir(full).catch((error: NodeJS.ErrnoException) => {
        if (error.code === 'ENOENT') return []
        throw error
      })
      // Names ending in ".part" are left out, since `copy` fills such a file first. An entry that
      // vanishes after `readdir` yields null and is filtered out below.
      const entries = await Promise.all(
        names.filter((name) => !name.endsWith('.part')).map((name) => entryOf(join(full, name), name)),
      )
      return entries.filter((entry) => entry !== null)
    },
    read: ({ path }) => readFile(at(path)),
    async write({ path, content, mayReplace = true }) {
      const full = at(path)
      await mkdir(dirname(full), { recursive: true })
      if (!mayReplace) await refuseExisting(full)
      await replaceFile(full, content)
    },
    async append({ path, content }) {
      const full = at(path)
      await mkdir(dirname(full), { recursive: true })
      const file = await open(full, 'a')
      try {
        await file.appendFile(content)
        // The promise resolves only once the system has been told to put the appended data on the
        // disk.
        await file.datasync()
      } finally {
        await file.close()
      }
    },
    async makeFolder({ folder }) {
      await mkdir(at(folder), { recursive: true })
    },
    async rename({ from, to, mayReplace = false }) {
      const source = at(from)
      const target = at(to)
      // Where the system ignores case, renaming "Site.txt" to "site.txt" would find the source
      // itself at the target and be refused, so the check is skipped. Identical paths don't count
      // as `same`.
      const same = source !== target && source.toLowerCase() === target.toLowerCase()
      if (!same && !mayReplace) await refuseExisting(target)
      await mkdir(dirname(target), { recursive: true })
      await rename(source, target)
    },
    async copy({ from, to }) {
      const target = at(to)
      await mkdir(dirname(target), { recursive: true })
      await refuseExisting(target)
      // The final name appears only after the whole content has been copied.
      await copyFile(at(from), `${target}.part`)
      await rename(`${target}.part`, target)
    },
    async remove({ path }) {
      const full = at(path)
      // Without `force`, `rm` throws on a missing path, so absence is answered here.
      if (!(await entryOf(full, ''))) return false
      await rm(full, { recursive: true })
      return true
    },
    async stat({ path }) {
      // Without a slash `lastIndexOf` gives -1, so the slice starts at 0 and "log" stays whole.
      return entryOf(at(path), path.slice(path.lastIndexOf('/') + 1))
    },
    locate: ({ path }) => at(path),
    async zip({ files, to, folder }, context = { progress() {}, signal: new AbortController().signal }) {
      const target = at(to)
      await mkdir(dirname(target), { recursive: true })
      // All sources are resolved before packing starts, so one refused path means no archive is
      // begun.
      return zipFiles(files.map(at), target, folder, context)
    },
  }
}
