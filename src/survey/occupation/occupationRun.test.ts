/*
 * Drives an OccupationRun from a scripted receiver, one second of sentences at a time, and
 * compares how many epochs have been taken after each second. Faked timers move the link and the
 * run on together. The tests share the receiver, the run and a clock that only moves forward, and
 * a run is rebuilt wherever changed settings must take effect. They cover late epochs, the reset
 * between sessions, a lost fix and tilt survey.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { epochSentences } from '../../../test/epochSentences.ts'
import { connectScriptedReceiver, type ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { shownMessage } from '../../app/messages.ts'
import { settingSet } from '../../app/settings.ts'
import { textIn } from '../../app/texts.ts'
import { epochs, lastEpoch, type PositionEpoch } from '../../receiver/link/epochs.ts'
import { tiltSurveyEnabled } from '../../receiver/link/linkState.ts'
import { OccupationRun } from './occupationRun.ts'
import { readOccupationSettings } from './occupationSettings.ts'

let receiver: ScriptedTransport
let end: () => Promise<void>
let run: OccupationRun
/**
 * The second the next sentences are made for. It isn't set back between tests; a clock that went
 * backwards would make stepOccupation begin its waits anew.
 */
let second = 0

beforeEach(async () => {
  ;({ receiver, end } = await connectScriptedReceiver())
  for (const [key, value] of Object.entries({
    cp_epochs_per_session: '3',
    cp_interval_sec: '0',
    cp_fixed_age_sec: '2',
  })) {
    await settingSet(key, value)
  }
  // The settings are read once, here, so they must be stored first. With these, a session takes
  // its first epoch two seconds after the fix and then one each second.
  run = new OccupationRun(readOccupationSettings(), 'control', () => 'warning')
  // One second without a fix, so that a test starts with the settling still ahead.
  await pass(1, 0)
})

afterEach(async () => {
  run.close()
  // The shown message outlives the run, and the next test would otherwise find it.
  shownMessage.value = undefined
  await end()
})

/** Lets the receiver send for some seconds; answers how many epochs there are after each. */
async function pass(seconds: number, fixQuality = 4): Promise<number[]> {
  const counts: number[] = []
  for (let passed = 0; passed < seconds; passed++) {
    for (const line of epochSentences(second++, fixQuality)) receiver.send(line)
    // The count is read only after this second has passed, when what was sent has had time to
    // arrive.
    await vi.advanceTimersByTimeAsync(1000)
    counts.push(run.state.value.occupation.epochs.length)
  }
  return counts
}

const isReset = (line: string) => /RTKRESET/.test(line)
const message = () => textIn('en', shownMessage.value?.text ?? '')

test('what waited on its way since before the occupation or its session began does not count', async () => {
  await settingSet('cp_fixed_age_sec', '0')
  await pass(2)
  await vi.advanceTimersByTimeAsync(1000)
  // Settings stored above reach only a new run. Without a settling time, its first epoch that
  // counts is taken at once.
  run.close()
  run = new OccupationRun(readOccupationSettings(), 'control', () => 'warning')
  // The first one is a second old, the next ones too: they were measured after the beginning.
  expect(await pass(2)).toEqual([0, 1])

  let heldReply = ''
  receiver.answer = (line) => {
    // The reset gets no answer yet, which keeps the run resetting; the reply is held back to be
    // sent later.
    if (isReset(line)) heldReply = `GNSS,${line},OK`
    return isReset(line) ? [] : [`GNSS,${line},OK`]
  }
  expect(await pass(2)).toEqual([2, 3])
  receiver.reply(heldReply)
  await vi.advanceTimersByTimeAsync(0)
  expect(run.state.value.isResetting).toBe(false)
  // As at the start, the first epoch was measured before the new session could begin, so the count
  // stays at 3 for one second.
  expect(await pass(2)).toEqual([3, 4])
})

test('between sessions the receiver is reset; until it has answered no epoch counts', async () => {
  receiver.written.length = 0
  receiver.answer = (line) => (isReset(line) ? [] : [`GNSS,${line},OK`])
  // The fix has ages 0, 1 and 2 in the first three seconds, so the third brings the first epoch.
  // The fifth fills the session, and the sixth falls into the reset.
  expect(await pass(6)).toEqual([0, 0, 1, 2, 3, 3])
  expect(receiver.written.filter(isReset)).toHaveLength(1)
  expect(run.state.value).toMatchObject({ isResetting: true, occupation: { session: 1, sessionEpochs: 0 } })
  receiver.reply(`GNSS,${receiver.written.find(isReset)},OK`)
  await vi.advanceTimersByTimeAsync(500)
  // The fix has two seconds to settle from here on.
  expect(await pass(5)).toEqual([3, 3, 4, 5, 6])
  expect(run.state.value.result?.solution).toMatchObject({ usedCount: 6, passRatePct: 100, isUsable: true })
  expect(run.state.value.occupation.epochs.map(({ label }) => label).join()).toBe('a1,a2,a3,b1,b2,b3')
  expect(message()).toBe('')
})

test('a receiver that refuses the reset: the surveyor hears of it once, and the occupation goes on', async () => {
  // Three sessions have two resets between them, both refused, so a single warning shows that the
  // second one stays quiet.
  await settingSet('cp_sessions', '3')
  run.close()
  run = new OccupationRun(readOccupationSettings(), 'control', () => 'warning')
  receiver.answer = (line) => [`GNSS,${line},${isReset(line) ? 'ERROR,4' : 'OK'}`]
  let warnings = 0
  const stop = shownMessage.addListener(() => {
    if (message().startsWith('Could not reset the receiver')) warnings++
  })
  await pass(20)
  stop()
  expect(run.state.value.result?.solution.usedCount).toBe(9)
  expect(warnings).toBe(1)
  // The setup before each test doesn't store this setting, so it is put back here.
  await settingSet('cp_sessions', '2')
})

test('a fix that is lost, or a receiver that falls silent, holds the occupation up; nothing of it is lost', async () => {
  expect(await pass(4)).toEqual([0, 0, 1, 2])
  // Without a position there are no epochs that could tell of it.
  expect(await pass(1, 0)).toEqual([2])
  // The run learns this from the watched fix quality, which clears the held fix but keeps the
  // epochs.
  expect(run.state.value.occupation.state).toBe('waitingForFix')
  expect(await pass(2)).toEqual([2, 2])
  await vi.advanceTimersByTimeAsync(3500)
  expect(run.state.value.occupation.state).toBe('waitingForFix')
  // The receiver's clock went on during the silence.
  second += 3
  // The fix settles anew for two seconds, and the third second brings the epoch.
  expect((await pass(3)).at(-1)).toBe(3)

  run.stop()
  expect(run.state.value.result?.solution.usedCount).toBe(3)
})

test('with tilt survey on, epochs of the antenna do not count, and the page can say why', async () => {
  tiltSurveyEnabled.value = true
  expect(await pass(4)).toEqual([0, 0, 0, 0])
  expect(run.state.value.obstacle).toMatchObject({ en: 'No IMU data from the receiver' })
  tiltSurveyEnabled.value = false
  // Epochs turned away by an obstacle never reach stepOccupation, so the fix starts to settle only
  // now.
  expect((await pass(3)).at(-1)).toBe(1)
  expect(run.state.value.obstacle).toBeUndefined()
  // A point has epochs of the one kind or the other.
  epochs.emit({ ...(lastEpoch.value as PositionEpoch), tiltActive: true })
  expect(run.state.value.occupation.epochs).toHaveLength(1)
  expect(run.state.value.obstacle).toMatchObject({ en: expect.stringMatching(/^Tilt survey was switched/) })
})
