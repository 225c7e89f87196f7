/*
 * Turns one measured point into ten lines of text. Position, height, rod and duration come from
 * the argument, while fix, DOP, accuracy, age, satellites and time are read from the device state
 * at the moment of the call. A late call therefore pairs an old mean with newer quality values.
 */
import { fixedOrDash } from '../app/numbers.ts'
import { formatPointDate } from '../project/pointRows.ts'
import { fixQualityLook } from '../receiver/link/fixQuality.ts'
import { deviceStateNumber } from '../receiver/link/liveData.ts'
import type { MeanPosition } from './epochMean.ts'

export interface SummarisedPoint {
  name: string
  code: string
  /** None when nothing could be measured. */
  mean: MeanPosition | undefined
  antennaHeightM: number
  /**
   * Divided by 1000 without rounding: 5000 reads 5s, and 5250 reads 5.25s.
   */
  durationMs: number
}

/** A measurement in ten short lines, with the receiver's quality values of now; the same in both languages. */
export function measurementSummary({
  name,
  code,
  mean,
  antennaHeightM,
  durationMs,
}: SummarisedPoint): string {
  const live = (key: string, decimals: number) => fixedOrDash(deviceStateNumber(key), decimals)
  // Tested against undefined below, so a quality of 0 is still looked up and does not become a
  // dash.
  const fixQuality = deviceStateNumber('ANY_fix_quality')
  // A fraction is cut off before formatting, so 1500.9 is passed on as 1500.
  const timeMs = deviceStateNumber('gnss_ts')
  return [
    `Pt: ${name || '—'}  Code: ${code || '—'}`,
    `Fix: ${fixQuality === undefined ? '—' : fixQualityLook(fixQuality).description}`,
    `Lat: ${fixedOrDash(mean?.latDeg, 8)}`,
    `Lon: ${fixedOrDash(mean?.lonDeg, 8)}`,
    `Alt: ${fixedOrDash(mean?.orthometricHeightM, 3)}m  Geoid: ${live('ANY_geoid_sep_m', 3)}m`,
    `Rod: ${antennaHeightM.toFixed(3)}m  Dur: ${durationMs / 1000}s`,
    `PDOP: ${live('pdop', 2)}  HDOP: ${live('hdop', 2)}  VDOP: ${live('vdop', 2)}`,
    `HRMS: ${live('ANY_hrms_m', 3)}m  VRMS: ${live('ANY_vrms_m', 3)}m`,
    `Age: ${live('ANY_dgps_age_s', 1)}s  Use: ${live('n_sats', 0)}  Track: ${live('ANY_sats_tracked', 0)}  View: ${live('ANY_sats_in_view', 0)}`,
    timeMs === undefined ? '—' : formatPointDate(String(Math.trunc(timeMs))),
  ].join('\n')
}
