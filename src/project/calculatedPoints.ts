import { shortestNumberText } from '../app/numbers.ts'
import type { GridPosition, LatLon } from '../geodesy/coordinates.ts'
import {
  activeGridConverter,
  elevationToHeight,
  type GridConverter,
  gridToGeographic,
} from '../geodesy/gridConverter.ts'
import { projectGridToLatLon, type UtmDefinition, utmZoneFromLatLon } from '../geodesy/utm.ts'
import type { PointTableRow } from './pointRows.ts'
import { type StoreResult, storeMeasuredPoint } from './pointStore.ts'

/** A point that is known by its place in the project's grid. */
export interface GridPoint extends GridPosition {
  name: string
  code?: string
  /** In the grid's height system; undefined when unknown. */
  elevationM?: number
  layer?: string
  description?: string
  /** When it was made, in milliseconds since 1970. */
  timeMs: number
}

/** The row of a grid point; it keeps its grid coordinates and follows the grid when that changes. */
export function buildCalculatedPointRow(
  converter: GridConverter,
  point: GridPoint,
  type = 'COGO',
): PointTableRow {
  const { eastM, northM, elevationM } = point
  const heightM = elevationM === undefined ? undefined : elevationToHeight(converter, elevationM, point)
  return {
    ...plainRow(point, type),
    ...gridToGeographic(converter, point),
    altitude: heightM?.toFixed(4) ?? '',
    local_e: shortestNumberText(eastM),
    local_n: shortestNumberText(northM),
    local_z: elevationM === undefined ? '' : shortestNumberText(elevationM),
  }
}

/**
 * Stores a computed point. Where the project has no grid, the zone counts in which the tool's input lay, else
 * that of the receiver; with neither, nothing can say where the point lies ('no-zone').
 */
export async function storeCalculatedPoint(
  point: GridPoint,
  known: { toolZone?: UtmDefinition; receiver?: LatLon } = {},
): Promise<StoreResult> {
  const converter = activeGridConverter()
  if (converter) return storeMeasuredPoint(buildCalculatedPointRow(converter, point))
  const zone = known.toolZone ?? (known.receiver && utmZoneFromLatLon(known.receiver))
  if (!zone) return { kind: 'no-zone' }
  return storeMeasuredPoint({
    ...plainRow(point, 'COGO'),
    ...projectGridToLatLon(zone, point),
    altitude: point.elevationM?.toFixed(3) ?? '',
  })
}

function plainRow({ name, code, layer, description, timeMs }: GridPoint, type: string) {
  return { type, name, code, layer, description, date: String(timeMs) }
}
