import { metresPerDegree } from '../../src/geodesy/ellipsoid.ts'
import { wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { nmeaDateFields, nmeaPositionFields, nmeaTimeField } from '../../src/receiver/protocols/nmeaFields.ts'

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

/** One second of standard sentences of a rover with an RTK fixed position, each with its line end. */
export function standardEpoch(now = new Date()): string[] {
  const time = nmeaTimeField(now.getTime())
  const { day, month, year } = nmeaDateFields(now.getTime())
  const { latDeg, lonDeg, heightM, geoidM } = placeAt(now)
  const altitude = (heightM - geoidM).toFixed(3)
  return [
    `GNGGA,${time},${nmeaPositionFields(latDeg, lonDeg)},4,12,0.7,${altitude},M,${geoidM},M,1.0,1234`,
    `GNGST,${time},0.02,0.011,0.009,45,0.008,0.007,0.015`,
    `GNZDA,${time},${day},${month},${year},,`,
    'GNGSA,M,3,05,12,15,20,25,29,,,,,,,1.3,0.7,1.1,1',
    'GPGSV,2,1,06,05,45,120,44,12,30,060,40,15,60,200,47,20,15,300,36',
    'GPGSV,2,2,06,25,70,010,48,29,22,150,38',
  ].map((body) => `${wrapNmeaSentence(body)}\r\n`)
}
