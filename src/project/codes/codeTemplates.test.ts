/*
 * Checks the template store together with the exchange files, against a test engine that is
 * started anew for each test. The tests go through the public functions and then look at
 * `codeTemplates`, so they cover decoding, storing and the choice of the active template in one
 * pass.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import { settingSet } from '../../app/settings.ts'
import { codeTemplateFile, importCodeTemplate, readCodeTemplateFile } from './codeTemplateFiles.ts'
import {
  codeTemplates,
  deleteCodeTemplate,
  loadCodeTemplates,
  newCodeTemplate,
  removeCodeTemplateEntry,
  upsertTemplateEntry,
} from './codeTemplates.ts'

let running: TestEngine

beforeEach(async () => {
  // The engine must run before the templates are loaded, since their list and active id are kept
  // in its settings.
  running = await startTestEngine()
  await loadCodeTemplates()
})
afterEach(() => running.close())

test('codes of a file without ids, or with equal ones, can be changed one by one', async () => {
  const file = JSON.stringify({
    name: 'Roads',
    entries: [
      { code: 'KERB', type: 'Line' },
      { code: 'TREE', type: 'area' },
      { id: '7', code: 'A' },
      5,
      { id: '7', code: 'B' },
    ],
  })
  const { id } = await importCodeTemplate(readCodeTemplateFile(file))
  const codes = () => codeTemplates.find(id)?.entries.map(({ code, type }) => `${code} ${type}`)
  // "Line" is lower-cased, "area" and a missing type become points, and the bare 5 is dropped.
  expect(codes()).toEqual(['KERB line', 'TREE point', 'A point', 'B point'])
  // The gap in the pattern skips A, which came with the same id as B.
  const [kerb, tree, , b] = codeTemplates.find(id)?.entries ?? []
  // Were the two ids still equal, this would remove A as well.
  await removeCodeTemplateEntry(id, b.id)
  await upsertTemplateEntry(id, { ...kerb, code: 'K' })
  // An id that the template does not have adds a code at the end, so TREE stays beside T.
  await upsertTemplateEntry(id, { ...tree, id: 'new', code: 'T' })
  // Loading again shows that the changes were stored and not merely held in memory.
  await loadCodeTemplates()
  expect(codes()).toEqual(['K line', 'TREE point', 'A point', 'T point'])
})

test('a file comes back as the same template, under a free name', async () => {
  const original = newCodeTemplate('Roads & Kerbs 2', [
    { id: '1', code: 'جدول', description: 'لبه', group: 'Road', type: 'line', color: 0xffe53935 },
  ])
  await codeTemplates.upsert(original)
  const { fileName, content } = codeTemplateFile(original)
  expect(fileName).toBe('quickcode_Roads_Kerbs_2.json')
  expect(codeTemplateFile(newCodeTemplate('جاده')).fileName).toBe('quickcode_جاده.json')
  const names = []
  // The same content is imported twice: the second round finds "(2)" taken and moves on to "(3)".
  for (let copy = 0; copy < 2; copy++)
    names.push((await importCodeTemplate(readCodeTemplateFile(content))).name)
  expect(names).toEqual(['Roads & Kerbs 2 (2)', 'Roads & Kerbs 2 (3)'])
  expect(codeTemplates.active?.entries).toEqual(original.entries)
  expect(() => readCodeTemplateFile('[]')).toThrow('Top-level JSON is not an object')
  expect(() => readCodeTemplateFile('{"name":" "}')).toThrow('Template name is missing')
})

test('there is always an active template', async () => {
  await deleteCodeTemplate('default')
  expect(codeTemplates.active).toMatchObject({ name: 'default', entries: [] })
  // The second record lacks a name and has a date that is no number; neither may stop the list
  // from loading. The active id "gone" matches no record, so the first one becomes active.
  await settingSet('quick_code_templates_json', '[{"id":"a","name":"A"},{"id":"b","created_at":"yesterday"}]')
  await settingSet('quick_code_active_id', 'gone')
  await loadCodeTemplates()
  expect(codeTemplates.active?.name).toBe('A')
})
