/*
 * Asks how a code is to be read and answers its text. The camera way leaves the work to the
 * `codeScan` screen; the picture way lets a file be picked and searches it here, under a progress
 * display that can abort it. Failures of the picture way are told to the user here, so a caller
 * sees just a text or undefined.
 */
import { runWithProgress, showOptionPickerSheet } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen } from '../../app/navigation.ts'
import { tr } from '../../app/texts.ts'
import { pickFile } from '../../platform/fileExchange.ts'
import { CodeReader, pixelsOf } from './codeReader.ts'

export const scanCodeLabel = tr('Scan QR', 'اسکن QR')

/** Reads a QR code or barcode with the camera or out of a picture; undefined when there is none. */
export async function askCode(): Promise<string | undefined> {
  const way = await showOptionPickerSheet({
    title: scanCodeLabel,
    options: [
      {
        value: 'camera',
        label: tr('Scan with camera', 'اسکن با دوربین'),
        note: tr('Point the camera at the QR code', 'دوربین را به سمت کد QR بگیرید'),
      },
      {
        value: 'picture',
        label: tr('Choose an image', 'انتخاب تصویر'),
        note: tr('Read the QR code from a photo or screenshot', 'خواندن کد QR از یک عکس یا اسکرین‌شات'),
      },
    ],
  })
  if (way === 'camera') return openScreen('codeScan')
  return way === 'picture' ? codeOfPickedPicture() : undefined
}

/**
 * Undefined has four causes: nothing picked, no code found, aborted, or failed. The user is told
 * of the second and the last.
 */
async function codeOfPickedPicture(): Promise<string | undefined> {
  const file = await pickFile('image/*')
  if (!file) return undefined
  try {
    const text = await runWithProgress(scanCodeLabel, (_report, signal) => codeOfPicture(file, signal))
    if (text === undefined) {
      showMessage(tr('No QR code found in that image', 'در این تصویر کد QR پیدا نشد'), { kind: 'error' })
    }
    return text
  } catch (error) {
    // `throwIfAborted` throws this when the search is cancelled, which is no error to report.
    if ((error as Error).name === 'AbortError') return undefined
    engineDebugLog(`QR image: read failed: ${errorText(error)}`)
    const reason = failureReason(error)
    showMessage(tr(`Could not read that image: ${reason}`, `تصویر خوانده نشد: ${reason}`), { kind: 'error' })
  }
}

/** Some codes are found only where the picture's noise is gone, in a smaller one. */
const sizesPx = [1600, 800]

/**
 * A 4000 by 3000 photo is searched at 1600 by 1200 and, if that finds nothing, at 800 by 600. The
 * bitmap is passed twice because it is both the source and the holder of its width and height.
 */
async function codeOfPicture(file: Blob, signal: AbortSignal): Promise<string | undefined> {
  const picture = await createImageBitmap(file)
  const reader = new CodeReader()
  try {
    for (const sizePx of sizesPx) {
      // An abort is noticed here between two sizes; a read that has begun is not interrupted by
      // it.
      signal.throwIfAborted()
      const text = await reader.read(pixelsOf(picture, picture, sizePx))
      if (text !== undefined) return text
    }
  } finally {
    reader.close()
    picture.close()
  }
}
