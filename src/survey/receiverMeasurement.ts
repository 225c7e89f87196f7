/*
 * Connects the measurement controller to the receiver: epochs are pushed in as they arrive, and a
 * timer ticks so that time also passes when none come. The host supplies the tolerances, the
 * question to the surveyor and the finish; the clock, the choice of epochs and the messages are
 * added here. The caller has to call `close`, or the listener and the timer live on.
 */
import { showMessage } from '../app/messages.ts'
import { type Text, tr } from '../app/texts.ts'
import { epochs, livePosition } from '../receiver/link/epochs.ts'
import { isOfMomentSince } from '../receiver/link/linkDelay.ts'
import { tiltSurveyEnabled } from '../receiver/link/linkState.ts'
import { readInsState, tiltUnavailableReason } from '../receiver/link/tiltState.ts'
import { type MeasureHost, PointMeasureController } from './measurementController.ts'
import { receiverObstacle } from './receiverObstacle.ts'
import { isOfMark } from './tilt/tiltObstacle.ts'

const TICK_MS = 100

/** A controller that measures with the connected receiver until it is closed. */
export function openReceiverMeasurement(host: Pick<MeasureHost, 'gates' | 'acceptFailing' | 'finish'>): {
  controller: PointMeasureController
  close(): void
} {
  const controller = new PointMeasureController({
    ...host,
    // Unlike the time of day, this clock does not jump when the device's clock is set.
    now: () => performance.now(),
    async acceptFailing(gates) {
      // With an obstacle the surveyor is not asked at all.
      const isAccepted = !receiverObstacle() && (await host.acceptFailing(gates))
      // Looked up again because the receiver may have been lost while the question was open; a yes
      // is worth nothing then.
      const obstacle = receiverObstacle()
      if (obstacle) showMessage(obstacle, { kind: 'error', atTop: true })
      return isAccepted && !obstacle
    },
    // Both must hold: the epoch passes the check of the mark, and it belongs to a moment since
    // `sinceMs`, not to one before it.
    counts: (epoch, sinceMs) => isOfMark(epoch) && isOfMomentSince(sinceMs),
    hasPosition: () => livePosition.value !== undefined,
    cancelled: () => showMessage(tr('Recording cancelled.', 'ثبت نقطه لغو شد.'), { atTop: true }),
  })
  const stopEpochs = epochs.listen((epoch) => controller.epoch(epoch))
  const timer = setInterval(() => controller.tick(), TICK_MS)
  return {
    controller,
    close() {
      controller.close()
      clearInterval(timer)
      stopEpochs()
    },
  }
}

/** Why a collection came to nothing, as the end of a sentence. */
export function noEpochReason(): Text {
  // From the most basic cause to the vaguest: a missing receiver or antenna explains the lack of
  // epochs before a tilt problem does, and the last sentence is for when neither applies.
  const obstacle = receiverObstacle()
  if (obstacle) return obstacle
  const tiltProblem = tiltSurveyEnabled.value ? readInsState() : undefined
  if (tiltProblem) return tiltUnavailableReason(tiltProblem)
  return tr('the receiver gave no position.', 'گیرنده موقعیتی نداد.')
}
