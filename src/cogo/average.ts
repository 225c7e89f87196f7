import { fixedText } from '../app/numbers.ts'
import { type GridConverter, gridConverterToGrid } from '../geodesy/gridConverter.ts'
import type { EnteredPoint, SourcePoint } from '../map/sourcePoint.ts'
import type { KnownPoint } from './toolPoint.ts'

const mean = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0) / values.length

export function measurementFrom(source: SourcePoint, grid: GridConverter): EnteredPoint {
  const { name = '', heightM: elevationM, geoidSeparationM, entered } = source
  return { name, ...gridConverterToGrid(grid, source), elevationM, hasPlace: !entered, geoidSeparationM }
}

/** The mean place, and the mean of the elevations that are known. */
export function meanOfMeasurements(measurements: readonly KnownPoint[]): KnownPoint {
  const elevations = measurements.map(({ elevationM }) => elevationM).filter((value) => value !== undefined)
  return {
    northM: mean(measurements.map(({ northM }) => northM)),
    eastM: mean(measurements.map(({ eastM }) => eastM)),
    elevationM: elevations.length > 0 ? mean(elevations) : undefined,
  }
}

/**
 * The geoid's separation to store with a mean elevation above the geoid. It is 0 where typed points take part, or
 * where none tells it: such a mean is a height as given, like theirs.
 */
export function separationOfMean(
  measurements: readonly Pick<EnteredPoint, 'hasPlace' | 'geoidSeparationM'>[],
): number {
  const known = measurements
    .map(({ geoidSeparationM }) => geoidSeparationM)
    .filter((value) => value !== undefined)
  return known.length > 0 && measurements.every(({ hasPlace }) => hasPlace) ? mean(known) : 0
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
