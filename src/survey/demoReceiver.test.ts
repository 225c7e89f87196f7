/*
 * Runs whole surveys against the demo receiver: commands go over the link, epochs arrive by the
 * fake clock, and points end up in a test project. Each test presses the measurement, moves time
 * on with seconds() and then compares rows, markers and phases. The set-up order matters: project
 * and setting defaults first, then the fake clock, and only then the link, so that its timers run
 * on that clock. The durations in the tests are simulated seconds and depend on one another.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { startTestProject } from '../../test/project.ts'
import { shownMessage } from '../app/messages.ts'
import { registerSettingDefaults, settingSet } from '../app/settings.ts'
import { textIn, textNow } from '../app/texts.ts'
import { queryProjectPoints } from '../project/pointStore.ts'
import { runReceiverCommands } from '../receiver/link/commandRunner.ts'
import { connectReceiver, disconnectReceiver } from '../receiver/link/connect.ts'
import { tiltSurveyEnabled } from '../receiver/link/linkState.ts'
import { liveValue } from '../receiver/link/liveData.ts'
import { receiverReplies } from '../receiver/link/receiver.ts'
import { startReceiverLink } from '../receiver/link/startReceiverLink.ts'
import { autoRecorder } from './auto/autoRecording.ts'
import { autoRunStateText } from './auto/autoRunTexts.ts'
import { measurementDefaults } from './measurementSettings.ts'
import { currentPointName, startSurveySession } from './nextPoint.ts'
import { openPointMeasurement, type PointMeasurement } from './pointMeasurement.ts'
import { chooseSurveyMode, isPpkMarkerReady } from './surveyMode.ts'
import { toggleTiltSurvey } from './tilt/tiltSurvey.ts'
import { buildSurveyToleranceDefaults } from './toleranceTable.ts'

let running: TestEngine
let measurement: PointMeasurement
let endSession: () => void
/** What the receiver answered about markers. */
let markers: string[]
/**
 * Ends the listening to replies; without it, the listener of one test would go on collecting
 * during the next.
 */
let stopListening: () => void

/** A demo receiver with a fixed solution, on a screen that measures. */
beforeEach(async () => {
  running = await startTestProject()
  await registerSettingDefaults([...buildSurveyToleranceDefaults(), ...measurementDefaults])
  // Only these are faked; other ways of scheduling stay real, so work that does not hang on them
  // can finish without the clock being moved.
  vi.useFakeTimers({
    toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout', 'performance', 'Date'],
  })
  await startReceiverLink()
  await connectReceiver()
  markers = []
  stopListening = receiverReplies.listen((reply) => {
    // Keeps what stands between MARKER_ and ,OK: a reply with "MARKER_START,OK" adds "START".
    // Replies without OK add nothing, so a refused marker does not show up in the list.
    const [, marker] = /MARKER_([A-Z]+,?.*),OK/.exec(reply) ?? []
    if (marker) markers.push(marker)
  })
  currentPointName.value = ''
  endSession = startSurveySession()
  measurement = openPointMeasurement(async () => true)
  await seconds(22)
})

afterEach(async () => {
  measurement.close()
  autoRecorder.stop()
  stopListening()
  endSession()
  // Disconnects while the fake clock is still in place, as the link was started under it; real
  // timers return before the engine is closed.
  await disconnectReceiver()
  chooseSurveyMode('quick')
  vi.useRealTimers()
  await running.close()
})

/**
 * The async variant also lets promises settle between timers, which the chain from epoch to stored
 * point needs.
 */
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const rows = () => queryProjectPoints('default')
/**
 * Storing is asynchronous, so the rows are asked for repeatedly until the count fits. Under fake
 * timers, each retry also moves the clock on a little.
 */
const stored = (count: number) => vi.waitFor(async () => expect(await rows()).toHaveLength(count))

async function command(line: string): Promise<void> {
  // Not awaited at once: the clock stands still until seconds() moves it, and a run that waits for
  // a timer would never end.
  const run = runReceiverCommands([line])
  await seconds(1)
  expect(await run).toMatchObject({ ok: true })
}
const loseFix = () => command('SET,GPS.RTKRESET')

/** What every point of the demo receiver has, with the pole's 2 m and the antenna's 79 mm taken off. */
const demoPoint = {
  altitude: expect.stringMatching(/^1168\.4\d\d$/),
  orthometric_height: expect.stringMatching(/^1177\.9\d\d$/),
  geoid_height: '-9.500',
  antenna_height: '2.000',
  stat: 'FIXED',
  hrms: expect.stringMatching(/^0\.0\d\d$/),
  pdop: expect.stringMatching(/^1\.\d\d$/),
  satellite_number: expect.stringMatching(/^\d\d$/),
  simulated: true,
}

