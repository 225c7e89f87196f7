import { real, settingGet, settingSet } from '../app/settings.ts'
import { ValueHolder } from '../app/valueHolder.ts'

/** What "forward" is measured against while one walks to a point. */
export const stakeoutReferences = ['E-Compass', 'GNSS Course', 'Last Point'] as const
export type StakeoutReference = (typeof stakeoutReferences)[number]

export interface StakeoutPreferences {
  navPromptForward: boolean
  reference: StakeoutReference
  /** From here on sounds guide to the point. */
  remindRangeM: number
  toleranceM: number
  correctNorthAzimuth: boolean
  closeCompass: boolean
  displayAllLines: boolean
}

export const defaultStakeoutPreferences: StakeoutPreferences = {
  navPromptForward: false,
  reference: 'E-Compass',
  remindRangeM: 5,
  toleranceM: 0.05,
  correctNorthAzimuth: false,
  closeCompass: false,
  displayAllLines: true,
}

/** How the stakeout screens guide; they follow it. */
export const stakeoutPreferences = new ValueHolder(defaultStakeoutPreferences)

/** Takes the stored preferences into force; what is not stored keeps its value. */
export function restoreStakeoutPreferences(): void {
  const current = stakeoutPreferences.value
  const flag = (key: string, fallback: boolean) => settingGet(`stakeout_${key}`, 'flag') ?? fallback
  const reference = settingGet('stakeout_reference', 'text')
  stakeoutPreferences.value = {
    navPromptForward: flag('nav_prompt_forward', current.navPromptForward),
    reference: stakeoutReferences.find((name) => name === reference) ?? current.reference,
    remindRangeM: settingGet('stakeout_remind_range', 'real') ?? current.remindRangeM,
    toleranceM: settingGet('stakeout_tolerance', 'real') ?? current.toleranceM,
    correctNorthAzimuth: flag('correct_north_azimuth', current.correctNorthAzimuth),
    closeCompass: flag('close_compass', current.closeCompass),
    displayAllLines: flag('display_all_lines', current.displayAllLines),
  }
}

/** Changes some preferences, on open screens at once. */
export function changeStakeoutPreferences(changes: Partial<StakeoutPreferences>): void {
  const next = { ...stakeoutPreferences.value, ...changes }
  stakeoutPreferences.value = next
  const stored = {
    nav_prompt_forward: next.navPromptForward,
    reference: next.reference,
    remind_range: real(next.remindRangeM),
    tolerance: real(next.toleranceM),
    correct_north_azimuth: next.correctNorthAzimuth,
    close_compass: next.closeCompass,
    display_all_lines: next.displayAllLines,
  }
  for (const [key, value] of Object.entries(stored)) void settingSet(`stakeout_${key}`, value)
}
