/*
 * Computes the state of a simulated GNSS rover for a moment of a session and writes it into the
 * registers that the demo receiver answers from. `simulateEpoch` is pure: solution, position, sky
 * and quality follow from the elapsed time. `updateSimulatedRegisters` then turns such an epoch
 * into register texts and moves on what lasts between epochs, namely byte counters and the start
 * times of recording and tilt, all held in the receiver state. It is meant to be called with
 * epochs in order of time, as those start times are compared with the time of later epochs.
 */
import { clamp } from '../../../app/numbers.ts'
import { degrees, radians } from '../../../geodesy/coordinates.ts'
import type { GnssTalker } from '../../protocols/records.ts'
import { type SimulatedReceiverState, startPoint, systemMode, undulationM } from './receiverState.ts'

/**
 * A rover that walks a small circle. Nothing is random: the same second of a session always looks the same, so that
 * a run can be repeated. The factors between metres and degrees are the simulator's own.
 */
const trackRadiusM = 12
const speedMps = 0.45
/**
 * Radians per second: 0.45 / 12 = 0.0375, so one lap takes about 168 s.
 */
const angularSpeed = speedMps / trackRadiusM
const noiseM = 0.004
/**
 * Holds for latitude as it stands; for longitude the result must still be divided by the cosine of
 * the latitude.
 */
export const degreesPerMetre = 1 / 111_320

/** In the order in which a solution ripens. */
export type DemoSolution = 'none' | 'single' | 'float' | 'fixed'

/**
 * `noiseFactor` multiplies `noiseM`: a single solution scatters by up to 300 · 0.004 = 1.2 m, a
 * float one by 0.16 m, a fixed one by 4 mm. `hrmsSpread` is the share by which the reported error
 * varies around `hrmsM`.
 */
const solutionTraits: Record<DemoSolution, { noiseFactor: number; hrmsM: number; hrmsSpread: number }> = {
  none: { noiseFactor: 0, hrmsM: 0, hrmsSpread: 0 },
  single: { noiseFactor: 300, hrmsM: 1.42, hrmsSpread: 0.45 },
  float: { noiseFactor: 40, hrmsM: 0.186, hrmsSpread: 0.3 },
  fixed: { noiseFactor: 1, hrmsM: 0.008, hrmsSpread: 0.22 },
}

export interface SimulatedSatellite {
  talker: GnssTalker
  prn: number
  elevationDeg: number
  azimuthDeg: number
  /** In dB-Hz; 0: not tracked. */
  snr: number
}

export interface SimulatedEpoch {
  /** Since positioning began. */
  elapsedMs: number
  /** Unix milliseconds. */
  timeMs: number
  solution: DemoSolution
  latDeg: number
  lonDeg: number
  /** Above mean sea level. */
  heightM: number
  satellites: SimulatedSatellite[]
  pdop: number
  hdop: number
  vdop: number
  courseDeg: number
  speedMps: number
  hrmsM: number
  vrmsM: number
}

/** The sky when positioning begins. */
const satellitesAtStart: [
  talker: GnssTalker,
  prn: number,
  elevationDeg: number,
  azimuthDeg: number,
  snr: number,
][] = [
  ['GP', 2, 41, 84, 46],
  ['GP', 5, 63, 121, 50],
  ['GP', 6, 17, 308, 39],
  ['GP', 11, 29, 199, 43],
  ['GP', 12, 74, 46, 51],
  ['GP', 20, 8, 344, 0],
  ['GP', 25, 52, 265, 47],
  ['GP', 29, 34, 158, 44],
  ['GL', 66, 55, 31, 45],
  ['GL', 67, 38, 97, 42],
  ['GL', 74, 22, 226, 40],
  ['GL', 75, 61, 291, 47],
  ['GL', 81, 6, 142, 0],
  ['GA', 3, 48, 176, 48],
  ['GA', 7, 70, 300, 51],
  ['GA', 13, 26, 58, 41],
  ['GA', 21, 55, 221, 49],
  ['GA', 30, 14, 112, 37],
  ['GB', 14, 44, 133, 45],
  ['GB', 16, 67, 210, 50],
  ['GB', 22, 33, 55, 43],
  ['GB', 27, 19, 279, 38],
  ['GB', 36, 58, 18, 48],
  ['GB', 43, 7, 256, 0],
]

/**
 * Only `elapsedMs` shapes the epoch; `nowMs` is merely passed on as its time.
 */