test('PPK points: a new marker after a tolerance failed, none without recording, none for a closed page', async () => {
  await command('SET,DEVICE.RTK.RECORD_RAW,YES')
  await seconds(14)
  expect([liveValue('device_recording'), isPpkMarkerReady()]).toEqual([true, true])
  chooseSurveyMode('ppk')
  measurement.press()
  // Typed too late: the raw data has its name already.
  currentPointName.value = '1b'
  await seconds(3)
  // A limit of 1 mm fails while the point is being measured, which sends the run back to waiting;
  // the 10 set below lets it pass again.
  await settingSet('tol_hrms_ppk', '0.001')
  await seconds(2)
  expect(measurement.state.value).toMatchObject({ phase: 'waiting' })
  await settingSet('tol_hrms_ppk', '10')
  await seconds(7)
  await stored(1)
  // The failed tolerance cancels the first marker and the second try begins a new one under the
  // same name. '1b' appears nowhere, since it was typed after the press. splice(0) reads the list
  // and empties it for the next part.
  expect(markers.splice(0)).toEqual(['INFO,1|', 'START', 'CANCEL', 'INFO,1|', 'START', 'STOP'])
  expect(await rows()).toMatchObject([{ ...demoPoint, name: '1', type: 'SURVEY' }])

  // Without a fix this receiver does not record, and takes no marker until it has begun again.
  await seconds(1)
  measurement.press()
  await seconds(2)
  await loseFix()
  expect(measurement.state.value).toMatchObject({ phase: 'waiting' })
  await seconds(4)
  // Losing the fix first makes the run wait; then the refused marker ends it, with a message and
  // without a point.
  expect(measurement.state.value).toEqual({ phase: 'idle' })
  expect(textNow(shownMessage.value?.text ?? '')).toMatch(/^PPK marker refused/)

  await seconds(20)
  chooseSurveyMode('ppk')
  markers.length = 0
  measurement.press()
  await seconds(2)
  measurement.close()
  await seconds(2)
  // The name is 2, since the refused attempt stored nothing and so used up no number. Closing the
  // page cancels the marker that was already started.
  expect(markers).toEqual(['INFO,2|', 'START', 'CANCEL'])
  expect(await rows()).toHaveLength(1)
})

test('automatic recording waits while the fix is lost, and goes on by itself', async () => {
  await settingSet('ps_auto_trigger', 'time')
  await settingSet('ps_auto_step', '5')
  chooseSurveyMode('auto')
  measurement.press()
  await seconds(1)
  await stored(1)
  await loseFix()
  await seconds(10)
  expect(textIn('en', autoRunStateText(autoRecorder.run.value))).toMatch(/^Waiting for FIXED/)
  // Ten seconds would hold two steps of 5 s, yet the count stays at the one point taken before the
  // fix was lost.
  expect(autoRecorder.run.value.count).toBe(1)
  await seconds(6)
  await stored(2)
  expect(await rows()).toMatchObject(
    [1, 2].map((name) => ({ ...demoPoint, name: String(name), type: 'AUTO' })),
  )
  // The screen closes.
  autoRecorder.stop()
  // Four more steps of time, to show that nothing is recorded once the recorder has stopped.
  await seconds(20)
  expect(await rows()).toHaveLength(2)
})

test('with tilt survey the pole’s tip is measured, and nothing while the receiver does not know it', async () => {
  await seconds(10)
  await toggleTiltSurvey(async () => false, new AbortController().signal)
  expect(tiltSurveyEnabled.value).toBe(true)
  await seconds(1)
  measurement.press()
  await seconds(6)
  await stored(1)
  const [{ orthometric_height, type }] = await rows()
  expect(type).toBe('SURVEY')
  // Zero digits allow a difference of less than 0.5 m from 1178.
  expect(Number(orthometric_height)).toBeCloseTo(1178, 0)

  await seconds(1)
  await command('SET,SENSOR.FREQUENCY,0')
  await seconds(3)
  measurement.press()
  await seconds(10)
  // After the sensor frequency is set to 0, a press falls back to idle within ten seconds and adds
  // no row.
  expect(measurement.state.value.phase).toBe('idle')
  expect(await rows()).toHaveLength(1)
})
