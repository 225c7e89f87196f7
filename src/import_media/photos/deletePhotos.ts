/*
 * Removes project photos in two steps: confirmPhotoDeletion only asks and resolves to the answer,
 * while deletePhotos removes without asking, so a caller has to await the first before the second.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import type { ProjectPhoto } from '../../project/photos.ts'
import { photoCountText } from './photoGroups.ts'

export function confirmPhotoDeletion(photos: readonly ProjectPhoto[]): Promise<boolean> {
  // Both languages of the count are taken from one object, so 1 gives "1 photo" and 3 gives "3
  // photos" in the sentence below.
  const count = photoCountText(photos.length)
  return showConfirmDialog({
    title: tr('Delete photo?', 'حذف تصویر؟'),
    text: tr(
      `${count.en} will be permanently removed from the project's photo folder. The points themselves are not affected.`,
      `${count.fa} برای همیشه از پوشهٔ تصاویر پروژه حذف می‌شود. خود نقاط تغییری نمی‌کنند.`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
}

/** Answers how many could not be deleted. */
export async function deletePhotos(photos: readonly ProjectPhoto[]): Promise<number> {
  let failures = 0
  for (const { path, fileName } of photos) {
    try {
      // A falsy answer is turned into an exception, so it's logged and counted just like a
      // rejected call, and the loop goes on to the next photo.
      if (!(await callEngine('files', 'remove', { path }))) throw new Error('the file is gone')
    } catch (error) {
      engineDebugLog(`media: delete failed for ${fileName}: ${errorText(error)}`)
      failures++
    }
  }
  return failures
}
