/*
 * Runs the measurement controller against a host with a hand-driven clock, gates and position, and
 * compares the log of the host's calls and the controller's phase. `pass` moves the time on,
 * delivers epochs and ticks. The tests set the shared variables between such stretches, so a
 * change takes effect from the next tenth of a second. Within a test the clock never goes back, so
 * later parts begin at the second where the earlier ones ended.
 */
import { beforeEach, expect, test } from 'vitest'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { type Collection, type MeasureHost, PointMeasureController } from './measurementController.ts'

let nowMs: number
let failing: string[]
let hasPosition: boolean
/**
 * Settles the latest question about failing tolerances; it exists only after a press that asked
 * one.
 */
let answer: (accepted: boolean) => void
/** What the controller had done, in order; collected epochs by their seconds. */
let log: string[]
let controller: PointMeasureController

/**
 * The callbacks read the variables above at each call, so a test can change gates or position in
 * the middle of a collection.
 */
const host: MeasureHost = {
  now: () => nowMs,
  gates: () => ['FIXED', 'HRMS'].map((label) => ({ label, status: '', passed: !failing.includes(label) })),
  acceptFailing(gates) {
    log.push(`ask ${gates.filter(({ passed }) => !passed).map(({ label }) => label)}`)
    return new Promise((resolve) => {
      answer = resolve
    })
  },
  // Stands for a rule by which some epochs are left out; here those with active tilt.
  counts: ({ tiltActive }) => !tiltActive,
  hasPosition: () => hasPosition,
  async finish({ epochs, marked }: Collection) {
    // An empty collection is logged as "store " with nothing behind it, which differs from no call
    // at all.
    log.push(`store ${epochs.map(({ timeOfDayMs }) => timeOfDayMs / 1000)}`)
    // The answer decides the next phase: true leads to stored, false straight to idle.
    return (await marked) && epochs.length > 0
  },
  cancelled: () => log.push('cancelled'),
}

beforeEach(() => {
  nowMs = 0
  failing = []
  hasPosition = true
  log = []
  controller = new PointMeasureController(host)
})

const quick = { kind: 'collect', durationMs: 5000 } as const

/** Lets time pass in steps of a tenth of a second, with an epoch at each full one that is not left out. */
async function pass(untilS: number, epoch: Partial<PositionEpoch> | false = {}): Promise<void> {
  // The clock has to stay on full tenths, or the test for a full second would never hit.
  while (nowMs < untilS * 1000) {
    nowMs += 100
    // The epoch comes before the tick of the same moment, so one that arrives just as the time is
    // up still counts.
    if (nowMs % 1000 === 0 && epoch) {
      controller.epoch({ timeOfDayMs: nowMs, antennaHeightM: 2, ...epoch } as PositionEpoch)
    }
    controller.tick()
    await settle()
  }
}

/**
 * Promise callbacks that are already due run before `setImmediate` does, so the controller's
 * awaited steps are through when this resolves.
 */
const settle = () => new Promise<void>((resolve) => setImmediate(resolve))
const phase = () => controller.state.value.phase

test('five seconds of epochs make one point, however often the button is pressed', async () => {
  // Starting off the full second shows that the time counts from the press: 0.3 s plus 5 s ends at
  // 5.3 s, with epochs 1 to 5 inside.
  nowMs = 300
  for (let press = 0; press < 3; press++) void controller.press(quick)
  await pass(3)
  void controller.press(quick)
  expect(phase()).toBe('collecting')
  await pass(5.3)
  expect(log).toEqual(['store 1,2,3,4,5'])
  expect(phase()).toBe('stored')
  // Half a second later the stored phase has given way to idle by itself.
  await pass(5.8)
  expect(phase()).toBe('idle')
})

test('a tolerance that fails drops all, and the point begins anew when it holds again', async () => {
  void controller.press(quick)
  await pass(3.9)
  failing = ['HRMS']
  // The epoch that shows the failure is not counted either.
  await pass(4)
  expect(controller.state.value).toEqual({ phase: 'waiting', failing: 'HRMS' })
  await pass(8.5)
  failing = []
  // The tolerance holds again from 8.6 s, so the new five seconds end at 13.6 s. Epochs 1 to 3
  // from before the failure are gone.
  await pass(20)
  expect(log).toEqual(['store 9,10,11,12,13'])
})

test('a press gives up a point that waits', async () => {
  void controller.press(quick)
  failing = ['FIXED', 'HRMS']
  await pass(1)
  void controller.press(quick)
  expect([phase(), log]).toEqual(['idle', ['cancelled']])
  failing = []
  // Holding tolerances do not revive a point that was given up.
  await pass(9)
  expect(log).toEqual(['cancelled'])
})

test('failing tolerances that the surveyor accepts end no collection, a lost position does', async () => {
  failing = ['FIXED']
  void controller.press(quick)
  // The question is still open, so this press asks nothing; the log below has one question for
  // these two presses and one for the third.
  void controller.press(quick)
  answer(false)
  await settle()
  expect(phase()).toBe('idle')

  void controller.press(quick)
  answer(true)
  await pass(6)
  expect(log).toEqual(['ask FIXED', 'ask FIXED', 'store 1,2,3,4,5'])

  log = []
  await pass(10)
  void controller.press(quick)
  answer(true)
  await pass(12)
  hasPosition = false
  // Epochs 11 and 12 had arrived before the position was lost, yet the host is handed an empty
  // collection and nothing is stored.
  await pass(15.1, false)
  expect([phase(), log]).toEqual(['idle', ['ask FIXED', 'store ']])
})

