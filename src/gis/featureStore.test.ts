/*
 * Checks, against a real project database, how stored features are read back when some of their
 * texts are damaged. The rows are inserted with plain SQL, since the app's own insert would write
 * well-formed texts. Places come from the geometry, and vertices add what the stored JSON still
 * tells.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { startTestProject } from '../../test/project.ts'
import { executeInProject } from '../project/projectDatabase.ts'
import { countGisFeatures, loadAllGisFeatures, loadGisVertices } from './featureStore.ts'

let running: TestEngine
beforeAll(async () => {
  running = await startTestProject()
})
afterAll(() => running.close())

test('damaged texts cost no vertex of a feature, and a database that is gone is an error', async () => {
  const sql = `INSERT INTO gis_features (layer_id, geom_type, name, color, date, attributes, vertices, geometry)
    VALUES (?, ?, ?, ?, ?, ?, ?, GeomFromText(?, 4326))`
  // Three entries for three corners, so they are matched by index. The 7 gives an empty vertex,
  // and the third keeps its height although its "lat" is no number, because the position is taken
  // from the geometry.
  const vertices = '[{"lat":35,"lon":51,"h":"12.5","sim":true},7,{"lat":"x","h":"13"}]'
  const area = 'POLYGON((51.123456789 35,51.2 35,1e-7 35.1,51.123456789 35))'
  await executeInProject('default', [
    {
      sql,
      rows: [
        ['p', 'polygon', 'P1', null, 'abc', '{"Depth":1.5,"Note":null}', vertices, area],
        ['p', 'point', 'P2', 5, '17', '[1]', '[]', 'POINT(51 35)'],
      ],
    },
  ])
  const features = await loadAllGisFeatures('default')
  // Unreadable values fall back one by one: no colour gives the default, the date "abc" gives 0.
  expect(features).toMatchObject([
    { id: 1, color: 0xff1e88e5, date: 0, attributes: { Depth: '1.5', Note: '' } },
    { id: 2, color: 5, date: 17, attributes: {}, places: [{ latDeg: 35, lonDeg: 51 }] },
  ])
  expect(features[0].places).toEqual([
    { latDeg: 35, lonDeg: 51.123456789 },
    { latDeg: 35, lonDeg: 51.2 },
    { latDeg: 35.1, lonDeg: 1e-7 },
  ])
  const read = (await loadGisVertices('default', features)).get(1)
  expect(read?.map(({ latDeg, h, sim }) => [latDeg, h, sim])).toEqual([
    [35, '12.5', true],
    [35, '', false],
    [35.1, '13', false],
  ])
  expect(await countGisFeatures('default')).toEqual(new Map([['p', 2]]))
  await expect(loadAllGisFeatures('gone')).rejects.toMatchObject({ kind: 'not-found' })
})
