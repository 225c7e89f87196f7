import { type LatLon, wrappedPosition } from '../../geodesy/coordinates.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import { type GridConverter, makeGridConverter } from '../../geodesy/gridConverter.ts'
import { readProjectCalibration } from '../../geodesy/projectCalibration.ts'
import { calibrationZone } from '../../geodesy/siteCalibration.ts'
import { firstPointPosition } from '../../project/gridSourcedPoints.ts'
import { queryProject, readProjectUtmSetting } from '../../project/projectDatabase.ts'
import type { ProjectRecord } from '../../project/projectList.ts'

/** What an import has to know of its project. Plain data: it goes to a worker. */
export interface ImportTarget {
  /** Plain UTM in the project's zone; none where nothing names a zone. */
  utm?: GridConverter
  /** The site's own grid, as far as a calibration has been computed. */
  site?: GridConverter
  /** The site's grid is in force. */
  isSiteApplied: boolean
  /** Where the project's points lie, or its control points: one place for each twenty kilometres. */
  places: readonly LatLon[]
  /** Of its points. */
  names: ReadonlySet<string>
}

/** The grid that the project shows its points in. */
export function projectGrid({ utm, site, isSiteApplied }: ImportTarget): GridConverter | undefined {
  return isSiteApplied ? site : utm
}

export async function readImportTarget({ id, name }: ProjectRecord): Promise<ImportTarget> {
  const { params, apply, pairs } = readProjectCalibration(id)
  const places = await queryProject(
    name,
    `SELECT X(geometry), Y(geometry) FROM Point WHERE geometry IS NOT NULL
     GROUP BY round(X(geometry) * 5), round(Y(geometry) * 5) LIMIT 500`,
  )
  const names = await queryProject(name, "SELECT DISTINCT name FROM Point WHERE name <> ''")
  const controlPoints = pairs.map(({ lat, lon }) => ({ latDeg: lat, lonDeg: lon }))
  return {
    utm: makeGridConverter(undefined, await readProjectUtmSetting(name), await firstPointPosition(name)),
    site: params ? { zone: calibrationZone(params), calibration: params } : undefined,
    isSiteApplied: apply && params !== null,
    places:
      places.length > 0
        ? places.map(([lon, lat]) => ({ latDeg: Number(lat), lonDeg: Number(lon) }))
        : controlPoints,
    names: new Set(names.map(([each]) => String(each))),
  }
}

/** Points of one job lie nearer to each other. */
const JOB_SIZE_M = 100_000

/** Whether a position may belong to the project; in an empty one it has to lie in its zone. */
export function belongsToProject(target: ImportTarget, position: LatLon): boolean {
  if (target.places.length > 0) return distanceFromProject(target, position) <= JOB_SIZE_M
  if (!target.utm) return true
  const { zone, south } = target.utm.zone
  const fromMeridian = wrappedPosition({ latDeg: 0, lonDeg: position.lonDeg - (zone * 6 - 183) }).lonDeg
  // Sites at the edge of a zone reach into the next one.
  return Math.abs(fromMeridian) <= 3.5 && (south ? position.latDeg < 1 : position.latDeg > -1)
}

/** In metres, to the nearest of its places. */
export function distanceFromProject({ places }: ImportTarget, position: LatLon): number {
  return Math.min(...places.map((place) => distanceMeters(place, position)))
}
