/*
 * Turns each rover position into directions to a design place on a curve. The outer call fixes the
 * curve, offset and peg; the function it returns projects the rover onto the curve, takes the
 * target from the peg or else from that projection, and derives the distances and the height
 * difference from the two.
 */
import { gridDistance } from '../../cogo/planeGeometry.ts'
import type { Projection } from '../../geodesy/projection.ts'
import { heightIn, siteHeightReference } from '../../survey/heights.ts'
import type { Guide } from '../guidance.ts'
import { type ComputedCurve, curvePointAtChainage, projectPointOntoCurve } from './computedCurve.ts'
import { curveHeightAtChainage } from './curveLayout.ts'
import type { CurveStakeSettings } from './curveLibrary.ts'
import type { AlignmentStakeStation } from './curvePegs.ts'

/** Guides to a peg, or without one to the nearest place of the curve; both lie at the design offset. */
export function guideToCurve(
  curve: ComputedCurve,
  plane: Projection,
  { offsetM, crossSlope }: Pick<CurveStakeSettings, 'offsetM' | 'crossSlope'>,
  peg?: AlignmentStakeStation,
): Guide {
  const reference = siteHeightReference()
  return (epoch) => {
    const rover = plane.toGrid(epoch)
    const projection = projectPointOntoCurve(curve, rover)
    // A peg fixes station and target, while `side` and `besideM` below still tell where the rover
    // itself is beside the curve.
    const chainage = peg?.chainage ?? projection.chainage
    const target = peg?.point ?? curvePointAtChainage(curve, chainage, offsetM)
    const axisHeightM = curveHeightAtChainage(curve, chainage)
    const groundM = heightIn(reference, epoch)
    // The slope is in percent: 2 at an offset of 3 m adds 0.06 m, and at -3 m takes it off. Ground
    // above the design gives a positive cut.
    const designM = axisHeightM === undefined ? undefined : axisHeightM + (crossSlope / 100) * offsetM
    return {
      to: plane.toLatLon(target),
      distanceM: gridDistance(rover, target),
      northM: target.northM - rover.northM,
      eastM: target.eastM - rover.eastM,
      cutM: groundM === undefined || designM === undefined ? undefined : groundM - designM,
      side: projection.lateralOffsetM < 0 ? 'left' : 'right',
      besideM: Math.abs(projection.lateralOffsetM),
      stationM: chainage,
    }
  }
}
