import type { LatLon } from '../../geodesy/coordinates.ts'
import {
  constellationFromTalkerId,
  ggaLatLon,
  gstHorizontalSigma,
  gsvMessageNumber,
  gsvSatellites,
  gsvSatellitesInView,
  type NmeaKind,
  type NmeaSentence,
  nmeaField,
  nmeaInteger,
  nmeaNumber,
  nmeaTalkerId,
  parseNmeaSentence,
  parseNmeaUtcTime,
  rmcDateTime,
  rmcLatLon,
  zdaDateTime,
} from '../protocols/nmea.ts'
import { METRES_PER_SECOND_IN_KNOT } from '../protocols/nmeaFields.ts'
import type { AntennaRecord } from '../protocols/records.ts'
import { currentAntennaHeight } from './antennaHeight.ts'
import { antennaAwaited } from './antennaOffsets.ts'
import { epochs, LIVE_POSITION_MS, lastEpoch, livePosition, positionAgeS } from './epochs.ts'
import { type LinkDelay, momentMs, noteSentenceTime } from './linkDelay.ts'
import { tiltSurveyEnabled } from './linkState.ts'
import {
  clearLiveFixKeys,
  deviceStateNumber,
  liveValue,
  publishKnownLiveValue,
  publishLiveValue,
} from './liveData.ts'
import { nmeaLineStream } from './receiver.ts'
import { freshTiltSolution } from './tiltState.ts'
import { timeOfDayStepMs } from './timeOfDay.ts'

/** Sigmas and DOPs come with sentences of their own; older ones say nothing about the position of now. */
const QUALITY_MS = 10_000
/** A satellite counts as tracked this long after its last signal. */
const TRACKED_MS = 10_000

interface FixState {
  geoidSeparationM?: number
  vdop?: number
  gnssTimeMs?: number
  /** When the last GGA came: RMC, which carries fewer decimals, then keeps quiet. */
  ggaMs?: number
  /** GGA field 1 of the last epoch. */
  epochTimeOfDayMs?: number
  accuracy?: { hrmsM: number | undefined; vrmsM: number | undefined; receivedMs: number }
  gsaMs?: number
  inView: Map<string, number>
  /** When each satellite last had a signal, by constellation and number. */
  tracked: Map<string, Map<number, number>>
  trackedCheckMs: number
}

const noFix = (): FixState => ({ inView: new Map(), tracked: new Map(), trackedCheckMs: 0 })
let fix = noFix()
/** The moment of the last position, on `performance.now()`. */
let lastPositionMs = 0
let ageTimer: ReturnType<typeof setTimeout> | undefined

/** `now` counts on when the device's clock is set. */
const handlers: Record<NmeaKind, (sentence: NmeaSentence, now: number) => void> = {
  GGA: readGga,
  RMC: readRmc,
  GSA: readGsa,
  GST: readGst,
  ZDA: (zda) => publishGnssTime(zdaDateTime(zda)),
  GSV: readGsv,
}

/** Takes one line of the receiver; what is no known, undamaged sentence changes nothing. */
export function handleNmeaLine(line: string): void {
  const sentence = parseNmeaSentence(line)
  if (sentence) handlers[sentence.kind](sentence, performance.now())
}

let subscribed = false

/** To be called once at start-up. */
export function subscribePositionStreamToNmea(): void {
  if (subscribed) return
  subscribed = true
  nmeaLineStream.listen(handleNmeaLine)
}

/** Forgets everything of the receiver that sent the sentences so far. */
export function resetReceiverFixDecoderState(): void {
  fix = noFix()
  clearTimeout(ageTimer)
  ageTimer = undefined
  livePosition.value = undefined
  lastEpoch.value = undefined
  positionAgeS.value = undefined
}

