/*
 * Checks the beep periods against distances worked out by hand, and the controller against the
 * list of sounds it sets off.
 */
import { expect, test } from 'vitest'
import { approachTone, beepPeriodForDistance, StakeoutSoundController } from './approachTone.ts'

/**
 * A point can be reached at 0.05 m; the surface below has no `nearDistance`, so its tone becomes
 * continuous instead.
 */
const point = { ...approachTone, farDistance: 5, nearDistance: 0.05 }
const surface = { ...approachTone, farDistance: 5 }

test('beeps follow each other faster the nearer the target is', () => {
  const periods = [undefined, 5.001, 5, 2.525, 0.051, 0.05].map((distance) =>
    beepPeriodForDistance(point, distance),
  )
  // 2.525 m is halfway between 0.05 and 5, hence halfway between 140 and 1200 ms: 670.
  expect(periods).toEqual([undefined, undefined, 1200, 670, 140, undefined])
  expect([2.515, 0.03].map((distance) => beepPeriodForDistance(surface, distance))).toEqual([670, 0])
  expect(beepPeriodForDistance({ ...point, farDistance: 0.05 }, 0.05)).toBeUndefined()
})

test('one cue for each arrival, and no new tone for what nobody hears', () => {
  const heard: unknown[] = []
  const sounds = {
    setPeriod: (period: number | undefined) => heard.push(period),
    reached: () => heard.push('reached'),
  }
  // One controller for all walks: each starts with the period and the arrival that the last one
  // left.
  const controller = new StakeoutSoundController(sounds)
  const walk = (distances: (number | undefined)[]) => {
    heard.length = 0
    for (const distance of distances) controller.update(point, distance)
    return [...heard]
  }
  expect(walk([undefined, 9, 2.525, 2.6, 2.4])).toEqual([670])
  // 0.06 m is within the 0.075 m needed to leave the target, so coming back to 0.05 gives no
  // second cue.
  expect(walk([0.04, 0.06, 0.05, 0.075])).toEqual([undefined, 'reached', 142, undefined, 145])
  expect(walk([0.08, 0.05])).toEqual([undefined, 'reached'])
  expect(walk([1, undefined, undefined])).toEqual([343, undefined])
})
