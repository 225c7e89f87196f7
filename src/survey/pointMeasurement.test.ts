/*
 * Drives the measure button end to end: NMEA sentences go in through the receiver link, and the
 * tests look at the stored rows, the message and the name of the next point. `receive` feeds one
 * epoch and moves the faked clock by a second, so time passes only as a test asks for it. A press
 * comes first, then the epochs that fill the measuring time, then a wait for the asynchronous
 * storing. The holders for connection, point name and message are shared by the whole module, so
 * the setup and the teardown put them back around each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { epochSentences } from '../../test/epochSentences.ts'
import { createDefaultProject, startTestProject } from '../../test/project.ts'
import { shownMessage } from '../app/messages.ts'
import { layers } from '../app/navigation.ts'
import { settingSet } from '../app/settings.ts'
import { textNow } from '../app/texts.ts'
import { callEngine } from '../platform/engine.ts'
import { queryProjectPoints, surveyPointList } from '../project/pointStore.ts'
import { newProjectRecord, projectList } from '../project/projectList.ts'
import { currentAntennaHeight } from '../receiver/link/antennaHeight.ts'
import { antennaAwaited } from '../receiver/link/antennaOffsets.ts'
import { clearLiveData, publishLiveValue } from '../receiver/link/liveData.ts'
import { handleNmeaLine, resetReceiverFixDecoderState } from '../receiver/link/positionStream.ts'
import { receiverConnected } from '../receiver/link/receiver.ts'
import { currentPointCode, currentPointName, startSurveySession } from './nextPoint.ts'
import { openPointMeasurement, type PointMeasurement } from './pointMeasurement.ts'

let running: TestEngine
let measurement: PointMeasurement
let endSession: () => void
/**
 * Not put back between tests, so each epoch is later than the one before it, also across tests.
 */
let second = 0

beforeEach(async () => {
  running = await startTestProject()
  // Two seconds of measuring; this is why the tests feed two epochs after a press.
  await settingSet('ps_duration_sec', '2')
  // The measurement reads `performance.now()` and ticks by `setInterval`, so both have to be faked
  // to move together. `Date` is not in the list and goes on as usual.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'setTimeout', 'clearTimeout', 'performance'] })
  clearLiveData()
  resetReceiverFixDecoderState()
  currentAntennaHeight.value = 2
  publishLiveValue('device_antenna_mm', { name: 'A', lowerOffsetMm: 60, upperOffsetMm: 40 })
  // Emptied before the session starts. The tests that set no name of their own then measure point
  // 1.
  currentPointName.value = ''
  receiverConnected.value = true
  endSession = startSurveySession()
  // Accepts whatever fails the tolerances, so a test that ends without a point has another reason
  // for it.
  measurement = openPointMeasurement(async () => true)
  receive()
  receive()
})

afterEach(async () => {
  // Closed before the real timers return, because its interval was made by the faked `setInterval`
  // and has to be cleared by the faked counterpart.
  measurement.close()
  endSession()
  receiverConnected.value = false
  vi.useRealTimers()
  shownMessage.value = undefined
  await running.close()
})

/** One second of a receiver that stands still. */
function receive(fix = 4): void {
  for (const line of epochSentences(second++, fix)) handleNmeaLine(line)
  // One second is ten ticks of the measurement, which come after the epoch has been handed over.
  vi.advanceTimersByTime(1000)
}

/**
 * Takes either end, so that tests of refused points can wait here too. The phase before a press is
 * idle as well, so press first.
 */
const ended = () => vi.waitFor(() => expect(measurement.state.value.phase).toMatch(/stored|idle/))
const rows = () => queryProjectPoints('default')
const message = () => textNow(shownMessage.value?.text ?? '')

async function measure(): Promise<void> {
  receive()
  measurement.press()
  for (let epoch = 0; epoch < 2; epoch++) receive()
  await ended()
}

