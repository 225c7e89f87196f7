/*
 * Exercises changes to the layer library against a running test project: renamed fields, imports,
 * another kind of geometry, library files and the data dictionary. The library starts each test
 * with the same two layers, and the engine is closed afterwards. Imports that ask a question are
 * answered by closing the one open layer of the page, so the question and its effect on the stored
 * library are tested together.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { TestEngine } from '../../../test/engine.ts'
import { startTestProject } from '../../../test/project.ts'
import { shownMessage } from '../../app/messages.ts'
import { layers as openLayers } from '../../app/navigation.ts'
import { RecordReader } from '../../app/recordReader.ts'
import { textNow } from '../../app/texts.ts'
import { xmlReader } from '../../app/xmlReader.ts'
import { executeInProject } from '../../project/projectDatabase.ts'
import { attributeValue } from '../attributeValues.ts'
import { gisLayerLibrary, loadGisLayerLibrary } from '../layerLibrary.ts'
import { type GisLayer, gisLayerFromJson } from '../layers.ts'
import { dataDictionaryText } from './dataDictionary.ts'
import { fieldsForType, keepingNames } from './layerChanges.ts'
import { importLayers } from './libraryDialogs.ts'
import { gisLibraryToJson, readGisLibrary } from './libraryFile.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestProject()
  await loadGisLayerLibrary()
  // The two layers are constants declared further down; that works because this hook runs after
  // the whole module has been evaluated.
  await gisLayerLibrary.replaceAll([pipe, tree], 'pipe')
})
afterEach(() => running.close())

/**
 * A fixed creation time keeps layers comparable; it stands before the spread, so a test may still
 * give its own.
 */
const layer = (json: object) => gisLayerFromJson(new RecordReader({ created_at: 1, ...json }))
/**
 * 'line' is read as 'polyline', which is why a later test expects that word for a layer that was
 * never replaced.
 */
const pipe = layer({ id: 'pipe', name: 'Pipe', type: 'line', fields: [{ id: 'd', name: 'Depth' }] })
const tree = layer({ id: 'tree', name: 'Tree' })

/** Imports, and answers the question whether layers may be replaced. */
async function importAnswering(layers: GisLayer[], mayReplace?: boolean) {
  // Not awaited yet: the import stands still at its question, and the answer comes only below.
  const done = importLayers(layers)
  await expect.poll(() => openLayers.value.length).toBe(1)
  openLayers.value[0].close(mayReplace)
  return done
}

test('a renamed field finds its values, also after an older copy of its layer came back', async () => {
  const [field] = pipe.fields
  // Both edits are compared with the stored layer and not with each other, so Depth, Cover, Cover
  // depth leaves only Depth as an earlier name.
  const renamed = keepingNames({ ...field, name: 'Cover' }, pipe)
  const again = keepingNames({ ...renamed, name: 'Cover depth' }, pipe)
  expect(attributeValue({ Depth: '1.2' }, again)).toBe('1.2')
  // What was never stored is no name that it had.
  expect(again.earlier_names).toEqual(['Depth'])

  // The name of a deleted field, whose values are still there.
  expect(attributeValue({ Cover: 'steel', Depth: '1.2' }, renamed)).toBe('1.2')

  // The library now says Cover depth where the file says Depth, so each of the next three imports
  // has something to ask.
  await gisLayerLibrary.upsert({ ...pipe, fields: [again] })
  expect(await importAnswering([pipe], false)).toBe(0)
  expect(gisLayerLibrary.find('pipe')?.fields[0].name).toBe('Cover depth')
  expect(await importAnswering([pipe], undefined)).toBeUndefined()
  // Replacing moves the library's name Cover depth into the earlier names of the field Depth, so
  // values stored under it are still found.
  expect(await importAnswering([pipe], true)).toBe(1)
  const [restored] = gisLayerLibrary.find('pipe')?.fields ?? []
  expect(restored.name).toBe('Depth')
  expect(attributeValue({ 'Cover depth': '0.8' }, restored)).toBe('0.8')
  // Now it is the same: nothing is asked.
  expect(await importLayers([pipe, layer({ id: 'new', name: 'New' })])).toBe(2)
  // A known id keeps its place in the list, and a new one is put at the end.
  expect(gisLayerLibrary.records.map(({ name }) => name)).toEqual(['Pipe', 'Tree', 'New'])
})

