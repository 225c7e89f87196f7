import { afterAll, beforeAll, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { callEngine } from '../platform/engine.ts'
import { startProjects } from './activeProjectData.ts'
import { savePointTexts } from './editPoint.ts'
import { projectPhotosDirectory } from './folders.ts'
import { listProjectPhotos } from './photos.ts'
import { insertPoints, queryProjectPoints, surveyPointList } from './pointStore.ts'
import { type ProjectRecord, projectList } from './projectList.ts'

let running: TestEngine

beforeAll(async () => {
  running = await startTestEngine()
  await startProjects()
})
afterAll(() => running.close())

test('a renamed point keeps its place and takes its photos along; its neighbours keep theirs', async () => {
  const project = projectList.active as ProjectRecord
  const place = { type: 'SURVEY', latDeg: 35.7, lonDeg: 51.4, altitude: '1200.123' }
  await insertPoints(project.name, [
    { ...place, name: 'P1' },
    { ...place, name: 'P10' },
  ])
  for (const name of ['P1_20240131_120000.jpg', 'P10_20240131_120000.jpg']) {
    const path = `${projectPhotosDirectory(project.name)}/${name}`
    await callEngine('files', 'write', { path, content: 'photo' })
  }

  const [point] = await queryProjectPoints(project.name)
  await savePointTexts(project.name, point, { name: "O'Neill; 2", code: 'EP', description: 'نبش' })

  const [changed, neighbour] = await queryProjectPoints(project.name)
  expect(changed).toEqual({ ...point, name: "O'Neill; 2", code: 'EP', description: 'نبش' })
  expect(neighbour.name).toBe('P10')
  expect(surveyPointList.value.map(({ name, code }) => [name, code])).toEqual([
    ["O'Neill; 2", 'EP'],
    ['P10', ''],
  ])
  const { photos } = await listProjectPhotos(project)
  expect(photos.map((photo) => photo.point?.name).sort()).toEqual(["O'Neill; 2", 'P10'])
})
