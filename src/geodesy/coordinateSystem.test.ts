/*
 * Checks how coordinate system definitions become PROJ texts and how they are read back from
 * stored JSON. Each projection case overrides a few defaults, compares the built text exactly,
 * then projects one fixed place with it and compares the result with PROJ's own. So both the
 * wording and the library's reading of it are covered. The second test feeds incomplete and wrong
 * JSON to the reader.
 */
import { expect, test } from 'vitest'
import {
  buildProjString,
  coordinateSystemDefinitionFromJson,
  defaultCoordinateSystemDefinition,
  type EllipsoidDefinition,
  type ProjectionParameters,
} from './coordinateSystem.ts'
import { makeProjection } from './projection.ts'

/**
 * The base of each case: central meridian 51, false easting 500000, scale 1, on WGS 84. A row
 * names just what differs from it.
 */
const { projection, ellipsoid } = defaultCoordinateSystemDefinition

// Coordinates of 35.7 N, 52.3 E on the same ellipsoid, made with PROJ 9.1 (cs2cs).
test.each<[Partial<ProjectionParameters>, Partial<EllipsoidDefinition>, string, number, number]>([
  [
    {},
    {},
    '+proj=utm +zone=39 +a=6378137.0 +rf=298.257223563 +units=m +no_defs',
    617611.30594,
    3951453.57374,
  ],
  [
    { mode: 'utmSouth', cm: 21 },
    { a: 6378388, rf: 297 },
    '+proj=utm +zone=34 +south +a=6378388.0 +rf=297.0 +units=m +no_defs',
    3372699.27761,
    14437097.39241,
  ],
  [
    { mode: 'transverseMercatorSouth' },
    {},
    '+proj=tmerc +lon_0=51.0 +lat_0=0.0 +k_0=1.0 +x_0=500000.0 +y_0=10000000 +a=6378137.0 +rf=298.257223563 +units=m +no_defs',
    617658.36929,
    13953034.78766,
  ],
  [
    { mode: 'gaussKruger', k: 0.9999, fe: 0, fn: 5 },
    {},
    '+proj=tmerc +lon_0=51.0 +lat_0=0.0 +k_0=0.9999 +x_0=0.0 +y_0=5.0 +a=6378137.0 +rf=298.257223563 +units=m +no_defs',
    117646.60345,
    3952644.48418,
  ],
  [
    { mode: 'lambert1SP', cm: 54, lat0: 32.5, k: 0.9987864078, fe: 1500000, fn: 1166200 },
    {},
    '+proj=lcc +lon_0=54.0 +lat_0=32.5 +lat_1=32.5 +k_0=0.9987864078 +x_0=1500000.0 +y_0=1166200.0 +a=6378137.0 +rf=298.257223563 +units=m +no_defs',
    1346094.73454,
    1522139.10393,
  ],
  [
    { mode: 'lambert2SP', cm: 54, lat0: 24, sp1: 30, sp2: 36, fe: 5000000, fn: 1166200 },
    { a: 6378249.145, rf: 293.465 },
    '+proj=lcc +lon_0=54.0 +lat_0=24.0 +lat_1=30.0 +lat_2=36.0 +x_0=5000000.0 +y_0=1166200.0 +a=6378249.145 +rf=293.465 +units=m +no_defs',
    4846184.77258,
    2466705.69693,
  ],
  [
    { mode: 'mercator', k: 0.9996 },
    {},
    '+proj=merc +lon_0=51.0 +lat_0=0.0 +k_0=0.9996 +x_0=500000.0 +y_0=0.0 +a=6378137.0 +rf=298.257223563 +units=m +no_defs',
    644657.4519,
    4232791.3614,
  ],
  [
    { mode: 'obliqueStereographic', lat0: 32, k: 0.9999 },
    {},
    '+proj=sterea +lon_0=51.0 +lat_0=32.0 +k_0=0.9999 +x_0=500000.0 +y_0=0.0 +a=6378137.0 +rf=298.257223563 +units=m +no_defs',
    617765.86673,
    411248.95298,
  ],
  [
    { mode: 'cassiniSoldner', lat0: 35 },
    { a: 6371000, rf: Number.POSITIVE_INFINITY },
    '+proj=cass +lon_0=51.0 +lat_0=35.0 +k_0=1.0 +x_0=500000.0 +y_0=0.0 +a=6371000.0 +b=6371000.0 +units=m +no_defs',
    617386.00848,
    78613.67296,
  ],
])('%o on %o', (parameters, shape, text, eastM, northM) => {
  // The text is compared to the character, so `21` must come out as zone (21 + 183) / 6 = 34, and
  // a sphere as `+b` equal to `+a` in place of `+rf`. A false northing of 0 becomes 10000000 for
  // the southern transverse Mercator alone.
  expect(buildProjString({ ...projection, ...parameters }, { ...ellipsoid, ...shape })).toBe(text)
  const grid = makeProjection(text).toGrid({ latDeg: 35.7, lonDeg: 52.3 })
  // Distance in the plane, so east and north share one tolerance of 0.1 mm.
  expect(Math.hypot(grid.eastM - eastM, grid.northM - northM)).toBeLessThan(1e-4)
})

// Wrong kinds throw only where a text, flag or number is read; a choice from a list falls back
// instead.
test('a stored definition takes defaults for what is missing or unknown, and fails on wrong kinds', () => {
  expect(coordinateSystemDefinitionFromJson({})).toEqual(defaultCoordinateSystemDefinition)
  const read = coordinateSystemDefinitionFromJson({
    name: '',
    ellipsoid: 'WGS84',
    projection: { mode: 'polar', cm: 57 },
    seven: { model: 3, dx: 1.5, use: true },
    vertAdj: { type: 'constant' },
  })
  // An empty name counts as given and stays. The ellipsoid is a text and not an object, `polar` is
  // no known mode and 3 no known model, so these three take defaults, while their neighbours `cm`,
  // `dx` and `use` are kept.
  expect(read).toEqual({
    ...defaultCoordinateSystemDefinition,
    name: '',
    projection: { ...projection, cm: 57 },
    seven: { ...defaultCoordinateSystemDefinition.seven, dx: 1.5, use: true },
    vertAdj: { ...defaultCoordinateSystemDefinition.vertAdj, type: 'constant' },
  })
  // The text 'true' is not a flag, and is refused rather than converted.
  expect(() => coordinateSystemDefinitionFromJson({ four: { use: 'true' } })).toThrow()
})
