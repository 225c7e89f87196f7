import type { LatLon } from '../geodesy/coordinates.ts'
import { localPlane } from '../geodesy/localPlane.ts'
import type { Projection } from '../geodesy/projection.ts'
import { geographicToLocalGrid, projectLocalGridToLatLon } from '../geodesy/siteCalibration.ts'
import { siteCalibrationLibrary } from '../geodesy/siteCalibrationLibrary.ts'

/**
 * The plane in which distances, offsets and stations are counted: the site's own grid where the calibration in
 * force has one, else true metres around `near`. A calibration of heights alone has plain UTM for its grid, in which
 * a kilometre may be 40 cm short.
 */
export function stakeoutPlane(near: LatLon): Projection {
  const calibration = siteCalibrationLibrary.appliedParams
  if (!calibration?.has_h) return localPlane(near)
  return {
    toGrid: (position) => geographicToLocalGrid(calibration, position),
    toLatLon: (grid) => projectLocalGridToLatLon(calibration, grid),
  }
}
