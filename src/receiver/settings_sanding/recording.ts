/*
 * Reads what the receiver last told of its recording, and ends that recording on request. No state
 * is kept here: it is put together at each call from the REC values, and counts only while the
 * driver's last report is recent enough. Stopping compares a snapshot from before the command with
 * a report from after the file had time to close, which tells a stop, a restart and a recording
 * that went on apart. In static mode, a recording that goes on leads to the offer to switch to
 * rover mode.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { runReceiverCommands } from '../link/commandRunner.ts'
import { activeDriver } from '../link/receiver.ts'
import { receiverSession } from '../link/sessionSignal.ts'
import { wait } from '../link/wait.ts'
import { normaliseWorkMode } from '../link/workMode.ts'
import { integerField, realField } from '../protocols/fields.ts'
import { ReplyAdapterSic } from '../protocols/sic/sicDriver.ts'
import { sandingValue } from './sandingReceiver.ts'

/** Makes the receiver tell of its recording once a second; each new link begins without. */
export const tellRecordingLine = 'SET,GNSS.PSIC.SICREC,1'

/** What the receiver said before that is no longer true for sure. */
const FRESH_MS = 5000

export interface Recording {
  isActive: boolean
  file: string
  /**
   * Falls when a new file has begun, which stopRecording uses to notice a restart.
   */
  elapsedS: number
  freeMb?: number
}

/** What the receiver tells of its recording; undefined while it tells nothing. */
export function recordingState(sinceMs = performance.now() - FRESH_MS): Recording | undefined {
  // With another driver the state is unknown, not inactive. The default of sinceMs is worked out
  // at each call: a report from 4 s ago still counts, one from 6 s ago gives undefined.
  const driver = activeDriver.value
  if (!(driver instanceof ReplyAdapterSic) || driver.recordingToldMs() < sinceMs) return undefined
  return {
    isActive: sandingValue('REC.ACTIVE') === '1',
    file: sandingValue('REC.FILE'),
    elapsedS: integerField(sandingValue('REC.ELAPSED')) ?? 0,
    freeMb: realField(sandingValue('REC.FREE_MB')),
  }
}

/** Closing a file takes the receiver about a second. */
const CLOSING_MS = 1200

/** Ends the recording, and says what the receiver made of it. */
export async function stopRecording(): Promise<void> {
  // Has to be read before the command goes out, as later reports replace the same values.
  const before = recordingState()
  const { lines } = await runReceiverCommands(['SET,DEVICE.RECORD.STOP_RECORD'])
  const { outcome } = lines[0]
  if (outcome === 'refused') return showFailure(tr('Refused by the receiver', 'گیرنده نپذیرفت'))
  if (outcome === 'not sent') return showFailure(tr('Could not send the command', 'فرمان فرستاده نشد'))
  // Fixed before the wait, so that a report made while the file is still closing does not count as
  // the result.
  const closedMs = performance.now() + CLOSING_MS
  await wait(CLOSING_MS, receiverSession())
  // Looks again up to six times and stops at the first report that is new enough: 1200 + 6 × 500 =
  // 4200 ms of waiting at most.
  for (let tries = 0; tries < 6 && !recordingState(closedMs); tries++) await wait(500, receiverSession())
  const after = recordingState(closedMs)
  if (!after) {
    return showFailure(
      tr(
        'The receiver does not tell whether it still records',
        'گیرنده نمی‌گوید که هنوز در حال ثبت است یا نه',
      ),
    )
  }
  if (!after.isActive) {
    return showMessage(tr('Recording stopped', 'ثبت متوقف شد'), { kind: 'success' })
  }
  // Another file name, or a time that went back from 40 to 2 s, means that the old file was
  // closed. Without a snapshot the names differ, so it counts as new and `before.elapsedS` is not
  // read.
  const isNew = after.file !== before?.file || after.elapsedS < before.elapsedS
  // The offer below is to leave static mode, so in another mode there is just the message.
  if (normaliseWorkMode(sandingValue('DEVICE.CUR_SYSMODE')) !== 'STATIC') {
    return showFailure(isNew ? restartedTitle : stillTitle)
  }
  if (!(await confirmRover(isNew))) return
  const { ok, problem } = await runReceiverCommands([
    'SET,DEVICE.CUR_SYSMODE,ROVER',
    'GET,DEVICE.CUR_SYSMODE',
  ])
  if (!ok && problem) showFailure(problem)
}

function showFailure(text: Text): void {
  showMessage(text, { kind: 'error' })
}

const restartedTitle = tr('Recording restarted', 'ثبت دوباره شروع شد')
const stillTitle = tr('Still recording', 'هنوز در حال ثبت')

function confirmRover(isNew: boolean): Promise<boolean> {
  return showConfirmDialog({
    title: isNew ? restartedTitle : stillTitle,
    text: isNew
      ? tr(
          'The file closed, but Auto Record is on so the receiver immediately began a new one.\n\nTo end the session, either turn Auto Record off and stop again, or leave static mode. Switch back to Rover now?',
          'فایل بسته شد، اما چون ثبت خودکار روشن است گیرنده بلافاصله فایل جدیدی شروع کرد.\n\nبرای پایان دادن، ثبت خودکار را خاموش کنید و دوباره متوقف کنید، یا از حالت استاتیک خارج شوید. اکنون به حالت روور برگردد؟',
        )
      : tr(
          'The receiver did not stop on STOP_RECORD.\n\nLeaving static mode is the reliable way to close the file. Switch back to Rover now?',
          'گیرنده با فرمان توقف، ثبت را متوقف نکرد.\n\nخروج از حالت استاتیک راه مطمئن بستن فایل است. اکنون به حالت روور برگردد؟',
        ),
    confirm: tr('Switch to Rover', 'رفتن به حالت روور'),
  })
}
