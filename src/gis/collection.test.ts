/*
 * Runs the collection of vertices against a test project and a scripted receiver, from the press
 * of the record button to the sketch, the points table and the commands written to the receiver.
 * Time is faked: each epoch that is sent also moves the clock on by one second. A measurement
 * therefore gets ahead only while a test keeps sending, which the waiting helpers do on each try.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { epochSentences } from '../../test/epochSentences.ts'
import { startTestProject } from '../../test/project.ts'
import { connectScriptedReceiver, type ScriptedTransport } from '../../test/scriptedReceiver.ts'
import { shownMessage } from '../app/messages.ts'
import { RecordReader } from '../app/recordReader.ts'
import { settingSet } from '../app/settings.ts'
import { textNow } from '../app/texts.ts'
import { queryProjectPoints } from '../project/pointStore.ts'
import { executeInProject } from '../project/projectDatabase.ts'
import { currentAntennaHeight } from '../receiver/link/antennaHeight.ts'
import { publishLiveValue } from '../receiver/link/liveData.ts'
import { currentSurveyMode } from '../survey/surveyMode.ts'
import { type GisCollection, openGisCollection } from './collection.ts'
import { loadCollectedGisFeatures } from './featureStore.ts'
import { gisLayerLibrary, loadGisLayerLibrary } from './layerLibrary.ts'
import { gisLayerFromJson } from './layers.ts'
import { gisSketch, loadGisSketch } from './sketch.ts'

let running: TestEngine
let receiver: ScriptedTransport
let endReceiver: () => Promise<void>
let collection: GisCollection
/**
 * Counts on through all tests of the file and is not set back, so no epoch repeats an earlier
 * time.
 */
let second = 0

// The comma in the layer's name is there for the marker test. Two epochs make a vertex, and each
// vertex is also to be stored as a point. The callback that answers false declines any failing
// tolerance, so the position has to pass by itself.
beforeEach(async () => {
  ;({ receiver, end: endReceiver } = await connectScriptedReceiver())
  running = await startTestProject()
  await loadGisLayerLibrary()
  const layer = { id: 'pipe', name: 'Pipe, old', type: 'polyline' }
  await gisLayerLibrary.replaceAll([gisLayerFromJson(new RecordReader(layer))], 'pipe')
  await loadGisSketch()
  await loadCollectedGisFeatures()
  await settingSet('gis_average_count', '2')
  await settingSet('gis_save_to_points', true)
  currentAntennaHeight.value = 2
  currentSurveyMode.value = 'quick'
  collection = openGisCollection(
    async () => false,
    () => {},
  )
  receive()
  receive()
})

afterEach(async () => {
  collection.close()
  await endReceiver()
  vi.useRealTimers()
  shownMessage.value = undefined
  await running.close()
})

function receive(): void {
  for (const line of epochSentences(second++)) receiver.send(line)
  vi.advanceTimersByTime(1000)
}

const phase = () => collection.state.value.phase
const names = () => gisSketch.value.vertices.map(({ pt }) => pt)

/** Epochs go on coming all the while, as a position may not grow old. */
async function whileReceiving(check: () => void): Promise<void> {
  // `waitFor` calls this again as long as `check` throws, so each try brings one more epoch.
  await vi.waitFor(() => {
    receive()
    check()
  })
}

async function measure(): Promise<void> {
  await whileReceiving(() => expect(phase()).toBe('idle'))
  const before = names().length
  // Not awaited: the epochs that the measurement needs are sent just below. Success is seen by the
  // sketch having one more vertex.
  void collection.record()
  await whileReceiving(() => expect(names()).toHaveLength(before + 1))
}

// Without a PPK marker the vertex takes its name from the stored point, here the first free
// number, "1".
test('a vertex has the mean and the quality of its epochs, and its point has the same name', async () => {
  await measure()
  expect(gisSketch.value.vertices).toMatchObject([
    {
      h: '1178.000',
      he: '1168.500',
      ant: '2.000',
      pt: '1',
      sol: 'FIXED',
      hrms: '0.010',
      sats: '18',
      sim: false,
    },
  ])
  // The point's code keeps the comma; it is replaced in marker texts only.
  expect(await queryProjectPoints('default')).toMatchObject([{ name: '1', type: 'GIS', code: 'Pipe, old' }])
})

// With a count of 1, a single epoch wrongly taken would already complete the vertex.
test('a position that waited on its way since before the button was pressed makes no vertex', async () => {
  await settingSet('gis_average_count', '1')
  await whileReceiving(() => expect(phase()).toBe('idle'))
  receive()
  // Built now but sent after the press, so its time lies before the button. `done` must stay 0 for
  // it; the later epochs then make the vertex.
  const held = epochSentences(second++)
  vi.advanceTimersByTime(500)
  void collection.record()
  await vi.waitFor(() => expect(phase()).toBe('counting'))
  for (const line of held) receiver.send(line)
  expect(collection.state.value).toMatchObject({ done: 0 })
  await whileReceiving(() => expect(names()).toHaveLength(1))
})

// The feature would be "Pipe, old1", which becomes "Pipe_ old1" in markers. After the undo one
// vertex is left, so the search starts at 2 again, finds that name used and takes 3.
test('no marker name comes twice, not after an undo either, and none has letters that receivers refuse', async () => {
  publishLiveValue('device_recording', true)
  currentSurveyMode.value = 'ppk'
  await measure()
  await measure()
  // `undo` does nothing while a measurement is still going on.
  await whileReceiving(() => expect(phase()).toBe('idle'))
  await collection.undo()
  await measure()
  expect(names()).toEqual(['Pipe_ old1_1', 'Pipe_ old1_3'])
  // The undone vertex has its command here too, as the receiver got it before the undo.
  expect(receiver.written.filter((line) => line.includes('MARKER_INFO'))).toEqual(
    [1, 2, 3].map((number) => `SET,DEVICE.RECORD.MARKER_INFO,Pipe_ old1_${number}|Pipe_ old`),
  )
})

// Without its table the point fails, but the vertex is still added, with the empty name it began
// with. The message thus starts with "Recorded" and appends the reason.
test('a point that can not be stored is told, and named by no vertex', async () => {
  await executeInProject('default', [{ sql: 'DROP TABLE Point' }])
  await measure()
  expect(names()).toEqual([''])
  expect(textNow(shownMessage.value?.text ?? '')).toMatch(/^Recorded\. Point not saved: /)
})
