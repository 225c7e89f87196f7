/*
 * Runs whole measurements against a test engine: NMEA sentences go through the real decoder, the
 * measurement counts the resulting epochs, and the stored rows and photo files are read back. A
 * fresh project and a measurement of three epochs are set up before every test. Some tests replace
 * that measurement to control when it begins. The clock behind performance.now() is moved by hand,
 * because the measurement compares epochs with the moment it was made.
 */
import { rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TestEngine } from '../../../test/engine.ts'
import { epochSentences } from '../../../test/epochSentences.ts'
import { createDefaultProject, startTestProject } from '../../../test/project.ts'
import { shownMessage } from '../../app/messages.ts'
import { settingSet } from '../../app/settings.ts'
import { textNow } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { listProjectPhotos } from '../../project/photos.ts'
import { queryProjectPoints, surveyPointList } from '../../project/pointStore.ts'
import { type ProjectRecord, projectList } from '../../project/projectList.ts'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { epochs, lastEpoch, type PositionEpoch } from '../../receiver/link/epochs.ts'
import { clearLiveData } from '../../receiver/link/liveData.ts'
import { handleNmeaLine, resetReceiverFixDecoderState } from '../../receiver/link/positionStream.ts'
import { wrapNmeaSentence } from '../../receiver/protocols/checksums.ts'
import { TopoPointMeasurement } from './topoPoint.ts'

let running: TestEngine
let measurement: TopoPointMeasurement
/**
 * Runs on through all tests and is not reset, so expected times have to be worked out from its
 * present value.
 */
let second = 0

beforeEach(async () => {
  running = await startTestProject()
  // Has to precede the construction below: a measurement reads its target once, when it is made.
  await settingSet('ps_occupation_epochs', '3')
  // Just this clock is faked. Timers and dates stay real, so waiting for the engine is not held
  // up.
  vi.useFakeTimers({ toFake: ['performance'] })
  loseReceiver()
  receive(2, 0)
  currentAntennaHeight.value = 2
  measurement = new TopoPointMeasurement()
})

afterEach(async () => {
  // Closed first, so that the measurement no longer listens while the live values are cleared.
  measurement.close()
  loseReceiver()
  shownMessage.value = undefined
  vi.useRealTimers()
  await running.close()
})

const rows = () => queryProjectPoints('default')
const problem = () => textNow(measurement.keeper.state.value.problem ?? '')
const photo = (content: string) => new Blob([content])

/**
 * Sends epochs one second apart, on the faked clock as well as in the sentences. Fix quality 4 is
 * FIXED, 5 FLOAT, and 0 no fix.
 */
function receive(count: number, fixQuality = 4): void {
  for (let epoch = 0; epoch < count; epoch++) {
    vi.advanceTimersByTime(1000)
    for (const line of epochSentences(second++, fixQuality)) handleNmeaLine(line)
  }
}

function loseReceiver(): void {
  clearLiveData()
  resetReceiverFixDecoderState()
}

test('three epochs make a point with the quality they had, though the receiver is gone when it is stored', async () => {
  // The date comes more rarely than positions.
  handleNmeaLine(wrapNmeaSentence('GNZDA,000000.00,05,03,2024,00,00'))
  // The point takes the time of its last counted epoch. With second at 2 the counted epochs are 2,
  // 3 and 4, so the date ends in 00:00:04; the other two of the five come after the target is
  // reached and are ignored.
  const third = second + 2
  receive(5)
  expect(measurement.state.value).toMatchObject({ isDone: true, epochs: { length: 3 } })
  loseReceiver()
  // The quality was kept with the last counted epoch, so clearing the live values does not empty
  // the row. The blanks around the name are trimmed.
  expect(await measurement.save(' P7 ', 'Tree')).toBe(true)
  expect(await rows()).toMatchObject([
    {
      name: 'P7',
      code: 'Tree',
      type: 'SURVEY',
      orthometric_height: '1178.000',
      altitude: '1168.500',
      antenna_height: '2.000',
      stat: 'FIXED',
      hrms: '0.010',
      pdop: '1.40',
      date: `2024-03-05 00:00:${String(third).padStart(2, '0')}`,
    },
  ])
})

