/*
 * Runs PoleCalibration against a scripted receiver and moves the timers on by whole seconds,
 * checking the phase and the lines sent on the way. Each test gets its own connection and
 * calibration. Runs are started without await, because they can only end while the test itself
 * moves the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectScriptedReceiver, type ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { disconnectReceiver } from '../link/connect.ts'
import { PoleCalibration, poleCalibrationGate } from './poleCalibration.ts'

const START = 'SET,SENSOR.CALIBRATE.POLE'
const FINISH = 'SET,SENSOR.CALIBRATE.FINISH'

let receiver: ScriptedTransport
let end: () => Promise<void>
let calibration: PoleCalibration

beforeEach(async () => {
  ;({ receiver, end } = await connectScriptedReceiver())
  receiver.written.length = 0
  calibration = new PoleCalibration()
})
afterEach(() => end())

const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
/**
 * Direction 0 reads as A and 3 as D; a turn carries the letter of the direction just shaken.
 */
const now = () => {
  const { phase, direction } = calibration.state.value
  return `${phase} ${'ABCD'[direction]}`
}
const calibrationLines = () => receiver.written.filter((line) => line.includes('CALIBRATE'))
/** The receiver says nothing to this line, or refuses it. */
const answers = (line: string, answer?: string): void => {
  // Wraps the answer function already in place, so a later call for the same line wins over an
  // earlier one.
  const usual = receiver.answer
  receiver.answer = (asked) => (asked === line ? (answer ? [answer] : []) : usual(asked))
}

test('four directions of 15 s with 5 s to turn, then the verdict', async () => {
  void calibration.start()
  await seconds(1)
  const seen = [now()]
  // The first second puts each look 1 s into a phase: 16 s is rotating A, 21 s shaking B, 61 s
  // shaking D. The last window ends at 75 s.
  for (const pause of [15, 5, 15, 5, 15, 5]) {
    await seconds(pause)
    seen.push(now())
  }
  expect(seen).toEqual([
    'shaking A',
    'rotating A',
    'shaking B',
    'rotating B',
    'shaking C',
    'rotating C',
    'shaking D',
  ])
  expect(calibrationLines()).toEqual([START])
  await seconds(15)
  expect(calibrationLines()).toEqual([START, FINISH])
  expect(calibration.state.value).toMatchObject({ phase: 'complete', verdict: { ok: true } })
})

test('a refusal names its code, and can be followed by another try', async () => {
  answers(START, `GNSS,${START},ERROR,12`)
  void calibration.start()
  await seconds(1)
  expect(calibration.state.value).toMatchObject({ phase: 'failed', verdict: { ok: false, code: 12 } })
  answers(START, `GNSS,${START},OK`)
  void calibration.start()
  await seconds(1)
  expect(now()).toBe('shaking A')
  expect(calibration.state.value.verdict).toBeUndefined()
})

test('silence: no start after 5 s, and a late yes changes nothing', async () => {
  answers(START)
  void calibration.start()
  await seconds(4)
  expect(now()).toBe('starting A')
  await seconds(2)
  expect(now()).toBe('noAnswer A')
  // The 5 s are over and the watch on replies has stopped, so this one reaches nobody.
  receiver.reply(`GNSS,${START},OK`)
  await seconds(1)
  expect(now()).toBe('noAnswer A')
})

test('stopped before its end, the receiver decides; silent for 4 s, nobody knows', async () => {
  answers(FINISH)
  void calibration.start()
  // 15 s of shaking and 5 s of turning make 20, so this is 2 s into B.
  await seconds(22)
  expect(now()).toBe('shaking B')
  // Aborts the signal of the running start(), which therefore never goes on to C.
  void calibration.finish()
  await seconds(1)
  expect(now()).toBe('finishing B')
  await seconds(4)
  expect(now()).toBe('timedOut B')
  receiver.reply(`GNSS,${FINISH},OK`)
  await seconds(60)
  expect(now()).toBe('timedOut B')
})

test('a link that broke on the way leaves no verdict', async () => {
  void calibration.start()
  await seconds(2)
  await disconnectReceiver()
  // 82 s in all outlast the 75 s of windows and the 4 s wait for a verdict.
  await seconds(80)
  expect(now()).toBe('timedOut D')
})

test('a page that was left sends nothing more', async () => {
  void calibration.start()
  await seconds(2)
  calibration.end()
  await seconds(90)
  expect(calibrationLines()).toEqual([START])
})

// 0x405 has bits of both masks; 0x400 is tested first and wins.
test.each([
  [undefined, undefined],
  [0x2, 'ready'],
  [0x80, 'ready'],
  [0x1, 'needsImuInit'],
  [0x4, 'needsImuInit'],
  [0x405, 'needsMagneticCalibration'],
])('tilt status %s: %s', (word, gate) => {
  expect(poleCalibrationGate(word)).toBe(gate)
})
