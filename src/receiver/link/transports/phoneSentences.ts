/*
 * Formats one position as two NMEA lines that share the same time and place fields, each wrapped
 * by `wrapNmeaSentence`. What the position does not know becomes an empty field.
 */
import type { DevicePosition } from '../../../platform/geolocation.ts'
import { wrapNmeaSentence } from '../../protocols/checksums.ts'
import {
  METRES_PER_SECOND_IN_KNOT,
  nmeaDateFields,
  nmeaPositionFields,
  nmeaTimeField,
} from '../../protocols/nmeaFields.ts'

/** GGA and RMC of a position. `geoidM` is the geoid's height above the ellipsoid there. */
export function phoneSentences(position: DevicePosition, geoidM: number): string[] {
  const { timeMs, latDeg, lonDeg, heightM, speedMS, courseDeg } = position
  const time = nmeaTimeField(timeMs)
  const { day, month, year } = nmeaDateFields(timeMs)
  const place = nmeaPositionFields(latDeg, lonDeg)
  // The geoid's height is taken off the ellipsoidal one: 1180 with a geoid of 2.5 gives 1177.500.
  // The test for undefined keeps a height of 0 as a real value.
  const altitude = heightM === undefined ? '' : (heightM - geoidM).toFixed(3)
  const speed = speedMS === undefined ? '' : (speedMS / METRES_PER_SECOND_IN_KNOT).toFixed(3)
  return [
    ['GPGGA', time, ...place, 1, '', '', altitude, 'M', geoidM.toFixed(3), 'M', '', ''],
    [
      'GPRMC',
      time,
      'A',
      ...place,
      speed,
      courseDeg?.toFixed(2) ?? '',
      day + month + year.slice(2),
      '',
      '',
      'A',
    ],
  ].map((fields) => wrapNmeaSentence(fields.join(',')))
}
