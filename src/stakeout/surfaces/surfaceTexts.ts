/*
 * Provides the wording and colours for surface heights in English and Persian, and the scale of
 * the cut and fill bar. Text and scale both start from a difference in metres, positive for cut,
 * and a tolerance.
 */
import { type Text, tr } from '../../app/texts.ts'
import { formatDistanceCmOrM } from '../../geodesy/measurements.ts'
import type { HeightReference } from '../../survey/heights.ts'
import { type HeightState, heightState, heightStateTexts } from '../heightState.ts'

export const heightReferenceLabels: Record<HeightReference, Text> = {
  orthometric: tr('Orthometric (MSL)', 'ارتومتریک (سطح دریا)'),
  ellipsoidal: tr('Ellipsoidal', 'بیضوی'),
  local: tr('Local (localization)', 'محلی (محلی‌سازی)'),
}

export const outOfSurface = tr('Out of surface', 'خارج از سطح')

export const stateColors: Record<HeightState, string> = {
  cut: '#D32F2F',
  fill: '#1976D2',
  onDesign: '#388E3C',
}

/** "Cut 12.4 cm", "On design". */
export function cutFillText(cutM: number, toleranceM: number): { en: string; fa: string } {
  const state = heightState(cutM, toleranceM)
  // The word already tells the direction, so the sign is dropped. The isolate marks keep number
  // and unit in order within Persian text.
  const amount = state === 'onDesign' ? '' : ` \u2066${formatDistanceCmOrM(Math.abs(cutM))}\u2069`
  const word = heightStateTexts[state] as { en: string; fa: string }
  return { en: `${word.en}${amount}`, fa: `${word.fa}${amount}` }
}

/** Metres for each half of the cut and fill bar: the smallest step that shows the difference and the tolerance. */
export function cutFillBarScale(cutM: number | undefined, toleranceM: number): number {
  if (cutM === undefined) return 0.5
  // The 15 % leaves room beyond the difference: 0.21 m needs 0.2415, which gives the step 0.25.
  const needed = Math.max(Math.abs(cutM) * 1.15, 3 * toleranceM)
  return [0.1, 0.25, 0.5, 1, 2, 5, 10, 25].find((step) => step >= needed) ?? 50
}

export function formatCutFillScale(metres: number): string {
  return metres < 1 ? `${Math.round(100 * metres)} cm` : `${metres} m`
}
