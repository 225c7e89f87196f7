import { type Text, tr } from '../app/texts.ts'

export type HeightState = 'cut' | 'fill' | 'onDesign'

export const heightStateTexts: Record<HeightState, Text> = {
  cut: tr('Cut', 'خاک‌برداری'),
  fill: tr('Fill', 'خاک‌ریزی'),
  onDesign: tr('On design', 'روی طراحی'),
}

/** What ground minus design means; on design only where a tolerance is given. */
export function heightState(cutM: number, toleranceM?: number): HeightState {
  if (toleranceM !== undefined && Math.abs(cutM) <= toleranceM) return 'onDesign'
  return cutM >= 0 ? 'cut' : 'fill'
}
