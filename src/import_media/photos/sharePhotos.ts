import { engineDebugLog, errorText } from '../../app/log.ts'
import { canShareFiles, downloadFiles, shareFiles } from '../../platform/fileExchange.ts'
import type { ProjectPhoto } from '../../project/photos.ts'

/** Hands photos to another app; a device without a share sheet saves them where it keeps its downloads. */
export async function sharePhotos(photos: readonly ProjectPhoto[], title?: string): Promise<void> {
  if (!canShareFiles()) {
    downloadFiles(photos.map(({ path }) => path))
    return
  }
  try {
    await shareFiles(
      photos.map(({ path }) => ({ path })),
      { title },
    )
  } catch (error) {
    engineDebugLog(`media: share failed: ${errorText(error)}`)
  }
}
