import { showMessage } from '../../app/messages.ts'
import { unsavedSettings } from '../../app/settings.ts'
import { joinTexts, type Text, type TextPair, tr } from '../../app/texts.ts'
import { siteCalibrationLibrary } from '../../geodesy/siteCalibrationLibrary.ts'

/** Those of the texts that there are, below each other. */
export function joinLines(texts: (Text | undefined)[], separator = '\n'): TextPair {
  return joinTexts(
    ...texts
      .filter((text) => text !== undefined)
      .flatMap((text, index) => (index > 0 ? [separator, text] : [text])),
  )
}

/**
 * Says that a change is done, and what became of the points that were entered in grid coordinates. With a full
 * storage the change waits to be written, and the app's own notice says so.
 */
export function tellDone(text?: Text): void {
  if (unsavedSettings.value > 0) return
  const count = siteCalibrationLibrary.replacedPointCount
  if (count === undefined) {
    const failure = tr(
      'The points that were entered with N/E/H could not be moved to their new places',
      'نقاطی که با N/E/H وارد شده‌اند به محل جدید خود منتقل نشدند',
    )
    showMessage(joinLines([text, failure]), { kind: 'error' })
    return
  }
  const replaced =
    count > 0
      ? tr(
          `${count} entered point(s) kept their N/E/H and were re-placed`,
          `${count} نقطه واردشده مختصات N/E/H خود را حفظ کردند و جابه‌جا شدند`,
        )
      : undefined
  if (text || replaced) showMessage(joinLines([text, replaced]), { kind: 'success' })
}
