/*
 * Connects the recorder, which knows only its host interface, with the app: epochs are pushed into
 * it, and its host answers from the live position, the tolerance settings and the point store. An
 * epoch passes the tilt and tolerance checks before it is stored under the current name and code.
 * A failed store is reported to the user and then ends the run. The screens start, pause and leave
 * a run through the functions here or through the recorder itself.
 */
import { showConfirmDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { settingGet } from '../../app/settings.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { equalNameNote, storeFailureText, storeMeasuredPoint } from '../../project/pointStore.ts'
import { epochs, livePosition, type PositionEpoch } from '../../receiver/link/epochs.ts'
import { positiveSetting } from '../measurementSettings.ts'
import { currentPointCode, currentPointName } from '../nextPoint.ts'
import { buildPointQualityRecord } from '../pointRecord.ts'
import { giveFeedback } from '../surveySounds.ts'
import { isOfMark } from '../tilt/tiltObstacle.ts'
import { buildSurveyToleranceGates, failingGates } from '../toleranceGates.ts'
import { AutoRecorder, type AutoRunPlan } from './autoRecorder.ts'

/** The app's one automatic recording; the screen that started it ends it when it closes. */
export const autoRecorder = new AutoRecorder({
  // A monotonic clock: setting the device's time does not make the progress jump.
  now: () => performance.now(),
  hasPosition: () => livePosition.value !== undefined,
  obstacle,
  store: storeAutoPoint,
})
// Nothing waits for the promise; the recorder itself drops epochs that come while a point is still
// being stored.
epochs.listen((epoch) => void autoRecorder.epoch(epoch))
// When the position is lost there may be no further epoch to show it, so the recorder is told to
// look for itself.
livePosition.addListener(() => autoRecorder.checkPosition())

/** What the measure button does in the auto mode. */
export function startOrToggleAutoRecord(): void {
  // The settings are read only when a run begins; resuming a paused run keeps its old plan.
  if (autoRecorder.run.value.phase === 'idle') autoRecorder.start(readAutoRunPlan())
  else autoRecorder.toggle()
}

/**
 * Any trigger setting other than 'distance', also a missing one, means time.
 */
function readAutoRunPlan(): AutoRunPlan {
  return {
    trigger: settingGet('ps_auto_trigger', 'text') === 'distance' ? 'distance' : 'time',
    step: positiveSetting('ps_auto_step', 1),
  }
}

const tiltSolution = tr('a valid tilt solution', 'راه‌حل معتبر شیب‌سنج')

/**
 * The tilt is checked first, so its text hides failing tolerances until it is valid. A falsy
 * answer of the gates becomes undefined, which the recorder takes as leave to store.
 */
function obstacle(epoch: PositionEpoch): Text | undefined {
  if (!isOfMark(epoch)) return tiltSolution
  return failingGates(buildSurveyToleranceGates('auto')) || undefined
}

async function storeAutoPoint(epoch: PositionEpoch): Promise<boolean> {
  // Both are read before the first await, so the point gets the name and code that held when its
  // epoch was taken.
  const [name, code] = [currentPointName.value, currentPointCode.value]
  const result = await storeMeasuredPoint(buildPointQualityRecord({ ...epoch, name, code, type: 'AUTO' }))
  if (result.kind === 'stored') {
    giveFeedback('success')
    const { entry } = result
    // A message appears only with such a note; an ordinary point is announced by the feedback
    // alone.
    const note = equalNameNote(entry)
    const stored = tr(`Point ${entry.name} stored`, `نقطه ${entry.name} ذخیره شد`)
    if (note) showMessage(joinTexts(stored, note), { atTop: true })
    return true
  }
  giveFeedback('warning')
  showMessage(storeFailureText(result), { kind: 'error', atTop: true, durationMs: 8000 })
  return false
}

/** Asks before a running recording is ended; true when there is none any more. */
export async function confirmLeaveWhileAutoRunning(): Promise<boolean> {
  // The run goes on while the question is open, so the count in it is the one from when it was
  // asked.
  const { phase, count } = autoRecorder.run.value
  if (phase === 'idle') return true
  const stop = await showConfirmDialog({
    title: tr('Auto point is running', 'برداشت خودکار در حال اجراست'),
    text: leaveQuestion(count),
    confirm: tr('Stop', 'پایان'),
  })
  if (stop) autoRecorder.stop()
  return stop
}

function leaveQuestion(count: number): Text {
  if (count === 0) {
    return tr(
      'No points stored yet. Stop the run and leave?',
      'هنوز نقطه‌ای ثبت نشده است. برداشت متوقف و از صفحه خارج شود؟',
    )
  }
  return count === 1
    ? tr('1 point stored. Stop the run and leave?', '۱ نقطه ثبت شد. برداشت متوقف و از صفحه خارج شود؟')
    : tr(
        `${count} points stored. Stop the run and leave?`,
        `${count} نقطه ثبت شد. برداشت متوقف و از صفحه خارج شود؟`,
      )
}
