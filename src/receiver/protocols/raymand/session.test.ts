/*
 * Runs whole sessions of the app's receiver link against a fake Raymand receiver, from connecting
 * to the values in the live data map. Each test connects first and then moves the fake clock on,
 * since nothing arrives while the clock stands still. What the receiver sent is then read back
 * through the epochs, the live values and the antenna height state.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createReceiver } from '../../../../scripts/fake/raymand.ts'
import { fakeTransport } from '../../../../test/fakeTransport.ts'
import { startReceiverSession } from '../../../../test/receiverSession.ts'
import { settingSet } from '../../../app/settings.ts'
import { isAntennaHeightApplied, setAntennaHeight } from '../../link/antennaHeight.ts'
import { runReceiverCommands } from '../../link/commandRunner.ts'
import { connectReceiver } from '../../link/connect.ts'
import { epochs, lastEpoch } from '../../link/epochs.ts'
import { liveValue, watchLiveValue } from '../../link/liveData.ts'
import { activeDriver } from '../../link/receiver.ts'
import { readInsState } from '../../link/tiltState.ts'
import { registerTransport } from '../../link/transport.ts'

beforeEach(async () => {
  // The factory builds a new fake receiver for each connection, so settings changed in one test do
  // not reach the next.
  registerTransport('bluetooth', async () => fakeTransport(createReceiver()))
  await settingSet('comm_manufacturer', 'RAYMAND')
  // Returned rather than just awaited: Vitest runs a function that a beforeEach hook resolves to
  // as the cleanup after the test.
  return startReceiverSession()
})

test('a session shows position, device and faults, and the pole is the one in use', async () => {
  setAntennaHeight(2)
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(10_000)
  // Counting starts after the first ten seconds, so connecting does not disturb it: five epochs in
  // five seconds is one a second.
  let counted = 0
  const stopCounting = epochs.listen(() => counted++)
  await vi.advanceTimersByTimeAsync(5000)
  stopCounting()
  expect(counted).toBe(5)
  // The height expected with the 2 m pole is 1168.4231 m; with 1.8 m further down it rises by 0.2
  // m to 1168.6231 m.
  expect(lastEpoch.value).toMatchObject({
    fixQuality: 4,
    ellipsoidalHeightM: expect.closeTo(1170.5 - 2 - 0.0769, 3),
    hrmsM: expect.closeTo(0.011, 4),
  })
  expect(liveValue('device_model')).toBe('RayMax-Plus')
  expect(liveValue('device_faults')).toHaveLength(2)
  expect([liveValue('device_antenna_height'), isAntennaHeightApplied(), readInsState()]).toEqual([
    2,
    true,
    undefined,
  ])

  setAntennaHeight(1.8)
  await vi.advanceTimersByTimeAsync(5000)
  expect([liveValue('device_antenna_height'), isAntennaHeightApplied()]).toEqual([1.8, true])
  expect(lastEpoch.value?.ellipsoidalHeightM).toBeCloseTo(1170.5 - 1.8 - 0.0769, 3)

  // Set on the receiver's own pages meanwhile.
  const reports: unknown[] = []
  // Collects every change on the way, because the wrong height lasts only a while and a look at
  // the end would miss it.
  const stop = watchLiveValue('device_antenna_height', () => {
    reports.push([liveValue('device_antenna_height'), isAntennaHeightApplied(), readInsState()])
  })
  // Not awaited, so that the test can go on to move the clock while the command runs.
  void runReceiverCommands(['antenna:1.5'])
  await vi.advanceTimersByTimeAsync(15_000)
  stop()
  // The foreign height is first reported as not applied, with a tilt state that names the reason;
  // then 1.8 m returns without the test setting it again.
  expect(reports).toEqual([
    [1.5, false, 'otherAntennaHeight'],
    [1.8, true, undefined],
  ])
})

test('a caster answers with its mount points through the receiver', async () => {
  await connectReceiver()
  await vi.advanceTimersByTimeAsync(10_000)
  const caster = { host: 'caster.example', port: 2101, user: '', password: '' }
  // The commands come from the active driver, so the connection has to stand before they are asked
  // for.
  void runReceiverCommands(activeDriver.value.mountpointListCommands(caster))
  await vi.advanceTimersByTimeAsync(5000)
  expect(liveValue('device_mountpoint_list')).toBe('TEHRAN|KARAJ|QOM')
})
