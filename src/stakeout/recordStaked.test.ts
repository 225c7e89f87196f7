/*
 * Checks that a staked point is stored from the epoch it was given, and that success or failure is
 * told accordingly. Both tests share one project and its point list, and the second counts on the
 * point that the first one stored.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { TestEngine } from '../../test/engine.ts'
import { startTestProject } from '../../test/project.ts'
import { shownMessage } from '../app/messages.ts'
import { setEngineLink } from '../platform/engine.ts'
import { queryProjectPoints, surveyPointList } from '../project/pointStore.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { publishLiveValue } from '../receiver/link/liveData.ts'
import { recordStaked } from './recordStaked.ts'

let running: TestEngine
beforeAll(async () => {
  running = await startTestProject()
})
afterAll(() => running.close())

const epoch = {
  latDeg: 35.7,
  lonDeg: 51.4,
  gnssTimeMs: Date.UTC(2026, 0, 2, 12),
  orthometricHeightM: 1180,
  geoidSeparationM: -9.5,
  antennaHeightM: 2,
  fixQuality: 4,
  hrmsM: 0.008,
} as PositionEpoch

test('a staked point is that of its epoch, and called recorded once it is stored', async () => {
  // The receiver has lost its fixed solution since.
  publishLiveValue('ANY_fix_quality', 1)
  publishLiveValue('ANY_hrms_m', 1.4)
  // With this separation the altitude would come out as 1180; the expected 1170.500 is 1180 - 9.5,
  // from the epoch.
  publishLiveValue('ANY_geoid_sep_m', 0)
  // Not awaited yet, so that the next line can see that no message appears before the storing has
  // finished.
  const recording = recordStaked('P1_SO', epoch, 'recorded')
  expect(shownMessage.value).toBeUndefined()
  expect(await recording).toBe(true)
  expect(shownMessage.value).toMatchObject({ kind: 'success', text: 'recorded' })
  expect(surveyPointList.value.map(({ name }) => name)).toEqual(['P1_SO'])
  expect(await queryProjectPoints('default')).toMatchObject([
    {
      latDeg: 35.7,
      lonDeg: 51.4,
      type: 'STAKEOUT',
      stat: 'FIXED',
      hrms: '0.008',
      altitude: '1170.500',
      orthometric_height: '1180.000',
      geoid_height: '-9.500',
      antenna_height: '2.000',
    },
  ])
})

test('what was not stored is told with the reason', async () => {
  // This link replaces that of the test project and stays in place, so tests that need to store
  // have to run before this one.
  setEngineLink({
    call: async () => {
      throw new Error('the disk is full')
    },
    listen: () => () => {},
  })
  // The failure comes back as an answer of false, not as a rejected promise.
  expect(await recordStaked('P2_SO', epoch, 'recorded')).toBe(false)
  expect(shownMessage.value).toMatchObject({ kind: 'error' })
  // The one entry is P1_SO from the test before; the failed point was not added.
  expect(surveyPointList.value).toHaveLength(1)
})
