import { clamp } from '../../app/numbers.ts'
import { radians } from '../../geodesy/coordinates.ts'
import { displayedSnr, type SatelliteSignalRow } from './satelliteModel.ts'

export interface SkyPoint {
  x: number
  y: number
}

/** A direction in the sky seen from below, north up: the zenith is the centre, the horizon the rim. */
export function skyPoint(azimuthDeg: number, elevationDeg: number, radius: number): SkyPoint {
  const azimuth = radians(azimuthDeg)
  const distance = radius * (1 - elevationDeg / 90)
  return { x: distance * Math.sin(azimuth), y: -distance * Math.cos(azimuth) }
}

/** Where a satellite stands in a sky of this radius; none without a direction above the horizon. */
export function satellitePoint(
  { azimuthDeg, elevationDeg }: SatelliteSignalRow,
  radius: number,
): SkyPoint | undefined {
  if (azimuthDeg === undefined || elevationDeg === undefined) return undefined
  return elevationDeg < 0 || elevationDeg > 90 ? undefined : skyPoint(azimuthDeg, elevationDeg, radius)
}

/** The stronger its best signal, the larger its mark: 7 px at 15 dB-Hz, 14 px from 50 on. */
export function satelliteMarkRadius(row: SatelliteSignalRow, nowMs: number): number {
  const snr = Math.max(0, ...Object.values(displayedSnr(row, nowMs)))
  return 7 + (7 * clamp(snr - 15, 0, 35)) / 35
}
