const staleColor = '#9E9E9E'
const freshColor = '#43A047'

/** The age of the corrections in the receiver's solution, as text and colour of a badge. */
export function correctionAgeLook(ageS: number | undefined): { text: string; color: string } {
  if (ageS === undefined) return { text: 'Age: —', color: staleColor }
  const shownS = ageS > 0 && ageS < 1 ? 1 : Math.round(ageS)
  const color = ageS <= 7 ? freshColor : ageS <= 30 ? '#FFA000' : '#E53935'
  return { text: `Age: ${shownS}s`, color }
}

/** Green while the base told within 5 s that it sends corrections. A time in the future says nothing. */
export function baseBadgeColor(lastSentMs: number, nowMs: number): string {
  const ageMs = nowMs - lastSentMs
  return lastSentMs !== 0 && ageMs >= 0 && ageMs <= 5000 ? freshColor : staleColor
}
