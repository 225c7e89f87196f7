/*
 * Checks the sentence reader and the field readers built on it. Most cases wrap a body with a
 * correct checksum first, so that a refusal comes from the content and not from the sum.
 */
import { expect, test } from 'vitest'
import { wrapNmeaSentence } from './checksums.ts'
import {
  ggaLatLon,
  gsvSatellites,
  gsvSignalId,
  type NmeaSentence,
  nmeaNumber,
  parseNmeaSentence,
  parseNmeaUtcTime,
  rmcDateTime,
} from './nmea.ts'

function sentence(body: string): NmeaSentence {
  return parseNmeaSentence(wrapNmeaSentence(body))!
}

const gga = '$GNGGA,123519,4807.038,N,01131.000,E,4,08,0.9,545.4,M,46.9,M,,*5C'

test('only undamaged standard sentences are read', () => {
  expect(parseNmeaSentence(gga)?.kind).toBe('GGA')
  // Each line breaks one rule: the first four the checksum, the others a leading "P", a "Q" for a
  // query, too few fields, an incomplete satellite group, and a kind that is merely an inherited
  // property name.
  const others = [
    gga.toLowerCase().replace('$gngga', '$GNGGA'),
    gga.replace('*5C', '*5c'),
    gga.replace('*5C', ''),
    gga.replace('545.4', '545.5'),
    wrapNmeaSentence('PSIC,GGA,123519,4807.038,N,01131.000,E,4,08,0.9,545.4,M,46.9,M,,'),
    wrapNmeaSentence('GPECQ,GGA'),
    wrapNmeaSentence('GNGGA,123519,4807.038,N'),
    wrapNmeaSentence('GPGSV,1,1,01,12,45,120'),
    wrapNmeaSentence('GPtoString,1'),
  ]
  for (const line of others) expect(parseNmeaSentence(line), line).toBeUndefined()
})

test.each([
  ['4807.038,N,01131.000,E', { latDeg: 48.1173, lonDeg: 11.516667 }],
  ['4807.038,S,01131.000,W', { latDeg: -48.1173, lonDeg: -11.516667 }],
  ['807.038,N,01131.000,E', undefined],
  ['4807.038,N,1131.000,E', undefined],
  ['4807.038,,01131.000,E', undefined],
  ['9907.038,N,01131.000,E', undefined],
  ['4807,N,01131,E', undefined],
])('position %s', (fields, expected) => {
  const position = ggaLatLon(sentence(`GNGGA,123519,${fields},4,08,0.9,545.4,M,46.9,M,,`))
  if (!expected) return expect(position).toBeUndefined()
  expect(position?.latDeg).toBeCloseTo(expected.latDeg, 6)
  expect(position?.lonDeg).toBeCloseTo(expected.lonDeg, 6)
})

test('times, dates and numbers that are none stay unknown', () => {
  // 12 h, 35 min and 19.5 s are 43,200,000 + 2,100,000 + 19,500 ms.
  expect(parseNmeaUtcTime('123519.5')).toBe(45_319_500)
  expect(parseNmeaUtcTime('1235')).toBeUndefined()
  const rmc = (date: string) => rmcDateTime(sentence(`GNRMC,000000,A,,,,,,,${date},,`))
  expect(rmc('020594')).toBe(Date.UTC(1994, 4, 2))
  // Two-digit years up to 79 count from 2000, those from 80 on from 1900.
  expect(rmc('020579')).toBe(Date.UTC(2079, 4, 2))
  for (const none of ['02059', '000000', '021394']) expect(rmc(none)).toBeUndefined()
  // Index 7 lies behind the last field and must read as undefined too.
  const numbers = sentence('GNGST,,0x1F,Infinity, ,-0.5,1e3')
  expect([1, 2, 3, 4, 5, 6, 7].map((index) => nmeaNumber(numbers, index))).toEqual([
    undefined,
    undefined,
    undefined,
    undefined,
    -0.5,
    undefined,
    undefined,
  ])
})

test('a signal id behind the satellites is no satellite', () => {
  // 13 fields leave a remainder of 1 after division by 4, so the last one is the signal id; the
  // group that begins with "x" has no number and is skipped.
  const gsv = sentence('GAGSV,1,1,02,12,45,120,,x,1,2,3,7')
  expect(gsvSatellites(gsv)).toEqual([{ number: 12, elevationDeg: 45, azimuthDeg: 120, snr: undefined }])
  expect(gsvSignalId(gsv)).toBe('7')
})
