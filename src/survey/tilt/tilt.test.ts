/*
 * Checks the bubble, the phases and steps of the initialisation, and the tilt switch. The first
 * two are pure functions tested from tables. The switch runs against a scripted receiver: a test
 * chooses the answers to commands, publishes tilt solutions itself and moves the timers on, then
 * compares the switch with the messages shown so far.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { connectScriptedReceiver, type ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { shownMessage } from '../../app/messages.ts'
import { textIn } from '../../app/texts.ts'
import { radians } from '../../geodesy/coordinates.ts'
import { setAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { disconnectReceiver } from '../../receiver/link/connect.ts'
import { tiltSurveyEnabled } from '../../receiver/link/linkState.ts'
import { publishLiveValue } from '../../receiver/link/liveData.ts'
import { activeDriver } from '../../receiver/link/receiver.ts'
import { freshTiltSolution, readInsState } from '../../receiver/link/tiltState.ts'
import { withCapabilities } from '../../receiver/protocols/capabilities.ts'
import { ReplyAdapterGeIns } from '../../receiver/protocols/dotted/dottedDriver.ts'
import type { InsSolution, InsStatus } from '../../receiver/protocols/records.ts'
import { bubbleOf, LEVEL_RING } from './bubble.ts'
import { tiltInitPhase, tiltInitSteps } from './tiltInit.ts'
import { toggleTiltSurvey } from './tiltSurvey.ts'

/**
 * Passing undefined as latDeg brings back the default of 35.7, so a solution without a position
 * has to be made by spreading, as in the last row of the phase table.
 */
function solution(status: Partial<InsStatus>, latDeg: number | undefined = 35.7): InsSolution {
  return {
    latDeg,
    lonDeg: 51.3,
    heightM: 1170,
    rollRad: 0,
    pitchRad: 0,
    status: { initialised: false, text: '', ...status },
  }
}
const ready = solution({ initialised: true })

// With a roll of 1 degree x is -sin 1° / sin 10°, about -0.1, which is just the ring. Roll and
// pitch of 30 degrees give about -2.88 and 2.88, a distance of 4.07 from the centre; divided by
// that they end on the rim at -0.71 and 0.71.
test.each<[roll: number, pitch: number, bubble: object]>([
  [0, 0, { tiltDeg: 0, isLevel: true }],
  [1, 0, { x: expect.closeTo(-LEVEL_RING), y: 0, isLevel: true }],
  [0, -1.01, { isLevel: false }],
  // Beyond the range it stays on the rim, in the direction of the lean.
  [30, 30, { x: expect.closeTo(-Math.SQRT1_2), y: expect.closeTo(Math.SQRT1_2), isLevel: false }],
])('a pole with roll %d and pitch %d degrees', (roll, pitch, bubble) => {
  // Compares only the fields a row lists, so rows may leave out x, y or the tilt.
  expect(bubbleOf({ rollRad: radians(roll), pitchRad: radians(pitch) })).toMatchObject(bubble)
})

// The fifth row has no RTK fix and is still 'initialized', because that check comes before the one
// for the fix.
test.each<[InsSolution | undefined, isRtkFixed: boolean, phase: string, steps: string]>([
  [undefined, true, 'noData', 'pending pending pending'],
  [solution({}), false, 'needsFix', 'active pending pending'],
  [solution({ moving: true }), true, 'disturbed', 'done active pending'],
  [solution({}), true, 'ready', 'done done active'],
  [ready, false, 'initialized', 'done done done'],
  // Initialised without a position is worth nothing.
  [{ ...ready, latDeg: undefined }, false, 'needsFix', 'active pending pending'],
])('initialisation %#: %s, %s', (ins, isRtkFixed, phase, steps) => {
  expect(tiltInitPhase(ins, isRtkFixed)).toBe(phase)
  expect(
    tiltInitSteps(tiltInitPhase(ins, isRtkFixed))
      .map(({ state }) => state)
      .join(' '),
  ).toBe(steps)
})

