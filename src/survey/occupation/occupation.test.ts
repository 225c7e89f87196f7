/*
 * Checks how an occupation collects epochs, how they are solved into a point, and how heights
 * follow a changed pole. All epochs are synthetic and lie at known millimetres from one mark, so
 * the expected figures can be worked out by hand. The collecting tests step an occupation through
 * a row of seconds and compare when epochs are taken and what is waited for; the solving tests
 * skip that and label their epochs directly.
 */
import { expect, test } from 'vitest'
import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { epochOnPole } from './epochOnPole.ts'
import { clearFixHeld, newOccupation, type Occupation, stepOccupation } from './occupation.ts'
import type { OccupationSettings } from './occupationSettings.ts'
import { solveOccupation } from './solveOccupation.ts'

/**
 * The tests spread their own settings over these, so a changed value here shifts the expected
 * seconds and counts of those that rely on it.
 */
const defaults: OccupationSettings = {
  epochsPerSession: 10,
  sessions: 2,
  intervalSec: 2,
  fixedAgeSec: 15,
  planeLimitM: 0.03,
  elevLimitM: 0.05,
  qualifyRatePct: 60,
  nearestFour: false,
}

/** An epoch so many millimetres north, east and above a mark; a degree there is 110 953.4 m by 90 503.9 m. */
function epochAt(northMm = 0, eastMm = 0, upMm: number | null = 0, second = 0): PositionEpoch {
  // A missing height has to be passed as null, since undefined would bring back the default of 0.
  // The time wraps at midnight: second 86 400 becomes 0.
  return {
    ...({} as PositionEpoch),
    latDeg: 35.7 + northMm / 1000 / 110_953.4,
    lonDeg: 51.3 + eastMm / 1000 / 90_503.9,
    orthometricHeightM: upMm === null ? undefined : 1200 + upMm / 1000,
    timeOfDayMs: (second * 1000) % 86_400_000,
  }
}

/** Feeds one epoch for each second; `conditions` names the seconds without a fix or outside the tolerances. */
function occupy(
  settings: Partial<OccupationSettings>,
  seconds: number,
  { from = 0, noFix = [], outside = [] }: { from?: number; noFix?: number[]; outside?: number[] } = {},
) {
  // `from` shifts the clock of the epochs alone; the seconds in noFix, outside and the results
  // count from the start of the loop.
  let occupation: Occupation = newOccupation({ ...defaults, ...settings })
  const taken: string[] = []
  const states: string[] = []
  for (let second = 0; second < seconds; second++) {
    const before = occupation.epochs.length
    const check = { fixOk: !noFix.includes(second), tolerancesOk: !outside.includes(second) }
    occupation = stepOccupation(occupation, epochAt(0, 0, 0, from + second), check)
    if (occupation.epochs.length > before) taken.push(`${occupation.epochs.at(-1)?.label}@${second}`)
    // Without a remaining time, join leaves a space at the end, which trim removes: the entry is
    // then just the state, such as accepted.
    states.push([occupation.state, occupation.remainingSec].join(' ').trim())
  }
  return { occupation, taken, states }
}

// The first session runs from 15 to 15 + 9 × 2 = 33. The next wait starts with the epoch at 34, so
// b1 comes at 34 + 15 = 49 and b10 at 49 + 18 = 67. The epochs after that change nothing.
test('by default 2 × 10 epochs every 2 s, each session 15 s after its fix', () => {
  const { occupation, taken } = occupy({}, 100)
  expect(taken[0]).toBe('a1@15')
  expect(taken[9]).toBe('a10@33')
  expect(taken[10]).toBe('b1@49')
  expect(taken.at(-1)).toBe('b10@67')
  expect(occupation).toMatchObject({ state: 'finished', session: 1, sessionEpochs: 10 })
})

// The fix lost at second 2 starts the full 3 s again at second 3, so a1 comes at 6. The failed
// tolerance at 7 costs nothing: a2 is taken at 8, just 2 s after a1.
test('a lost fix must settle anew, a tolerance that fails need only hold again', () => {
  const settings = { fixedAgeSec: 3, epochsPerSession: 2, sessions: 1 }
  const { states, taken } = occupy(settings, 12, { noFix: [2], outside: [7] })
  expect(states).toEqual([
    'waitingFixedAge 3',
    'waitingFixedAge 2',
    'waitingForFix',
    'waitingFixedAge 3',
    'waitingFixedAge 2',
    'waitingFixedAge 1',
    'accepted',
    'waitingTolerance',
    'finished',
    'finished',
    'finished',
    'finished',
  ])
  expect(taken).toEqual(['a1@6', 'a2@8'])
})

