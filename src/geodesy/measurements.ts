import type { Position } from 'geojson'
import { noNegativeZero } from '../app/numbers.ts'
import { type LatLon, wrappedPosition } from './coordinates.ts'
import { distanceMeters } from './distance.ts'
import { metresPerDegree } from './ellipsoid.ts'

/** Length of a line given as GeoJSON coordinates; of a closed ring its perimeter. */
export function polylineLengthMeters(positions: Position[]): number {
  let lengthM = 0
  for (let i = 1; i < positions.length; i++) {
    lengthM += distanceMeters(toLatLon(positions[i - 1]), toLatLon(positions[i]))
  }
  return lengthM
}

/** Area on the ellipsoid of a GeoJSON ring, whichever way round it runs; 0 for fewer than four positions. */
export function polygonAreaSquareMeters(ring: Position[]): number {
  if (ring.length <= 3) return 0
  const first = toLatLon(ring[0])
  // Each parallel keeps its own length in this plane (sinusoidal), so that areas are true at any size of site.
  const plane = ring.map((position) => {
    const { latDeg, lonDeg } = toLatLon(position)
    const east = wrappedPosition({ latDeg, lonDeg: lonDeg - first.lonDeg }).lonDeg
    const north = latDeg - first.latDeg
    return {
      x: east * metresPerDegree(latDeg).eastM,
      y: north * metresPerDegree((latDeg + first.latDeg) / 2).northM,
    }
  })
  let doubled = 0
  for (let i = 1; i < plane.length; i++) {
    doubled += plane[i - 1].x * plane[i].y - plane[i].x * plane[i - 1].y
  }
  return Math.abs(doubled) / 2
}

function toLatLon([lonDeg, latDeg]: Position): LatLon {
  return { latDeg, lonDeg }
}

/** At most two decimals: "12.5", "12". */
export function formatTwoDecimalsTrimmed(value: number): string {
  const text = value.toFixed(2)
  return noNegativeZero(text.includes('.') ? text.replace(/\.?0+$/, '') : text)
}

export function formatDistanceWithUnit(metres: number): string {
  if (metres >= 1000) return `${formatTwoDecimalsTrimmed(metres / 1000)} km`
  return `${metres >= 1 ? formatTwoDecimalsTrimmed(metres) : metres.toFixed(2)} m`
}

/** For setting out: "3.4 cm", from a metre on "1.500 m", from ten on "12.35 m". */
export function formatDistanceCmOrM(metres: number): string {
  if (metres < 1) return `${(100 * metres).toFixed(1)} cm`
  return `${metres.toFixed(metres < 10 ? 3 : 2)} m`
}

export function formatAreaWithUnit(squareMetres: number): string {
  if (squareMetres >= 1e6) return `${formatTwoDecimalsTrimmed(squareMetres / 1e6)} km²`
  return `${squareMetres >= 1 ? formatTwoDecimalsTrimmed(squareMetres) : squareMetres.toFixed(2)} m²`
}
