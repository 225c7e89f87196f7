import { settingGet } from '../../app/settings.ts'
import { positiveSetting, wholeSetting } from '../measurementSettings.ts'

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
    epochsPerSession: wholeSetting('cp_epochs_per_session', { min: 1 }),
    sessions: wholeSetting('cp_sessions', { min: 1 }),
    intervalSec: wholeSetting('cp_interval_sec'),
    fixedAgeSec: wholeSetting('cp_fixed_age_sec'),
    planeLimitM: positiveSetting('cp_plane_limit'),
    elevLimitM: positiveSetting('cp_elev_limit'),
    qualifyRatePct: wholeSetting('cp_qualify_rate', { min: 1 }),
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
  return wholeSetting('ps_occupation_epochs', { min: 1, fallback: 1 })
}
