import { clamp } from '../app/numbers.ts'

/** A place on WGS 84, in decimal degrees. */
export interface LatLon {
  latDeg: number
  lonDeg: number
}

/** A place on WGS 84 with its height above the ellipsoid. */
export interface GeodeticPosition extends LatLon {
  heightM: number
}

/** A place in a plane: UTM, a site's own grid or a local plane. */
export interface GridPosition {
  eastM: number
  northM: number
}

/** The same place with its longitude within -180 to 180; a latitude beyond a pole becomes the pole. */
export function wrappedPosition({ latDeg, lonDeg }: LatLon): LatLon {
  return {
    latDeg: clamp(latDeg, -90, 90),
    lonDeg: Math.abs(lonDeg) <= 180 ? lonDeg : lonDeg - 360 * Math.floor((lonDeg + 180) / 360),
  }
}

export function isPosition({ latDeg, lonDeg }: LatLon): boolean {
  return Math.abs(latDeg) <= 90 && Math.abs(lonDeg) <= 180
}

export function radians(deg: number): number {
  return (deg * Math.PI) / 180
}

export function degrees(rad: number): number {
  return (rad * 180) / Math.PI
}
