import { fileTimestampNow } from '../../app/dates.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { callEngine, EngineError } from '../../platform/engine.ts'
import { projectPhotosDirectory } from '../../project/folders.ts'
import { photoPointName } from '../../project/photos.ts'
import { preparePhotoThumbnail } from '../../project/photoThumbnails.ts'

/**
 * Files a photo in a project under the name of its point or record, and answers the file's name. Throws with the
 * reason. A photo that is there already is never replaced.
 */
export async function filePhoto(
  projectName: string,
  recordName: string,
  photo: Blob,
  { time = new Date(), number }: { time?: Date; number?: number } = {},
): Promise<string> {
  const stem = `${photoPointName(recordName)}_${fileTimestampNow(time)}`
  const content = new Uint8Array(await photo.arrayBuffer())
  for (let place = number; ; place = (place ?? 1) + 1) {
    const fileName = place === undefined ? `${stem}.jpg` : `${stem}_${place}.jpg`
    const path = `${projectPhotosDirectory(projectName)}/${fileName}`
    try {
      await callEngine('files', 'write', { path, content, mayReplace: false })
      preparePhotoThumbnail(projectName, { path, fileName, size: content.length })
      return fileName
    } catch (error) {
      // The same error comes when a file stands where the folder should be.
      const isTaken = error instanceof EngineError && error.kind === 'exists'
      if (!isTaken || !(await callEngine('files', 'stat', { path }))) throw error
    }
  }
}

/** Files the photos of a point, numbered when there are several; answers those that could not be filed. */
export async function filePointPhotos(
  projectName: string,
  pointName: string,
  photos: readonly Blob[],
): Promise<Blob[]> {
  const time = new Date()
  for (const [index, photo] of photos.entries()) {
    try {
      const number = photos.length > 1 ? index + 1 : undefined
      await filePhoto(projectName, pointName, photo, { time, number })
    } catch (error) {
      engineDebugLog(`point photo: filing failed: ${errorText(error)}`)
      return photos.slice(index)
    }
  }
  return []
}
