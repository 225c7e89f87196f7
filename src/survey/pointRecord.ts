import { noNegativeZero } from '../app/numbers.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { PointTableRow } from '../project/pointRows.ts'
import { activeTransport } from '../receiver/link/linkState.ts'
import { deviceStateNumber, deviceStateText } from '../receiver/link/liveData.ts'
import { fixQualityLook } from '../receiver/strip/fixQuality.ts'

export interface MeasuredPoint extends LatLon {
  name: string
  code: string
  type: 'SURVEY' | 'AUTO' | 'CONTROL' | 'STAKEOUT' | 'GIS'
  /** Above the geoid, at the ground; undefined when unknown. */
  orthometricHeightM: number | undefined
  /** The pole's height that the heights were reduced by. */
  antennaHeightM: number | undefined
}

/**
 * The row of a point that was just measured, with the receiver's quality values of this moment. Build it before
 * anything is awaited, then give it to `storeMeasuredPoint`.
 */
export function buildPointQualityRecord(point: MeasuredPoint): PointTableRow {
  const { latDeg, lonDeg, name, code, type, orthometricHeightM } = point
  const geoidSeparationM = deviceStateNumber('ANY_geoid_sep_m')
  const live = (key: string, decimals: number) => fixedText(deviceStateNumber(key), decimals)
  const count = (key: string) => fixedText(truncated(deviceStateNumber(key)), 0)
  return {
    latDeg,
    lonDeg,
    name,
    code,
    type,
    date: String(truncated(deviceStateNumber('gnss_ts')) ?? Date.now()),
    // Without a separation nothing better is known than the height above the geoid.
    altitude: fixedText(
      orthometricHeightM === undefined ? undefined : orthometricHeightM + (geoidSeparationM ?? 0),
      3,
    ),
    orthometric_height: fixedText(orthometricHeightM, 3),
    geoid_height: fixedText(geoidSeparationM, 3),
    antenna_height: fixedText(point.antennaHeightM, 3),
    stat: fixQualityLook(deviceStateNumber('ANY_fix_quality')).status,
    age: live('ANY_dgps_age_s', 1),
    pdop: live('pdop', 2),
    hdop: live('hdop', 2),
    vdop: live('vdop', 2),
    hrms: live('ANY_hrms_m', 3),
    prms: live('ANY_vrms_m', 3),
    satellite_number: count('n_sats'),
    sats_in_view: count('ANY_sats_in_view'),
    base_lat: deviceStateText('ntrip_base_lat'),
    base_lon: deviceStateText('ntrip_base_lon'),
    base_alt: deviceStateText('ntrip_base_height_m'),
    simulated: activeTransport.value === 'demo',
  }
}

function fixedText(value: number | undefined, decimals: number): string {
  return value === undefined ? '' : noNegativeZero(value.toFixed(decimals))
}

function truncated(value: number | undefined): number | undefined {
  return value === undefined ? undefined : Math.trunc(value)
}
