/*
 * Connects the session to four fake receivers in turn and checks that the height of the epoch and
 * that of the tilt solution both come down to the same ground point. Timers are advanced by hand,
 * so the 20 seconds of traffic take no real time.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createReceiver as createAtlas } from '../../../scripts/fake/atlas.ts'
import { createReceiver as createFlat } from '../../../scripts/fake/flat.ts'
import { createReceiver as createSic } from '../../../scripts/fake/sic.ts'
import { createReceiver as createVor1 } from '../../../scripts/fake/vor1.ts'
import { fakeTransport } from '../../../test/fakeTransport.ts'
import { startReceiverSession } from '../../../test/receiverSession.ts'
import { settingSet } from '../../app/settings.ts'
import { isAntennaHeightApplied, setAntennaHeight } from '../link/antennaHeight.ts'
import { connectReceiver } from '../link/connect.ts'
import { lastEpoch } from '../link/epochs.ts'
import { liveValue } from '../link/liveData.ts'
import { registerTransport } from '../link/transport.ts'
import type { InsSolution } from './records.ts'

beforeEach(startReceiverSession)

test.each([
  { brand: 'VOREV', model: 'VOR1', receiver: createVor1(), offsetM: 0.135 },
  { brand: 'VOREV', model: 'AP10', receiver: createFlat(), offsetM: 0.135 },
  { brand: 'ATLAS', model: 'Generic', receiver: createAtlas(), offsetM: 0.102 },
  { brand: 'SANDING', model: 'T7', receiver: createSic(), offsetM: 0.0825 },
])('$brand $model: ground and pole tip lie where they are', async ({ brand, model, receiver, offsetM }) => {
  registerTransport('bluetooth', async () => fakeTransport(receiver))
  await settingSet('comm_manufacturer', brand)
  await settingSet('comm_model_type', model)
  // The second height is set while the connection is up, so the test covers a later change as well
  // as the height present at connecting.
  for (const heightM of [2, 1.8]) {
    setAntennaHeight(heightM)
    if (heightM === 2) await connectReceiver()
    await vi.advanceTimersByTimeAsync(20_000)
    // For the first row at 2 m this is 1170.5 - 2 - 0.135 = 1168.365.
    const groundM = 1170.5 - heightM - offsetM
    expect(lastEpoch.value).toMatchObject({ fixQuality: 4, ellipsoidalHeightM: expect.closeTo(groundM, 3) })
    // The tilt solution must give the ground height too, not that of the antenna.
    expect((liveValue('device_ins') as InsSolution).heightM).toBeCloseTo(groundM, 3)
    expect(isAntennaHeightApplied()).toBe(true)
  }
})
