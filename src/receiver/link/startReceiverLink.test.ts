/*
 * Runs the receiver link on a fake clock from an autoconnect launch through live position, fixed
 * epoch and tilt, each stage building on the state the one before left.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { useSilentEngine } from '../../../test/receiverSession.ts'
import { settingSet } from '../../app/settings.ts'
import { disconnectReceiver } from './connect.ts'
import { lastEpoch, livePosition } from './epochs.ts'
import { tiltSurveyEnabled } from './linkState.ts'
import { liveValue } from './liveData.ts'
import { startReceiverLink } from './startReceiverLink.ts'
import { readInsState } from './tiltState.ts'

afterEach(async () => {
  tiltSurveyEnabled.value = false
  // Comes before the real timers return, so that timers set on the fake clock are also cleared on
  // it.
  await disconnectReceiver()
  vi.useRealTimers()
})

test('a new user has a live position within 6 s and RTK Fixed within 20 s, then tilt', async () => {
  vi.useFakeTimers()
  useSilentEngine()
  await settingSet('autoconnect_on_launch', true)
  await startReceiverLink()
  // Advancing the clock does not wait for dynamic imports, so they must settle first.
  await vi.dynamicImportSettled()
  await vi.advanceTimersByTimeAsync(6000)
  expect(livePosition.value).toBeDefined()
  // 6 s + 14 s makes the 20 s.
  await vi.advanceTimersByTimeAsync(14_000)
  expect(lastEpoch.value).toMatchObject({ fixQuality: 4, tiltActive: false, antennaHeightM: 2 })
  expect(liveValue('device_model')).toBe('Simulator')
  // 1180 m of the track, less the pole and the antenna's offsets of 41.6 and 37.7 mm.
  expect(lastEpoch.value?.orthometricHeightM).toBeCloseTo(1177.92, 1)

  tiltSurveyEnabled.value = true
  await vi.advanceTimersByTimeAsync(30_000)
  expect(readInsState()).toBeUndefined()
  expect(lastEpoch.value).toMatchObject({ tiltActive: true })
  // Zero digits allow 0.5 m either way, against 0.05 m above.
  expect(lastEpoch.value?.orthometricHeightM).toBeCloseTo(1178, 0)
})
