/** How many of four bars a signal level fills; at least one. */
export function signalBarCount(levelDbm: number): number {
  return 1 + [-80, -70, -60].filter((level) => levelDbm >= level).length
}
