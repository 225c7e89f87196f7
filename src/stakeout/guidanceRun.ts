import type { Text } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { epochs, LIVE_POSITION_MS, livePosition, type PositionEpoch } from '../receiver/link/epochs.ts'
import { tiltObstacle } from '../survey/tilt/tiltObstacle.ts'
import type { Guidance, Guide } from './guidance.ts'

export interface GuidanceState {
  /** The live position of the mark; while there is none, nobody is guided and nothing recorded. */
  epoch?: PositionEpoch
  guidance?: Guidance
  /** Why a position that there is does not count. */
  obstacle?: Text
  /** When the last one that counts came, by `performance.now()`. */
  lastEpochMs?: number
}

/** Leads the receiver's epochs to guidance. It alone decides whether there is a position to guide by. */
export class GuidanceRun {
  readonly state = new ValueHolder<GuidanceState>({})
  #guide: Guide | undefined
  #ageTimer: ReturnType<typeof setTimeout> | undefined

  /** Where to go from now on; without a guide there is no guidance, whatever the position. */
  setGuide(guide: Guide | undefined): void {
    this.#guide = guide
    const { epoch } = this.state.value
    if (epoch) this.state.value = { ...this.state.value, guidance: guide?.(epoch) }
  }

  /** What may be recorded at this moment. While the device slept, no timer told that the position grew old. */
  now(): GuidanceState {
    const { epoch } = this.state.value
    if (epoch && Date.now() - epoch.receivedMs > LIVE_POSITION_MS) this.#lose()
    return this.state.value
  }

  /** Follows the receiver; answers the function that ends it. */
  start(): () => void {
    const stops = [
      epochs.listen((epoch) => this.#take(epoch)),
      // The link's end empties it at once.
      livePosition.addListener(() => {
        if (!livePosition.value) this.#lose()
      }),
      () => clearTimeout(this.#ageTimer),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }

  #take(epoch: PositionEpoch): void {
    const obstacle = tiltObstacle(epoch, [])
    if (obstacle) {
      this.#lose(obstacle)
      return
    }
    clearTimeout(this.#ageTimer)
    this.#ageTimer = setTimeout(() => this.#lose(), LIVE_POSITION_MS)
    this.state.value = { epoch, guidance: this.#guide?.(epoch), lastEpochMs: performance.now() }
  }

  #lose(obstacle?: Text): void {
    clearTimeout(this.#ageTimer)
    this.state.value = { obstacle, lastEpochMs: this.state.value.lastEpochMs }
  }
}
