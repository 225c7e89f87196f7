import { showMessage } from '../app/messages.ts'
import { tr } from '../app/texts.ts'

/** Letters that vanish without a word look like a broken keyboard. */
export function tellDroppedLetters(typed: string, accepted: string): void {
  if (accepted.length >= typed.trim().length) return
  showMessage(
    tr('Only a–z, 0–9, _ and - can be typed here', 'اینجا فقط حروف انگلیسی، رقم، _ و - نوشته می‌شود'),
    { atTop: true },
  )
}
