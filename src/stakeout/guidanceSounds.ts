import { engineDebugLog, errorText } from '../app/log.ts'
import { setBeepPeriod } from '../platform/beeper.ts'
import { giveSignal } from '../survey/surveySounds.ts'
import { type ApproachSounds, approachTone, StakeoutSoundController } from './approachTone.ts'
import type { GuidanceRun } from './guidanceRun.ts'
import { stakeoutPreferences } from './stakeoutPreferences.ts'

export interface GuidanceSounds extends ApproachSounds {
  lost(): void
}

/** The sounds of this device. */
export const deviceSounds: GuidanceSounds = {
  setPeriod(periodMs) {
    try {
      setBeepPeriod(periodMs)
    } catch (error) {
      engineDebugLog(`stakeout: approach tone failed: ${errorText(error)}`)
    }
  },
  reached: () => giveSignal('arrival'),
  lost: () => giveSignal('warning'),
}

/**
 * Lets the surveyor hear the way, the arrival (but for an endless target), and that the position got lost; answers the
 * function that ends it.
 */
export function soundGuidance(run: GuidanceRun, sounds = deviceSounds, isEndless = false): () => void {
  const controller = new StakeoutSoundController(sounds)
  let isGuided = false
  function follow(): void {
    const { guidance } = run.state.value
    const { remindRangeM, toleranceM } = stakeoutPreferences.value
    const nearDistance = isEndless ? undefined : toleranceM
    const profile = { ...approachTone, farDistance: remindRangeM, nearDistance }
    controller.update(profile, guidance?.distanceM)
    // Nobody looks at the screen while walking.
    if (isGuided && !run.state.value.epoch) sounds.lost()
    isGuided = guidance !== undefined
  }
  follow()
  const stops = [run.state.addListener(follow), stakeoutPreferences.addListener(follow)]
  return () => {
    for (const stop of stops) stop()
    controller.silence()
  }
}
