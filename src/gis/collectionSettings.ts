import { numberFromText } from '../app/numbers.ts'
import { settingGet } from '../app/settings.ts'

/** How many epochs make a vertex. */
export function readGisAverageCount(): number {
  const count = numberFromText(settingGet('gis_average_count', 'text'))
  return count !== undefined && Number.isInteger(count) && count >= 1 ? count : 1
}

/** The least time between two of them, in seconds; 0 takes every one. */
export function readGisCollectInterval(): number {
  return Math.max(0, numberFromText(settingGet('gis_collect_interval_s', 'text')) ?? 0)
}

/** Nothing outside the tolerances may be recorded. */
export function readGisHardBlock(): boolean {
  return settingGet('gis_hard_block', 'flag') ?? false
}

/** Each vertex becomes a point of the project too. */
export function readGisSaveToPoints(): boolean {
  return settingGet('gis_save_to_points', 'flag') ?? false
}

/** The form opens when a feature is finished. */
export function readGisPromptAttributes(): boolean {
  return settingGet('gis_prompt_attributes', 'flag') ?? true
}
