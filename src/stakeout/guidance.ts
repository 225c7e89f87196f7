import type { LatLon } from '../geodesy/coordinates.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { heightIn, siteHeightReference } from '../survey/heights.ts'
import { offsetPolylineSideways, offsetToPolyline, polylineVertices } from './lineOffset.ts'
import { stakeoutPlane } from './stakeoutPlane.ts'

/** The way from the rover to where it should stand. */
export interface Guidance {
  /** Where to go: the point, the nearest place of the line, the peg. */
  to: LatLon
  /** What tolerance and approach tone judge; for a surface its height difference. */
  distanceM: number
  /** To go, in the plane of the site: below 0 to the south and to the west. */
  northM: number
  eastM: number
  /** Ground minus design, where both are known in one reference: above 0, ground has to go. */
  cutM?: number
  /** Where the rover stands, seen along the line's direction of travel. */
  side?: 'left' | 'right'
  /** How far on that side, where the place to go to lies elsewhere. */
  besideM?: number
  /** Of the place to go to, in metres. */
  stationM?: number
}

/** Made once for each target, asked for each epoch. */
export type Guide = (epoch: PositionEpoch) => Guidance | undefined

export function guideToPoint(target: LatLon): Guide {
  const plane = stakeoutPlane(target)
  const to = plane.toGrid(target)
  return (epoch) => {
    const rover = plane.toGrid(epoch)
    const [northM, eastM] = [to.northM - rover.northM, to.eastM - rover.eastM]
    return { to: target, distanceM: Math.hypot(northM, eastM), northM, eastM }
  }
}

export interface StakeoutLine {
  /** At least one, in the direction of travel. */
  points: readonly SurveyPointListEntry[]
  /** Of the first point. */
  startStation: number
  /** Moves the line to the right of its direction of travel, or to the left below 0. */
  offsetM: number
}

/** Guides to the nearest place of a line; `places` are the vertices of the line as it was moved. */
export function guideToLine({ points, startStation, offsetM }: StakeoutLine): {
  guide: Guide
  places: LatLon[]
} {
  const plane = stakeoutPlane(points[0])
  const line = offsetPolylineSideways(points.map(plane.toGrid), offsetM)
  const [start, end] = [points[0], points[points.length - 1]]
  const reference = siteHeightReference()
  return {
    places: polylineVertices(line).map(plane.toLatLon),
    guide(epoch) {
      const rover = plane.toGrid(epoch)
      const { foot, distanceToLineM, side, stationM } = offsetToPolyline(line, rover)
      const [startM, endM] = [start, end].map((point) => heightIn(reference, point, epoch.geoidSeparationM))
      const groundM = heightIn(reference, epoch)
      const share = line.lengthM > 0 ? Math.min(1, Math.max(0, stationM / line.lengthM)) : 0
      const isKnown = groundM !== undefined && startM !== undefined && endM !== undefined
      return {
        to: plane.toLatLon(foot),
        distanceM: distanceToLineM,
        northM: foot.northM - rover.northM,
        eastM: foot.eastM - rover.eastM,
        cutM: isKnown ? groundM - (startM + (endM - startM) * share) : undefined,
        side,
        stationM: startStation + stationM,
      }
    },
  }
}
