import { metresPerDegree } from '../../src/geodesy/ellipsoid.ts'
import { wrapNmeaSentence } from '../../src/receiver/protocols/checksums.ts'
import { nmeaDateFields, nmeaPositionFields, nmeaTimeField } from '../../src/receiver/protocols/nmeaFields.ts'
import type { Solution } from './caster/rtkSolution.ts'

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

/** Of latitude, longitude and height, in metres. */
const sigmas: Record<Solution['quality'], string> = {
  1: '1.1,0.9,2.4',
  4: '0.008,0.007,0.015',
  5: '0.15,0.12,0.31',
}

/** One second of standard sentences of a rover, RTK fixed unless told otherwise, each with its line end. */
export function standardEpoch(
  now = new Date(),
  { quality, correctionAgeS }: Solution = { quality: 4, correctionAgeS: 1 },
): string[] {
  const time = nmeaTimeField(now.getTime())
  const { day, month, year } = nmeaDateFields(now.getTime())
  const { latDeg, lonDeg, heightM, geoidM } = placeAt(now)
  const altitude = (heightM - geoidM).toFixed(3)
  const station = correctionAgeS === undefined ? ',' : `${correctionAgeS.toFixed(1)},1234`
  return [
    `GNGGA,${time},${nmeaPositionFields(latDeg, lonDeg)},${quality},12,0.7,${altitude},M,${geoidM},M,${station}`,
    `GNGST,${time},0.02,0.011,0.009,45,${sigmas[quality]}`,
    `GNZDA,${time},${day},${month},${year},,`,
    'GNGSA,M,3,05,12,15,20,25,29,,,,,,,1.3,0.7,1.1,1',
    'GPGSV,2,1,06,05,45,120,44,12,30,060,40,15,60,200,47,20,15,300,36',
    'GPGSV,2,2,06,25,70,010,48,29,22,150,38',
  ].map((body) => `${wrapNmeaSentence(body)}\r\n`)
}
