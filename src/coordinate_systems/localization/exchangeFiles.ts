import { failureReason } from '../../app/failureReason.ts'
import { showMessage } from '../../app/messages.ts'
import { readPickedFileAsText } from '../../app/textFiles.ts'
import { tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { pickFile } from '../../platform/fileExchange.ts'
import { ownFolderExportPath } from '../../project/export/exportFiles.ts'

/** The text of a file that the user chooses; undefined when there is none, and the user knows why. */
export async function pickText(accept: string): Promise<string | undefined> {
  let file: File | undefined
  try {
    file = await pickFile(accept)
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`File picker failed: ${reason}`, `انتخابگر فایل با خطا مواجه شد: ${reason}`), {
      kind: 'error',
    })
    return undefined
  }
  try {
    return file && (await readPickedFileAsText(file))
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Could not read file: ${reason}`, `خواندن فایل ممکن نشد: ${reason}`), { kind: 'error' })
    return undefined
  }
}

/** Where an exported file lies; undefined when there is none, and the user knows why. */
export type ExportedPath = Promise<string | undefined>

export async function writeExport(fileName: string, content: string): ExportedPath {
  const path = ownFolderExportPath('localization', fileName)
  try {
    await callEngine('files', 'write', { path, content })
    return path
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Export failed: ${reason}`, `خروجی گرفتن ناموفق بود: ${reason}`), { kind: 'error' })
    return undefined
  }
}