test('a layer with features keeps its kind of geometry', async () => {
  const sql = "INSERT INTO gis_features (layer_id, geom_type) VALUES ('pipe', 'polyline')"
  await executeInProject('default', [{ sql }])
  const others = [
    { ...pipe, type: 'point' },
    { ...tree, type: 'polygon' },
  ] as const
  // One question covers both layers, but only the tree is taken: the pipe has a feature, and its
  // refusal does not stop the other.
  expect(await importAnswering([...others], true)).toBe(1)
  expect(gisLayerLibrary.records.map(({ type }) => type)).toEqual(['polyline', 'polygon'])
  expect(textNow(shownMessage.value?.text ?? '')).toMatch(
    /^1 layer imported\nPipe stays as it is: this project has 1 /,
  )
})

test('another geometry proposes nothing that it can not measure', () => {
  const auto = (auto_value: string) => ({ name: auto_value, default_mode: 'auto', auto_value })
  const { fields } = layer({ fields: [auto('northing'), auto('localDate')] })
  // A northing belongs to a single place, so a polygon's field loses that proposal, while the date
  // does not depend on geometry.
  expect(fieldsForType(fields, 'polygon').map(({ default_mode }) => default_mode)).toEqual(['empty', 'auto'])
})

test('library files of any form are read, and fields of one name get names of their own', () => {
  expect(readGisLibrary(gisLibraryToJson([pipe, tree]))).toEqual([pipe, tree])
  // In turn: an object without layers, a number, text that is no JSON, and a layer whose colour is
  // malformed.
  for (const text of ['{"a":1}', '7', 'x', '[{"id":"a","color":"blue"}]']) {
    expect(readGisLibrary(text)).toBeUndefined()
  }
  // The second A becomes A 2. B loses its earlier name A because another field has it now, and
  // keeps C.
  const fields = [{ name: 'A' }, { name: 'A' }, { name: 'B', earlier_names: ['A', 'C'] }]
  const [read] = readGisLibrary(JSON.stringify([{ id: 'x', fields }, 5])) ?? []
  expect(read.fields.map(({ name, earlier_names }) => [name, earlier_names])).toEqual([
    ['A', undefined],
    ['A 2', undefined],
    ['B', ['C']],
  ])
})

test('the data dictionary is well-formed whatever the texts hold', () => {
  // Markup characters, quotes, a line break and a control character that XML 1.0 does not allow at
  // all.
  const odd = '<قطر> & "x"\n\u0001'
  const text = dataDictionaryText([
    layer({
      name: odd,
      color: 0xff000000,
      label1: 'b',
      fields: [
        { id: 'a', name: 'A', type: 'date', scan_code: true },
        { id: 'b', name: 'B', default_value: odd, default_mode: 'auto', auto_value: 'area', options: ['1'] },
      ],
    }),
  ])
  const reader = xmlReader({})
  reader.write(text)
  reader.end()
  expect(text).toContain('<Name>&lt;قطر&gt; &amp; "x"\n</Name>')
  // The colour is written as a signed 32-bit number: 4278190080 - 4294967296 = -16777216.
  expect(text).toContain('<Style Type="0" Index="0" Size="0" RGB="-16777216"/>')
  // Labels are written as positions in the list of fields: 'b' is at index 1, and -1 stands for no
  // field.
  expect(text).toContain('<Label Label1="1" Label2="-1"/>')
  expect(text).toContain('<Type>6</Type>')
  // In an attribute the line break has to be written as a character reference, since XML readers
  // turn a plain one into a space.
  expect(text).toContain('Value="&lt;قطر&gt; &amp; &quot;x&quot;&#10;" OrvAuto="area"/>')
})
