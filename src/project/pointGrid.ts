import { numberFromText } from '../app/numbers.ts'
import { type GridPosition, isPosition } from '../geodesy/coordinates.ts'
import { combinedScaleFactors, type ScaleFactors } from '../geodesy/scaleFactors.ts'
import {
  calibratedHeight,
  geographicToLocalGrid,
  type SiteCalibrationParams,
} from '../geodesy/siteCalibration.ts'
import {
  projectLatLonToGrid,
  type UtmDefinition,
  utmProjection,
  utmZoneFromTextOrPosition,
} from '../geodesy/utm.ts'
import type { ProjectPointRow } from './pointRows.ts'

/** The grids in which a list or a file shows the points of one project. */
export interface PointExportGridContext {
  /** The project's zone as its database names it; empty when it names none. */
  utmText: string
  /** That zone, else the one of the first point: one for the whole list. */
  zone: UtmDefinition
  /** The project's own calibration, when it is in force. */
  calibration?: SiteCalibrationParams
  /** Plain UTM, also under a calibration. */
  utm(point: ProjectPointRow): GridPosition
  /** The site's own grid; undefined without a calibration. */
  local(point: ProjectPointRow): GridPosition | undefined
  localElevationM(point: ProjectPointRow): number | undefined
  factors(point: ProjectPointRow): ScaleFactors
}

export function makePointGrid(
  points: readonly ProjectPointRow[],
  utmText: string,
  calibration: SiteCalibrationParams | undefined,
): PointExportGridContext {
  const zone = utmZoneFromTextOrPosition(utmText, points.find(isPosition) ?? { latDeg: 0, lonDeg: 0 })
  const projection = utmProjection(zone)
  return {
    utmText,
    zone,
    calibration,
    utm: rememberLast((point) => projectLatLonToGrid(zone, point)),
    local: rememberLast((point) => calibration && geographicToLocalGrid(calibration, point)),
    localElevationM(point) {
      const heightM = numberFromText(point.altitude)
      return calibration && heightM !== undefined ? calibratedHeight(calibration, heightM, point) : undefined
    },
    factors: rememberLast((point) =>
      combinedScaleFactors(projection, { ...point, heightM: numberFromText(point.altitude) ?? 0 }),
    ),
  }
}

/** Several columns of a row ask for the same projection, row after row. */
function rememberLast<K, V>(compute: (key: K) => V): (key: K) => V {
  let last: { key: K; value: V } | undefined
  return (key) => {
    if (last?.key !== key) last = { key, value: compute(key) }
    return last.value
  }
}
