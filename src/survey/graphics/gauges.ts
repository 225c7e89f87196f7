import { radians } from '../../geodesy/coordinates.ts'

/** A point on a circle around the origin; angles in degrees, clockwise from the top. */
export function onCircle(radius: number, bearingDeg: number): { x: number; y: number } {
  const angle = radians(bearingDeg)
  return { x: radius * Math.sin(angle), y: -radius * Math.cos(angle) }
}

/** The path of an arc around the origin, from a bearing clockwise over an angle below 360°. */
export function arcPath(radius: number, fromDeg: number, sweepDeg: number): string {
  const [from, to] = [onCircle(radius, fromDeg), onCircle(radius, fromDeg + sweepDeg)]
  return `M${from.x} ${from.y}A${radius} ${radius} 0 ${sweepDeg > 180 ? 1 : 0} 1 ${to.x} ${to.y}`
}

/** A byte counter as a ring that turns once for every 10 KB. */
export function byteRingValue(bytes: number): number {
  return (bytes % 10_240) / 10_240
}

/** Tilts that were collected, from hexadecimal digits whose last one holds the lowest four; in fifths of a degree. */
export function collectedTiltBins(binMask: string): number[] {
  const digits = [...binMask].reverse()
  return digits.flatMap((digit, place) => {
    const bits = /[0-9a-f]/i.test(digit) ? Number.parseInt(digit, 16) : 0
    return [0, 1, 2, 3].filter((bit) => bits & (1 << bit)).map((bit) => place * 4 + bit)
  })
}