test('what waited on its way since before the page opened does not count', () => {
  vi.advanceTimersByTime(1500)
  measurement = new TopoPointMeasurement()
  // The clock has not moved since the measurement began, so this epoch is taken as older than it.
  // The next one comes a second later and counts.
  for (const line of epochSentences(second++)) handleNmeaLine(line)
  expect(measurement.state.value.epochs).toHaveLength(0)
  receive(1)
  expect(measurement.state.value.epochs).toHaveLength(1)
})

test('a lost fix pauses counting; what was collected until then can be stored, nothing cannot', async () => {
  measurement.stop()
  expect(await measurement.save('P1', '')).toBe(false)
  expect(textNow(shownMessage.value?.text ?? '')).toBe('No epochs collected — nothing to save.')

  measurement = new TopoPointMeasurement()
  receive(2, 5)
  // Epochs without a fix leave the count at 2 of 3. The accuracies disappear with the fix instead
  // of keeping their last values.
  receive(4, 0)
  expect(measurement.state.value).toMatchObject({ isDone: false, epochs: { length: 2 } })
  expect(measurement.state.value.receiver).toMatchObject({
    fixQuality: 0,
    hrmsM: undefined,
    vrmsM: undefined,
  })
  measurement.stop()
  expect(await measurement.save('P1', '')).toBe(true)
  // Stopping goes back to the view of the last counted epoch, hence FLOAT although the receiver
  // has no fix by now.
  expect(await rows()).toMatchObject([{ name: 'P1', stat: 'FLOAT' }])
})

test('a point that cannot be stored is kept with its photos until it can', async () => {
  receive(3)
  measurement.photos.value = [photo('a'), photo('b')]
  // Without its project the point has nowhere to go, so saving fails before any photo is filed.
  await callEngine('projects', 'remove', { name: 'default' })
  expect(await measurement.save('A/12', '')).toBe(false)
  expect(problem()).toMatch(/^Point not saved: /)
  expect(surveyPointList.value).toEqual([])

  await createDefaultProject()
  // A file in place of the photos' folder: the point can be stored, its photos cannot.
  const folder = join(running.dataFolder, 'Download/Orvane/Projects/default')
  await callEngine('files', 'makeFolder', { folder: 'Download/Orvane/Projects/default' })
  writeFileSync(join(folder, 'photos'), '')
  expect(await measurement.save('A/12', '')).toBe(false)
  expect(problem()).toBe('2 photo(s) could not be saved to the project.')

  rmSync(join(folder, 'photos'))
  expect(await measurement.save('A/12', '')).toBe(true)
  // Three calls of save made one row: the last call filed the photos without storing the point
  // again.
  expect(await rows()).toHaveLength(1)
  const { photos } = await listProjectPhotos(projectList.active as ProjectRecord)
  // The slash of the name becomes an underscore in the file name, and the time stamp is masked
  // because it differs from run to run.
  expect(photos.map(({ fileName }) => fileName.replace(/\d{8}_\d{6}/, 'time')).sort()).toEqual([
    'A_12_time_1.jpg',
    'A_12_time_2.jpg',
  ])
  // The photos are still matched to the point by its real name, slash included.
  expect(photos.map(({ point }) => point?.name)).toEqual(['A/12', 'A/12'])
})

test('the height of the pole can be put right after measuring', async () => {
  receive(3)
  currentAntennaHeight.value = 1.8
  await measurement.save('P1', '')
  // The pole is 0.2 m shorter than during measuring, so the same antenna position puts its tip 0.2
  // m higher: 1178.000 becomes 1178.200.
  expect(await rows()).toMatchObject([{ orthometric_height: '1178.200', antenna_height: '1.800' }])

  // Nobody knows where the tip of a leaning pole of another height would have stood.
  receive(1)
  measurement = new TopoPointMeasurement()
  const leaning = { ...(lastEpoch.value as PositionEpoch), tiltActive: true }
  // The epochs are emitted directly, as copies of the last decoded one marked as tilted.
  for (let epoch = 0; epoch < 3; epoch++) epochs.emit(leaning)
  expect(measurement.state.value).toMatchObject({ isDone: true, epochs: { length: 3 } })
  currentAntennaHeight.value = 2
  // The new height drops all the leaning epochs, which leaves nothing to save although the
  // measurement was done.
  expect(await measurement.save('P2', '')).toBe(false)
  expect(measurement.state.value.obstacle).toMatchObject({ en: expect.stringMatching(/again\.$/) })
})
