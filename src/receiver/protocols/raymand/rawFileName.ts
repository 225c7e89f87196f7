/** Name of a raw data file: four digits of the serial number, year, day of the year and time in UTC. */
export function raymandRawFileName(serialNumber: string, timeMs: number): string {
  const time = new Date(timeMs)
  const serial = serialNumber.replace(/\D/g, '').slice(-4).padStart(4, '0')
  const year = time.getUTCFullYear()
  const day = Math.floor((timeMs - Date.UTC(year, 0, 1)) / 86_400_000) + 1
  const clock = time.toISOString().slice(11, 19).replaceAll(':', '')
  return `${serial}${year}${String(day).padStart(3, '0')}${clock}.bin`
}
