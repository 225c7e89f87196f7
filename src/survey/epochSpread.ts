import { type Text, tr } from '../app/texts.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { epochOffset } from './graphics/scatter.ts'

/** A pole that is held by hand sways by less. */
const HELD_STILL_M = 0.05

/**
 * Follows the message that a point is stored when the pole was moved while it was measured, or the solution
 * jumped: the mean is then no place where it stood. '' when it was held still.
 */
export function movedNote(
  epochs: readonly Pick<PositionEpoch, keyof LatLon | 'hrmsM'>[],
  mean: LatLon,
): Text {
  const far = epochs.flatMap((epoch) => {
    const { eastM, northM } = epochOffset(epoch, mean)
    const distanceM = Math.hypot(eastM, northM)
    return distanceM > Math.max(HELD_STILL_M, 3 * (epoch.hrmsM ?? 0)) ? distanceM : []
  })
  if (far.length === 0) return ''
  const farthest = Math.max(...far).toFixed(2)
  return tr(
    `. Moved while measuring: its epochs lie up to ${farthest} m from their mean`,
    `. هنگام برداشت جابه‌جا شد: اپک‌های آن تا ${farthest} متر از میانگین فاصله دارند`,
  )
}
