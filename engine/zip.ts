import { createReadStream } from 'node:fs'
import type { FileHandle } from 'node:fs/promises'
import { stat } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import { Zip, ZipDeflate, ZipPassThrough } from 'fflate'
import type { CallContext } from './api.ts'
import { MethodError } from './errors.ts'
import { replaceFileWith } from './replaceFile.ts'

/** What the archive's 32-bit lengths can express, with room for its own tables. */
const LARGEST_ARCHIVE_BYTES = 4_200_000_000

/** These hardly get smaller, and packing them takes a phone's time. */
const packedEndings = new Set(['.jpg', '.jpeg', '.png', '.webp', '.heic', '.zip', '.gz'])

export interface ZipResult {
  added: number
  /** Names of the files that were gone or could not be read. */
  skipped: string[]
}

/** Packs files into one archive, inside `folder` when given. Files are read and written in pieces. */
export async function zipFiles(
  files: string[],
  target: string,
  folder: string | undefined,
  { progress, signal }: CallContext,
): Promise<ZipResult> {
  const readable: { path: string; size: number; modified: Date }[] = []
  const skipped: string[] = []
  for (const path of files) {
    const found = await stat(path).catch(() => undefined)
    if (found?.isFile()) readable.push({ path, size: found.size, modified: found.mtime })
    else skipped.push(basename(path))
  }
  const totalBytes = readable.reduce((sum, { size }) => sum + size, 0)
  if (totalBytes > LARGEST_ARCHIVE_BYTES)
    throw new MethodError('refused', 'more than 4 GB do not fit into one ZIP file')

  let added = 0
  let doneBytes = 0
  const names = new Set<string>()
  await replaceFileWith(target, async (file) => {
    const archive = archiveInto(file)
    for (const { path, modified } of readable) {
      const stream = createReadStream(path, { highWaterMark: 256 * 1024 })
      let entry: ZipPassThrough | ZipDeflate | undefined
      try {
        for await (const piece of stream) {
          signal.throwIfAborted()
          entry ??= archive.add(entryName(path, folder, names), modified)
          entry.push(piece)
          await archive.written()
          doneBytes += piece.length
          progress({ doneBytes, totalBytes })
        }
      } catch (error) {
        // A file that fails half-way would leave a broken entry; one that cannot be opened is left out.
        if (entry || signal.aborted) throw error
        skipped.push(basename(path))
        continue
      }
      entry ??= archive.add(entryName(path, folder, names), modified)
      entry.push(new Uint8Array(0), true)
      await archive.written()
      added++
    }
    if (added === 0) throw new MethodError('not-found', 'No readable photos to archive.')
    await archive.end()
  })
  return { added, skipped }
}

function archiveInto(file: FileHandle) {
  let pieces: Uint8Array[] = []
  let failure: Error | undefined
  const zip = new Zip((error, piece) => {
    if (error) failure = error
    else pieces.push(piece)
  })
  async function written(): Promise<void> {
    if (failure) throw failure
    const waiting = pieces
    pieces = []
    for (const piece of waiting) await file.writeFile(piece)
  }
  return {
    add(name: string, modified: Date): ZipPassThrough | ZipDeflate {
      const isPacked = packedEndings.has(extname(name).toLowerCase())
      const entry = isPacked ? new ZipPassThrough(name) : new ZipDeflate(name)
      // The format knows no time before 1980.
      entry.mtime = modified.getFullYear() < 1980 ? new Date(1980, 0, 1) : modified
      zip.add(entry)
      return entry
    },
    written,
    async end(): Promise<void> {
      zip.end()
      await written()
    },
  }
}

function entryName(path: string, folder: string | undefined, used: Set<string>): string {
  const ending = extname(path)
  const stem = basename(path, ending)
  let name = `${stem}${ending}`
  for (let number = 2; used.has(name); number++) name = `${stem}(${number})${ending}`
  used.add(name)
  return folder ? `${folder}/${name}` : name
}