function readGga(gga: NmeaSentence, now: number): void {
  fix.ggaMs = now
  const solution = readSolution(gga)
  const { fixQuality } = solution
  const geoidSeparationM = nmeaNumber(gga, 11)
  if (geoidSeparationM !== undefined) {
    fix.geoidSeparationM = geoidSeparationM
    publishLiveValue('ANY_geoid_sep_m', geoidSeparationM)
  }
  const timeOfDayMs = parseNmeaUtcTime(nmeaField(gga, 1))
  const linkDelay = timeOfDayMs === undefined ? undefined : noteSentenceTime(timeOfDayMs, now)
  const antenna = ggaLatLon(gga)
  if (!antenna || !fixQuality) {
    publishSolution(solution)
    publishAccuracy(now)
    return
  }
  // A sentence sent once more tells nothing new, and one without a time could be of any moment.
  if (!linkDelay || timeOfDayMs === undefined || timeOfDayMs === fix.epochTimeOfDayMs) return

  fix.epochTimeOfDayMs = timeOfDayMs
  const hdop = nmeaNumber(gga, 8)
  const ground = reduceToGround(antenna, nmeaNumber(gga, 9))
  const { position, orthometricHeightM, ellipsoidalHeightM, tiltActive } = ground
  const isLive = isOfNow(linkDelay)
  if (isLive) {
    publishSolution(solution)
    dropOldDops(now)
    if (hdop !== undefined) publishLiveValue('hdop', hdop)
    publishLiveValue('alt', orthometricHeightM ?? '')
    publishPosition(position, tiltActive, momentMs(linkDelay))
    publishAccuracy(now)
  } else showAgeOf(linkDelay)
  const epoch = {
    ...position,
    timeOfDayMs,
    gnssTimeMs: fix.gnssTimeMs && fix.gnssTimeMs + timeOfDayStepMs(fix.gnssTimeMs, timeOfDayMs),
    receivedMs: Date.now(),
    tiltActive,
    orthometricHeightM,
    ellipsoidalHeightM,
    geoidSeparationM: fix.geoidSeparationM,
    antennaHeightM: Math.max(0, currentAntennaHeight.value),
    antenna: antennaRecord(),
    ...solution,
    fixQuality,
    hdop,
    vdop: fix.vdop,
    pdop: deviceStateNumber('pdop'),
    hrmsM: deviceStateNumber('ANY_hrms_m'),
    vrmsM: deviceStateNumber('ANY_vrms_m'),
  }
  lastEpoch.value = epoch
  if (isLive && !antennaAwaited.value) epochs.emit(epoch)
}

function readSolution(gga: NmeaSentence) {
  return {
    // Some receivers have codes of their own above 9: a position with one is a position, but no RTK.
    fixQuality: nmeaInteger(gga, 6),
    satellitesUsed: nmeaInteger(gga, 7),
    correctionAgeS: nmeaNumber(gga, 13),
  }
}

function publishSolution({
  fixQuality,
  satellitesUsed,
  correctionAgeS,
}: ReturnType<typeof readSolution>): void {
  publishLiveValue('ANY_fix_quality', fixQuality ?? '')
  publishLiveValue('ANY_dgps_age_s', correctionAgeS ?? '')
  if (satellitesUsed !== undefined) publishLiveValue('n_sats', satellitesUsed)
}

function readRmc(rmc: NmeaSentence, now: number): void {
  const speedKnots = nmeaNumber(rmc, 7)
  if (speedKnots !== undefined) {
    const speed = speedKnots * METRES_PER_SECOND_IN_KNOT
    publishLiveValue('speed_m_s', speed)
    publishLiveValue('speed_kmh', speed * 3.6)
    publishLiveValue('speed_mph', speed * 2.23694)
  }
  publishGnssTime(rmcDateTime(rmc))
  const timeOfDayMs = parseNmeaUtcTime(nmeaField(rmc, 1))
  const ggaComes = fix.ggaMs !== undefined && now - fix.ggaMs < LIVE_POSITION_MS
  if (ggaComes || timeOfDayMs === undefined) return
  const linkDelay = noteSentenceTime(timeOfDayMs, now)
  const position = rmcLatLon(rmc)
  // Status "V": the receiver repeats an old position.
  if (!position || nmeaField(rmc, 2) === 'V') return
  if (isOfNow(linkDelay)) publishPosition(position, false, momentMs(linkDelay))
  else showAgeOf(linkDelay)
}

function readGsa(gsa: NmeaSentence, now: number): void {
  fix.gsaMs = now
  const pdop = nmeaNumber(gsa, 15)
  fix.vdop = nmeaNumber(gsa, 17)
  if (pdop !== undefined) publishLiveValue('pdop', pdop)
  if (fix.vdop !== undefined) publishLiveValue('vdop', fix.vdop)
}

function readGst(gst: NmeaSentence, now: number): void {
  fix.accuracy = { hrmsM: gstHorizontalSigma(gst), vrmsM: nmeaNumber(gst, 8), receivedMs: now }
  publishAccuracy(now)
}

/** An accuracy is that of a position: beside none it would pass for a good one. */
function publishAccuracy(now: number): void {
  const hasFix = livePosition.value !== undefined && liveValue('ANY_fix_quality') !== 0
  const isOld = fix.accuracy !== undefined && now - fix.accuracy.receivedMs > QUALITY_MS
  const { hrmsM = '', vrmsM = '' } = (hasFix && !isOld && fix.accuracy) || {}
  publishLiveValue('ANY_hrms_m', hrmsM)
  publishLiveValue('ANY_vrms_m', vrmsM)
}

function dropOldDops(now: number): void {
  if (fix.gsaMs === undefined || now - fix.gsaMs <= QUALITY_MS) return
  fix.gsaMs = undefined
  fix.vdop = undefined
  publishLiveValue('pdop', '')
  publishLiveValue('vdop', '')
}

