import { fixedText } from '../app/numbers.ts'
import type { KnownPoint } from './toolPoint.ts'

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

/** The mean place, and the mean of the elevations that are known. */
export function meanOfMeasurements(measurements: readonly KnownPoint[]): KnownPoint {
  const elevations = measurements.map(({ elevationM }) => elevationM).filter((value) => value !== undefined)
  return {
    northM: mean(measurements.map(({ northM }) => northM)),
    eastM: mean(measurements.map(({ eastM }) => eastM)),
    elevationM: elevations.length > 0 ? mean(elevations) : undefined,
  }
}

/** "ΔN:5.0mm / ΔE:2.0mm": how far the mean lies from a measurement. */
export function deviationText(average: KnownPoint, measured: KnownPoint): string {
  const parts = [
    ['ΔN', average.northM - measured.northM],
    ['ΔE', average.eastM - measured.eastM],
  ] as [string, number][]
  if (average.elevationM !== undefined && measured.elevationM !== undefined) {
    parts.push(['ΔH', average.elevationM - measured.elevationM])
  }
  return parts.map(([name, metres]) => `${name}:${fixedText(1000 * metres, 1)}mm`).join(' / ')
}
