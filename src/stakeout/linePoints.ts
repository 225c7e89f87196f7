import type { SurveyPointListEntry } from '../project/pointStore.ts'

/** The ends of a line that is being chosen. */
export interface LineEnds {
  start?: SurveyPointListEntry
  end?: SurveyPointListEntry
}

/** A tap chooses the start, then the end; a tap on a chosen point frees it. An end without a start becomes one. */
export function toggleLinePointSelection({ start, end }: LineEnds, point: SurveyPointListEntry): LineEnds {
  if (start === point) return { end }
  if (end === point) return start ? { start } : { start: point }
  if (!start) return { start: point, end }
  return { start, end: end ?? point }
}
