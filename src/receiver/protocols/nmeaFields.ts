/** Fields of standard sentences that the app writes itself. */

/** Sentences tell speeds in knots. */
export const METRES_PER_SECOND_IN_KNOT = 0.514444

/** hhmmss.cc in UTC. */
export function nmeaTimeField(timeMs: number): string {
  return new Date(timeMs).toISOString().split('T')[1].slice(0, 11).replaceAll(':', '')
}

export function nmeaDateFields(timeMs: number): { day: string; month: string; year: string } {
  const [year, month, day] = new Date(timeMs).toISOString().slice(0, 10).split('-')
  return { day, month, year }
}

/** Latitude, N or S, longitude, E or W. */
export function nmeaPositionFields(latDeg: number, lonDeg: number, minuteDecimals = 7): string[] {
  return [
    degreesAndMinutes(latDeg, 2, minuteDecimals),
    latDeg < 0 ? 'S' : 'N',
    degreesAndMinutes(lonDeg, 3, minuteDecimals),
    lonDeg < 0 ? 'W' : 'E',
  ]
}

function degreesAndMinutes(valueDeg: number, degreeDigits: number, decimals: number): string {
  // Rounded before it is split, so that 59.99999999 becomes a new degree and not "60".
  const minute = 10 ** decimals
  const total = Math.round(Math.abs(valueDeg) * 60 * minute)
  const degrees = Math.floor(total / (60 * minute))
  const minutes = (total - degrees * 60 * minute) / minute
  return String(degrees).padStart(degreeDigits, '0') + minutes.toFixed(decimals).padStart(3 + decimals, '0')
}
