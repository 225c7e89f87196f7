import { metresPerDegree } from '../../src/geodesy/ellipsoid.ts'
import { wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'

/** Where the fake receivers are at home. Heights are above the ellipsoid. */
export const place = { latDeg: 35.6997, lonDeg: 51.3381, heightM: 1170.5, geoidM: -9.5 }

/** Where they stand at a time: somebody carries them round a circle of 5 m, once a minute. */
export function placeAt(now = new Date()): typeof place {
  const angle = (now.getTime() / 60_000) * 2 * Math.PI
  const { northM, eastM } = metresPerDegree(place.latDeg)
  return {
    ...place,
    latDeg: place.latDeg + (5 * Math.cos(angle)) / northM,
    lonDeg: place.lonDeg + (5 * Math.sin(angle)) / eastM,
  }
}

const two = (value: number) => String(value).padStart(2, '0')

/** UTC as sentences write it. */
export function utcFields(now = new Date()): { time: string; day: string; month: string; year: string } {
  return {
    time: `${two(now.getUTCHours())}${two(now.getUTCMinutes())}${two(now.getUTCSeconds())}.00`,
    day: two(now.getUTCDate()),
    month: two(now.getUTCMonth() + 1),
    year: String(now.getUTCFullYear()),
  }
}

/** Degrees as sentences write them: degrees and minutes in one number, then the hemisphere. */
export function nmeaAngle(degrees: number, positive: string, negative: string, wholeDigits: number): string {
  const magnitude = Math.abs(degrees)
  const minutes = ((magnitude % 1) * 60).toFixed(7).padStart(10, '0')
  return `${String(Math.trunc(magnitude)).padStart(wholeDigits, '0')}${minutes},${degrees < 0 ? negative : positive}`
}

/** One second of standard sentences of a rover with an RTK fixed position, each with its line end. */
export function standardEpoch(now = new Date()): string[] {
  const { time, day, month, year } = utcFields(now)
  const { latDeg, lonDeg, heightM, geoidM } = placeAt(now)
  const lat = nmeaAngle(latDeg, 'N', 'S', 2)
  const lon = nmeaAngle(lonDeg, 'E', 'W', 3)
  const altitude = (heightM - geoidM).toFixed(3)
  return [
    `GNGGA,${time},${lat},${lon},4,12,0.7,${altitude},M,${geoidM},M,1.0,1234`,
    `GNGST,${time},0.02,0.011,0.009,45,0.008,0.007,0.015`,
    `GNZDA,${time},${day},${month},${year},,`,
    'GNGSA,M,3,05,12,15,20,25,29,,,,,,,1.3,0.7,1.1,1',
    'GPGSV,2,1,06,05,45,120,44,12,30,060,40,15,60,200,47,20,15,300,36',
    'GPGSV,2,2,06,25,70,010,48,29,22,150,38',
  ].map((body) => `${wrapNmeaSentence(body)}\r\n`)
}
