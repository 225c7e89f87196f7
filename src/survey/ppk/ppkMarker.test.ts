/*
 * Checks the conversation about PPK markers against a scripted receiver: which lines are sent,
 * what `open` and `close` answer, and whether the surveyor is shown an error. `exchange` runs one
 * step, lets enough faked time pass for answers or timeouts, and gathers the three results for
 * comparison. Tests of failures replace the receiver's `answer` after the connection has been
 * made.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectScriptedReceiver, type ScriptedTransport } from '../../../test/scriptedReceiver.ts'
import { shownMessage } from '../../app/messages.ts'
import { disconnectReceiver } from '../../receiver/link/connect.ts'
import { publishLiveValue } from '../../receiver/link/liveData.ts'
import { ppkMarkerOf, resetPpkMarker } from './ppkMarker.ts'

const INFO = 'SET,DEVICE.RECORD.MARKER_INFO'
const START = 'SET,DEVICE.RECORD.MARKER_START'
const STOP = 'SET,DEVICE.RECORD.MARKER_STOP'
const CANCEL = 'SET,DEVICE.RECORD.MARKER_CANCEL'

/**
 * The code 'None' is sent as an empty field, which is why the line in `info` ends right after the
 * separator.
 */
const marker = ppkMarkerOf('P7', 'None')
let receiver: ScriptedTransport
let end: () => Promise<void>

beforeEach(async () => {
  ;({ receiver, end } = await connectScriptedReceiver())
  // Clearing a marker is left out when the receiver is not recording, so the tests that expect a
  // cancel line need this.
  publishLiveValue('device_recording', true)
})

afterEach(() => end())

/** What came of something, the lines about markers that it sent, and whether the surveyor heard of a problem. */
async function exchange(run: () => Promise<unknown>) {
  // Forgets the lines of earlier exchanges, so that each result holds only its own.
  receiver.written.length = 0
  let told = false
  const stop = shownMessage.addListener(() => {
    // Once true it stays true, even if another message replaces the error.
    told ||= shownMessage.value?.kind === 'error'
  })
  const done = run()
  // Longer than three commands that each wait 3 s in vain (9 s). It also gives time to the cancel
  // line after a failed start, which `open` sends without waiting for it.
  await vi.advanceTimersByTimeAsync(10_000)
  stop()
  return { result: await done, lines: receiver.written.filter((line) => line.includes('MARKER')), told }
}

const info = `${INFO},P7|`

test('two points after each other are opened and closed, though the answers are equal', async () => {
  // The second round would fail if an answer left over from the first were taken for its own, or
  // if closing left something behind.
  for (let point = 1; point <= 2; point++) {
    expect(await exchange(marker.open)).toEqual({ result: true, lines: [info, START], told: false })
    expect(await exchange(() => marker.close(true))).toEqual({ result: true, lines: [STOP], told: false })
  }
})

test.each<[what: string, answer: (line: string) => string[], lines: string[]]>([
  [
    'the start is refused',
    (line) => [`GNSS,${line},${line === START ? 'ERROR,4' : 'OK'}`],
    [info, START, CANCEL],
  ],
  ['the start is not answered', (line) => (line === START ? [] : [`GNSS,${line},OK`]), [info, START, CANCEL]],
  ['the preparation is refused', (line) => [`GNSS,${line},ERROR,2`], [info, CANCEL]],
])('%s: the point does not start, and a marker left open is cleared', async (_what, answer, lines) => {
  receiver.answer = answer
  // The cancel line comes from `resetPpkMarker`, which follows each failed start.
  expect(await exchange(marker.open)).toEqual({ result: false, lines, told: true })
})

test.each([
  ['P|7', 'Tree'],
  ['P,7', 'Tree'],
  ['P7', 'Tree|old'],
])(
  'name %s with code %s would shift the fields of the command: refused, and nothing is sent',
  async (name, code) => {
    expect(await exchange(ppkMarkerOf(name, code).open)).toEqual({ result: false, lines: [], told: true })
  },
)

test('a refused finish is known, and so is one that a lost link has swallowed', async () => {
  receiver.answer = (line) => [`GNSS,${line},${line === STOP ? 'ERROR,4' : 'OK'}`]
  expect(await exchange(() => marker.close(true))).toMatchObject({ result: false })
  // Giving up a point sends the cancel line and not the refused stop line, so it succeeds with the
  // same receiver.
  expect(await exchange(() => marker.close(false))).toMatchObject({ result: true, lines: [CANCEL] })
  await disconnectReceiver()
  // With the link gone the answer is false as well, so the point can't pass for one whose marker
  // was kept.
  expect(await exchange(() => marker.close(true))).toMatchObject({ result: false })
})

test('a receiver that does not record is not asked to clear a marker', async () => {
  publishLiveValue('device_recording', false)
  expect(await exchange(resetPpkMarker)).toMatchObject({ lines: [] })
})
