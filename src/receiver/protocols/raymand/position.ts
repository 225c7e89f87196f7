import { settingGet } from '../../../app/settings.ts'
import { type GeodeticPosition, isPosition } from '../../../geodesy/coordinates.ts'
import { ecefDistance, ecefToGeodeticWgs84, geodeticToEcef } from '../../../geodesy/ecef.ts'
import { wrapNmeaSentence } from '../checksums.ts'
import type { DriverHost } from '../driver.ts'
import { realField } from '../fields.ts'
import { parseNmeaSentence } from '../nmea.ts'
import { nmeaPositionFields, nmeaTimeField } from '../nmeaFields.ts'
import type { RefStation } from '../records.ts'
import { type Coords, type GnssStatus, NavMode, type SurveyMark } from './raymand_pb.ts'
import type { RaymandBaselineInfo } from './records.ts'
import { hasChanged, type RaymandState } from './state.ts'

/** The farthest moment that a date can hold. */
const LAST_DATE_MS = 8_640_000_000_000_000

/** The time of a report, or undefined when it holds none. */
export function reportedMs(time: bigint): number | undefined {
  const ms = Number(time)
  return ms > 0 && ms <= LAST_DATE_MS ? ms : undefined
}

/**
 * The receiver's own GGA sentence goes on as it is, and teaches the geoid separation. While the user wants
 * positions without RTK moved to the national frame, only the sentence made from the survey mark counts.
 */
export function passGgaOn(state: RaymandState, host: DriverHost, gga: string): void {
  const line = gga.trim()
  const separation = realField(line.split('*')[0].split(',')[11])
  if (separation !== undefined) state.geoidSeparationM = separation
  const isWithheld = isNonRtkSolution(state)
  if (!isWithheld) host.forwardNmeaLine(line)
  if (isWithheld) state.ownGgaMs = undefined
  else if (parseNmeaSentence(line)) state.ownGgaMs = performance.now()
}

/** Positions from other corrections than a base's stand in the satellites' own frame. */
function isNonRtkSolution({ gnssStatus }: RaymandState): boolean {
  if (!gnssStatus || !settingGet('raymand_irgd2010_non_rtk', 'flag')) return false
  const source = correctionSource(gnssStatus.rtkstat)?.toUpperCase()
  if (!source) return gnssStatus.navMode === NavMode.NONE || gnssStatus.navMode === NavMode.AUTO
  return ['NONE', 'SBAS', 'ATLAS', 'LBAND'].some((name) => source.includes(name))
}

/** The second field of an "RTKSTAT" text; undefined when the text holds no record. */
export function correctionSource(rtkstat: string): string | undefined {
  const body = rtkstat.split('*')[0]
  const [first, source = ''] = body
    .slice(body.indexOf('RTKSTAT,') < 0 ? 0 : body.indexOf('RTKSTAT,') + 8)
    .split('(')[0]
    .split(',')
  return first.trim() === '' ? undefined : source.trim()
}

/** Seven parameters from ITRF to IRGD2010, the national frame of Iran: metres, radians and a scale. */
const irgd2010 = {
  shiftM: [0.6701, -0.4813, -1.0394],
  rotation: [2.739197298268878e-8, 4.814199853417692e-8, 9.744754990301673e-9],
  scale: 1.0000000213,
}

export function toIrgd2010(position: GeodeticPosition): GeodeticPosition {
  if (position.latDeg === 0 || position.lonDeg === 0) return position
  const [x, y, z] = geodeticToEcef(position)
  const [rx, ry, rz] = irgd2010.rotation
  const [tx, ty, tz] = irgd2010.shiftM
  const s = irgd2010.scale
  return (
    ecefToGeodeticWgs84(
      s * (x - rz * y + ry * z) + tx,
      s * (rz * x + y - rx * z) + ty,
      s * (-ry * x + rx * y + z) + tz,
    ) ?? position
  )
}

