/*
 * Drives a run with made-up epochs under fake time and checks both its state and what is heard.
 * Each epoch goes through the run to the guide; the change of state then reaches the sounds, which
 * write into `heard` in the order they are called. The position, the tilt setting and the clock
 * outlive a test and are put back after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { textNow } from '../app/texts.ts'
import { epochs, livePosition, type PositionEpoch } from '../receiver/link/epochs.ts'
import { tiltSurveyEnabled } from '../receiver/link/linkState.ts'
import { guideToPoint } from './guidance.ts'
import { GuidanceRun } from './guidanceRun.ts'
import { soundGuidance } from './guidanceSounds.ts'

const target = { latDeg: 35.7, lonDeg: 51.4 }
let run: GuidanceRun
let heard: unknown[]
let stops: (() => void)[]

beforeEach(() => {
  vi.useFakeTimers()
  run = new GuidanceRun()
  run.setGuide(guideToPoint(target))
  heard = []
  const sounds = {
    setPeriod: (period: number | undefined) => heard.push(period),
    reached: () => heard.push('reached'),
    lost: () => heard.push('lost'),
  }
  stops = [run.start(), soundGuidance(run, sounds)]
})

// The listeners stop first, so that emptying the position no longer reaches the run.
afterEach(() => {
  for (const stop of stops) stop()
  tiltSurveyEnabled.value = false
  livePosition.value = undefined
  vi.useRealTimers()
})

/** Some 2.2 m south of the target. */
function sendEpoch(changes: Partial<PositionEpoch> = {}): void {
  const epoch = { latDeg: 35.69998, lonDeg: 51.4, tiltActive: false, ...changes } as PositionEpoch
  // The run guides by what `epochs` emits and watches `livePosition` only for becoming empty, so
  // both are fed.
  livePosition.value = epoch
  epochs.emit(epoch)
}

test('a position that is gone or old guides nobody, which is heard once', () => {
  sendEpoch()
  expect(run.state.value.guidance?.northM).toBeCloseTo(2.22, 2)
  expect(heard).toEqual([604])

  livePosition.value = undefined
  expect(run.state.value).toMatchObject({ lastEpochMs: expect.any(Number) })
  expect(run.state.value.epoch ?? run.state.value.guidance).toBeUndefined()
  // The tone is silenced before the loss is signalled.
  expect(heard).toEqual([604, undefined, 'lost'])
  vi.advanceTimersByTime(10_000)
  expect(heard).toHaveLength(3)

  // Another source may keep the position on the map alive.
  sendEpoch()
  // `livePosition` stays filled here, so only the run's own age timer can end the guidance.
  vi.advanceTimersByTime(2900)
  expect(run.state.value.epoch).toBeDefined()
  vi.advanceTimersByTime(100)
  expect(run.state.value.epoch).toBeUndefined()
  expect(heard.slice(3)).toEqual([604, undefined, 'lost'])
})

test('after a sleep of the device, nothing is recorded at the place of before', () => {
  // `now()` compares this time with the clock. Epochs sent without it are not found too old there,
  // since a difference with undefined is NaN.
  sendEpoch({ receivedMs: Date.now() })
  expect(run.now().guidance).toBeDefined()
  // This moves the clock without firing timers, so the loss is found only when `now()` is asked.
  vi.setSystemTime(Date.now() + 60_000)
  expect(run.now().epoch).toBeUndefined()
  expect(heard.at(-1)).toBe('lost')
})

test('under tilt survey, only positions of the tip guide', () => {
  tiltSurveyEnabled.value = true
  sendEpoch({ tiltActive: true })
  expect(run.state.value.guidance).toBeDefined()
  sendEpoch()
  expect(run.state.value.guidance).toBeUndefined()
  expect(textNow(run.state.value.obstacle ?? '')).toBe('No tilt-capable receiver connected')
})

test('another target counts from the same position', () => {
  sendEpoch({ latDeg: target.latDeg })
  expect(heard).toEqual(['reached'])
  run.setGuide(guideToPoint({ ...target, latDeg: 35.7001 }))
  expect(run.state.value.guidance?.northM).toBeCloseTo(11.1, 1)
  // The epoch stays in the state when the guide is taken away, so no loss is signalled.
  run.setGuide(undefined)
  expect(run.state.value.guidance).toBeUndefined()
  expect(heard).toEqual(['reached'])
})
