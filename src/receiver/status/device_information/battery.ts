/** Percent of `device_battery_pct`; undefined when it is no whole number. */
export function batteryLevel(value: unknown): number | undefined {
  const text = String(value).trim()
  return /^[+-]?\d{1,9}$/.test(text) ? Number(text) : undefined
}

export function batteryLevelColor(percent: number): string {
  if (percent < 20) return '#C62828'
  return percent < 50 ? '#E65100' : '#2E7D32'
}

/** How many of six bars the battery's icon shows. */
export function batteryBars(percent: number): number {
  return [20, 35, 50, 65, 80, 95].filter((from) => percent >= from).length
}
