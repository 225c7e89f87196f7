const DAY_MS = 86_400_000

/** From one time of day to another, whichever way over midnight is shorter: negative for a step back. */
export function timeOfDayStepMs(fromMs: number, toMs: number): number {
  const stepMs = toMs - fromMs
  return stepMs - Math.round(stepMs / DAY_MS) * DAY_MS
}
