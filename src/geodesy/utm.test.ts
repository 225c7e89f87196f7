/*
 * Checks the reading of zone text, the zone chosen for a position, and the projection against
 * reference coordinates in both directions. The projection cases take their zone from the text
 * parser, so a label it cannot read fails them as well.
 */
import { expect, test } from 'vitest'
import { parseUtmZoneText, projectGridToLatLon, projectLatLonToGrid, utmZoneFromLatLon } from './utm.ts'

// Made with PROJ 9.1: cs2cs -f %.5f +proj=longlat +datum=WGS84 +to +proj=utm +zone=39 +datum=WGS84
test.each([
  ['UTM 39N', 35.7, 51.4, 536187.18947, 3950748.61304],
  ['UTM 39N', 35.6895, 45.2, -25069.64837, 3965045.73742],
  ['UTM 38N', 0.0001, 47.9999, 833967.41405, 11.06827],
  ['UTM 40N', 83.9, 58.5, 517793.80007, 9317161.76908],
  ['UTM 60N', 52.9, 179.999, 701703.67514, 5865358.42337],
  ['UTM 34S', -33.9, 18.4, 259583.22166, 6245888.04544],
  ['UTM 56S', -33.8688, 151.2093, 334368.63365, 6250948.34539],
  ['UTM 60S', -17.7134, 178.065, 612929.75126, 8041202.94304],
  ['UTM 1S', -21.1789, -175.1982, 687057.83258, 7656989.9437],
  ['UTM 19S', -54.8019, -68.303, 544805.09745, 3927029.8847],
])('%s agrees with PROJ to 0.1 mm at %s, %s, both ways', (label, latDeg, lonDeg, eastM, northM) => {
  const zone = parseUtmZoneText(label)!
  const grid = projectLatLonToGrid(zone, { latDeg, lonDeg })
  expect(Math.hypot(grid.eastM - eastM, grid.northM - northM)).toBeLessThan(1e-4)
  // Starts from the reference grid values, not from the grid computed above, so an error that
  // cancels out on a round trip still shows.
  const position = projectGridToLatLon(zone, { eastM, northM })
  // A billionth of a degree is about 0.1 mm on the ground, the same tolerance as for the grid.
  expect(Math.abs(position.latDeg - latDeg)).toBeLessThan(1e-9)
  expect(Math.abs(position.lonDeg - lonDeg)).toBeLessThan(1e-9)
})

test.each([
  ['utm 39 n', 39, false],
  [' 40 S ', 40, true],
  ['utm39s', 39, true],
  ['60', 60, false],
  ['61', undefined, false],
  ['0', undefined, false],
  ['UTM', undefined, false],
  ['UTM 39 X', undefined, false],
  ['Geographic (WGS84)', undefined, false],
])('the zone text "%s"', (text, zone, south) => {
  expect(parseUtmZoneText(text)).toEqual(zone ? { zone, south } : undefined)
})

test.each([
  [35.7, 51.4, 39, false],
  [-33.9, 18.4, 34, true],
  [10, 180, 60, false],
  [10, -180, 1, false],
  [10, 181, 1, false],
  [10, Number.NaN, 1, false],
])('the zone of %s, %s is one of the sixty', (latDeg, lonDeg, zone, south) => {
  // Longitude 180 computes to 61 and is capped at 60; 181 has to wrap to -179 to give 1; NaN falls
  // through to 1.
  expect(utmZoneFromLatLon({ latDeg, lonDeg })).toEqual({ zone, south })
})
