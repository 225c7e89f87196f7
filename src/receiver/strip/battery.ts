/*
 * Cuts a battery reading to a whole 0 to 100 and picks its colour.
 */
import { clamp } from '../../app/numbers.ts'

export function clampPercent(value: number): number {
  return clamp(Math.trunc(value), 0, 100)
}

/**
 * Both limits belong to the lower colour: 16 is green, 15 amber, 5 red; unknown is grey.
 */
export function batteryColor(percent: number | undefined): string {
  if (percent === undefined) return '#9E9E9E'
  if (percent > 15) return '#4CAF50'
  return percent > 5 ? '#FFC107' : '#F44336'
}
