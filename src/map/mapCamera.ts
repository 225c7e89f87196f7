import type { LatLon } from '../geodesy/coordinates.ts'
import type { MapCamera } from './surveyMap.ts'

/** Where a map starts: close to a place, or above the whole country when there is none. */
export function initialMapCamera(place: LatLon | undefined): MapCamera {
  return place
    ? { latDeg: place.latDeg, lonDeg: place.lonDeg, zoom: 17 }
    : { latDeg: 32.43, lonDeg: 53.69, zoom: 4 }
}
