import { engineDebugLog, errorText } from '../../app/log.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'

export type AutoRunTrigger = 'time' | 'distance'

/** Stores a point every so many seconds or metres. */
export interface AutoRunPlan {
  trigger: AutoRunTrigger
  /** Seconds or metres, above 0. */
  step: number
}

export interface AutoRun extends AutoRunPlan {
  phase: 'idle' | 'running' | 'paused'
  /** Points stored; after the end those of the last run. */
  count: number
  /** What holds a running recording up. */
  waitingFor?: Text
  /** When the last point was stored, by `now` of the host. */
  storedMs?: number
}

export interface AutoRunHost {
  now(): number
  hasPosition(): boolean
  /** Why nothing may be stored from this epoch; undefined when it may. */
  obstacle(epoch: PositionEpoch): Text | undefined
  /** True once the point is on the disk; else the run ends. */
  store(epoch: PositionEpoch): Promise<boolean>
}

const noPosition = tr('a position', 'موقعیت')

/** Decides which of the epochs that it is fed with become points. It knows neither screen nor receiver. */
export class AutoRecorder {
  readonly run = new ValueHolder<AutoRun>({ phase: 'idle', trigger: 'time', step: 5, count: 0 })
  readonly #host: AutoRunHost
  #last: PositionEpoch | undefined
  #isStoring = false
  #runs = 0

  constructor(host: AutoRunHost) {
    this.#host = host
  }

  /** Begins a run, unless there is one; its first point is due at once. */
  start(plan: AutoRunPlan): void {
    if (this.run.value.phase !== 'idle') return
    this.#runs++
    this.#last = undefined
    this.run.value = { ...plan, phase: 'running', count: 0 }
    this.checkPosition()
  }

  /** Pauses a running recording, lets a paused one go on. */
  toggle(): void {
    const { phase } = this.run.value
    if (phase === 'running') this.#change({ phase: 'paused', waitingFor: undefined })
    if (phase === 'paused') this.#change({ phase: 'running' })
    this.checkPosition()
  }

  stop(): void {
    if (this.run.value.phase !== 'idle') this.#change({ phase: 'idle', waitingFor: undefined })
  }

  /** To be called when the receiver's position is lost. */
  checkPosition(): void {
    if (this.run.value.phase === 'running' && !this.#host.hasPosition()) this.#waitFor(noPosition)
  }

  async epoch(epoch: PositionEpoch): Promise<void> {
    if (this.run.value.phase !== 'running' || this.#isStoring) return
    const obstacle = this.#host.obstacle(epoch)
    this.#waitFor(obstacle)
    if (obstacle || (this.#last && !isPointDue(this.run.value, this.#last, epoch))) return
    const run = this.#runs
    this.#isStoring = true
    const isStored = await this.#store(epoch)
    this.#isStoring = false
    if (run !== this.#runs) return
    if (!isStored) this.stop()
    else {
      this.#last = epoch
      this.#change({ count: this.run.value.count + 1, storedMs: this.#host.now() })
    }
  }

  async #store(epoch: PositionEpoch): Promise<boolean> {
    try {
      return await this.#host.store(epoch)
    } catch (error) {
      engineDebugLog(`AutoRecorder: the point was not stored: ${errorText(error)}`)
      return false
    }
  }

  #waitFor(waitingFor: Text | undefined): void {
    if (waitingFor !== this.run.value.waitingFor) this.#change({ waitingFor })
  }

  #change(changes: Partial<AutoRun>): void {
    this.run.value = { ...this.run.value, ...changes }
  }
}

/** Whether the rover has gone on far enough, or long enough, since the last point. */
function isPointDue({ trigger, step }: AutoRunPlan, last: PositionEpoch, now: PositionEpoch): boolean {
  if (trigger === 'distance') return distanceMeters(last, now) >= step
  const receiverTimes = last.gnssTimeMs !== undefined && now.gnssTimeMs !== undefined
  const elapsedMs = receiverTimes
    ? Number(now.gnssTimeMs) - Number(last.gnssTimeMs)
    : now.receivedMs - last.receivedMs
  // A clock that was set back must not hold the run up.
  return elapsedMs < 0 || elapsedMs >= step * 1000
}
