import { engineDebugLog, errorText } from '../app/log.ts'
import { runInWorker } from '../app/workers.ts'
import { callEngine } from '../platform/engine.ts'
import { dataFileAddress } from '../platform/fileExchange.ts'
import { photoThumbnailsDirectory } from './folders.ts'

/**
 * Small copies of photos: a list of whole ones would stand still for a second with each row. A copy is made when its
 * photo is filed, else when it is first seen. It is named after the photo's name and size, so no other photo gets it.
 */

export interface PhotoFile {
  path: string
  fileName: string
  size: number
}

function thumbnailPath(projectName: string, { fileName, size }: PhotoFile): string {
  return `${photoThumbnailsDirectory(projectName)}/${fileName}.${size}.jpg`
}

/** Paths of the copies that are known to be there. */
const present = new Set<string>()

/** Learns which copies a project has, and deletes those whose photo is gone. */
export async function syncPhotoThumbnails(projectName: string, photos: readonly PhotoFile[]): Promise<void> {
  const folder = photoThumbnailsDirectory(projectName)
  const wanted = new Set(photos.map((photo) => thumbnailPath(projectName, photo)))
  try {
    for (const { name } of await callEngine('files', 'list', { folder })) {
      const path = `${folder}/${name}`
      if (wanted.has(path)) present.add(path)
      else {
        present.delete(path)
        await callEngine('files', 'remove', { path })
      }
    }
  } catch (error) {
    engineDebugLog(`media: small copies not listed: ${errorText(error)}`)
  }
}

interface Request {
  projectName: string
  photo: PhotoFile
  answer?: (address: string) => void
}

/** In their order, and one at a time: a photo takes 50 MB while it is read. */
const requests: Request[] = []
let isWorking = false

/** Has the copy of a new photo made. */
export function preparePhotoThumbnail(projectName: string, photo: PhotoFile): void {
  requests.push({ projectName, photo })
  void makeThumbnails()
}

/** The address of a photo's small copy when it is there. */
export function presentThumbnailAddress(projectName: string, photo: PhotoFile): string | undefined {
  const path = thumbnailPath(projectName, photo)
  return present.has(path) ? dataFileAddress(path) : undefined
}

/** Has a small copy made, and answers its address, or that of the photo where none can be made; unless aborted. */
export function requestThumbnailAddress(
  projectName: string,
  photo: PhotoFile,
  signal: AbortSignal,
): Promise<string> {
  return new Promise((resolve) => {
    const answer = (address: string) => {
      if (!signal.aborted) resolve(address)
    }
    const request = { projectName, photo, answer }
    requests.push(request)
    signal.addEventListener('abort', () => {
      const place = requests.indexOf(request)
      if (place >= 0) requests.splice(place, 1)
    })
    void makeThumbnails()
  })
}

async function makeThumbnails(): Promise<void> {
  if (isWorking) return
  isWorking = true
  for (let request = requests.shift(); request; request = requests.shift()) {
    const { projectName, photo, answer } = request
    try {
      answer?.(dataFileAddress(await makeThumbnail(projectName, photo)))
    } catch (error) {
      engineDebugLog(`media: no small copy of ${photo.fileName}: ${errorText(error)}`)
      answer?.(dataFileAddress(photo.path))
    }
  }
  isWorking = false
}

async function makeThumbnail(projectName: string, photo: PhotoFile): Promise<string> {
  const path = thumbnailPath(projectName, photo)
  if (present.has(path)) return path
  const worker = new Worker(new URL('./photoThumbnail.worker.ts', import.meta.url), { type: 'module' })
  const copy = await runInWorker<string, Blob>(worker, dataFileAddress(photo.path))
  await callEngine('files', 'write', { path, content: new Uint8Array(await copy.arrayBuffer()) })
  present.add(path)
  return path
}
