import { type LatLon, radians } from '../geodesy/coordinates.ts'

export interface MapCamera extends LatLon {
  zoom: number
  /** What lies up on the screen, clockwise from north; 0 unless given. */
  bearingDeg?: number
  /** 0 looks straight down. */
  tiltDeg?: number
}

/** In CSS pixels from the map's top left corner. */
export interface ScreenPoint {
  x: number
  y: number
}

export type MapTap = ScreenPoint & LatLon

export interface Margins {
  left: number
  top: number
  right: number
  bottom: number
}

/** A centimetre is more than two pixels wide. */
export const MAX_ZOOM = 24

/** Ground length of one screen pixel on the equator at zoom 0, for the map's tiles of 512 pixels. */
const METRES_PER_PIXEL = 78271.51696402048

/** Ground length of one screen pixel at a latitude and zoom. */
export function metresPerPixel(latDeg: number, zoom: number): number {
  return (Math.cos(radians(latDeg)) * METRES_PER_PIXEL) / 2 ** zoom
}

/** Where a map starts: close to a place, or above the whole country when there is none. */
export function initialMapCamera(place: LatLon | undefined): MapCamera {
  return place
    ? { latDeg: place.latDeg, lonDeg: place.lonDeg, zoom: 17 }
    : { latDeg: 32.43, lonDeg: 53.69, zoom: 4 }
}
