import { ExplainedError } from '../../app/failureReason.ts'
import { tr } from '../../app/texts.ts'
import { isPosition, type LatLon } from '../../geodesy/coordinates.ts'
import { type GridConverter, gridToGeographic } from '../../geodesy/gridConverter.ts'
import type { Projection } from '../../geodesy/projection.ts'
import { belongsToProject, type ImportTarget } from './importTarget.ts'

/** How the coordinates of a file lie on earth: longitude and latitude, unless it says more. */
export interface PointFrame {
  /** A system that the file declares. */
  projection?: Projection
  /** A grid of the project. */
  grid?: GridConverter
  /** It is the one in force: the points keep their coordinates and follow it. */
  isInForce?: boolean
}

/** Plain UTM in the project's zone; longitude and latitude; the site's own grid. */
export const importCoordinateSystems = ['utm', 'wgs84', 'local'] as const
export type ImportCoordinateSystem = (typeof importCoordinateSystems)[number]

export function hasSystem(system: ImportCoordinateSystem, { utm, site }: ImportTarget): boolean {
  return system === 'wgs84' || (system === 'utm' ? utm : site) !== undefined
}

/** Throws where the project has no such grid. */
export function frameOfSystem(system: ImportCoordinateSystem, target: ImportTarget): PointFrame {
  if (system === 'wgs84') return {}
  const grid = system === 'utm' ? target.utm : target.site
  if (!grid) throw new ExplainedError(system === 'utm' ? zoneMissing : calibrationMissing)
  return { grid, isInForce: (system === 'local') === target.isSiteApplied }
}

const zoneMissing = tr(
  "UTM import needs the project's UTM zone",
  'برای ورود مختصات UTM، زون UTM پروژه لازم است',
)

const calibrationMissing = tr(
  'Local coordinate import needs a computed site calibration',
  'برای ورود مختصات محلی، محلی‌سازی محاسبه‌شده لازم است',
)

export function placeInFrame({ projection, grid }: PointFrame, x: number, y: number): LatLon {
  const place = { eastM: x, northM: y }
  if (grid) return gridToGeographic(grid, place)
  return projection ? projection.toLatLon(place) : { latDeg: y, lonDeg: x }
}

/** Whether most of the coordinates lie where the project is; rows without any don't count. */
export function fitsProject(
  frame: PointFrame,
  coordinates: readonly { x: number; y: number }[],
  target: ImportTarget,
): boolean {
  const known = coordinates.filter(({ x, y }) => Number.isFinite(x) && Number.isFinite(y))
  const fitting = known.filter(({ x, y }) => {
    const position = placeInFrame(frame, x, y)
    return isPosition(position) && belongsToProject(target, position)
  })
  return fitting.length > known.length / 2
}

const SAMPLE_SIZE = 20

/**
 * For files that don't name their system: the one that puts the points where the project is, else degrees where all
 * of them may be degrees, else the project's grid.
 */
export function undeclaredFrame(
  points: readonly { x: number; y: number }[],
  target: ImportTarget,
): PointFrame {
  const mayBeDegrees = !points.some(({ x, y }) => Math.abs(x) > 180 || Math.abs(y) > 90)
  const usual = target.isSiteApplied ? 'local' : 'utm'
  const systems = [mayBeDegrees ? 'wgs84' : usual, usual, 'utm'] as const
  const sample = points.slice(0, SAMPLE_SIZE)
  const fitting = systems.find(
    (system) => hasSystem(system, target) && fitsProject(frameOfSystem(system, target), sample, target),
  )
  return frameOfSystem(fitting ?? systems[0], target)
}