export function simulateEpoch(elapsedMs: number, nowMs: number): SimulatedEpoch {
  const t = elapsedMs / 1000
  const solution = demoSolutionAt(t)
  const traits = solutionTraits[solution]
  const noise = noiseM * traits.noiseFactor
  const angle = angularSpeed * t
  // The radius is taken off so that the walk begins at the start point itself: the circle's centre
  // lies 12 m south of it, and the first step leads east.
  const northM = trackRadiusM * Math.cos(angle) - trackRadiusM + symmetricNoise(t, 27.4558, 156.466) * noise
  const eastM = trackRadiusM * Math.sin(angle) + symmetricNoise(t, 20.2228, 78.233) * noise
  const satellites = simulateSatellites(t)
  const usedCount = solution === 'none' ? 0 : satellites.filter(isTracked).length
  // More satellites give a lower value: 20 of them give 14 / 20 + 0.8 = 1.5 before the variation
  // of at most 9 per cent. Without a satellite in use, 99.9 also avoids the division by zero.
  const dop =
    usedCount === 0
      ? 99.9
      : (14 / usedCount + 0.8) * (1 + 0.06 * symmetricNoise(t, 63.6208, 547.631) + 0.03 * Math.sin(t / 23))
  const { hrmsM: level, hrmsSpread: spread } = traits
  // The lower limit keeps the error above zero for any solution, should a spread be raised. With
  // the largest spread here, 0.45, the factor goes down to about 1 - 0.45 - 0.18 = 0.37.
  const hrmsM = Math.max(
    0.25 * level,
    level * (1 + spread * symmetricNoise(t, 41.9218, 312.932) + 0.4 * spread * Math.sin(t / 13)),
  )
  // The course is the direction of the circle's derivative, east part first as `atan2` is to count
  // clockwise from north. At the start that is `atan2(1, -0)`, 90 degrees; adding 360 before the
  // remainder brings negative angles into 0 to 360.
  return {
    elapsedMs,
    timeMs: nowMs,
    solution,
    latDeg: startPoint.latDeg + northM * degreesPerMetre,
    lonDeg: startPoint.lonDeg + (eastM * degreesPerMetre) / Math.cos(radians(startPoint.latDeg)),
    heightM: startPoint.heightM + symmetricNoise(t, 34.6888, 234.699) * noise * 1.8,
    satellites,
    pdop: roundToHundredths(dop),
    hdop: roundToHundredths(0.55 * dop),
    vdop: roundToHundredths(0.82 * dop),
    courseDeg: (degrees(Math.atan2(Math.cos(angle), -Math.sin(angle))) + 360) % 360,
    speedMps: solution === 'none' ? 0 : speedMps,
    hrmsM,
    vrmsM: hrmsM * (1.6 + 0.25 * symmetricNoise(t, 49.1548, 391.165)),
  }
}

/**
 * A limit belongs to the later solution: at exactly 3 s it is already single, at 14 s already
 * fixed.
 */
function demoSolutionAt(t: number): DemoSolution {
  if (t < 3) return 'none'
  if (t < 8) return 'single'
  return t < 14 ? 'float' : 'fixed'
}

/** Looks random from second to second, and is the same in every run: -1 to 1. */
function symmetricNoise(t: number, factor: number, offset: number): number {
  // Keeps the fraction of a strongly magnified sine. `Math.floor` makes it 0 to below 1 for
  // negative values too, which is then stretched to -1 to below 1. Callers pass different factors
  // and offsets so that their noises don't move together.
  const value = Math.sin(factor * t + offset) * 43758.5453
  return 2 * (value - Math.floor(value)) - 1
}

function roundToHundredths(value: number): number {
  return Math.round(100 * value) / 100
}

function simulateSatellites(t: number): SimulatedSatellite[] {
  return satellitesAtStart.map(([talker, prn, startElevationDeg, startAzimuthDeg, startSnr]) => {
    // The number of the satellite shifts the phase, so they don't rise and sink together, and even
    // at 0 s the elevation differs from the table: 8 + 6 · sin(20) gives 13 degrees for number 20.
    const elevationDeg = clamp(Math.round(startElevationDeg + 6 * Math.sin(t / 90 + prn)), 0, 90)
    // One dB-Hz for every full 3 degrees above or below the table's elevation; the clamp below
    // lifts a satellite listed with 0 to 20 once it is high enough.
    const snr = startSnr + Math.trunc((elevationDeg - startElevationDeg) / 3)
    return {
      talker,
      prn,
      elevationDeg,
      azimuthDeg: Math.round((startAzimuthDeg + 0.05 * t) % 360),
      snr: elevationDeg <= 9 ? 0 : clamp(snr, 20, 54),
    }
  })
}

/** High and strong enough to be used in a solution. */
export function isTracked(satellite: SimulatedSatellite): boolean {
  // Elevations are whole degrees here, so 10 is the first one above the limit of 9 up to which
  // `simulateSatellites` sets the strength to 0.
  return satellite.elevationDeg >= 10 && satellite.snr >= 1
}

