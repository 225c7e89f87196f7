/*
 * Builds one checksummed GPGGA sentence from a given latitude, longitude, height and time, or
 * gives null when one of the numbers is undefined or the position fails isPosition.
 */
import type { GeodeticPosition } from '../geodesy/coordinates.ts'
import { isPosition } from '../geodesy/coordinates.ts'
import { wrapNmeaSentence } from '../receiver/protocols/checksums.ts'
import { nmeaPositionFields, nmeaTimeField } from '../receiver/protocols/nmeaFields.ts'

/** A GGA for casters that compute for a fixed place; null when it is none. */
export function fixedGgaSentence(
  { latDeg, lonDeg, heightM }: { [K in keyof GeodeticPosition]: number | undefined },
  now: Date,
): string | null {
  if (latDeg === undefined || lonDeg === undefined || heightM === undefined) return null
  if (!isPosition({ latDeg, lonDeg })) return null
  // Keeps only the six digits of hours, minutes and seconds; the fraction is fixed at .00.
  const time = `${nmeaTimeField(now.getTime()).slice(0, 6)}.00`
  const place = nmeaPositionFields(latDeg, lonDeg, 4)
  return wrapNmeaSentence(
    ['GPGGA', time, ...place, 1, '08', '1.0', heightM.toFixed(3), 'M', '0.0', 'M', '', ''].join(','),
  )
}
