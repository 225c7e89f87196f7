/*
 * Tests that the feature being collected agrees in memory and on the disk through restarts, lost
 * answers and a full disk. Each test starts with two layers and reads sketch and features from its
 * project. Faults are made by putting another link in front of the engine. Calling loadGisSketch
 * again at the end of a test replaces memory by what the disk holds, so the last expectation is
 * about the stored state.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { startTestProject } from '../../test/project.ts'
import { RecordReader } from '../app/recordReader.ts'
import { EngineError, setEngineLink } from '../platform/engine.ts'
import { queryProject } from '../project/projectDatabase.ts'
import { collectedGisFeatures, loadCollectedGisFeatures } from './featureStore.ts'
import type { GisVertex } from './features.ts'
import { gisLayerLibrary, loadGisLayerLibrary } from './layerLibrary.ts'
import { gisLayerFromJson } from './layers.ts'
import {
  addSketchVertex,
  collectingLayer,
  gisSketch,
  keepSketchForm,
  loadGisSketch,
  storeSketch,
  undoSketchVertex,
} from './sketch.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestProject()
  await loadGisLayerLibrary()
  await gisLayerLibrary.replaceAll([pipe, tree], 'pipe')
  // Comes after the library, in which it looks up the sketch's layer, and it sets the project id
  // without which no vertex can be written.
  await loadGisSketch()
  await loadCollectedGisFeatures()
})
afterEach(() => running.close())

const layer = (json: object) => gisLayerFromJson(new RecordReader({ created_at: 1, ...json }))
const pipe = layer({ id: 'pipe', name: 'Pipe', type: 'polyline' })
const tree = layer({ id: 'tree', name: 'Tree', type: 'point' })

let keys = 0
/**
 * Each call makes a new key, so two calls with the same latitude are two vertices; to repeat one,
 * a test has to keep the object.
 */
const vertex = (latDeg: number) =>
  ({ latDeg, lonDeg: 51, h: '1.5', key: `v${++keys}` }) as GisVertex & { key: string }
const seen = () => gisSketch.value.vertices.map(({ latDeg }) => latDeg)
const stored = () => queryProject('default', 'SELECT name, AsText(geometry) FROM gis_features')
/**
 * Takes the vertices from the sketch at the moment of the call, so it has to be called after they
 * were added.
 */
const feature = (from = pipe, name = `${from.name}1`) => ({
  layerId: from.id,
  layerName: from.name,
  type: from.type,
  name,
  color: 5,
  date: 1,
  attributes: { Depth: '1.2' },
  vertices: gisSketch.value.vertices,
})

/** The engine does its work, but the answer to the next so many changes is lost. */
function loseAnswers(count: number): void {
  // One lost answer is hidden from the caller, because the sketch repeats its statements once; it
  // takes two to make an action fail.
  let left = count
  setEngineLink({
    async call(channel, method, args) {
      const answer = await running.engine.call(channel, method, args, {
        progress() {},
        signal: new AbortController().signal,
      })
      // Only changes use up the count; queries pass through and leave it as it is.
      if (method !== 'execute' || left-- <= 0) return answer
      // The kind 'offline' is what the sketch takes for an unanswered call; any other kind counts
      // as a plain failure.
      throw new EngineError('offline', 'gone')
    },
    listen: () => () => {},
  })
}

test('an unfinished feature is there again with its layer and what was typed, also when the library lost it', async () => {
  await addSketchVertex(pipe, vertex(35))
  await addSketchVertex(pipe, vertex(36))
  await addSketchVertex(pipe, vertex(37))
  await undoSketchVertex()
  await keepSketchForm({ name: 'Main', values: { d: '1.2' } })
  await running.restart()
  // Memory is emptied and the library loses the layer, so all that is expected below can come only
  // from the disk.
  gisSketch.value = { projectId: '', vertices: [] }
  await gisLayerLibrary.replaceAll([tree], 'tree')
  await loadGisSketch()
  expect(seen()).toEqual([35, 36])
  expect(gisSketch.value).toMatchObject({ layer: pipe, form: { name: 'Main', values: { d: '1.2' } } })
  expect(gisLayerLibrary.active).toEqual(pipe)
})

