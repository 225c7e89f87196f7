import type { PositionEpoch } from '../../receiver/link/epochs.ts'
import { heightIn } from '../../survey/heights.ts'
import type { Guide } from '../guidance.ts'
import { heightState } from '../heightState.ts'
import type { DesignSurface } from './designSurface.ts'
import { tinDesignHeight } from './tinSurface.ts'

/** The rover over the design; both heights are counted from the same. */
export interface SurfaceStakeCheck {
  measuredM: number
  /** With the vertical offset; undefined beside the surface. */
  designM: number | undefined
  /** Ground minus design. */
  cutM: number | undefined
}

type Placed = Pick<DesignSurface, 'tin'> & { record: Pick<DesignSurface['record'], 'heightReference'> }
type Measured = Pick<PositionEpoch, 'latDeg' | 'lonDeg' | 'orthometricHeightM' | 'geoidSeparationM'>

/** Compares a measured place with the design; undefined where its height is unknown. */
export function makeSurfaceStakeCheck(
  { tin, record }: Placed,
  place: Measured,
  verticalOffsetM: number,
): SurfaceStakeCheck | undefined {
  const measuredM = heightIn(record.heightReference, place)
  if (measuredM === undefined) return undefined
  const surfaceM = tinDesignHeight(tin, place)
  const designM = surfaceM === undefined ? undefined : surfaceM + verticalOffsetM
  return { measuredM, designM, cutM: designM === undefined ? undefined : measuredM - designM }
}

/** What a recorded point's code says, in English in both languages: "CUT 0.124". */
export function surfaceStakeStatusText({ cutM }: SurfaceStakeCheck, toleranceM: number): string {
  if (cutM === undefined) return 'OFF SURFACE'
  const state = heightState(cutM, toleranceM)
  return state === 'onDesign' ? 'ON DESIGN' : `${state.toUpperCase()} ${Math.abs(cutM).toFixed(3)}`
}

/** Leads to the design height where the rover stands; none beside the surface. */
export function guideToSurface(surface: Placed, verticalOffsetM: number): Guide {
  return (epoch) => {
    const check = makeSurfaceStakeCheck(surface, epoch, verticalOffsetM)
    if (check?.cutM === undefined) return undefined
    return { to: epoch, distanceM: Math.abs(check.cutM), northM: 0, eastM: 0, cutM: check.cutM }
  }
}
