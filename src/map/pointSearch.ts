import type { SurveyPointListEntry } from '../project/pointStore.ts'

/** The points whose name, or one of the other fields, contains the text in any case; all for an empty one. */
export function searchPoints(
  points: readonly SurveyPointListEntry[],
  text: string,
  fields: readonly ('name' | 'code')[] = ['name'],
): readonly SurveyPointListEntry[] {
  const wanted = text.trim().toLowerCase()
  if (wanted === '') return points
  return points.filter((point) => fields.some((field) => point[field].toLowerCase().includes(wanted)))
}

/** "35.70000000, 51.40000000" */
export function placeText({ latDeg, lonDeg }: { latDeg: number; lonDeg: number }): string {
  return `${latDeg.toFixed(8)}, ${lonDeg.toFixed(8)}`
}
