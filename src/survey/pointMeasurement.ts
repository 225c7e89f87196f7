/*
 * Turns presses of the measure button into stored points. A press notes the mode and the project
 * while nothing is being measured, then hands the action of that mode to the receiver measurement,
 * which collects epochs and calls `finishPoint` at the end. There the epochs become a mean, a row
 * and a summary before the first await; only then are the marker and the project checked and the
 * row stored. The answer of `finishPoint` tells the controller whether the point was stored.
 */
import { showConfirmDialog } from '../app/dialogs.ts'
import { showMessage } from '../app/messages.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import type { PointTableRow } from '../project/pointRows.ts'
import { type SurveyPointListEntry, storeFailureText, storeMeasuredPoint } from '../project/pointStore.ts'
import { projectList } from '../project/projectList.ts'
import { currentAntennaHeight } from '../receiver/link/antennaHeight.ts'
import { meanOfEpochs } from './epochMean.ts'
import { movedNote } from './epochSpread.ts'
import { measureActions } from './measureActions.ts'
import type { Collection, PointMeasureController } from './measurementController.ts'
import { measurementSummary } from './measurementSummary.ts'
import { currentPointCode, currentPointName } from './nextPoint.ts'
import { buildPointQualityRecord } from './pointRecord.ts'
import { noEpochReason, openReceiverMeasurement } from './receiverMeasurement.ts'
import { tellStored } from './storedMessage.ts'
import { currentSurveyMode } from './surveyMode.ts'
import { giveFeedback } from './surveySounds.ts'
import { buildSurveyToleranceGates, type ToleranceCheckItem } from './toleranceGates.ts'

/** The measure button's work on one open screen, in the current survey mode. */
export interface PointMeasurement {
  state: PointMeasureController['state']
  press(): void
  close(): void
}

export function openPointMeasurement(
  acceptFailing: (gates: ToleranceCheckItem[]) => Promise<boolean>,
): PointMeasurement {
  // A point belongs to the mode and the project in which it was begun.
  let mode = currentSurveyMode.value
  // Empty until the first press. Both variables are shared by the callbacks below, which read them
  // when they are called and not when the screen opens.
  let projectId = ''
  const { controller, close } = openReceiverMeasurement({
    gates: () => buildSurveyToleranceGates(mode),
    acceptFailing,
    finish: (collection) => finishPoint(collection, projectId),
  })
  return {
    state: controller.state,
    press() {
      // A press during a measurement leaves both as they are, so switching the mode halfway does
      // not change the tolerances of the running point.
      if (controller.state.value.phase === 'idle') {
        mode = currentSurveyMode.value
        projectId = projectList.activeId
      }
      const action = measureActions[mode]()
      // Such an action does its work by itself and does not go through the controller.
      if (action.kind === 'run') action.press()
      else void controller.press(action)
    },
    close,
  }
}

async function finishPoint(collection: Collection, projectId: string): Promise<boolean> {
  // Without epochs there is no mean and hence no row, but the summary is still made for the
  // message.
  const mean = collection.epochs.length > 0 ? meanOfEpochs(collection.epochs) : undefined
  // The height that went with the first epoch counts, even if the surveyor has changed the setting
  // since. The current one only serves when there are no epochs.
  const antennaHeightM = collection.epochs[0]?.antennaHeightM ?? currentAntennaHeight.value
  // A marker was opened under its own name and code, so the row takes these and not what the
  // fields hold by now.
  const { name, code } = collection.marker ?? {
    name: currentPointName.value,
    code: currentPointCode.value.trim(),
  }
  // What the receiver tells of this moment, before anything is awaited.
  const summary = measurementSummary({
    name,
    code,
    mean,
    antennaHeightM,
    durationMs: collection.durationMs,
  })
  // Reads the live quality by default, so it has to stay above the awaits; later the receiver may
  // tell of another solution.
  const row = mean && buildPointQualityRecord({ ...mean, name, code, type: 'SURVEY', antennaHeightM })

  if (!row) return tellNotStored(name, noEpochReason(), summary)
  if (!(await collection.marked)) return tellNotStored(name, markerLost, summary)
  // Compared after the wait for the marker, since the project can change during that wait too.
  if (projectList.activeId !== projectId) return tellNotStored(name, otherProject, summary)
  const entry = await storeOrGiveUp(row)
  // The surveyor has discarded the point in the dialog, so no further message is needed.
  if (!entry) return false
  // Empty when there is nothing to note. A note changes the sound and the message, but the point
  // is stored all the same.
  const warning = movedNote(collection.epochs, mean)
  giveFeedback(warning === '' ? 'success' : 'warning')
  tellStored(entry, warning, summary)
  return true
}

const markerLost = tr('the receiver did not keep its PPK marker.', 'گیرنده نشانه PPK آن را نگه نداشت.')
const otherProject = tr('the project was changed meanwhile.', 'در این میان پروژه عوض شد.')

function tellNotStored(name: string, reason: Text, details: string): false {
  giveFeedback('warning')
  showMessage(joinTexts(tr(`Point ${name} not stored: `, `نقطه ${name} ذخیره نشد: `), reason), {
    kind: 'error',
    details,
    atTop: true,
    durationMs: 8000,
  })
  return false
}

/** The stored point. As long as it can't be stored, the surveyor decides what becomes of it. */
async function storeOrGiveUp(row: PointTableRow): Promise<SurveyPointListEntry | undefined> {
  // Each round offers the same row, so trying again keeps the measured values. Only storing it or
  // discarding it ends the loop.
  for (;;) {
    const result = await storeMeasuredPoint(row)
    if (result.kind === 'stored') return result.entry
    giveFeedback('warning')
    const again = await showConfirmDialog({
      title: tr(`Point ${row.name} is not stored`, `نقطه ${row.name} ذخیره نشده است`),
      text: storeFailureText(result),
      confirm: tr('Try again', 'تلاش دوباره'),
      cancel: tr('Discard point', 'دور انداختن نقطه'),
    })
    if (!again) return undefined
  }
}
