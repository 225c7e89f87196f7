import { fixedText } from '../app/numbers.ts'
import type { LatLon } from '../geodesy/coordinates.ts'
import type { PointTableRow } from '../project/pointRows.ts'
import type { PositionEpoch } from '../receiver/link/epochs.ts'
import { fixQualityLook } from '../receiver/link/fixQuality.ts'
import { activeTransport } from '../receiver/link/linkState.ts'
import { deviceStateNumber, deviceStateText } from '../receiver/link/liveData.ts'

export interface MeasuredPoint extends LatLon {
  name: string
  code: string
  type: 'SURVEY' | 'AUTO' | 'CONTROL' | 'STAKEOUT' | 'SURFACE_STAKEOUT' | 'GIS'
  /** Above the geoid, at the ground; undefined when unknown. */
  orthometricHeightM: number | undefined
  /** The pole's height that the heights were reduced by. */
  antennaHeightM: number | undefined
}

/** What the receiver told of its solution at one moment. */
export interface PointQuality {
  geoidSeparationM: number | undefined
  columns: Omit<PointTableRow, 'latDeg' | 'lonDeg' | 'type'>
}

/** Of a measured mean. Without a separation nothing better is known than the height above the geoid. */
export function ellipsoidalHeight(
  { orthometricHeightM }: Pick<MeasuredPoint, 'orthometricHeightM'>,
  { geoidSeparationM = 0 }: Pick<PointQuality, 'geoidSeparationM'>,
): number | undefined {
  return orthometricHeightM === undefined ? undefined : orthometricHeightM + geoidSeparationM
}

export function readPointQuality(): PointQuality {
  const geoidSeparationM = deviceStateNumber('ANY_geoid_sep_m')
  const live = (key: string, decimals: number) => fixedText(deviceStateNumber(key), decimals)
  const count = (key: string) => fixedText(truncated(deviceStateNumber(key)), 0)
  return {
    geoidSeparationM,
    columns: {
      date: String(truncated(deviceStateNumber('gnss_ts')) ?? Date.now()),
      geoid_height: fixedText(geoidSeparationM, 3),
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
    },
  }
}

/** The same for one solution, also when the receiver has told of later ones since. */
export function epochQuality(epoch: PositionEpoch): PointQuality {
  const { geoidSeparationM, gnssTimeMs, receivedMs } = epoch
  return {
    geoidSeparationM,
    columns: {
      ...readPointQuality().columns,
      date: String(gnssTimeMs ?? receivedMs),
      geoid_height: fixedText(geoidSeparationM, 3),
      stat: fixQualityLook(epoch.fixQuality).status,
      age: fixedText(epoch.correctionAgeS, 1),
      pdop: fixedText(epoch.pdop, 2),
      hdop: fixedText(epoch.hdop, 2),
      vdop: fixedText(epoch.vdop, 2),
      hrms: fixedText(epoch.hrmsM, 3),
      prms: fixedText(epoch.vrmsM, 3),
      satellite_number: fixedText(epoch.satellitesUsed, 0),
    },
  }
}

/**
 * The row of a measured point, to be given to `storeMeasuredPoint`. The quality is that of this moment: build the
 * row before anything is awaited, or pass what `readPointQuality` answered when the last epoch was taken.
 */
export function buildPointQualityRecord(
  point: MeasuredPoint,
  quality: PointQuality = readPointQuality(),
): PointTableRow {
  const { latDeg, lonDeg, name, code, type, orthometricHeightM, antennaHeightM } = point
  return {
    ...quality.columns,
    latDeg,
    lonDeg,
    name,
    code,
    type,
    altitude: fixedText(ellipsoidalHeight(point, quality), 3),
    orthometric_height: fixedText(orthometricHeightM, 3),
    antenna_height: fixedText(antennaHeightM, 3),
  }
}

function truncated(value: number | undefined): number | undefined {
  return value === undefined ? undefined : Math.trunc(value)
}