test('a clock that goes back, by hundredths or by leap seconds, cuts no wait short', () => {
  const settings = { ...defaults, fixedAgeSec: 2, intervalSec: 2 }
  // Two small steps back, 10 to 9.97 and 13 to 12.98, and a large one of 18 s, 15 to -3. The 50
  // added to each keeps the time of day positive.
  const counts = [10, 9.97, 11, 12, 13, 12.98, 14, 15, -3, -2, -1].map((second) =>
    epochAt(0, 0, 0, 50 + second),
  )
  let occupation = newOccupation(settings)
  const states = counts.map((epoch) => {
    occupation = stepOccupation(occupation, epoch, { fixOk: true, tolerancesOk: true })
    return [occupation.state, occupation.remainingSec].join(' ').trim()
  })
  // At 12.98 only 0.98 s have passed since the epoch at 12; the 1.02 s left are shown as 2, and
  // the next epoch still comes at 14. The large step begins the wait for the fix anew instead of
  // leaving the interval to run from 14.
  expect(states).toEqual([
    'waitingFixedAge 2',
    'waitingFixedAge 2',
    'waitingFixedAge 1',
    'accepted',
    'waitingInterval 1',
    'waitingInterval 2',
    'accepted',
    'waitingInterval 1',
    'waitingFixedAge 2',
    'waitingFixedAge 1',
    'accepted',
  ])
})

// An interval of -1 behaves as none. In the late run midnight falls on second 3, between a1 and
// a2, and the spacing of 2 s holds across it.
test('without waiting each epoch counts, also over midnight; a reset begins the wait again', () => {
  const quick = { fixedAgeSec: 0, intervalSec: -1, epochsPerSession: 3, sessions: 1 }
  expect(occupy(quick, 5).taken).toEqual(['a1@0', 'a2@1', 'a3@2'])
  const late = { fixedAgeSec: 2, intervalSec: 2, epochsPerSession: 3, sessions: 1 }
  expect(occupy(late, 9, { from: 86_397 }).taken).toEqual(['a1@2', 'a2@4', 'a3@6'])
  const { occupation } = occupy({ fixedAgeSec: 2 }, 2)
  // After seconds 0 and 1 the epoch at 2 would have been accepted; the reset makes it the first of
  // a new wait, with the full 2 s remaining.
  const reset = stepOccupation(clearFixHeld(occupation), epochAt(0, 0, 0, 2), {
    fixOk: true,
    tolerancesOk: true,
  })
  expect(reset).toMatchObject({ state: 'waitingFixedAge', remainingSec: 2 })
})

/**
 * Puts all epochs into session 0 and labels them a1, a2 and so on, as the solver expects labelled
 * epochs. The result is undefined where no point can be made.
 */
function solve(epochs: PositionEpoch[], settings: Partial<OccupationSettings> = {}) {
  const labelled = epochs.map((epoch, index) => ({ ...epoch, label: `a${index + 1}`, session: 0 }))
  return solveOccupation(labelled, { ...defaults, ...settings })
}

const repeated = (count: number, ...place: [north: number, east: number, up?: number | null]) =>
  Array.from({ length: count }, () => epochAt(...place))

test('epochs outside the window leave the mean, not the statistics', () => {
  // 19 epochs at the mark, one 100 mm north of it: the first mean lies 5 mm north, the last one at the mark.
  const solution = solve([...repeated(19, 0, 0), epochAt(100, 0)])
  // The odd epoch lies 95 mm from the first mean and drops out, so 19 of 20 pass. The statistics
  // still cover all 20, measured from the final mean: the largest distance is 100 mm, and the RMS
  // is 100 / √20 = 22.4 mm.
  expect(solution).toMatchObject({ usedCount: 19, passCount: 19, passRatePct: 95, isUsable: true })
  expect(solution?.latDeg).toBeCloseTo(35.7, 10)
  expect(solution?.maxPlaneM).toBeCloseTo(0.1, 6)
  expect(solution?.planeRmsM).toBeCloseTo(0.1 / Math.sqrt(20), 6)
  expect(solution?.residuals.at(-1)).toMatchObject({ passed: false })
})

