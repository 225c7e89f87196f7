/** Year, month and day in local time. */
export function datePart(date: Date, separator: string): string {
  const year = String(date.getFullYear()).padStart(4, '0')
  return [year, twoDigits(date.getMonth() + 1), twoDigits(date.getDate())].join(separator)
}

export function clockPart(date: Date, separator: string): string {
  return [date.getHours(), date.getMinutes(), date.getSeconds()].map(twoDigits).join(separator)
}

/** "20240305_090702": local time as file names carry it. */
export function fileTimestampNow(now = new Date()): string {
  return `${datePart(now, '')}_${clockPart(now, '')}`
}

/** "2024-03-05T09:07:02.345" in local time. */
export function localDateTimeText(date: Date): string {
  return new Date(date.getTime() - date.getTimezoneOffset() * 60_000).toISOString().slice(0, -1)
}

/** "01:02:05"; the hours may have more digits. Less than nothing is nothing. */
export function formatElapsedHms(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds))
  return [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60].map(twoDigits).join(':')
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
