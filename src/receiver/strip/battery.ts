export function clampPercent(value: number): number {
  return Math.min(100, Math.max(0, Math.trunc(value)))
}

export function batteryColor(percent: number | undefined): string {
  if (percent === undefined) return '#9E9E9E'
  if (percent > 15) return '#4CAF50'
  return percent > 5 ? '#FFC107' : '#F44336'
}
