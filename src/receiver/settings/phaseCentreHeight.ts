import type { AntennaRecord } from '../protocols/records.ts'

/** Up to where a height was measured; slant ones run from the point to the rim of the antenna. */
export type AntennaMeasure = 'phaseCentre' | 'slantToLine' | 'verticalToLine' | 'bottom'

/** Height of the L1 phase centre above the point in metres; undefined when the antenna's dimensions don't allow it. */
export function phaseCentreHeight(
  heightM: number,
  measure: AntennaMeasure,
  { lowerOffsetMm, upperOffsetMm, radiusMm }: AntennaRecord,
): number | undefined {
  switch (measure) {
    case 'phaseCentre':
      return heightM
    case 'verticalToLine':
      return heightM + upperOffsetMm / 1000
    case 'bottom':
      return heightM + (lowerOffsetMm + upperOffsetMm) / 1000
    case 'slantToLine': {
      if (radiusMm === undefined || heightM <= radiusMm / 1000) return undefined
      return Math.sqrt(heightM ** 2 - (radiusMm / 1000) ** 2) + upperOffsetMm / 1000
    }
  }
}