/** Brings what the receiver answers up to the epoch. */
export function updateSimulatedRegisters(
  receiver: SimulatedReceiverState,
  epoch: SimulatedEpoch,
  batteryLevel: number,
): void {
  const { registers } = receiver
  const { solution, satellites, timeMs } = epoch
  const tracked = satellites.filter(isTracked)
  const trackedOf = (talker: GnssTalker) =>
    String(tracked.filter((satellite) => satellite.talker === talker).length)
  // The ISO text is in UTC and falls into date, time and the milliseconds, which are dropped: 0
  // gives 1970-01-01 and 00:00:00.
  const [date, time] = new Date(timeMs).toISOString().split(/[T.]/)
  const values: Record<string, string> = {
    'GPS.POSITION.LAT': epoch.latDeg.toFixed(9),
    'GPS.POSITION.LON': epoch.lonDeg.toFixed(9),
    'GPS.POSITION.HEIGHT': (epoch.heightM + undulationM).toFixed(3),
    'GPS.POSITION.UNDULATION': undulationM.toFixed(3),
    'GPS.DOP.PDOP': epoch.pdop.toFixed(3),
    'GPS.DOP.HDOP': epoch.hdop.toFixed(3),
    'GPS.DOP.VDOP': epoch.vdop.toFixed(3),
    'GPS.RMS.HRMS': epoch.hrmsM.toFixed(3),
    'GPS.RMS.VRMS': epoch.vrmsM.toFixed(3),
    'GPS.TIME.GPSTIME': time,
    'GPS.TIME.GPSDATE': date,
    'GPS.TIME.UTCDATE': date,
    'GPS.SATELITES.ALL': String(tracked.length),
    'GPS.SATELITES.GPS': trackedOf('GP'),
    'GPS.SATELITES.GLONASS': trackedOf('GL'),
    'GPS.SATELITES.GALILEO': trackedOf('GA'),
    'GPS.SATELITES.BEIDOU': trackedOf('GB'),
    'DEVICE.POWER_LEVEL': String(batteryLevel),
    'DEVICE.RTK.STATUS': simulatedRtkStatusCode(receiver, solution),
  }
  // Without corrections these registers aren't touched and keep their last values. The counter
  // grows with each call, not with time, by 180 to 219 bytes: an epoch at 20 s adds 200.
  if (usesCorrections(solution)) {
    receiver.rxBytes += 180 + (Math.floor(epoch.elapsedMs / 1000) % 40)
    values['GPS.REFSTATION.AGE'] = '1'
    values['GPS.REFSTATION.ID'] = '9999'
    values['GPS.REFSTATION.DIFF_TYPE'] = 'RTCM32'
    values['DEVICE.RTK.RXDATA'] = String(receiver.rxBytes)
  }
  if (receiver.baseStartMs !== undefined) {
    // Worked out anew from the start of the base, so a second call for the same epoch doesn't
    // count twice: 2500 ms give 925 bytes.
    receiver.txBytes = Math.trunc(((timeMs - receiver.baseStartMs) * 370) / 1000)
    values['DEVICE.RTK.TXDATA'] = String(receiver.txBytes)
  }
  for (const [key, value] of Object.entries(values)) registers.set(key, value)
  updateRecordStatus(receiver, solution, timeMs)
  updateTiltReadySince(receiver, solution, timeMs)
}

export function usesCorrections(solution: DemoSolution): boolean {
  return solution === 'float' || solution === 'fixed'
}

/** One per cent less every 3 minutes, down to 12. */
export function simulatedBatteryLevel(elapsedMs: number): number {
  return Math.max(12, 100 - Math.trunc(elapsedMs / 180_000))
}

function simulatedRtkStatusCode(receiver: SimulatedReceiverState, solution: DemoSolution): string {
  // Base mode comes first: its status depends on whether the base was started, whatever the
  // solution is.
  if (systemMode(receiver) === 'BASE') return receiver.baseStartMs === undefined ? '0601' : '0602'
  return { none: '0600', single: '0604', float: '0604', fixed: '0605' }[solution]
}

function updateRecordStatus(receiver: SimulatedReceiverState, solution: DemoSolution, nowMs: number): void {
  const wanted = receiver.registers.get('DEVICE.RTK.RECORD_RAW')?.toUpperCase() === 'YES'
  let status = '0501'
  if (wanted && solution !== 'none') {
    // Set by the first epoch that can record and kept by the next ones. Losing the solution or the
    // wish clears it, so the 3 s begin again.
    receiver.rawRecordStartMs ??= nowMs
    status = nowMs - receiver.rawRecordStartMs < 3000 ? '0503' : '0502'
  } else {
    receiver.rawRecordStartMs = undefined
  }
  receiver.registers.set('DEVICE.RECORD.STATUS', status)
}

function updateTiltReadySince(receiver: SimulatedReceiverState, solution: DemoSolution, nowMs: number): void {
  // The same pattern as for recording: one epoch without a fixed solution, or with an antenna
  // height of 0, makes the wait in `isTiltAligned` start over.
  if (solution === 'fixed' && receiver.antennaHeightM > 0) receiver.tiltReadySinceMs ??= nowMs
  else receiver.tiltReadySinceMs = undefined
}

/** The tilt filter needs 6 s of a fixed solution until its attitude is good. */
export function isTiltAligned(receiver: SimulatedReceiverState, nowMs: number): boolean {
  return receiver.tiltReadySinceMs !== undefined && nowMs - receiver.tiltReadySinceMs >= 6000
}
