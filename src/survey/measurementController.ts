import { engineDebugLog, errorText } from '../app/log.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { LIVE_POSITION_MS, type PositionEpoch } from '../receiver/link/epochs.ts'
import { failingGates, type ToleranceCheckItem } from './toleranceGates.ts'

/** How long the green tick stands. */
const STORED_MS = 500
const DAY_MS = 86_400_000

export type MeasureState =
  | { phase: 'idle' }
  /** The surveyor or the receiver is being asked, or another page measures. */
  | { phase: 'starting' }
  | { phase: 'collecting'; sinceMs: number; durationMs: number }
  /** So many epochs are there of those that were asked for. */
  | { phase: 'counting'; done: number; total: number }
  /** Tolerances failed, named here; all begins anew when they hold again. */
  | { phase: 'waiting'; failing: string }
  | { phase: 'storing' }
  | { phase: 'stored'; sinceMs: number }

/** Brackets a point's epochs in the receiver's raw data. False or an error: the receiver refused. */
export interface MarkerExchange {
  /** What the raw data calls the point: it is stored under the same, so that post-processing finds it. */
  readonly name: string
  readonly code: string
  open(): Promise<boolean>
  close(keep: boolean): Promise<boolean>
}

/** Epochs of some seconds, or so many of them with at least `intervalMs` between two. */
type CollectAction = ({ kind: 'collect'; durationMs: number } | CountAction) & { marker?: MarkerExchange }
interface CountAction {
  kind: 'count'
  total: number
  intervalMs: number
}

/** What the measure button does once the tolerances hold or the surveyor accepted them. */
export type MeasureAction = CollectAction | { kind: 'page'; open(): Promise<unknown> }

/** What a collection came to. */
export interface Collection {
  /** None: there is nothing to store. */
  epochs: readonly PositionEpoch[]
  /** How long it was to take, or took. */
  durationMs: number
  marker: MarkerExchange | undefined
  /** False when the receiver does not keep the point's marker. */
  marked: Promise<boolean>
}

/** What the controller asks of its surroundings. */
export interface MeasureHost {
  /** Milliseconds of a clock that never jumps. */
  now(): number
  gates(): ToleranceCheckItem[]
  /** Asks whether to measure although some gates fail. */
  acceptFailing(gates: ToleranceCheckItem[]): Promise<boolean>
  /** False for an epoch that is not of the place to be measured, or of a moment before `sinceMs`. */
  counts(epoch: PositionEpoch, sinceMs: number): boolean
  /** The receiver has a position now. */
  hasPosition(): boolean
  /** Stores the point and tells how it went; true once it is on the disk. */
  finish(collection: Collection): Promise<boolean>
  /** An unfinished point was given up. */
  cancelled(): void
}

/**
 * Measures one point at a time: collects epochs for some seconds while the tolerances hold, then has their mean
 * stored. It is fed with epochs and ticks, and knows neither screen nor receiver.
 */
export class PointMeasureController {
  readonly state = new ValueHolder<MeasureState>({ phase: 'idle' })
  readonly #host: MeasureHost
  #action: CollectAction = { kind: 'collect', durationMs: 0 }
  #sinceMs = 0
  /** When an epoch was counted last, or counting began. */
  #countedMs = 0
  #markerIsOpen = false
  /** Off when the surveyor accepted failing tolerances. */
  #watchesGates = true
  #epochs: PositionEpoch[] = []
  #isClosed = false

  constructor(host: MeasureHost) {
    this.#host = host
  }

