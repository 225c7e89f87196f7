import { numberFromText } from '../../app/numbers.ts'
import { settingGet } from '../../app/settings.ts'

/** How a point is occupied, and when it is good enough. */
export interface OccupationSettings {
  epochsPerSession: number
  sessions: number
  /** Least time between two epochs of a session. */
  intervalSec: number
  /** How long the fix must have been held before a session's first epoch. */
  fixedAgeSec: number
  /** How far an epoch may lie from the mean: north and east each, and in height. */
  planeLimitM: number
  elevLimitM: number
  /** The least part of all epochs that must lie within the limits. */
  qualifyRatePct: number
  /** The mean of the four epochs nearest the middle is taken in place of that of all good ones. */
  nearestFour: boolean
}

/** The settings of control points. */
export function readOccupationSettings(): OccupationSettings {
  return {
    epochsPerSession: wholeSetting('cp_epochs_per_session', 10, 1),
    sessions: wholeSetting('cp_sessions', 2, 1),
    intervalSec: wholeSetting('cp_interval_sec', 2),
    fixedAgeSec: wholeSetting('cp_fixed_age_sec', 15),
    planeLimitM: limitSetting('cp_plane_limit', 0.03),
    elevLimitM: limitSetting('cp_elev_limit', 0.05),
    qualifyRatePct: wholeSetting('cp_qualify_rate', 60, 1),
    nearestFour: settingGet('cp_surpad_nearest_four', 'flag') ?? false,
  }
}

/** One session without waiting, with the limits of control points: for a point that is measured by the way. */
export function readAveragingSettings(): OccupationSettings {
  return {
    ...readOccupationSettings(),
    epochsPerSession: readOccupationEpochs(),
    sessions: 1,
    intervalSec: 0,
    fixedAgeSec: 0,
    nearestFour: false,
  }
}

/** How many epochs make a topo point. */
export function readOccupationEpochs(): number {
  return wholeSetting('ps_occupation_epochs', 1, 1)
}

function wholeSetting(key: string, fallback: number, min = Number.NEGATIVE_INFINITY): number {
  const value = numberFromText(settingGet(key, 'text'))
  return value !== undefined && Number.isInteger(value) && value >= min ? value : fallback
}

function limitSetting(key: string, fallback: number): number {
  const value = numberFromText(settingGet(key, 'text')) ?? 0
  return value > 0 ? value : fallback
}
