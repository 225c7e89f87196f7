import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { runReceiverCommands } from '../link/commandRunner.ts'
import { integerField, realField } from '../protocols/fields.ts'
import { confirmBasePlace, storedBasePlace } from '../settings/basePlace.ts'
import { currentValue, sandingValue, sandingWord } from './sandingReceiver.ts'

/** Only the receiver knows whether it sends. */
export function isBaseRunning(): boolean {
  const status = currentValue('GNSS.BASE.STATUS')
  return status !== '' && integerField(status) !== 0
}

const placeQuestions = ['GET,GNSS.BASE.START_MODE', 'GET,GNSS.BASE.START_POSITION']

/**
 * A base that was set up at an earlier site still holds the coordinates of that one: the user is asked before it sends
 * them from here.
 */
async function confirmHeldPlace(): Promise<boolean> {
  await runReceiverCommands(placeQuestions, { pauseMs: 100, replyTimeoutMs: 2000 })
  // A receiver that does not tell its way of starting may take them, too.
  if (['SINGLE', 'SMART'].includes(sandingWord('GNSS.BASE.START_MODE'))) return true
  const [lat = 0, lon = 0, alt = 0] = sandingValue('GNSS.BASE.START_POSITION').split('|').map(realField)
  return confirmBasePlace(storedBasePlace(lat, lon, alt))
}

/** Starts or stops the corrections of a base that is set up. */
export async function toggleBaseTransmission(): Promise<void> {
  const starts = !isBaseRunning()
  if (starts && !(await confirmHeldPlace())) return
  const line = starts ? 'SET,GNSS.BASE.START_BASE' : 'SET,GNSS.BASE.STOP_BASE'
  const { lines } = await runReceiverCommands([line, 'GET,GNSS.BASE.STATUS', 'GET,DEVICE.CUR_DATALINK'])
  const { outcome } = lines[0]
  const isSent = outcome === 'accepted' || outcome === 'sent'
  showMessage(isSent ? sentTexts[starts ? 'start' : 'stop'] : failureText(outcome), {
    kind: isSent ? 'info' : 'error',
  })
}

const sentTexts = {
  start: tr('Start sent', 'فرمان شروع فرستاده شد'),
  stop: tr('Stop sent', 'فرمان توقف فرستاده شد'),
}

function failureText(outcome: string): Text {
  return outcome === 'refused'
    ? tr('Refused by the receiver', 'گیرنده نپذیرفت')
    : tr('Could not send the command', 'فرمان فرستاده نشد')
}
