import { showMessage } from './messages.ts'
import { type Text, tr } from './texts.ts'

/** Copies a text for other apps and says so; browsers may refuse it. */
export async function copyText(text: string, done: Text = tr('Copied', 'کپی شد')): Promise<void> {
  try {
    await navigator.clipboard.writeText(text)
    showMessage(done, { kind: 'success' })
  } catch {
    showMessage(tr('Copying is not possible here', 'کپی کردن در اینجا ممکن نیست'), { kind: 'error' })
  }
}
