import type { GridPosition, LatLon } from './coordinates.ts'
import { makeProjection, type Projection } from './projection.ts'

/**
 * A plane in metres around a place, for lengths, offsets and directions in the field. At its origin one metre
 * in the plane is one metre on the ellipsoid and north is true north. It follows the earth's curvature: a line
 * of 5 km keeps its length and its straightness to a millimetre. With a fixed number of metres for each degree
 * the middle of a line of 1 km would lie 15 mm beside it, that of 5 km 37 cm.
 *
 * `originInPlane` are the coordinates that the origin itself gets.
 */
export function localPlane(
  origin: LatLon,
  originInPlane: GridPosition = { eastM: 0, northM: 0 },
): Projection {
  const { eastM, northM } = originInPlane
  return makeProjection(
    `+proj=tmerc +lat_0=${origin.latDeg} +lon_0=${origin.lonDeg} +k_0=1 +x_0=${eastM} +y_0=${northM} +datum=WGS84 +units=m +no_defs`,
  )
}