test('an unfinished line stays one when its layer was made one of points from another project', async () => {
  await addSketchVertex(pipe, vertex(35))
  // The library now says point while the sketch's own copy says polyline; where they differ, the
  // sketch's copy is used.
  await gisLayerLibrary.upsert({ ...pipe, type: 'point' })
  await loadGisSketch()
  expect(collectingLayer()?.type).toBe('polyline')
})

test('lost answers neither double a vertex or a feature nor lose one', async () => {
  // The first vertex is written twice with the same key, and clearing the sketch comes before it
  // both times, so one row remains.
  loseAnswers(1)
  await addSketchVertex(pipe, vertex(35))
  await addSketchVertex(pipe, vertex(36))
  // The first attempt stores the feature and empties the sketch on the disk. The repeat finds no
  // vertex there and inserts nothing, but its answer is lost too.
  loseAnswers(2)
  await expect(storeSketch(feature())).rejects.toThrow('gone')
  // The surveyor corrects the name and tries again.
  await storeSketch(feature(pipe, 'Main'))
  // The second storing also inserts nothing, finds the row that is there and gives it the new
  // name. The text form puts longitude first.
  expect(await stored()).toEqual([['Main', 'LINESTRING(51 35, 51 36)']])
  expect(collectedGisFeatures.value).toMatchObject([
    { name: 'Main', places: [{ latDeg: 35 }, { latDeg: 36 }] },
  ])
  await loadGisSketch()
  expect(seen()).toEqual([])
})

test('a vertex that was given up because no answer came is not there again later', async () => {
  await addSketchVertex(pipe, vertex(35))
  // Vertex 36 is on the disk although adding it failed. Its key is remembered, and the next change
  // deletes it.
  loseAnswers(2)
  await expect(addSketchVertex(pipe, vertex(36))).rejects.toThrow('gone')
  await addSketchVertex(pipe, vertex(37))
  await loadGisSketch()
  expect(seen()).toEqual([35, 37])
})

test('a vertex does not join a feature whose storing went unanswered', async () => {
  await addSketchVertex(pipe, vertex(35))
  await addSketchVertex(pipe, vertex(36))
  loseAnswers(2)
  await expect(storeSketch(feature())).rejects.toThrow('gone')
  const next = vertex(37)
  // The disk is asked first: the sketch there is empty, so the feature must have been stored. The
  // vertex is refused once, and the collected features are read again.
  await expect(addSketchVertex(pipe, next)).rejects.toThrow('stored after all')
  expect(collectedGisFeatures.value).toHaveLength(1)
  // That refusal has also cleared the doubt, so the same vertex now begins a new feature.
  await addSketchVertex(pipe, next)
  expect(seen()).toEqual([37])
})

test('what can not be stored leaves the sketch as it is', async () => {
  await addSketchVertex(pipe, vertex(35))
  await addSketchVertex(pipe, vertex(36))
  const { engine } = running
  // A full disk is a certain failure: nothing is repeated, and memory is left alone because it
  // changes only after a write succeeded.
  setEngineLink({
    call: async () => {
      throw new EngineError('disk-full', 'full')
    },
    listen: () => () => {},
  })
  await expect(storeSketch(feature())).rejects.toThrow('full')
  await expect(addSketchVertex(pipe, vertex(37))).rejects.toThrow('full')
  await expect(undoSketchVertex()).rejects.toThrow('full')
  expect(seen()).toEqual([35, 36])
  running.engine = engine
  await running.restart()
  await loadGisSketch()
  // Both vertices are still on the disk, and no feature was made.
  expect([seen(), await stored()]).toEqual([[35, 36], []])
})

test('the one vertex of a point takes the place of an earlier one', async () => {
  await addSketchVertex(tree, vertex(35))
  await keepSketchForm({ name: 'Oak', values: {} })
  // Replaces the earlier vertex by its key and does not clear the whole sketch, which is why the
  // typed form survives.
  await addSketchVertex(tree, vertex(36))
  expect(gisSketch.value).toMatchObject({ form: { name: 'Oak' } })
  await storeSketch(feature(tree))
  expect(await stored()).toEqual([['Tree1', 'POINT(51 36)']])
  // Storing has ended the sketch, so this is a first vertex again and Oak's form must not come
  // back with it.
  await addSketchVertex(tree, vertex(37))
  await loadGisSketch()
  expect(gisSketch.value).toMatchObject({ form: undefined, vertices: [{ latDeg: 37 }] })
})