const ggaQuality: Record<number, number> = {
  [NavMode.AUTO]: 1,
  [NavMode.DIFF]: 2,
  [NavMode.RTK_FIX]: 4,
  [NavMode.RTK_FLOAT]: 5,
}

/** A receiver whose own GGA stays out for longer does not send them. */
const OWN_GGA_MS = 3000

/**
 * A GGA sentence from the position of a survey mark, which lies at the foot of the pole. It stands in for the
 * receiver's own: their times differ by hundredths, and both together would count every position twice.
 */
export function sendMarkAsGga(state: RaymandState, host: DriverHost, mark: SurveyMark): void {
  const { gnssStatus, geoidSeparationM, antennaParams, ownGgaMs } = state
  if (ownGgaMs !== undefined && performance.now() - ownGgaMs < OWN_GGA_MS) return
  const reported = mark.coords && toPosition(mark.coords)
  if (!reported || !gnssStatus || geoidSeparationM === undefined || !antennaParams) return
  const { latDeg, lonDeg, heightM } = isNonRtkSolution(state) ? toIrgd2010(reported) : reported
  const antennaHeightM = heightM + antennaParams.levelArpHeight + antennaParams.apcOffset
  const body = [
    'GNGGA',
    nmeaTimeField(reportedMs(mark.unixMs) ?? Date.now()),
    ...nmeaPositionFields(latDeg, lonDeg),
    ggaQuality[gnssStatus.navMode] ?? 0,
    String(gnssStatus.satsUsed).padStart(2, '0'),
    gnssStatus.hdop.toFixed(2),
    (antennaHeightM - geoidSeparationM).toFixed(4),
    'M',
    geoidSeparationM.toFixed(4),
    'M',
    gnssStatus.diffAge >= 1 ? gnssStatus.diffAge : '',
    gnssStatus.baseId === 0 ? '' : String(gnssStatus.baseId).padStart(4, '0'),
  ]
  host.forwardNmeaLine(wrapNmeaSentence(body.join(',')))
}

/** Accuracies as a GST sentence: the horizontal one shared by latitude and longitude. */
export function sendAccuracyAsGst(host: DriverHost, { hrms, vrms }: GnssStatus): void {
  if (!(hrms > 0 || vrms > 0)) return
  const sigmas = settingGet('raymand_accuracy_2sigma', 'flag') ? 2 : 1
  const axis = ((hrms * sigmas) / Math.SQRT2).toFixed(4)
  const vertical = (vrms * sigmas).toFixed(4)
  host.forwardNmeaLine(wrapNmeaSentence(`GNGST,${nmeaTimeField(Date.now())},,,,,${axis},${axis},${vertical}`))
}

/** The baseline ends at the survey mark of the message before. */
export function publishReference(state: RaymandState, host: DriverHost, status: GnssStatus): void {
  const base = status.baseCoords && knownPosition(status.baseCoords)
  const rover = state.surveyPosition && knownPosition(state.surveyPosition)
  if (base) {
    const station: RefStation = { ...base, format: status.diffFormat, id: String(status.baseId) }
    if (hasChanged(state, 'device_ref_station', JSON.stringify(station))) {
      host.setDeviceStateValue('device_ref_station', station)
    }
  }
  host.setDeviceStateValue('device_baseline_info', {
    baseId: status.baseId,
    base,
    correctionFormat: status.diffFormat,
    lengthM: base && rover && ecefDistance(geodeticToEcef(base), geodeticToEcef(rover)),
    correctionAgeS: status.diffAge,
    correctionSource: correctionSource(status.rtkstat),
  } satisfies RaymandBaselineInfo)
}

function toPosition({ latitude, longitude, height }: Coords): GeodeticPosition | undefined {
  const position = { latDeg: latitude, lonDeg: longitude, heightM: height }
  return isPosition(position) && Number.isFinite(height) ? position : undefined
}

/** Latitude and longitude 0 together mean that the receiver has no position. */
export function knownPosition(coords: Coords): GeodeticPosition | undefined {
  return coords.latitude === 0 && coords.longitude === 0 ? undefined : toPosition(coords)
}
