import { real, settingGet, settingSet } from '../../app/settings.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import type { GridPosition, LatLon } from '../../geodesy/coordinates.ts'
import { activeGridConverter, gridConverterToGrid, gridToGeographic } from '../../geodesy/gridConverter.ts'
import { localPlane } from '../../geodesy/localPlane.ts'
import type { Projection } from '../../geodesy/projection.ts'

/** Ties the plane of the curves to the earth where the project has no grid: a place and its coordinates. */
export interface CurveTiePoint extends LatLon, GridPosition {}

export const curveTiePoint = new ValueHolder<CurveTiePoint | undefined>(undefined)

/** To be called at start-up. */
export function restoreCurveTiePoint(): void {
  const number = (key: string) => settingGet(`curve_anchor_${key}`, 'real') ?? Number.NaN
  const [latDeg, lonDeg] = [number('lat'), number('lon')]
  curveTiePoint.value =
    Number.isNaN(latDeg) || Number.isNaN(lonDeg)
      ? undefined
      : { latDeg, lonDeg, northM: number('north') || 0, eastM: number('east') || 0 }
}

/** Sets the tie point, or forgets it. */
export function setCurveTiePoint(tie: CurveTiePoint | undefined): void {
  curveTiePoint.value = tie
  void settingSet('curve_anchor_lat', real(tie?.latDeg ?? Number.NaN))
  void settingSet('curve_anchor_lon', real(tie?.lonDeg ?? Number.NaN))
  void settingSet('curve_anchor_north', real(tie?.northM ?? 0))
  void settingSet('curve_anchor_east', real(tie?.eastM ?? 0))
}

/**
 * The plane in which curves are entered and computed: the grid of the project, else true metres around the tie point.
 * With neither, nothing says where a curve lies.
 */
export function curvePlaneProjection(): Projection | undefined {
  const converter = activeGridConverter()
  if (converter) {
    return {
      toGrid: (position) => gridConverterToGrid(converter, position),
      toLatLon: (grid) => gridToGeographic(converter, grid),
    }
  }
  const tie = curveTiePoint.value
  return tie && localPlane(tie, tie)
}

/** The tie point is what places the curves now. */
export function isCurveTiePointInForce(): boolean {
  return curveTiePoint.value !== undefined && activeGridConverter() === undefined
}
