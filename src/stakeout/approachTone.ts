/** How the approach to a target sounds. Distances in metres, periods in milliseconds between two beeps. */
export interface BeeperProfile {
  /** Beyond it, there is silence. */
  farDistance: number
  /** Where the target counts as reached: the tone ends with a cue of success. */
  nearDistance?: number
  /** In place of it where nothing is ever reached (surfaces): the tone becomes continuous. */
  defaultNearDistance: number
  farPeriod: number
  nearPeriod: number
}

/** What all screens sound like, but for their own distances. */
export const approachTone = { defaultNearDistance: 0.03, farPeriod: 1200, nearPeriod: 140 }

/** Milliseconds between beeps, 0 for a continuous tone, undefined for silence. */
export function beepPeriodForDistance(
  { farDistance, nearDistance, defaultNearDistance, farPeriod, nearPeriod }: BeeperProfile,
  distance: number | undefined,
): number | undefined {
  if (distance === undefined || !(distance <= farDistance)) return undefined
  const near = nearDistance ?? defaultNearDistance
  if (distance <= near) return nearDistance === undefined ? 0 : undefined
  return Math.round(nearPeriod + (farPeriod - nearPeriod) * ((distance - near) / (farDistance - near)))
}

/** What makes the sounds. */
export interface ApproachSounds {
  setPeriod(periodMs: number | undefined): void
  reached(): void
}

/** A change that nobody hears. */
const SAME_PERIOD_MS = 40

/** Follows the distance to the target with sounds, as long as its screen is open. */
export class StakeoutSoundController {
  readonly #sounds: ApproachSounds
  #period: number | undefined
  #hasReached = false

  constructor(sounds: ApproachSounds) {
    this.#sounds = sounds
  }

  /** To be called with each new distance; without one there is silence. */
  update(profile: BeeperProfile, distance: number | undefined): void {
    this.#setPeriod(beepPeriodForDistance(profile, distance))
    const { nearDistance } = profile
    if (nearDistance === undefined || distance === undefined) return
    if (distance <= nearDistance) {
      if (!this.#hasReached) this.#sounds.reached()
      this.#hasReached = true
    } else if (distance > nearDistance + Math.max(nearDistance / 2, 0.005)) this.#hasReached = false
  }

  silence(): void {
    this.#setPeriod(undefined)
  }

  #setPeriod(period: number | undefined): void {
    const last = this.#period
    if (period === last || (period && last && Math.abs(period - last) <= SAME_PERIOD_MS)) return
    this.#period = period
    this.#sounds.setPeriod(period)
  }
}
