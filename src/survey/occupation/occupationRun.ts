import { showMessage } from '../../app/messages.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import type { SignalName } from '../../platform/feedback.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { runReceiverCommands } from '../../receiver/link/commandRunner.ts'
import { epochs, type PositionEpoch } from '../../receiver/link/epochs.ts'
import { isOfMomentSince } from '../../receiver/link/linkDelay.ts'
import { watchLiveValue } from '../../receiver/link/liveData.ts'
import { activeDriver } from '../../receiver/link/receiver.ts'
import { epochQuality, type PointQuality, readPointQuality } from '../pointRecord.ts'
import { receiverObstacle, watchReceiverObstacle } from '../receiverObstacle.ts'
import { giveFeedback } from '../surveySounds.ts'
import { tiltObstacle } from '../tilt/tiltObstacle.ts'
import { buildSurveyToleranceGates, solutionGate } from '../toleranceGates.ts'
import type { PointSurveyMode } from '../toleranceTable.ts'
import { epochsOnPresentPole } from './epochOnPole.ts'
import {
  clearFixHeld,
  type EpochCheck,
  newOccupation,
  type Occupation,
  stepOccupation,
} from './occupation.ts'
import type { OccupationSettings } from './occupationSettings.ts'
import { type OccupationSolution, solveOccupation } from './solveOccupation.ts'

export interface OccupationRunState {
  occupation: Occupation
  /** The receiver searches its fix anew for the next session; its epochs do not count meanwhile. */
  isResetting: boolean
  /** Why the receiver's epochs do not count. */
  obstacle?: Text
  /** After the end, unless no epochs lay together. */
  result?: OccupationResult
}

export interface OccupationResult {
  solution: OccupationSolution
  /** The receiver's values when the last epoch was taken. */
  quality: PointQuality
}

export const noUsableEpochs = tr(
  'No usable epochs were collected. Re-collect this point.',
  'هیچ اپک قابل استفاده‌ای جمع‌آوری نشد. دوباره برداشت کنید.',
)

/** Occupies a point with the receiver's epochs, from its creation until all are there or `stop`. */
export class OccupationRun {
  readonly state: ValueHolder<OccupationRunState>
  readonly #gateMode: PointSurveyMode
  readonly #endSignal: (solution: OccupationSolution) => SignalName
  readonly #stopListening: (() => void)[]
  readonly #stopFollowingPole: () => void
  /** When the occupation, or its present session, could begin. */
  #sinceMs = performance.now()
  #quality: PointQuality | undefined
  #hasWarned = false

  constructor(
    settings: OccupationSettings,
    gateMode: PointSurveyMode,
    endSignal: (solution: OccupationSolution) => SignalName,
  ) {
    this.state = new ValueHolder({
      occupation: newOccupation(settings),
      isResetting: false,
      obstacle: receiverObstacle(),
    })
    this.#gateMode = gateMode
    this.#endSignal = endSignal
    this.#stopListening = [
      epochs.listen((epoch) => this.#epoch(epoch)),
      // A receiver without a position sends no epochs that would tell of it.
      watchLiveValue('ANY_fix_quality', () => this.#followFix()),
      watchReceiverObstacle(() => this.#change({ obstacle: receiverObstacle() })),
    ]
    this.#stopFollowingPole = currentAntennaHeight.addListener(() => this.#followPole())
  }

  /** Ends the occupation and solves what it has; again after an end without a result, which says so again. */
  stop(): void {
    this.#endEpochs()
    const { occupation } = this.state.value
    const solution = solveOccupation(occupation.epochs, occupation.settings)
    this.state.value = {
      occupation: { ...occupation, state: 'finished', remainingSec: undefined },
      isResetting: false,
      result: solution && { solution, quality: this.#quality ?? readPointQuality() },
    }
    if (solution) giveFeedback(this.#endSignal(solution))
    else showMessage(noUsableEpochs, { kind: 'error' })
  }

  /** To be called when nobody wants the result any more. */
  close(): void {
    this.#endEpochs()
    this.#stopFollowingPole()
  }

  #endEpochs(): void {
    for (const stop of this.#stopListening.splice(0)) stop()
  }

  #epoch(epoch: PositionEpoch): void {
    const { occupation, isResetting } = this.state.value
    if (isResetting || !isOfMomentSince(this.#sinceMs)) return
    const obstacle = tiltObstacle(epoch, occupation.epochs)
    if (obstacle) {
      this.#change({ obstacle })
      return
    }
    const next = stepOccupation(occupation, epoch, this.#check())
    if (next.epochs !== occupation.epochs) this.#quality = epochQuality(epoch)
    this.#change({ occupation: next, obstacle: undefined })
    if (next.state === 'finished') this.stop()
    else if (next.session !== occupation.session) void this.#resetReceiver()
  }

  #followFix(): void {
    if (!this.#check().fixOk) this.#change({ occupation: clearFixHeld(this.state.value.occupation) })
  }

  /** The surveyor may find only afterwards that the pole was told with a wrong height. */
  #followPole(): void {
    const { occupation, result } = this.state.value
    const epochs = epochsOnPresentPole(occupation.epochs)
    const solution = result && solveOccupation(epochs, occupation.settings)
    this.#change({ occupation: { ...occupation, epochs }, result: solution && { ...result, solution } })
  }

  #check(): EpochCheck {
    return {
      fixOk: solutionGate(this.#gateMode).passed,
      tolerancesOk: buildSurveyToleranceGates(this.#gateMode).every(({ passed }) => passed),
    }
  }

  /** Each session is to begin with a fix of its own. */
  async #resetReceiver(): Promise<void> {
    this.#change({ isResetting: true })
    const driver = activeDriver.value
    const command = driver.capabilities().rtkReset ? driver.rtkResetCommand() : undefined
    const { ok } = await runReceiverCommands(command ? [command] : [])
    if (this.#stopListening.length === 0) return
    if (!ok && !this.#hasWarned) {
      this.#hasWarned = true
      showMessage(
        tr(
          'Could not reset the receiver between sessions; the next session may not be independent.',
          'ریست گیرنده بین دورها انجام نشد؛ ممکن است دور بعدی مستقل نباشد.',
        ),
        { kind: 'error', durationMs: 8000 },
      )
    }
    this.#sinceMs = performance.now()
    this.#change({ occupation: clearFixHeld(this.state.value.occupation), isResetting: false })
  }

  #change(changes: Partial<OccupationRunState>): void {
    this.state.value = { ...this.state.value, ...changes }
  }
}
