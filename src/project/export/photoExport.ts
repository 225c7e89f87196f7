/*
 * Packs project photos into ZIP archives and reports what went in. `exportProjectPhotos` lists the
 * photos of one project after another and hands them to `zipProjectPhotos`, which splits them by
 * size and has the engine write each archive. Counts, bytes and notes are added up on the way
 * back. Unreadable photos and failed archives become notes, so the rest goes on, whereas
 * cancelling while an archive is written ends the whole run.
 */
import { fileTimestampNow } from '../../app/dates.ts'
import { failureReason } from '../../app/failureReason.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { listProjectPhotos, type ProjectPhoto } from '../photos.ts'
import type { ProjectRecord } from '../projectList.ts'
import { stampedExportPath, type WorkControl } from './exportFiles.ts'

export interface PhotoExportResult {
  files: string[]
  photoCount: number
  /**
   * Sum of the listed photo sizes, not the size of the archives.
   */
  totalBytes: number
  notes: Text[]
}

/** A ZIP file holds 4 GB at most. */
const ARCHIVE_BYTES = 4_000_000_000

/** Packs the photos of each project into an archive of its own, or several where they are too many for one. */
export async function exportProjectPhotos(
  projects: readonly ProjectRecord[],
  { signal, onProgress }: WorkControl = {},
): Promise<PhotoExportResult> {
  const result: PhotoExportResult = { files: [], photoCount: 0, totalBytes: 0, notes: [] }
  for (const [index, project] of projects.entries()) {
    const { name } = project
    const { photos, error } = await listProjectPhotos(project)
    if (error || photos.length === 0) {
      const reason = error ?? tr('no photos to export.', 'تصویری برای خروجی گرفتن وجود ندارد.')
      result.notes.push(joinTexts(`${name}: `, reason))
      continue
    }
    // Gives each project an equal share of the bar: half of the second of four projects is (1 +
    // 0.5) / 4 = 0.375.
    const report = (fraction: number) => onProgress?.((index + fraction) / projects.length)
    const { files, photoCount, totalBytes, notes } = await zipProjectPhotos(name, photos, {
      signal,
      onProgress: report,
    })
    result.files.push(...files)
    result.photoCount += photoCount
    result.totalBytes += totalBytes
    result.notes.push(...notes)
  }
  return result
}

/** Packs these photos of a project. */
export async function zipProjectPhotos(
  name: string,
  photos: readonly ProjectPhoto[],
  { signal, onProgress }: WorkControl = {},
): Promise<PhotoExportResult> {
  const result: PhotoExportResult = { files: [], photoCount: 0, totalBytes: 0, notes: [] }
  // Taken once, so that the archives of one run share a stamp and differ only in their number.
  const stamp = fileTimestampNow()
  const archives = inArchives(photos)
  for (const [number, part] of archives.entries()) {
    // The first archive has no number, such as "Site_photos_20240305_090702.zip"; the second ends
    // in "_2.zip".
    const to = stampedExportPath(`${name}_photos`, number === 0 ? '.zip' : `_${number + 1}.zip`, stamp)
    const files = part.map(({ path }) => path)
    try {
      const report = (value: unknown) => {
        const { doneBytes, totalBytes } = value as { doneBytes: number; totalBytes: number }
        // Each archive counts the same, whatever its size.
        onProgress?.((number + doneBytes / totalBytes) / archives.length)
      }
      const { added, skipped } = await callEngine(
        'files',
        'zip',
        { files, to, folder: name },
        { signal, onProgress: report },
      )
      result.files.push(to)
      result.photoCount += added
      // Skipped files are told by name and left out of the sum, in step with `added`.
      result.totalBytes += part
        .filter(({ fileName }) => !skipped.includes(fileName))
        .reduce((sum, { size }) => sum + size, 0)
      for (const fileName of skipped) {
        result.notes.push(joinTexts(`${name}: `, tr('could not be read: ', 'خوانده نشد: '), fileName))
      }
    } catch (failure) {
      // A cancelled call also lands here. It must be thrown on, or it would be noted as a failure
      // and the next archive would be started.
      signal?.throwIfAborted()
      result.notes.push(`${name}: ${failureReason(failure)}`)
    }
  }
  return result
}

function inArchives(photos: readonly ProjectPhoto[]): ProjectPhoto[][] {
  const archives: ProjectPhoto[][] = []
  // Infinity makes the first photo open an archive, and without photos there is none.
  let bytes = Infinity
  for (const photo of photos) {
    // Keeps the order and never goes back to fill a gap: photos of 3, 0.9 and 0.5 GB give one
    // archive of 3.9 GB and one of 0.5 GB. A photo above the limit gets an archive of its own.
    if (bytes + photo.size > ARCHIVE_BYTES) {
      archives.push([])
      bytes = 0
    }
    archives.at(-1)?.push(photo)
    bytes += photo.size
  }
  return archives
}
