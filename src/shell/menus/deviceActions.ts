/*
 * Asks before sending a disruptive command to the receiver and reports the outcome as a short
 * message. Both exported actions end without sending anything when the question is declined, and
 * otherwise share one helper that runs the command and judges the result.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { runReceiverCommands } from '../../receiver/link/commandRunner.ts'
import { activeDriver } from '../../receiver/link/receiver.ts'

/** Lets the receiver search its RTK solution anew. */
export async function confirmRepositioning(): Promise<void> {
  const agreed = await showConfirmDialog({
    title: tr('Re-Positioning', 'موقعیت‌یابی مجدد'),
    text: tr('Restart Positioning?', 'موقعیت‌یابی مجدد انجام شود؟'),
  })
  if (!agreed) return
  // Read after the question is answered, so the command comes from the driver active at that
  // moment. It may be undefined, which sendAndReport turns into an empty command list.
  const command = activeDriver.value.rtkResetCommand()
  await sendAndReport(
    command,
    tr('Re-Positioning sent', 'فرمان موقعیت‌یابی مجدد ارسال شد'),
    tr('Re-Positioning failed', 'ارسال فرمان موقعیت‌یابی مجدد ناموفق بود'),
  )
}

export async function confirmReboot(): Promise<void> {
  const agreed = await showConfirmDialog({
    title: tr('Reboot receiver', 'راه‌اندازی مجدد گیرنده'),
    text: tr(
      'The receiver will restart and the connection will drop. Any unsaved receiver-side state is lost.\n\nThis command has not been confirmed against a receiver yet.',
      'گیرنده راه‌اندازی مجدد می‌شود و ارتباط قطع خواهد شد. هر تنظیم ذخیره‌نشده‌ای در گیرنده از بین می‌رود.\n\nاین فرمان هنوز روی هیچ گیرنده‌ای تأیید نشده است.',
    ),
  })
  if (!agreed) return
  await sendAndReport(
    'system:reboot',
    tr("'reboot' sent", 'فرمان «reboot» ارسال شد'),
    tr('Send failed', 'ارسال ناموفق بود'),
  )
}

async function sendAndReport(command: string | undefined, sent: Text, failed: Text): Promise<void> {
  const run = await runReceiverCommands(command ? [command] : [])
  // A receiver that restarts is gone before it can answer.
  const leftWithIt = run.ended === 'disconnected' && ['sent', 'no answer'].includes(run.lines[0]?.outcome)
  // A run that ended "disconnected" with "no answer" on its first line counts as success. One that
  // was cut off before it had any line has no outcome to match, so it succeeds only if the run
  // itself is ok.
  const ok = run.ok || leftWithIt
  showMessage(ok ? sent : failed, { kind: ok ? 'success' : 'error' })
}
