import { failureReason } from '../app/failureReason.ts'
import { fixedText, shortestNumberText } from '../app/numbers.ts'
import type { GridPosition, LatLon } from '../geodesy/coordinates.ts'
import {
  activeGridConverter,
  elevationToHeight,
  type GridConverter,
  gridToGeographic,
} from '../geodesy/gridConverter.ts'
import { projectGridToLatLon, type UtmDefinition, utmZoneFromLatLon } from '../geodesy/utm.ts'
import type { PointTableRow } from './pointRows.ts'
import { insertPoints, type StoreFailure, type StoreResult, storeMeasuredPoint } from './pointStore.ts'
import { projectList } from './projectList.ts'

/** A point that is known by its place in the project's grid. */
export interface GridPoint extends GridPosition {
  name: string
  code?: string
  /** In the grid's height system; undefined when unknown. */
  elevationM?: number
  /** Set where the elevation is one above the geoid: how far that lies above the ellipsoid. */
  geoidSeparationM?: number
  layer?: string
  description?: string
  /** When it was made, in milliseconds since 1970. */
  timeMs: number
  /**
   * It was computed from measured places only: like them it stays where it is when the project's grid changes.
   * Other points keep their grid coordinates and follow the grid.
   */
  hasPlace?: boolean
}

/** The row of a point that is known by its place in a grid. */
export function buildCalculatedPointRow(
  converter: GridConverter,
  point: GridPoint,
  type = 'COGO',
): PointTableRow {
  const { eastM, northM, elevationM, geoidSeparationM = 0, hasPlace } = point
  const heightM =
    elevationM === undefined ? undefined : elevationToHeight(converter, elevationM, point) + geoidSeparationM
  return {
    ...plainRow(point, type),
    ...gridToGeographic(converter, point),
    altitude: heightM?.toFixed(4) ?? '',
    ...(!hasPlace && {
      local_e: shortestNumberText(eastM),
      local_n: shortestNumberText(northM),
      local_z: elevationM === undefined ? '' : shortestNumberText(elevationM),
    }),
  }
}

/** What may tell the zone of a point in a project that has none. */
export interface KnownZone {
  /** In which the tool's input lay. */
  toolZone?: UtmDefinition
  receiver?: LatLon
}

/**
 * Stores a computed point. Where the project has no grid, the zone counts in which the tool's input lay, else
 * that of the receiver; with neither, nothing can say where the point lies ('no-zone').
 */
export async function storeCalculatedPoint(point: GridPoint, known: KnownZone = {}): Promise<StoreResult> {
  const row = calculatedPointRow(point, known)
  return row ? storeMeasuredPoint(row) : { kind: 'no-zone' }
}

/** Stores several, all or none; answers what went wrong. */
export async function storeCalculatedPoints(
  points: readonly GridPoint[],
  known: KnownZone,
): Promise<StoreFailure | undefined> {
  const project = projectList.active
  if (!project) return { kind: 'no-project' }
  const rows = points.map((point) => calculatedPointRow(point, known)).filter((row) => row !== undefined)
  if (rows.length < points.length) return { kind: 'no-zone' }
  try {
    await insertPoints(project.name, rows)
  } catch (error) {
    return { kind: 'failed', reason: failureReason(error) }
  }
}

function calculatedPointRow(point: GridPoint, known: KnownZone): PointTableRow | undefined {
  const converter = activeGridConverter()
  if (converter) return buildCalculatedPointRow(converter, point)
  const zone = known.toolZone ?? (known.receiver && utmZoneFromLatLon(known.receiver))
  return (
    zone && {
      ...plainRow(point, 'COGO'),
      ...projectGridToLatLon(zone, point),
      altitude:
        point.elevationM === undefined ? '' : (point.elevationM + (point.geoidSeparationM ?? 0)).toFixed(3),
    }
  )
}

function plainRow(point: GridPoint, type: string) {
  const { name, code, layer, description, timeMs, elevationM, geoidSeparationM } = point
  const orthometric_height = geoidSeparationM === undefined ? '' : fixedText(elevationM, 4)
  return { type, name, code, layer, description, date: String(timeMs), orthometric_height }
}
