import { wrapNmeaSentence } from '../src/receiver/protocols/checksums.ts'

/** What a receiver on one mark sends for a second of the day: 1180 m above the geoid, 1170.5 m above the ellipsoid. */
export function epochSentences(second: number, fixQuality = 4): string[] {
  const clock = new Date(second * 1000).toISOString()
  const time = `${clock.slice(11, 19).replaceAll(':', '')}.00`
  const place = fixQuality === 0 ? ',,,' : '3541.98200,N,05120.28600,E'
  return [
    `GNGST,${time},,,,,0.008,0.006,0.020`,
    'GNGSA,A,3,01,02,03,04,05,06,07,08,09,10,11,12,1.4,0.7,1.2',
    `GNGGA,${time},${place},${fixQuality},18,0.7,1180.000,M,-9.500,M,1.0,0001`,
  ].map(wrapNmeaSentence)
}