test('a closed screen starts nothing and stores nothing', async () => {
  failing = ['FIXED']
  void controller.press(quick)
  controller.close()
  // The acceptance comes after the closing and must not start a collection.
  answer(true)
  await pass(9)
  expect([phase(), log]).toEqual(['idle', ['ask FIXED']])

  log = []
  failing = []
  controller = new PointMeasureController(host)
  void controller.press(quick)
  await pass(12)
  // Closing in the middle of a collection reports it as cancelled; the epochs so far never reach
  // `finish`.
  controller.close()
  await pass(20)
  expect(log).toEqual(['cancelled'])
})

test('a slow receiver is given 3 s more for its first epoch', async () => {
  const short = { ...quick, durationMs: 500 }
  void controller.press(short)
  // The half second is over before the first epoch comes at 1 s; that epoch ends the collection at
  // once.
  await pass(3)
  expect(log).toEqual(['store 1'])
  // Epochs without the pole's tip do not count.
  void controller.press(short)
  await pass(6.4, { tiltActive: true })
  expect(log).toEqual(['store 1'])
  // Pressed at 3 s, the collection gives up after 0.5 s and the 3 s of grace, and not a tenth
  // earlier.
  await pass(6.5)
  expect([log, phase()]).toEqual([['store 1', 'store '], 'idle'])
})

test.each<[what: string, before: Partial<PositionEpoch>, after: Partial<PositionEpoch>]>([
  ['another pole height', {}, { antennaHeightM: 1.8 }],
  ['the end of tilt survey', { tiltActive: true }, { tiltActive: false }],
])('%s in the middle begins the collection anew', async (_what, before, after) => {
  // All epochs count here, else the ones with active tilt would be left out and the change could
  // not be seen.
  controller = new PointMeasureController({ ...host, counts: () => true })
  void controller.press(quick)
  await pass(3, before)
  await pass(20, after)
  // The first changed epoch, at 4 s, begins the new collection and belongs to it. Five seconds
  // from there include both ends, hence six epochs.
  expect(log).toEqual(['store 4,5,6,7,8,9'])
})

test('one marker at a time brackets the epochs; without it no point is good', async () => {
  // Resolves the latest request to open a marker, as the receiver would by its reply.
  let opened: (accepted: boolean) => void = () => {}
  let keeps = true
  const marker = {
    name: '1',
    code: '',
    open: () => {
      log.push('open')
      return new Promise<boolean>((resolve) => {
        opened = resolve
      })
    },
    close: async (keep: boolean) => {
      log.push(keep ? 'keep' : 'discard')
      return keeps
    },
  }
  const ppk = { ...quick, marker }
  void controller.press(ppk)
  await pass(1)
  // A marker that is refused ends the attempt without a call of `finish`.
  opened(false)
  await pass(2)
  expect([phase(), log]).toEqual(['idle', ['open']])

  log = []
  void controller.press(ppk)
  opened(true)
  await pass(3)
  failing = ['FIXED']
  await pass(4)
  failing = []
  // The receiver takes its time; the ticks meanwhile ask no second time.
  await pass(6)
  // The five seconds begin only now, at 6 s, when the second marker is open; epochs 5 and 6 fell
  // into the wait.
  opened(true)
  // The collection is complete, but its marker cannot be kept, so `finish` answers false and the
  // phase ends at idle.
  keeps = false
  await pass(11.5)
  expect(log).toEqual(['open', 'discard', 'open', 'keep', 'store 7,8,9,10,11'])
  expect(phase()).toBe('idle')

  // The raw data has the height of the pole too.
  log = []
  void controller.press(ppk)
  opened(true)
  await pass(13)
  // The new height discards the marker and asks for another. Epoch 14 is lost with it, because
  // nothing counts until the new marker is open.
  await pass(14, { antennaHeightM: 1.8 })
  opened(true)
  await pass(19.5, { antennaHeightM: 1.8 })
  expect(log).toEqual(['open', 'discard', 'open', 'keep', 'store 15,16,17,18,19'])
})

test('a count ends with its last epoch, with a press and with the link, also when no tolerance is watched', async () => {
  // With an interval of 2 s, epochs 1, 3 and 5 are taken and 2 and 4 passed over.
  const count = { kind: 'count', total: 3, intervalMs: 2000 } as const
  void controller.press(count)
  await pass(4)
  expect(controller.state.value).toEqual({ phase: 'counting', done: 2, total: 3 })
  await pass(5)
  expect([phase(), log]).toEqual(['stored', ['store 1,3,5']])

  log = []
  await pass(6)
  void controller.press(count)
  await pass(8)
  void controller.press(count)
  expect([phase(), log]).toEqual(['idle', ['cancelled']])

  log = []
  failing = ['FIXED']
  void controller.press(count)
  answer(true)
  await pass(10)
  // The last epoch came at 10 s. The count bears the silence until 13.9 s and ends at 14 s with an
  // empty collection, although epoch 9 had been taken.
  await pass(13.9, false)
  expect(phase()).toBe('counting')
  await pass(14, false)
  expect([phase(), log]).toEqual(['idle', ['ask FIXED', 'store ']])
})
