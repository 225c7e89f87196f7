/*
 * Checks that correcting a point's texts reaches the database, the point list on screen and the
 * names of its photo files, while a similarly named point is left alone. It runs on a real project
 * in a test engine, once with a quote and semicolon in the new name and once with slashes in both.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startTestEngine, type TestEngine } from '../../test/engine.ts'
import { callEngine } from '../platform/engine.ts'
import { startProjects } from './activeProjectData.ts'
import { savePointTexts } from './editPoint.ts'
import { projectPhotosDirectory } from './folders.ts'
import { listProjectPhotos, photoPointName } from './photos.ts'
import { insertPoints, queryProjectPoints, surveyPointList } from './pointStore.ts'
import { type ProjectRecord, projectList } from './projectList.ts'

let running: TestEngine

beforeEach(async () => {
  running = await startTestEngine()
  await startProjects()
})
afterEach(() => running.close())

// No file name may hold a "/".
test.each([
  ['P1', "O'Neill; 2"],
  ['A/1', 'B/۲'],
])(
  '%s becomes %s, keeps its place and takes its photos along; its neighbour keeps its own',
  async (old, next) => {
    const project = projectList.active as ProjectRecord
    const place = { type: 'SURVEY', latDeg: 35.7, lonDeg: 51.4, altitude: '1200.123' }
    // "P10" begins with "P1", so renaming photos by prefix alone would take the neighbour's along.
    const neighbour = `${old}0`
    await insertPoints(project.name, [
      { ...place, name: old },
      { ...place, name: neighbour },
    ])
    // The files must carry the name in the form that `photoPointName` gives, or they would not be
    // matched to their points.
    for (const name of [old, neighbour].map(photoPointName)) {
      const path = `${projectPhotosDirectory(project.name)}/${name}_20240131_120000.jpg`
      await callEngine('files', 'write', { path, content: 'photo' })
    }

    const [point] = await queryProjectPoints(project.name)
    await savePointTexts(project.name, point, { name: next, code: 'EP', description: 'نبش' })

    const points = await queryProjectPoints(project.name)
    expect(points[0]).toEqual({ ...point, name: next, code: 'EP', description: 'نبش' })
    // The list is not loaded again here, so this shows that saving updates it directly.
    expect(surveyPointList.value.map(({ name, code }) => [name, code])).toEqual([
      [next, 'EP'],
      [neighbour, ''],
    ])
    const { photos } = await listProjectPhotos(project)
    // Both sides are sorted because the order of the photos does not matter.
    expect(photos.map((photo) => photo.point?.name).sort()).toEqual([neighbour, next].sort())
  },
)
