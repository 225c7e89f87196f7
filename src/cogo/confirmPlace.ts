import type { GridPosition } from '../geodesy/coordinates.ts'
import { activeGridConverter } from '../geodesy/gridConverter.ts'
import { confirmUtmEasting } from '../project/utmEasting.ts'

/** Asks before a result is stored that was computed with small numbers, where the project's grid is UTM. */
export async function confirmComputedPlace({ eastM }: GridPosition): Promise<boolean> {
  return activeGridConverter()?.calibration?.has_h || confirmUtmEasting(eastM)
}
