/*
 * Turns two presses of back within a time window into leaving the app. The order is fixed: the
 * receiver is let go first, then the project is backed up and the settings are saved, and then the
 * window is asked to close. A refused question, a failed disconnect or a failed save ends the
 * sequence, and the app stays open. The module variables carry the state from one press to the
 * next.
 */
import { showMessageDialog } from '../../app/dialogs.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { hideMessage, showMessage } from '../../app/messages.ts'
import { saveUnsavedSettings } from '../../app/settings.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { runProjectAutoBackup } from '../../project/projectActions.ts'
import { confirmAndPowerOffReceiver, type DisconnectQuestion } from '../../receiver/link/connectButton.ts'
import { receiverLinkState } from '../../receiver/link/linkState.ts'

const SECOND_PRESS_MS = 2000

/**
 * Minus infinity stands for no earlier press: the difference is then infinite, so the next press
 * counts as a first one even right after the page has loaded, where 0 would make it a second.
 */
let firstPressMs = Number.NEGATIVE_INFINITY
let leaving = false

/** Back on the home screen: the second press within 2 s leaves the app, after a question while connected. */
export async function handleHomeBack(question: DisconnectQuestion): Promise<void> {
  if (leaving) return
  const now = performance.now()
  // Presses at 10000 and 11500 ms differ by 1500 and go on to leave; a second press at 12001
  // counts as a first one again.
  if (now - firstPressMs > SECOND_PRESS_MS) {
    firstPressMs = now
    showMessage(tr('Tap back again to exit', 'برای خروج دوباره دکمه بازگشت را بزنید'), {
      durationMs: SECOND_PRESS_MS,
    })
    return
  }
  // Set before the first await, so that presses during the question or the saving are ignored.
  leaving = true
  hideMessage()
  try {
    if (await letReceiverGo(question)) await closeApp()
  } finally {
    leaving = false
    firstPressMs = Number.NEGATIVE_INFINITY
  }
}

async function letReceiverGo(question: DisconnectQuestion): Promise<boolean> {
  if (receiverLinkState.value !== 'Connected') return true
  try {
    return await confirmAndPowerOffReceiver(question)
  } catch (error) {
    engineDebugLog(`exit disconnect exception: ${errorText(error)}`)
    return false
  }
}

async function closeApp(): Promise<void> {
  const failures = await runProjectAutoBackup()
  const areSettingsSaved = await saveUnsavedSettings()
  if (failures.length > 0 || !areSettingsSaved) {
    await showMessageDialog({
      title: tr('Not everything is saved', 'همه چیز ذخیره نشده است'),
      text: joinTexts(
        failures.length > 0
          ? tr(
              'The points are stored, but the automatic backup failed:\n',
              'نقاط ذخیره شده‌اند، اما پشتیبان‌گیری خودکار ناموفق بود:\n',
            )
          : '',
        ...failures.flatMap((failure) => [failure, '\n']),
        areSettingsSaved ? '' : tr('Some settings could not be saved.', 'برخی تنظیمات ذخیره نشدند.'),
      ),
    })
    return
  }
  // Browsers close only windows that stand for an app; a tab stays open.
  window.close()
  await showMessageDialog({
    title: tr('Orvane can be closed now', 'اکنون می‌توانید Orvane را ببندید'),
    text: tr(
      'Everything is saved. Close this tab, or tap OK to go on working.',
      'همه چیز ذخیره شده است. این زبانه را ببندید یا برای ادامه کار «تأیید» را بزنید.',
    ),
  })
}
