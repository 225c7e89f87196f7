import { showMessage } from '../app/messages.ts'
import { toAsciiNumberText, withDigitsLike } from '../app/numbers.ts'
import { tr } from '../app/texts.ts'

/**
 * What a name becomes when it is typed on: of new letters only the allowed ones are taken, and digits in the kind
 * that the name has. What it had before, from a list or an import, stays.
 */
export function acceptTypedName(text: string, before: string, allowed = /[\w-]/): string {
  const accepted = [...text]
    .map((char) => {
      if (before.includes(char)) return char
      const plain = toAsciiNumberText(char)
      return allowed.test(plain) ? withDigitsLike(before, plain) : ''
    })
    .join('')
  // Letters that vanish without a word look like a broken keyboard.
  if (accepted.length < text.trim().length) {
    showMessage(
      tr('Only a–z, 0–9, _ and - can be typed here', 'اینجا فقط حروف انگلیسی، رقم، _ و - نوشته می‌شود'),
      { atTop: true },
    )
  }
  return accepted
}
