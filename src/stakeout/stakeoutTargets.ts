import type { SurveyPointListEntry } from '../project/pointStore.ts'

/** The points that are staked out one after the other. */
export interface StakeoutTargets {
  points: readonly SurveyPointListEntry[]
  /** The one that the surveyor goes to now. */
  index: number
}

/** The chosen point among its list; one that is not in it comes first. */
export function initPointStakeoutTargets(
  target: SurveyPointListEntry,
  points: readonly SurveyPointListEntry[],
): StakeoutTargets {
  const index = indexOfPoint(points, target)
  return index < 0 ? { points: [target, ...points], index: 0 } : { points, index }
}

/** From the last one on to the first, and back. */
export function stepStakeoutTarget({ points, index }: StakeoutTargets, step: -1 | 1): StakeoutTargets {
  return { points, index: points.length > 0 ? (index + step + points.length) % points.length : 0 }
}

/** Goes to a point; one that is no target yet comes behind the present one. */
export function selectStakeoutTarget(targets: StakeoutTargets, point: SurveyPointListEntry): StakeoutTargets {
  const { points, index } = targets
  const known = indexOfPoint(points, point)
  if (known >= 0) return known === index ? targets : { points, index: known }
  const next = Math.min(index + 1, points.length)
  return { points: points.toSpliced(next, 0, point), index: next }
}

/** Takes over what became of the points in the project; from a deleted one it goes on to the next. */
export function refreshStakeoutTargets(
  targets: StakeoutTargets,
  list: readonly SurveyPointListEntry[],
): StakeoutTargets {
  const { points, index } = targets
  const current = refreshPoints(points, list)
  if (current.every((point, at) => point === points[at])) return targets
  const isThere = (point: SurveyPointListEntry | undefined) => point !== undefined
  const before = current.slice(0, index).filter(isThere).length
  const left = current.filter(isThere)
  return { points: left, index: before < left.length ? before : 0 }
}

/** The same points as the project has them now, by their ids: undefined for those that were deleted. */
export function refreshPoints(
  points: readonly (SurveyPointListEntry | undefined)[],
  list: readonly SurveyPointListEntry[],
): (SurveyPointListEntry | undefined)[] {
  const byId = new Map(list.map((point) => [point.id, point]))
  // Places of features and drawings have no id, and stay as they are.
  return points.map((point) => (point?.id === undefined ? point : byId.get(point.id)))
}

function indexOfPoint(points: readonly SurveyPointListEntry[], wanted: SurveyPointListEntry): number {
  const { id, name, latDeg, lonDeg } = wanted
  if (id !== undefined) return points.findIndex((point) => point.id === id)
  return points.findIndex(
    (point) =>
      point === wanted || (point.name === name && point.latDeg === latDeg && point.lonDeg === lonDeg),
  )
}