  /**
   * The measure button: starts a point, or gives up one that waits or whose end nobody can foresee. Any other goes on
   * undisturbed.
   */
  async press(action: MeasureAction): Promise<void> {
    const { phase } = this.state.value
    if (phase === 'waiting' || phase === 'counting') this.#cancel()
    if (phase !== 'idle' || this.#isClosed) return
    this.state.value = { phase: 'starting' }
    try {
      const gates = this.#host.gates()
      this.#watchesGates = gates.every(({ passed }) => passed)
      const accepted = this.#watchesGates || (await this.#host.acceptFailing(gates))
      if (!accepted || this.#isClosed) return
      if (action.kind === 'page') {
        await action.open()
        return
      }
      this.#action = action
      await this.#start()
    } finally {
      if (this.state.value.phase === 'starting') this.state.value = { phase: 'idle' }
    }
  }

  epoch(epoch: PositionEpoch): void {
    if (!this.#isCollecting() || this.#interrupt()) return
    if (this.#host.counts(epoch, this.#sinceMs)) {
      // Two lengths of the pole, or its tip and its antenna, make no mean.
      const isOtherPole = this.#epochs.some(
        ({ antennaHeightM, tiltActive }) =>
          antennaHeightM !== epoch.antennaHeightM || tiltActive !== epoch.tiltActive,
      )
      if (isOtherPole) {
        void this.#closeMarker(false)
        void this.#start()
      }
      if (this.#isDue(epoch)) this.#take(epoch)
    }
    this.tick()
  }

  /** To be called several times a second. */
  tick(): void {
    const state = this.state.value
    const now = this.#host.now()
    if (state.phase === 'waiting') this.#resume(state.failing)
    else if (state.phase === 'stored' && now - state.sinceMs >= STORED_MS)
      this.state.value = { phase: 'idle' }
    else if (state.phase === 'collecting' && !this.#interrupt()) {
      const overdueMs = now - state.sinceMs - state.durationMs
      // A receiver that sends slowly is given the time for one epoch.
      if (overdueMs >= (this.#epochs.length > 0 ? 0 : LIVE_POSITION_MS)) void this.#complete(this.#epochs)
    } else if (state.phase === 'counting' && !this.#interrupt()) {
      const { intervalMs } = this.#action as CountAction
      if (state.done === state.total) void this.#complete(this.#epochs)
      else if (now - this.#countedMs >= intervalMs + LIVE_POSITION_MS) void this.#complete([])
    }
  }

  /** The screen has closed: an unfinished point is given up; one that is being stored is stored. */
  close(): void {
    const { phase } = this.state.value
    if (this.#isCollecting() || phase === 'waiting') this.#cancel()
    this.#isClosed = true
  }

  #isCollecting(): boolean {
    return ['collecting', 'counting'].includes(this.state.value.phase)
  }

  /** By the time of its solution: epochs reach the device unevenly. */
  #isDue({ timeOfDayMs }: PositionEpoch): boolean {
    const last = this.#epochs.at(-1)
    if (this.#action.kind === 'collect' || !last) return true
    return (timeOfDayMs - last.timeOfDayMs + DAY_MS) % DAY_MS >= this.#action.intervalMs
  }

  #take(epoch: PositionEpoch): void {
    this.#epochs.push(epoch)
    this.#countedMs = this.#host.now()
    const state = this.state.value
    if (state.phase === 'counting') this.state.value = { ...state, done: this.#epochs.length }
  }

  async #start(): Promise<void> {
    const { marker } = this.#action
    if (marker) {
      this.state.value = { phase: 'starting' }
      this.#markerIsOpen = await isAccepted(marker.open())
      if (!this.#markerIsOpen || this.#isClosed) {
        void this.#closeMarker(false)
        this.state.value = { phase: 'idle' }
        return
      }
    }
    this.#collect()
  }

  #collect(): void {
    this.#epochs = []
    this.#sinceMs = this.#host.now()
    this.#countedMs = this.#sinceMs
    this.state.value =
      this.#action.kind === 'count'
        ? { phase: 'counting', done: 0, total: this.#action.total }
        : { phase: 'collecting', sinceMs: this.#sinceMs, durationMs: this.#action.durationMs }
  }

  /** Drops what was collected as soon as a tolerance fails; true when it did. */
  #interrupt(): boolean {
    const failing = this.#watchesGates ? failingGates(this.#host.gates()) : ''
    if (failing === '') return false
    this.#epochs = []
    void this.#closeMarker(false)
    this.state.value = { phase: 'waiting', failing }
    return true
  }

  #resume(known: string): void {
    const failing = failingGates(this.#host.gates())
    if (failing === '') void this.#start()
    else if (failing !== known) this.state.value = { phase: 'waiting', failing }
  }

  async #complete(collected: readonly PositionEpoch[]): Promise<void> {
    const epochs = this.#host.hasPosition() ? collected : []
    const action = this.#action
    const durationMs = action.kind === 'collect' ? action.durationMs : this.#host.now() - this.#sinceMs
    this.state.value = { phase: 'storing' }
    let isStored = false
    try {
      const marked = this.#closeMarker(epochs.length > 0)
      const collection = { epochs, durationMs, marker: action.marker, marked }
      isStored = await this.#host.finish(collection)
    } catch (error) {
      engineDebugLog(`PointMeasureController: the point was not stored: ${errorText(error)}`)
    }
    this.state.value = isStored ? { phase: 'stored', sinceMs: this.#host.now() } : { phase: 'idle' }
  }

  #cancel(): void {
    void this.#closeMarker(false)
    this.state.value = { phase: 'idle' }
    this.#host.cancelled()
  }

  /** True also when there is none to close. */
  async #closeMarker(keep: boolean): Promise<boolean> {
    const { marker } = this.#action
    if (!marker || !this.#markerIsOpen) return true
    this.#markerIsOpen = false
    return isAccepted(marker.close(keep))
  }
}

async function isAccepted(answer: Promise<boolean>): Promise<boolean> {
  try {
    return await answer
  } catch (error) {
    engineDebugLog(`PPK marker: ${errorText(error)}`)
    return false
  }
}
