/*
 * Runs `loadOwnDeployment` with its file absent, cut off and partly usable in turn, comparing the
 * shared `deployment` object afterwards.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { startTestEngine } from '../../test/engine.ts'
import { deployment, loadOwnDeployment } from './deployment.ts'

test('a file in the data folder replaces single values; what is mistyped there stays as delivered', async () => {
  const running = await startTestEngine()
  const path = join(running.dataFolder, 'deployment.json')
  // Loading writes into `deployment` itself, so only a deep copy keeps the earlier values.
  const delivered = structuredClone(deployment)
  await loadOwnDeployment()
  writeFileSync(path, '{"maps": {"serviceKey": ')
  await loadOwnDeployment()
  expect(deployment).toEqual(delivered)

  // Only `serviceKey` has the kind of its delivered value; `more` names no delivered group and is
  // never looked up.
  writeFileSync(
    path,
    '{"maps": {"serviceKey": "k1", "roadTiles": "https://tiles.example", "x": 1}, "more": 5}',
  )
  await loadOwnDeployment()
  expect(deployment).toEqual({ ...delivered, maps: { ...delivered.maps, serviceKey: 'k1' } })
  await running.close()
})
