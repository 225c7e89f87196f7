import { ValueHolder } from '../../app/valueHolder.ts'
import { giveSignal } from '../../survey/surveySounds.ts'
import { runReceiverCommands } from '../link/commandRunner.ts'
import { liveValue, watchLiveValue } from '../link/liveData.ts'
import { activeDriver } from '../link/receiver.ts'
import { wait, waitFor } from '../link/wait.ts'
import type { EsurveyPoleCalReply } from '../protocols/dotted/dottedDriver.ts'

export type PoleCalibrationPhase =
  'idle' | 'starting' | 'shaking' | 'rotating' | 'finishing' | 'complete' | 'failed' | 'noAnswer' | 'timedOut'

export interface PoleCalibrationState {
  phase: PoleCalibrationPhase
  /** 0 to 3. */
  direction: number
  /** When a timed phase began, by `performance.now()`. */
  startMs?: number
  /** What the receiver made of the calibration. */
  verdict?: EsurveyPoleCalReply
}

export const windowMs = { shaking: 15_000, rotating: 5000 }
const START_ANSWER_MS = 5000
const FINISH_ANSWER_MS = 4000
const DIRECTIONS = 4

export function isPoleCalibrationRunning({ phase }: PoleCalibrationState): boolean {
  return ['starting', 'shaking', 'rotating', 'finishing'].includes(phase)
}

/**
 * Leads through the calibration of a tilt sensor. The receiver collects by itself and reports nothing meanwhile, so
 * the clock leads: it is shaken in four directions, and turned in between.
 */
export class PoleCalibration {
  readonly state = new ValueHolder<PoleCalibrationState>({ phase: 'idle', direction: 0 })
  #step = new AbortController()

  async start(): Promise<void> {
    if (isPoleCalibrationRunning(this.state.value)) return
    const signal = this.#begin({ phase: 'starting', direction: 0 })
    const reply = await ask(activeDriver.value.poleCalibrationStartCommands(0), START_ANSWER_MS, signal)
    if (signal.aborted) return
    if (!reply?.ok) {
      this.state.value = { phase: reply ? 'failed' : 'noAnswer', direction: 0, verdict: reply }
      return
    }
    for (let direction = 0; direction < DIRECTIONS && !signal.aborted; direction++) {
      if (direction > 0) await this.#keepTime('rotating', direction - 1, signal)
      await this.#keepTime('shaking', direction, signal)
    }
    if (!signal.aborted) await this.finish()
  }

  /** Asks for the verdict: at the end, or when the user stops before it. */
  async finish(): Promise<void> {
    const { direction } = this.state.value
    const signal = this.#begin({ phase: 'finishing', direction })
    const command = activeDriver.value.poleCalibrationFinishCommand()
    const verdict = await ask(command ? [command] : [], FINISH_ANSWER_MS, signal)
    if (signal.aborted) return
    if (verdict?.ok) giveSignal('success')
    this.state.value = {
      phase: verdict ? (verdict.ok ? 'complete' : 'failed') : 'timedOut',
      direction,
      verdict,
    }
  }

  /** Nobody follows it any more. */
  end(): void {
    this.#step.abort()
  }

  #begin(state: PoleCalibrationState): AbortSignal {
    this.#step.abort()
    this.#step = new AbortController()
    this.state.value = state
    return this.#step.signal
  }

  async #keepTime(phase: 'shaking' | 'rotating', direction: number, signal: AbortSignal): Promise<void> {
    if (signal.aborted) return
    giveSignal('warning')
    this.state.value = { phase, direction, startMs: performance.now() }
    await wait(windowMs[phase], signal)
  }
}

/** The receiver's answer to a step of the calibration; undefined when none came in time. */
async function ask(
  lines: string[],
  timeoutMs: number,
  signal: AbortSignal,
): Promise<EsurveyPoleCalReply | undefined> {
  const answered = Promise.withResolvers<void>()
  let answer: EsurveyPoleCalReply | undefined
  const stop = watchLiveValue('device_sensor_cal', () => {
    const reply = liveValue('device_sensor_cal') as EsurveyPoleCalReply | ''
    if (reply === '' || !lines.includes(`SET,${reply.command}`)) return
    answer = reply
    answered.resolve()
  })
  await runReceiverCommands(lines, { pauseMs: 120, replyTimeoutMs: 0, signal })
  if (!answer) await waitFor(answered.promise, timeoutMs, signal)
  stop()
  return answer
}

/** Whether a tilt sensor with this status word can be calibrated; undefined while it has told none. */
export function poleCalibrationGate(
  word: number | undefined,
): 'ready' | 'needsImuInit' | 'needsMagneticCalibration' | undefined {
  if (word === undefined) return undefined
  if (word & 0x400) return 'needsMagneticCalibration'
  return word & 0x5 ? 'needsImuInit' : 'ready'
}
