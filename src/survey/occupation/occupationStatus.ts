/*
 * Turns the state of an occupation run into one line of text. A running reset comes before an
 * obstacle, and an obstacle before the step the occupation is at.
 */
import { type Text, tr } from '../../app/texts.ts'
import { noUsableEpochs, type OccupationRunState } from './occupationRun.ts'

/** What an occupation does now, or waits for. */
export function occupationStatusText({
  occupation,
  isResetting,
  obstacle,
  result,
}: OccupationRunState): Text {
  const { state, session, remainingSec } = occupation
  if (isResetting) {
    // Sessions count from 0 and the run has already moved on, so after the first one this says
    // session 2.
    return tr(`Resetting the receiver for session ${session + 1}`, `ریست گیرنده برای دور ${session + 1}`)
  }
  if (obstacle) return obstacle
  switch (state) {
    case 'waitingForFix':
      return tr('Waiting for a fixed solution', 'در انتظار حل ثابت')
    case 'waitingFixedAge':
      return tr(`Letting the fix settle — ${remainingSec}s`, `در حال پایدار شدن حل — ${remainingSec} ثانیه`)
    case 'waitingTolerance':
      return tr('Waiting for conditions to be met', 'در انتظار برقراری شرایط')
    case 'waitingInterval':
      return tr(`Next epoch in ${remainingSec}s`, `اپک بعدی تا ${remainingSec} ثانیه`)
    case 'accepted':
      return tr('Collecting', 'در حال جمع‌آوری')
    case 'finished':
      // A run that ends without a solution is finished too, but has no result.
      return result ? tr('Collected', 'جمع‌آوری شد') : noUsableEpochs
  }
}
