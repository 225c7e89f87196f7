import proj4 from 'proj4'
import type { GridPosition, LatLon } from './coordinates.ts'

/** A plane grid on WGS 84. A place that it cannot show comes out with numbers that are not finite. */
export interface Projection {
  toGrid(position: LatLon): GridPosition
  toLatLon(grid: GridPosition): LatLon
}

/** The projection of a PROJ text; throws when the text names none. Reading the text is the slow part. */
export function makeProjection(projText: string): Projection {
  const { forward, inverse } = proj4(projText)
  return {
    toGrid({ latDeg, lonDeg }) {
      const [eastM, northM] = transform(forward, lonDeg, latDeg)
      return { eastM, northM }
    },
    toLatLon({ eastM, northM }) {
      const [lonDeg, latDeg] = transform(inverse, eastM, northM)
      return { latDeg, lonDeg }
    },
  }
}

/** The library throws for what is no number, which would end a whole list for one bad point. */
function transform(convert: (point: number[]) => number[], x: number, y: number): number[] {
  return Number.isFinite(x) && Number.isFinite(y) ? convert([x, y]) : [Number.NaN, Number.NaN]
}
