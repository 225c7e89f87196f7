import { numberFromText } from '../app/numbers.ts'
import { settingGet } from '../app/settings.ts'

/** What measuring is tuned by beside the tolerances, with the first values. */
const defaults = {
  ps_duration_sec: '5',
  ps_duration_sec_ppk: '5',
  ps_occupation_epochs: '5',
  cp_epochs_per_session: '10',
  cp_sessions: '2',
  cp_interval_sec: '2',
  cp_fixed_age_sec: '15',
  cp_plane_limit: '0.03',
  cp_elev_limit: '0.05',
  cp_qualify_rate: '60',
  ps_auto_trigger: 'time',
  ps_auto_step: '5',
}
export type MeasurementSetting = keyof typeof defaults

export const measurementDefaults: [key: string, value: string][] = Object.entries(defaults)

export function measurementDefault(key: MeasurementSetting): string {
  return defaults[key]
}

/** A whole number of at least `min`; the fallback where the setting holds anything else. */
export function wholeSetting(
  key: MeasurementSetting,
  { min = Number.NEGATIVE_INFINITY, fallback = Number(defaults[key]) } = {},
): number {
  const value = numberFromText(settingGet(key, 'text'))
  return value !== undefined && Number.isInteger(value) && value >= min ? value : fallback
}

/** A number above 0; the fallback where the setting holds anything else. */
export function positiveSetting(key: MeasurementSetting, fallback = Number(defaults[key])): number {
  const value = numberFromText(settingGet(key, 'text')) ?? 0
  return value > 0 ? value : fallback
}
