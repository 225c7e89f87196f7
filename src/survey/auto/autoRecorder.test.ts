/*
 * Feeds a real AutoRecorder with made-up epochs and checks which of them become points and what
 * the texts say. The recorder is shared by the tests and asks a fake host, whose clock, position,
 * obstacle and storing outcome a test changes between epochs. Each test calls begin() first, which
 * puts the host and the run back to a known start.
 */
import { expect, test } from 'vitest'
import { type Text, textIn } from '../../app/texts.ts'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { AutoRecorder, type AutoRunPlan } from './autoRecorder.ts'
import { autoRunCountText, autoRunProgress, autoRunStateText } from './autoRunTexts.ts'

/** One degree of latitude at the equator in metres. */
const DEGREE_M = 110_574.4

/**
 * The recorder's callbacks read these fields at each call, so a test may swap one in the middle of
 * a run.
 */
const host = {
  nowMs: 0,
  hasPosition: true,
  obstacle: undefined as Text | undefined,
  stored: [] as number[],
  storing: async () => true,
}
const recorder = new AutoRecorder({
  now: () => host.nowMs,
  hasPosition: () => host.hasPosition,
  obstacle: () => host.obstacle,
  // The epoch is noted before the outcome is known, so `stored` also lists points whose storing
  // fails.
  store: async (epoch) => {
    host.stored.push(epoch.receivedMs)
    return host.storing()
  },
})

function begin(plan: AutoRunPlan): void {
  // Assigned into the same object, because the recorder's callbacks hold on to `host` itself.
  Object.assign(host, { hasPosition: true, obstacle: undefined, stored: [], storing: async () => true })
  // start() does nothing unless the run is idle, so a run left over from the test before must end
  // first.
  recorder.stop()
  recorder.start(plan)
}

/** An epoch at a second of the run, so many metres north of its start. */
function epochAt(second: number, northM = 0, fields: Partial<PositionEpoch> = {}): PositionEpoch {
  // The receiver's time below is 1,000,000 ms ahead of this one, so mixing the two clocks would
  // show in the results.
  const receivedMs = second * 1000
  return {
    ...({} as PositionEpoch),
    latDeg: northM / DEGREE_M,
    lonDeg: 51,
    receivedMs,
    gnssTimeMs: 1_000_000 + receivedMs,
    ...fields,
  }
}

async function feed(...epochs: PositionEpoch[]): Promise<void> {
  for (const epoch of epochs) {
    // The host's clock follows the epoch, so storedMs equals the receivedMs of the stored epoch.
    host.nowMs = epoch.receivedMs
    await recorder.epoch(epoch)
  }
}

const states = () => [autoRunCountText(recorder.run.value), autoRunStateText(recorder.run.value)].map(english)
const english = (text: Text) => textIn('en', text)

test('by distance: the first point at once, then one for each step of the way, none while standing', async () => {
  begin({ trigger: 'distance', step: 2 })
  // Distances count from the last stored point: 1.99 m is short of the step and 2.01 m is enough;
  // then 4 m is only 1.99 m further on, while 4.02 m is 2.01 m.
  await feed(epochAt(0), epochAt(1, 1), epochAt(2, 1.99), epochAt(3, 2.01), epochAt(4, 2.01), epochAt(5, 4))
  expect(host.stored).toEqual([0, 3000])
  await feed(epochAt(6, 4.02), epochAt(60, 4.02))
  expect(host.stored).toEqual([0, 3000, 6000])
  expect(states()).toEqual(['Auto point — 3 points', 'One point every 2 m'])
})

test('by time: the receiver’s clock counts, also while it was set back', async () => {
  begin({ trigger: 'time', step: 2.5 })
  // With an epoch each second, 2.5 s is first reached after 3 s, so the points come at 0, 3 and 6
  // s.
  await feed(...[0, 1, 2, 3, 4, 5, 6].map((second) => epochAt(second)))
  expect(host.stored).toEqual([0, 3000, 6000])
  // One second after the point at 6000 ms, 1000 / 2500 gives 0.4.
  expect(autoRunProgress(recorder.run.value, 7000)).toBe(0.4)
  // The first time lies before that of the last point, so a point is due at once; the second is
  // only 1000 ms after the new last point.
  await feed(epochAt(7, 0, { gnssTimeMs: 500 }), epochAt(8, 0, { gnssTimeMs: 1500 }))
  expect(host.stored).toEqual([0, 3000, 6000, 7000])
  // A receiver that forgot its date is not compared with one that knew it.
  await feed(epochAt(9, 0, { gnssTimeMs: undefined }), epochAt(10, 0, { gnssTimeMs: undefined }))
  // Without receiver time on one side receivedMs decides: 2000 ms after the point at 7000 is too
  // early, 3000 ms is enough.
  expect(host.stored.slice(4)).toEqual([10_000])
  expect(states()[1]).toBe('One point every 2.5 s')
})

test('waits for position and tolerances and says so, then goes on', async () => {
  begin({ trigger: 'time', step: 1 })
  host.obstacle = 'HRMS < 0.050'
  await feed(epochAt(0))
  expect(states()).toEqual(['Auto point — no points yet', 'Waiting for HRMS < 0.050'])
  host.hasPosition = false
  // Changing the host tells the recorder nothing, so the check is called by hand.
  recorder.checkPosition()
  expect(states()[1]).toBe('Waiting for a position')
  Object.assign(host, { obstacle: undefined, hasPosition: true })
  await feed(epochAt(9))
  expect(states()).toEqual(['Auto point — 1 point', 'One point every 1 s'])
})

test('a pause keeps count and last point; a new run begins at 0 with a point at once', async () => {
  begin({ trigger: 'time', step: 5 })
  await feed(epochAt(0))
  recorder.toggle()
  // Six seconds would make a point due, but a paused run ignores the epoch.
  await feed(epochAt(6))
  expect(states()[1]).toBe('Paused — nothing is being stored')
  recorder.toggle()
  await feed(epochAt(7), epochAt(8))
  // The last point is still the one at 0, so 7000 ms is past the step right after resuming, and
  // 8000 comes 1000 ms after a point.
  expect(host.stored).toEqual([0, 7000])
  expect(recorder.run.value.count).toBe(2)
  begin({ trigger: 'time', step: 5 })
  await feed(epochAt(9))
  // This is just 2 s after the point at 7000; it is stored because start() forgets the last point.
  expect(host.stored).toEqual([9000])
})

test('a point that cannot be stored ends the run; one that is still being stored belongs to its own run', async () => {
  begin({ trigger: 'time', step: 1 })
  host.storing = async () => false
  await feed(epochAt(0), epochAt(1))
  // The failure at 0 has made the run idle, so the second epoch never reaches the store.
  expect(host.stored).toEqual([0])
  expect(recorder.run.value).toMatchObject({ phase: 'idle', count: 0 })

  begin({ trigger: 'time', step: 1 })
  const disk = Promise.withResolvers<boolean>()
  host.storing = () => disk.promise
  // Not awaited: the call runs up to the pending store and leaves the recorder busy, so the next
  // epoch is dropped although no point has been stored yet.
  const storing = recorder.epoch(epochAt(2))
  await recorder.epoch(epochAt(3))
  expect(host.stored).toEqual([2000])
  recorder.stop()
  recorder.start({ trigger: 'time', step: 1 })
  disk.resolve(true)
  await storing
  // The late success belongs to the run before, so it must not raise the count of the new one.
  expect(recorder.run.value).toMatchObject({ phase: 'running', count: 0 })
})
