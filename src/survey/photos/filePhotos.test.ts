/*
 * Files photos through a test engine and checks the names they get and what lies in the folder
 * afterwards. Each test has an engine of its own.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../../test/engine.ts'
import { callEngine } from '../../platform/engine.ts'
import { projectPhotosDirectory } from '../../project/folders.ts'
import { parsePhotoFileName } from '../../project/photos.ts'
import { filePhoto } from './filePhotos.ts'

let running: TestEngine
beforeEach(async () => {
  running = await startTestEngine()
})
afterEach(() => running.close())

/**
 * Months count from 0, so this is 31 January, written as 20240131_235958.
 */
const time = new Date(2024, 0, 31, 23, 59, 58)
/**
 * One fixed time for all photos makes equal point names collide.
 */
const file = (name: string, content: string) => filePhoto('default', name, new Blob([content]), { time })

test('a photo never takes the place of another one', async () => {
  const names = [await file('P7', 'first'), await file('P7', 'second'), await file('P7', 'third')]
  expect(names).toEqual(['P7_20240131_235958.jpg', 'P7_20240131_235958_2.jpg', 'P7_20240131_235958_3.jpg'])
  const path = `${projectPhotosDirectory('default')}/${names[0]}`
  // The first photo still has its content after two more of the same name.
  expect(new TextDecoder().decode(await callEngine('files', 'read', { path }))).toBe('first')
})

test.each([
  ['../../secret', '_._.._secret'],
  ['.hidden', '_hidden'],
  ['C:\\x', 'C__x'],
  ['درخت ۱', 'درخت ۱'],
  ['ب'.repeat(300), 'ب'.repeat(100)],
])('%j makes a file name that stays in the folder', async (name, safe) => {
  const fileName = await file(name, '')
  expect(parsePhotoFileName(fileName.replace('.jpg', '')).pointName).toBe(safe)
  // The list must hold exactly this one file, which shows that "../../secret" was written inside
  // the folder.
  expect(await callEngine('files', 'list', { folder: projectPhotosDirectory('default') })).toMatchObject([
    { name: fileName },
  ])
})