test('a measured point is stored with heights of the ground, and the next one is named', async () => {
  currentPointName.value = 'A009'
  currentPointCode.value = 'Tree'
  await measure()
  // The altitude is the height above the geoid plus the separation: 1177.900 + (-9.500) =
  // 1168.400.
  expect(await rows()).toMatchObject([
    {
      name: 'A009',
      code: 'Tree',
      type: 'SURVEY',
      orthometric_height: '1177.900',
      altitude: '1168.400',
      geoid_height: '-9.500',
      antenna_height: '2.000',
      stat: 'FIXED',
      age: '1.0',
      pdop: '1.40',
      vdop: '1.20',
      hrms: '0.010',
      prms: '0.020',
      satellite_number: '18',
      base_lat: '',
      simulated: false,
    },
  ])
  // The list carries the altitude of the row as its elevation, while the message below shows the
  // height above the geoid, 1177.900.
  expect(surveyPointList.value).toMatchObject([{ name: 'A009', code: 'Tree', elevation: '1168.400' }])
  expect(message()).toBe('Point A009 stored')
  expect(shownMessage.value?.details).toContain('Alt: 1177.900m  Geoid: -9.500m\nRod: 2.000m  Dur: 2s')
  // Counting on carries into the next digit and keeps the leading zero: A009, then A010.
  expect(currentPointName.value).toBe('A010')

  // A name that is taken does not prevent storing; the message only adds a note.
  currentPointName.value = 'A009'
  await measure()
  expect(message()).toBe('Point A009 stored. Another point has this name too')
})

test('what cannot be stored counts as stored nowhere, and can be stored once it is possible', async () => {
  // Without its project the point can't be stored, which brings up the dialog of `storeOrGiveUp`.
  await callEngine('projects', 'remove', { name: 'default' })
  measurement.press()
  for (let epoch = 0; epoch < 2; epoch++) receive()
  // Until the dialog is open, `dialog` is undefined and reading its content throws, which
  // `waitFor` takes as a reason to try again.
  const question = await vi.waitFor(() => {
    const [dialog] = layers.value
    expect(dialog.content).toMatchObject({ title: { en: 'Point 1 is not stored' } })
    return dialog
  })
  expect([message(), surveyPointList.value, currentPointName.value]).toEqual(['', [], '1'])
  // Neither the button nor more epochs begin another point meanwhile.
  measurement.press()
  receive()
  await createDefaultProject()
  // Answers "Try again": the same row is offered once more, now that the project exists.
  question.close(true)
  await vi.waitFor(() => expect(message()).toBe('Point 1 stored'))
  expect((await rows()).map(({ name }) => name)).toEqual(['1'])
})

test('a point does not end up in another project than it was begun in', async () => {
  measurement.press()
  receive()
  // Comes between the two epochs, so the project noted at the press is no longer the active one
  // when the point is finished.
  await projectList.upsert(newProjectRecord({ id: 'other', name: 'other' }), true)
  receive()
  await ended()
  expect(message()).toBe('Point 1 not stored: the project was changed meanwhile.')
  expect(await rows()).toEqual([])
})

test('a position that the receiver stopped sending is not stored, whatever the surveyor accepted', async () => {
  receive(5)
  measurement.press()
  // Only time passes here, no sentence arrives. The async variant also lets promises settle
  // between the timers, which the answer of `acceptFailing` needs.
  await vi.advanceTimersByTimeAsync(5500)
  await ended()
  expect(message()).toBe('Point 1 not stored: the receiver gave no position.')
  expect(shownMessage.value?.details).toContain('Lat: —')
  expect(await rows()).toEqual([])
})

test.each([
  [receiverConnected, false, 'No receiver is connected'],
  [antennaAwaited, true, 'The receiver has not told its antenna yet. Nothing is measured until it has.'],
])(
  'without what measuring needs the button says so at once, and asks nothing',
  async (holder, value, text) => {
    // The measurement of the setup would go on listening and ticking once the variable holds
    // another one.
    measurement.close()
    let questions = 0
    // Counts the question and accepts it, as the count is at least 1 after the increment.
    measurement = openPointMeasurement(async () => Boolean(++questions))
    const before = holder.value
    holder.value = value
    receive(0)
    measurement.press()
    await vi.waitFor(() => expect(message()).toBe(text))
    // The teardown does not touch `antennaAwaited`, so the value is put back here, before the last
    // expectation can fail.
    holder.value = before
    expect([measurement.state.value.phase, questions]).toEqual(['idle', 0])
  },
)
