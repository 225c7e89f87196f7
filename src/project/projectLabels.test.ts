/*
 * Checks Persian dates, zone suggestions and the reading of photo file names against fixed
 * examples, chosen mostly at the edges.
 */
import { expect, test } from 'vitest'
import { parsePhotoFileName } from './photos.ts'
import { suggestedCoordinateSystem, todayShamsiCompact, utmZoneChoices } from './projectLabels.ts'

// Months count from 0, so 2 is March. The first two days lie on either side of the Persian new
// year: 29/12/1402 is followed by 01/01/1403.
test.each([
  [new Date(2024, 2, 19, 12), '14021229'],
  [new Date(2024, 2, 20, 12), '14030101'],
  [new Date(2025, 8, 23, 12), '14040701'],
])('%s has the Persian date %s', (day, text) => expect(todayShamsiCompact(day)).toBe(text))

test('every position has a zone among the choices', () => {
  const positions = [
    [35.7, 51.4, 'UTM 39N'],
    [-33.9, 18.4, 'UTM 34S'],
    [0, 180, 'UTM 60N'],
    [0, -180, 'UTM 1N'],
  ] as const
  for (const [latDeg, lonDeg, zone] of positions) {
    expect(suggestedCoordinateSystem({ latDeg, lonDeg })).toBe(zone)
    expect(utmZoneChoices).toContain(zone)
  }
})

// Month 13 and day 40 don't exist: the point name is still read, but no time.
test.each([
  ['P12_20240131_235959_2', 'P12', new Date(2024, 0, 31, 23, 59, 59).getTime()],
  ['my_pt_20240101_120000', 'my_pt', new Date(2024, 0, 1, 12).getTime()],
  ['P12_20241340_101010', 'P12', undefined],
  ['IMG 1', '', undefined],
])('the photo %s shows the point "%s"', (stem, pointName, capturedMs) => {
  expect(parsePhotoFileName(stem)).toEqual({ pointName, ...(capturedMs && { capturedMs }) })
})