function readGsv(gsv: NmeaSentence, now: number): void {
  const constellation = constellationFromTalkerId(nmeaTalkerId(gsv))
  if (gsvMessageNumber(gsv) === 1) {
    fix.inView.set(constellation, gsvSatellitesInView(gsv))
    publishLiveValue(
      'ANY_sats_in_view',
      [...fix.inView.values()].reduce((total, count) => total + count, 0),
    )
  }
  const lastSignals = fix.tracked.get(constellation) ?? new Map<number, number>()
  fix.tracked.set(constellation, lastSignals)
  for (const { number, snr = 0 } of gsvSatellites(gsv)) if (snr >= 1) lastSignals.set(number, now)
  // Many GSV come together: one look at all satellites does for them.
  const forget = now - fix.trackedCheckMs > 100
  if (forget) fix.trackedCheckMs = now
  let tracked = 0
  for (const satellites of fix.tracked.values()) {
    if (forget)
      for (const [number, seen] of satellites) if (now - seen > TRACKED_MS) satellites.delete(number)
    tracked += satellites.size
  }
  publishLiveValue('ANY_sats_tracked', tracked)
}

function publishGnssTime(timeMs: number | undefined): void {
  if (timeMs === undefined) return
  fix.gnssTimeMs = timeMs
  publishLiveValue('gnss_ts', timeMs)
}

/** From the antenna's phase centre to the mark that the pole stands on. A height that lacks a part stays unknown. */
function reduceToGround(antenna: LatLon, altitudeM: number | undefined) {
  const { geoidSeparationM } = fix
  const tip = tiltSurveyEnabled.value ? freshTiltSolution() : undefined
  if (tip?.latDeg !== undefined && tip.lonDeg !== undefined) {
    return {
      position: { latDeg: tip.latDeg, lonDeg: tip.lonDeg },
      orthometricHeightM: sum(tip.heightM, geoidSeparationM === undefined ? undefined : -geoidSeparationM),
      ellipsoidalHeightM: tip.heightM,
      tiltActive: true,
    }
  }
  const orthometricHeightM = groundAltitude(altitudeM)
  return {
    position: antenna,
    orthometricHeightM,
    ellipsoidalHeightM: sum(orthometricHeightM, geoidSeparationM),
    tiltActive: false,
  }
}

function groundAltitude(altitudeM: number | undefined): number | undefined {
  const heightM = currentAntennaHeight.value
  if (altitudeM === undefined || heightM <= 0) return altitudeM
  const { lowerOffsetMm = 0, upperOffsetMm = 0 } = antennaRecord() ?? {}
  return altitudeM - heightM - (lowerOffsetMm + upperOffsetMm) / 1000
}

function antennaRecord(): AntennaRecord | undefined {
  return (liveValue('device_antenna_mm') as AntennaRecord | '') || undefined
}

/** False for a position that waited on its way, or may have. */
function isOfNow(linkDelay: LinkDelay): boolean {
  return !linkDelay.trial && performance.now() - momentMs(linkDelay) < LIVE_POSITION_MS
}

/** Makes a position the receiver's present one, for drawing; measuring counts epochs. */
export function publishPosition(position: LatLon, tiltActive: boolean, ofMs = performance.now()): void {
  publishLiveValue('tilt_active', tiltActive)
  publishLiveValue('lat', position.latDeg)
  publishLiveValue('lon', position.lonDeg)
  livePosition.value = position
  lastPositionMs = ofMs
  watchAge()
}

function showAgeOf(linkDelay: LinkDelay): void {
  if (livePosition.value) loseLivePosition()
  lastPositionMs = momentMs(linkDelay)
  watchAge()
}

/** Wakes when the last position becomes too old, then every second. */
function watchAge(): void {
  clearTimeout(ageTimer)
  const ageMs = performance.now() - lastPositionMs
  const isOld = ageMs >= LIVE_POSITION_MS
  if (isOld && livePosition.value) loseLivePosition()
  positionAgeS.value = isOld ? Math.floor(ageMs / 1000) : 0
  ageTimer = setTimeout(watchAge, isOld ? 1000 : LIVE_POSITION_MS - ageMs)
}

/** From here on the last position is only history. */
function loseLivePosition(): void {
  livePosition.value = undefined
  clearLiveFixKeys()
  for (const key of ['lat', 'lon', 'alt', 'speed_m_s', 'speed_kmh', 'speed_mph']) {
    publishKnownLiveValue(key, '')
  }
  publishLiveValue('tilt_active', false)
}

function sum(a: number | undefined, b: number | undefined): number | undefined {
  return a === undefined || b === undefined ? undefined : a + b
}
