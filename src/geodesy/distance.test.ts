/*
 * Compares distances, bearings, areas and earth-centred coordinates with reference values from
 * PROJ or with figures laid out in a local plane, where the true size is known beforehand. The
 * plane turns metres into latitude and longitude, which the functions under test must turn back
 * into the same metres. The unit formatting of lengths and areas is checked at its limits.
 */
import { expect, test } from 'vitest'
import type { GridPosition } from './coordinates.ts'
import { distanceMeters, initialBearingDegrees } from './distance.ts'
import { ecefToGeodeticWgs84, geodeticToEcef } from './ecef.ts'
import { localPlane } from './localPlane.ts'
import {
  formatAreaWithUnit,
  formatDistanceCmOrM,
  formatDistanceWithUnit,
  polygonAreaSquareMeters,
} from './measurements.ts'

// Made with PROJ 9.1: geod -I +ellps=WGS84 -f %.9f -F %.6f
test.each([
  [35.7, 51.4, 35.7317, 51.439, 4982.414514, 45.083929391],
  [0, 51, 0, 52, 111319.490793, 90],
  [60, 0, 60, 0.002, 111.600003, 89.999133975],
  [35.7, 179.999, 35.7, -179.999, 181.007877, 89.999416459],
  [-33.9, 18.4, 51.5, -0.1, 9631973.173935, 348.536377604],
  [35.7, 51.4, 35.7, 51.4, 0, 0],
])('from %s, %s to %s, %s', (lat1, lon1, lat2, lon2, metres, bearing) => {
  const [from, to] = [
    { latDeg: lat1, lonDeg: lon1 },
    { latDeg: lat2, lonDeg: lon2 },
  ]
  // Four digits mean within 0.05 mm, even for the case of 9632 km.
  expect(distanceMeters(from, to)).toBeCloseTo(metres, 4)
  expect(initialBearingDegrees(from, to)).toBeCloseTo(bearing, 7)
})

test('what is measured in a local plane has the same length on earth, across the date line, too', () => {
  // At this latitude, 0.0001 degrees are about 9 m, so the step of 100 m east ends beyond the 180
  // degree meridian.
  const origin = { latDeg: -35.7, lonDeg: 179.9999 }
  const plane = localPlane(origin, { eastM: 1000, northM: 2000 })
  for (const [east, north] of [
    [100, 0],
    [0, 100],
    [-3000, 4000],
  ]) {
    const place = plane.toLatLon({ eastM: 1000 + east, northM: 2000 + north })
    // For -3000 and 4000 the length must be 5000 m, within 5 mm.
    expect(distanceMeters(origin, place)).toBeCloseTo(Math.hypot(east, north), 2)
    // Fails by a whole turn of longitude if the plane does not allow for the date line.
    expect(plane.toGrid(place).eastM).toBeCloseTo(1000 + east, 5)
  }
})

test('areas are true wherever the ring begins and whichever way it runs', () => {
  const plane = localPlane({ latDeg: 35.7, lonDeg: 51.4 })
  const corners = (points: [number, number][]) =>
    points.map(([eastM, northM]) => {
      const { latDeg, lonDeg } = plane.toLatLon({ eastM, northM } satisfies GridPosition)
      return [lonDeg, latDeg]
    })
  // A trapezoid 1000 m wide with sides of 1000 m and 500 m: (1000 + 500) / 2 * 1000 = 750000 m².
  // The first corner is repeated to close the ring.
  const ring = corners([
    [0, 0],
    [1000, 0],
    [1000, 1000],
    [0, 500],
    [0, 0],
  ])
  expect(polygonAreaSquareMeters(ring)).toBeCloseTo(750_000, 0)
  // Starts at the third corner, closes there again, and is then reversed.
  expect(polygonAreaSquareMeters([...ring.slice(2), ...ring.slice(1, 3)].reverse())).toBeCloseTo(750_000, 0)
  // Three positions that do not return to the first enclose nothing.
  expect(polygonAreaSquareMeters(ring.slice(0, 3))).toBe(0)
})

test('lengths and areas choose their unit before they are rounded', () => {
  expect([0, 0.5, 0.999, 12.5, 999.999, 1500, 2000].map(formatDistanceWithUnit)).toEqual([
    '0.00 m',
    '0.50 m',
    '1.00 m',
    '12.5 m',
    '1000 m',
    '1.5 km',
    '2 km',
  ])
  // 0.9996 m is below 1 m and stays in centimetres, though it rounds to 100.0; 9.9996 m likewise
  // keeps three decimals.
  expect([0.034, 0.9996, 1.5, 9.9996, 12.3456].map(formatDistanceCmOrM)).toEqual([
    '3.4 cm',
    '100.0 cm',
    '1.500 m',
    '10.000 m',
    '12.35 m',
  ])
  expect([0.25, 12.3, 2_500_000].map(formatAreaWithUnit)).toEqual(['0.25 m²', '12.3 m²', '2.5 km²'])
})

// Made with PROJ 9.1: cs2cs +proj=longlat +datum=WGS84 +to +proj=geocent +datum=WGS84
test('earth-centred coordinates agree with PROJ, both ways', () => {
  const position = { latDeg: 35.7, lonDeg: 51.4, heightM: 1200 }
  const [x, y, z] = geodeticToEcef(position)
  expect([x, y, z].map((value) => value.toFixed(4))).toEqual(['3235731.6995', '4053331.0911', '3701911.1854'])
  const back = ecefToGeodeticWgs84(x, y, z)!
  expect(back.latDeg).toBeCloseTo(35.7, 10)
  expect(back.heightM).toBeCloseTo(1200, 4)
  // On the axis any longitude would fit, and 0 is answered; the z value is the polar radius, so
  // this is the south pole.
  expect(ecefToGeodeticWgs84(0, 0, -6356752.314245179)).toMatchObject({ latDeg: -90, lonDeg: 0 })
  // The centre of the earth has no latitude.
  expect(ecefToGeodeticWgs84(0, 0, 0)).toBeUndefined()
})
