import { randomBytes } from 'node:crypto'
import {
  closeSync,
  cpSync,
  fsyncSync,
  openSync,
  readdirSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs'
import { type FileHandle, open, rename, rm } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'

/** Writes a file under a temporary name and renames it: after a power cut it is the old one or the new one. */
export async function replaceFile(
  path: string,
  content: string | Uint8Array,
  options: { mode?: number } = {},
): Promise<void> {
  await replaceFileWith(path, (file) => file.writeFile(content), options)
}

/** The same for content that is written in pieces. */
export async function replaceFileWith(
  path: string,
  write: (file: FileHandle) => Promise<void>,
  options: { mode?: number } = {},
): Promise<void> {
  const temporary = `${path}.${randomBytes(4).toString('hex')}.part`
  const file = await open(temporary, 'wx', options.mode ?? 0o644)
  try {
    await write(file)
    await file.sync()
    await file.close()
    await rename(temporary, path)
  } catch (error) {
    await file.close().catch(() => undefined)
    await rm(temporary, { force: true })
    throw error
  }
  await syncFolder(dirname(path))
}

/** What a crash left of replacements of this file; it may hold passwords. */
export function removeUnfinished(path: string): void {
  const folder = dirname(path)
  for (const name of readdirSync(folder)) {
    if (name.startsWith(`${basename(path)}.`) && name.endsWith('.part')) rmSync(join(folder, name))
  }
}

/** Makes a rename itself survive a power cut, where the system can sync folders. */
async function syncFolder(folder: string): Promise<void> {
  try {
    const handle = await open(folder, 'r')
    await handle.sync().finally(() => handle.close())
  } catch {
    // Windows cannot open folders; its renames are written through.
  }
}

/** `replaceFile` for a thread that may wait, such as the database's own. */
export function replaceFileSync(path: string, content: string): void {
  const temporary = `${path}.${randomBytes(4).toString('hex')}.part`
  try {
    writeFileSync(temporary, content)
    moveIntoPlace(temporary, path)
  } catch (error) {
    rmSync(temporary, { force: true })
    throw error
  }
}

/** Puts a finished temporary file under its name, replacing what is there; both survive a power cut. */
export function moveIntoPlace(temporary: string, path: string): void {
  syncFile(temporary)
  try {
    renameSync(temporary, path)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error
    // To another file system it goes as a copy, which gets its name when it is whole.
    const copy = `${path}.part`
    cpSync(temporary, copy, { preserveTimestamps: true })
    syncFile(copy)
    renameSync(copy, path)
    rmSync(temporary)
  }
  syncFolderSync(dirname(path))
}

function syncFile(path: string): void {
  const file = openSync(path, 'r+')
  try {
    fsyncSync(file)
  } finally {
    closeSync(file)
  }
}

export function syncFolderSync(folder: string): void {
  try {
    const handle = openSync(folder, 'r')
    try {
      fsyncSync(handle)
    } finally {
      closeSync(handle)
    }
  } catch {
    // As in syncFolder.
  }
}
