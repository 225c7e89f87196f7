import { showConfirmDialog } from './dialogs.ts'
import { tr } from './texts.ts'

/** Before a page with changes is left that were not saved; true when they may go. */
export function confirmDiscard(): Promise<boolean> {
  return showConfirmDialog({
    title: tr('Discard your changes?', 'تغییرات کنار گذاشته شود؟'),
    text: tr('They are not saved yet.', 'تغییرات هنوز ذخیره نشده است.'),
    confirm: tr('Discard', 'کنار گذاشتن'),
    cancel: tr('Stay', 'ماندن'),
    danger: true,
  })
}