test('11 of 19 epochs are 57 %: too few', () => {
  // The mean of all lies 8 × 70 / 19 = 29.5 mm east: within the limit of the 11, not of the 8.
  const solution = solve([...repeated(11, 0, 0), ...repeated(8, 0, 70)], { planeLimitM: 0.035 })
  // 11 / 19 is 57.9 %, cut to 57 and not rounded, which is below the 60 that a usable point needs.
  expect(solution).toMatchObject({ usedCount: 11, passCount: 11, passRatePct: 57, isUsable: false })
})

test('the window is a square, with heights beside it; epochs without a height keep to the plane', () => {
  // Both epochs are 29 mm from the mean on each axis, inside the limit of 30, although their
  // distance is 29 × √2 = 41 mm. A round window would reject them.
  const corner = solve([epochAt(29, 29), epochAt(-29, -29)])
  expect(corner).toMatchObject({ usedCount: 2, passRatePct: 100 })
  expect(corner?.maxPlaneM).toBeCloseTo(0.041, 3)
  // The three known heights average -40 mm, so the third is 80 mm off and beyond the 50 allowed,
  // while the other two are 40 off and stay. The epoch without a height counts by its plane
  // position. The largest difference keeps its sign.
  const heights = solve([epochAt(0, 0, 0), epochAt(0, 0, 0), epochAt(0, 0, -120), epochAt(0, 0, null)])
  expect(heights).toMatchObject({ usedCount: 3, orthometricHeightM: 1200, passCount: 3 })
  expect(heights?.maxHeightM).toBeCloseTo(-0.12, 6)
  const flat = solve(repeated(2, 0, 0, null))
  expect(flat).toMatchObject({ orthometricHeightM: undefined, maxHeightM: undefined, passRatePct: 100 })
  // The mean lies midway, 40 mm from either epoch, so neither is left to average; that gives
  // undefined just like an empty list.
  expect(solve([epochAt(40, 0), epochAt(-40, 0)])).toBeUndefined()
  expect(solve([])).toBeUndefined()
})

test('nearest four: with five epochs or more the four nearest the mean make the point', () => {
  const five = [0, 4, 8, 12, 26].map((northMm) => epochAt(northMm))
  const north = (count: number) => {
    const solution = solve(five.slice(0, count), { nearestFour: true })
    // Turns the latitude back into millimetres north of the mark; rounding to two decimals hides
    // the noise of the degrees.
    return {
      count: solution?.usedCount,
      mm: Number((((solution?.latDeg ?? 0) - 35.7) * 110_953_449).toFixed(2)),
    }
  }
  // Four epochs are all used: (0 + 4 + 8 + 12) / 4 = 6 mm.
  expect(north(4)).toEqual({ count: 4, mm: 6 })
  // All five have their mean at 10 mm; the one at 26 mm lies farthest from it.
  expect(north(5)).toEqual({ count: 4, mm: 6 })
  // Without the choice of four all five count, since the farthest is 16 mm from the mean and
  // within the limit of 30.
  expect(solve(five, { nearestFour: false })?.usedCount).toBe(5)
})

// The antenna offsets, 0.1 m together, cancel between two poles: 2.1 - 1.9 = 0.2 m. A height of 0
// stands for no pole and takes no offsets, so the whole 2.1 m are added: 1190 becomes 1192.1.
test('a pole that was told as 2 m and is 1.8 m high: the ground lies 0.2 m higher', () => {
  const antenna = { name: 'A', lowerOffsetMm: 60, upperOffsetMm: 40 }
  const epoch = { ...epochAt(), antenna, antennaHeightM: 2, ellipsoidalHeightM: 1190, tiltActive: false }
  expect(epochOnPole(epoch, 1.8)?.orthometricHeightM).toBeCloseTo(1200.2, 9)
  expect(epochOnPole(epoch, 0)?.ellipsoidalHeightM).toBeCloseTo(1192.1, 9)
  expect(epochOnPole({ ...epoch, tiltActive: true }, 1.8)).toBeUndefined()
})
