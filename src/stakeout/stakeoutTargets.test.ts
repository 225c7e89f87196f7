/*
 * Checks how the list of stakeout targets and the choice of a line's ends behave under steps, taps
 * and changes in the project. Most results are reduced to ids by small helpers; where toBe
 * compares objects, the test asks for the very same object, not for an equal one.
 */
import { expect, test } from 'vitest'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { type LineEnds, toggleLinePointSelection } from './linePoints.ts'
import {
  initPointStakeoutTargets,
  refreshPoints,
  refreshStakeoutTargets,
  type StakeoutTargets,
  selectStakeoutTarget,
  stepStakeoutTarget,
} from './stakeoutTargets.ts'

/**
 * Points share one place unless a latitude is given, so a moved point differs from its namesake by
 * latDeg alone.
 */
function point(id: number | undefined, latDeg = 35.7): SurveyPointListEntry {
  return { id, name: `P${id}`, latDeg, lonDeg: 51.4, code: '', elevation: '', comment: '' }
}

const [a, b, c] = [1, 2, 3].map((id) => point(id))
/**
 * The ids in order, then the id of the present target, which is undefined for an empty list.
 */
const shown = ({ points, index }: StakeoutTargets) => [points.map(({ id }) => id), points[index]?.id]

test('targets follow each other in a ring; a point from elsewhere takes its place among them', () => {
  const targets = initPointStakeoutTargets(c, [a, b, c])
  expect(targets.index).toBe(2)
  // From index 2 one step on: (2 + 1 + 3) % 3 = 0.
  expect(stepStakeoutTarget(targets, 1).index).toBe(0)
  expect(stepStakeoutTarget(stepStakeoutTarget(targets, 1), -1).index).toBe(2)
  expect(shown(initPointStakeoutTargets(c, [a, b]))).toEqual([[3, 1, 2], 3])
  const first = initPointStakeoutTargets(a, [a, b])
  expect(selectStakeoutTarget(first, a)).toBe(first)
  expect(shown(selectStakeoutTarget(first, c))).toEqual([[1, 3, 2], 3])
})

test('a target that was changed or deleted in the project is never staked out at its old place', () => {
  // Without an id it can't be looked up in the project, so it outlasts the refreshes below.
  const drawn = point(undefined)
  const targets = { points: [a, drawn, b, c], index: 2 }
  expect(refreshStakeoutTargets(targets, [a, b, c, point(4)])).toBe(targets)
  const moved = point(2, 36)
  expect(refreshStakeoutTargets(targets, [a, moved, c]).points[2]).toBe(moved)
  // With a gone, only the drawn place is left before b: the index falls from 2 to 1 and still
  // means b.
  expect(shown(refreshStakeoutTargets(targets, [b, c]))).toEqual([[undefined, 2, 3], 2])
  // With b itself gone, two remain before it, and index 2 now means c.
  expect(shown(refreshStakeoutTargets(targets, [a, c]))).toEqual([[1, undefined, 3], 3])
  // Nothing follows the deleted last target, so it goes on at the first.
  expect(shown(refreshStakeoutTargets({ points: [a, b], index: 1 }, [a]))).toEqual([[1], 1])
  expect(shown(refreshStakeoutTargets({ points: [a], index: 0 }, []))).toEqual([[], undefined])
  // The project gives the id of its last point again once that is deleted.
  expect(refreshPoints(refreshPoints([a, b], [a]), [a, moved])).toEqual([a, undefined])
})

test('taps choose the ends of a line and free them again', () => {
  const afterTaps = (...taps: SurveyPointListEntry[]) => {
    const { start, end } = taps.reduce<LineEnds>(toggleLinePointSelection, {})
    return [start?.id, end?.id]
  }
  expect(afterTaps(a, b)).toEqual([1, 2])
  // With both ends chosen, a third point changes nothing until one end is freed, as the last two
  // cases show.
  expect(afterTaps(a, b, c)).toEqual([1, 2])
  expect(afterTaps(a, b, b)).toEqual([1, undefined])
  expect(afterTaps(a, b, a)).toEqual([undefined, 2])
  expect(afterTaps(a, b, a, c)).toEqual([3, 2])
  // The other way round.
  expect(afterTaps(a, b, a, b, a)).toEqual([2, 1])
})
