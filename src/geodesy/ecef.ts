import { degrees, type GeodeticPosition, radians } from './coordinates.ts'
import { ECCENTRICITY_2, primeVerticalRadiusOfCurvature, SEMI_MAJOR_M, SEMI_MINOR_M } from './ellipsoid.ts'

/** Metres from the earth's centre: X to longitude 0, Y to 90 east, Z to the north pole. */
export type Ecef = [x: number, y: number, z: number]

const SECOND_ECCENTRICITY_2 = ECCENTRICITY_2 / (1 - ECCENTRICITY_2)

export function geodeticToEcef({ latDeg, lonDeg, heightM }: GeodeticPosition): Ecef {
  const [lat, lon] = [radians(latDeg), radians(lonDeg)]
  const n = primeVerticalRadiusOfCurvature(latDeg)
  return [
    (n + heightM) * Math.cos(lat) * Math.cos(lon),
    (n + heightM) * Math.cos(lat) * Math.sin(lon),
    (n * (1 - ECCENTRICITY_2) + heightM) * Math.sin(lat),
  ]
}

/** Bowring's closed form; undefined at the earth's centre. */
export function ecefToGeodeticWgs84(x: number, y: number, z: number): GeodeticPosition | undefined {
  const p = Math.hypot(x, y)
  if (p < 1e-6) {
    if (Math.abs(z) < 1e-6) return undefined
    return { latDeg: z > 0 ? 90 : -90, lonDeg: 0, heightM: Math.abs(z) - SEMI_MINOR_M }
  }
  const theta = Math.atan2(z * SEMI_MAJOR_M, p * SEMI_MINOR_M)
  const lat = Math.atan2(
    z + SECOND_ECCENTRICITY_2 * SEMI_MINOR_M * Math.sin(theta) ** 3,
    p - ECCENTRICITY_2 * SEMI_MAJOR_M * Math.cos(theta) ** 3,
  )
  const latDeg = degrees(lat)
  return {
    latDeg,
    lonDeg: degrees(Math.atan2(y, x)),
    // This form of the height stays exact near the poles, where the cosine vanishes.
    heightM:
      p * Math.cos(lat) + z * Math.sin(lat) - SEMI_MAJOR_M ** 2 / primeVerticalRadiusOfCurvature(latDeg),
  }
}

/** Straight through the earth, as baselines are measured. */
export function ecefDistance(a: Ecef, b: Ecef): number {
  return Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2])
}