describe('the tilt switch', () => {
  /** A receiver whose IMU can be switched on, and which the surveyor can help to initialise. */
  class TiltReceiver extends ReplyAdapterGeIns {
    override capabilities() {
      return withCapabilities('tiltData', 'tiltSurvey')
    }
    override tiltOnCommand(heightM: number): string {
      // The height goes in as plain number text, so 1.8 gives 'SET,IMU.ON,1.8', which a test below
      // looks for.
      return `SET,IMU.ON,${heightM}`
    }
    override antennaHeightCommand(heightM: number): string {
      return `SET,HEIGHT,${heightM}`
    }
  }
  let receiver: ScriptedTransport
  let end: () => Promise<void>
  let messages: string[]
  let stopListening: () => void
  // Takes the place of the initialisation dialog: true means initialised, false that the surveyor
  // gave up.
  const initialise = vi.fn<() => Promise<boolean>>()
  // Never aborted, so the tests can share it; the one about a closing page brings its own.
  const page = new AbortController()

  beforeEach(async () => {
    ;({ receiver, end } = await connectScriptedReceiver())
    activeDriver.value = new TiltReceiver('TEST', 'Tilt')
    // The height is set and given two seconds before the listener starts, so each test begins with
    // a receiver that computes with 1.8 m and with an empty list of messages.
    setAntennaHeight(1.8)
    await vi.advanceTimersByTimeAsync(2000)
    messages = []
    stopListening = shownMessage.addListener(() => {
      if (shownMessage.value) messages.push(textIn('en', shownMessage.value.text))
    })
    // Drops what an earlier test made it do, as mockImplementation would otherwise last into the
    // next test.
    initialise.mockReset()
  })
  afterEach(async () => {
    // Stops first, so that messages from ending the connection aren't recorded.
    stopListening()
    await end()
  })

  // The switch waits on timers, so it is started without await, then time moves on, and only then
  // is it awaited. Awaiting it first would hang, and so would an ms shorter than its waits.
  async function tap(ms = 8000, signal = page.signal): Promise<void> {
    const done = toggleTiltSurvey(initialise, signal)
    await vi.advanceTimersByTimeAsync(ms)
    await done
  }

  const on = 'Tilt survey on: positions are the pole tip'

  test('is on at once with a ready IMU, off without a word, and off after a disconnect', async () => {
    publishLiveValue('device_ins', ready)
    await tap()
    expect([tiltSurveyEnabled.value, messages]).toEqual([true, [on]])
    await tap()
    // The list still holds just the first message: switching off added none.
    expect([tiltSurveyEnabled.value, messages]).toEqual([false, [on]])
    publishLiveValue('device_ins', { ...ready })
    await tap()
    await disconnectReceiver()
    expect([tiltSurveyEnabled.value, messages.at(-1)]).toEqual([
      false,
      'Tilt survey is off. Hold the pole upright.',
    ])
  })

  test('a tip that was computed for another length of the pole is not used', async () => {
    publishLiveValue('device_ins', ready)
    await tap()
    publishLiveValue('device_ins', { ...ready })
    expect(freshTiltSolution()).toBeDefined()
    setAntennaHeight(2.1)
    // The solution is refused as soon as the height changes, and waiting 900 ms doesn't bring it
    // back. Only one published afterwards counts.
    expect(freshTiltSolution()).toBeUndefined()
    await vi.advanceTimersByTimeAsync(900)
    expect([readInsState(), freshTiltSolution()]).toEqual([undefined, undefined])
    publishLiveValue('device_ins', { ...ready })
    expect(freshTiltSolution()).toBeDefined()
  })

  test('tilt waits for the height of the pole, and a refusal names both heights', async () => {
    publishLiveValue('device_ins', ready)
    const { answer } = receiver
    // Refuses the height alone; other commands still get the usual answer. The receiver thus stays
    // at 1.8 m while 2 m is set here.
    receiver.answer = (line) => (line.startsWith('SET,HEIGHT') ? [`GNSS,${line},ERROR,2`] : answer(line))
    setAntennaHeight(2)
    const sentence = setInterval(() => publishLiveValue('device_ins', { ...ready }), 1000)
    await tap()
    expect(tiltSurveyEnabled.value).toBe(false)
    expect(messages.at(-1)).toBe(
      'The receiver computes tilt with an antenna height of 1.800 m, but 2.000 m is set here. It is sent again.',
    )
    // With the usual answer back, the height sent again is accepted and the next tap succeeds.
    receiver.answer = answer
    await tap()
    expect([tiltSurveyEnabled.value, messages.at(-1)]).toEqual([true, on])
    clearInterval(sentence)
  })

  test('a silent IMU is switched on, and tilt begins with its solution', async () => {
    receiver.answer = (line) => {
      if (line.startsWith('SET,IMU.ON')) {
        // The solution comes one second after the command, within the 1900 ms of the tap.
        setTimeout(() => publishLiveValue('device_ins', ready), 1000)
      }
      return [`GNSS,${line},OK`]
    }
    await tap(1900)
    expect(receiver.written).toContain('SET,IMU.ON,1.8')
    expect([tiltSurveyEnabled.value, messages]).toEqual([true, ['IMU on. Waiting for its tilt solution', on]])
  })

  // A refused command ends without the message about waiting. In the silent case the command is
  // accepted but no solution follows, so both messages appear.
  test.each<[what: string, prepare: () => void, said: string[]]>([
    [
      'no height of the pole',
      () => setAntennaHeight(0),
      ['Set the antenna height first — the IMU needs it to locate the pole tip'],
    ],
    [
      'a refusal',
      () => {
        receiver.answer = (line) => [`GNSS,${line},ERROR,2`]
      },
      ['No IMU data from the receiver'],
    ],
    ['silence', () => {}, ['IMU on. Waiting for its tilt solution', 'No IMU data from the receiver']],
  ])('stays off with %s, and says so', async (_what, prepare, said) => {
    prepare()
    await tap()
    expect([tiltSurveyEnabled.value, messages]).toEqual([false, said])
  })

  test('an IMU that is not ready is initialised with the surveyor’s help', async () => {
    publishLiveValue('device_ins', solution({ needsRtkFix: true }))
    initialise.mockResolvedValueOnce(false)
    await tap(100)
    expect([tiltSurveyEnabled.value, messages]).toEqual([false, []])
    // Publishes the finished solution before it returns true, as the real dialog closes only after
    // seeing one.
    initialise.mockImplementation(async () => {
      publishLiveValue('device_ins', ready)
      return true
    })
    await tap(100)
    expect([tiltSurveyEnabled.value, messages]).toEqual([true, [on]])
  })

  test('initialised without the pole’s height, the receiver does not know its tip', async () => {
    let latest = solution({})
    // Reads latest at each tick, so the change made during the initialisation lasts in later
    // sentences.
    const sentence = setInterval(() => publishLiveValue('device_ins', { ...latest }), 1000)
    receiver.answer = (line) => [`GNSS,${line},ERROR,2`]
    setAntennaHeight(2.1)
    initialise.mockImplementation(async () => {
      latest = ready
      publishLiveValue('device_ins', ready)
      return true
    })
    await tap()
    // Success from the dialog isn't enough: the refused 2.1 m leaves the receiver computing with
    // 1.8 m.
    expect([tiltSurveyEnabled.value, readInsState()]).toEqual([false, 'otherAntennaHeight'])
    setAntennaHeight(0)
    await tap()
    expect(messages.at(-1)).toBe('Set the antenna height first — the IMU needs it to locate the pole tip')
    clearInterval(sentence)
  })

  test('a page that closes meanwhile changes nothing', async () => {
    const closing = new AbortController()
    receiver.answer = (line) => {
      // The page closes while the command is being answered. The solution still arrives 100 ms
      // later, but must neither switch tilt on nor show a message.
      closing.abort()
      setTimeout(() => publishLiveValue('device_ins', ready), 100)
      return [`GNSS,${line},OK`]
    }
    await tap(8000, closing.signal)
    expect([tiltSurveyEnabled.value, messages]).toEqual([false, []])
  })
})
