/*
 * Runs LandXML text through the reader, the placement rules and the triangle index, and checks the
 * design heights that come out. Small files are built from string helpers and fed to the reader in
 * pieces. The parsed document then goes to buildTinFromLandXmlSurface, and heights are asked for
 * by grid or by latitude and longitude. Other tests call the placement, name and plane functions
 * directly, with inputs small enough to work out by hand.
 */
import { expect, test } from 'vitest'
import { xmlReader } from '../../app/xmlReader.ts'
import type { GridConverter } from '../../geodesy/gridConverter.ts'
import { landXmlReader } from './landXml.ts'
import { placeLandXmlSurface, utmZoneFromSurfaceName } from './surfacePlacement.ts'
import {
  isPlaneDegenerate,
  planeDesignHeight,
  planeToTinSurface,
  type SurfacePlane,
  slopesOfPlane,
} from './surfacePlane.ts'
import { buildTin, buildTinFromLandXmlSurface, tinDesignHeight, tinDesignHeightAtGrid } from './tinSurface.ts'

const zone39: GridConverter = { zone: { zone: 39, south: false } }

/**
 * The pieces of five characters cut through tags and numbers, so the reader must join text across
 * writes. The result is asked for only after the end of the XML; a refused file throws from here.
 */
function read(text: string) {
  const reader = landXmlReader()
  const xml = xmlReader(reader)
  // In small pieces, as a file comes.
  for (let at = 0; at < text.length; at += 5) xml.write(text.slice(at, at + 5))
  xml.end()
  return reader.finish()
}

const land = (body: string) => `<lx:LandXML xmlns:lx="a">${body}</lx:LandXML>`
/**
 * Each point is northing, easting, height: a pad of 100 m by 100 m that rises from 1200 in the
 * south to 1210 in the north. Point x is far away and belongs to no face, and point bad has only
 * two values.
 */
const square = (faces: string, name = 'Pad') => `<lx:Surface name="${name}"><lx:Definition surfType="TIN">
  <lx:Pnts><lx:P id="a">3950000 530000 1200</lx:P><lx:P id="b">3950000 530100 1200</lx:P>
  <lx:P id="c">3950100 530100 1210</lx:P><lx:P id="d">3950100 530000 1210</lx:P><lx:P id="x">0 0 0</lx:P>
  <lx:P id="bad">1 2</lx:P></lx:Pnts><lx:Faces>${faces}</lx:Faces></lx:Definition></lx:Surface>`
/**
 * Two of the four count: the face marked i="1" and the one that uses the incomplete point are
 * dropped, while i="0" is kept.
 */
const faces = '<lx:F>a b c</lx:F><lx:F i="0">a c d</lx:F><lx:F i="1">b c d</lx:F><lx:F>a b bad</lx:F>'

test('the triangles of a file become heights on earth', () => {
  // The first surface has no faces and must vanish from the list. The code ends in a blank on
  // purpose, and since no project grid is passed below, the place can come only from it.
  const document = read(land(`<lx:CoordinateSystem epsgCode="32639 "/>${square('')}${square(faces)}`))
  expect(document.surfaces.map(({ name, faces }) => [name, faces.length / 3])).toEqual([['Pad', 2]])
  const surface = buildTinFromLandXmlSurface(document, document.surfaces[0], undefined)
  // The point at 0, 0 that no triangle uses spoils nothing.
  expect([surface.x.length, surface.minHeightM, surface.maxHeightM]).toEqual([4, 1200, 1210])
  // A quarter of the way north on the slope: 1200 + 10 * 25 / 100 = 1202.5.
  expect(tinDesignHeightAtGrid(surface, 530050, 3950025)).toBeCloseTo(1202.5, 9)
  expect(tinDesignHeightAtGrid(surface, 530150, 3950025)).toBeUndefined()
  expect(tinDesignHeight(surface, { latDeg: 35.69, lonDeg: 51.33 })).toBeUndefined()
})

test('feet count for the place too, and an easting written first is recognised', () => {
  // Rewrites the three full-size numbers as easting, northing, height in feet. The points x and
  // bad do not match the pattern and stay as they are.
  const feet = square('<lx:F>a b c</lx:F>').replace(/(39\d{5}) (530\d\d\d) (12\d\d)/g, (_, n, e, z) =>
    [e, n, z].map((value) => Number(value) / 0.3048).join(' '),
  )
  const document = read(land(`<lx:Units><lx:Imperial linearUnit="foot"/></lx:Units>${feet}`))
  const surface = buildTinFromLandXmlSurface(document, document.surfaces[0], zone39)
  expect(tinDesignHeightAtGrid(surface, 530050, 3950025)).toBeCloseTo(1202.5, 6)
})

test.each([
  ['another document', '<a/>', /no <LandXML>/],
  ['a file without surfaces', land(''), /no triangulated surface/],
  ['half a file', land(square(faces)).slice(0, -40), /./],
])('%s is refused', (_, text, reason) => {
  // The cut file still holds both triangles in full and lacks only closing tags, yet it must
  // throw; any message will do there.
  expect(() => read(text)).toThrow(reason)
})

test.each([
  ['WGS 84 / UTM zone 39N', 'UTM 39N'],
  ['utm zone 40 s', 'UTM 40S'],
  ['Zone 39', 'UTM 39N'],
  ['WGS84 zone 39N', 'UTM 39N'],
  ['UTM 38S', 'UTM 38S'],
  ['UTM Zone 39 North', 'UTM 39N'],
  ['zone 61N', undefined],
  ['Gauss-Kruger zone 3', undefined],
  ['ED50 / UTM zone 39N', undefined],
])('the name "%s" means %s', (name, label) => {
  // Without a letter the zone counts as north. Zone 61 does not exist, and names of another datum
  // or projection give undefined, which passes through the && below unchanged.
  const zone = utmZoneFromSurfaceName(name)
  expect(zone && `UTM ${zone.zone}${zone.south ? 'S' : 'N'}`).toBe(label)
})

test('a surface lies where its file says, else in the grid of the project', () => {
  const corner = { eastM: 530000, northM: 3950000 }
  // The corner is the same in each case, so only the file's fields and the project's grid decide
  // the outcome.
  const place = (fields: object, grid?: GridConverter) =>
    placeLandXmlSurface({ surfaces: [], ...fields }, corner, grid)
  expect(place({ epsgCode: 32739 })).toMatchObject({ grid: { zone: { zone: 39, south: true } } })
  // Same zone but the other hemisphere: the project's north wins over the south of 32739.
  expect(place({ epsgCode: 32739 }, zone39)).toMatchObject({
    grid: { zone: { zone: 39, south: false } },
    source: { en: 'in UTM 39N, as the file says, hemisphere corrected' },
  })
  // 4979 is geographic, so there is no grid and the surface stays in longitude and latitude.
  expect(place({ epsgCode: 4979 }).grid).toBeUndefined()
  expect(place({ epsgCode: 23039, coordinateSystemName: 'ED50 / UTM zone 39N' }, zone39).source.en).toBe(
    "in the project's grid, UTM 39N. EPSG:23039 is not known here and was ignored",
  )
  expect(place({ coordinateSystemName: 'ED50 / UTM zone 39N' }, zone39).source.en).toMatch(
    /"ED50 .* ignored$/,
  )
  // With an unknown code and no project grid there is nothing to fall back on, so it throws.
  expect(() => place({ epsgCode: 2056 })).toThrow(/does not say what coordinate system/)
})

test('on an edge the first triangle counts, a flat one never', () => {
  // Triangle 0 repeats a corner and has no area; triangles 1 and 2 share the edge from (10, 0) to
  // (0, 10). In triangle 1 the height is 10 + x + 2y, so (2, 3) gives 18. On the shared edge (5,
  // 5) gives 25, the mean of 20 and 30.
  const surface = buildTin({
    name: '',
    placement: { source: { en: '', fa: '' } },
    x: Float64Array.of(0, 10, 0, 10),
    y: Float64Array.of(0, 0, 10, 10),
    heightM: Float64Array.of(10, 20, 30, 99),
    triangles: Uint32Array.of(0, 0, 1, 0, 1, 2, 1, 3, 2),
  })
  const height = (x: number, y: number) => tinDesignHeightAtGrid(surface, x, y)
  expect([height(2, 3), height(10, 0), height(5, 5)]).toEqual(
    [18, 20, 25].map((value) => expect.closeTo(value, 9)),
  )
  // Two millimetres outside is already beside the surface: the tolerance only bridges rounding.
  expect(height(10.002, 0)).toBeUndefined()
})

/**
 * Points are written as northing, easting, height, while the tin functions take easting first.
 */
const plane = (points: [number, number, number][], typed: Partial<SurfacePlane> = {}): SurfacePlane => ({
  points: points.map(([northM, eastM, heightM]) => ({ northM, eastM, heightM })),
  azimuthDeg: 0,
  radiusM: 200,
  slopeAlong: 0,
  slopeAcross: 0,
  ...typed,
})

test('a plane goes through its points and covers their surroundings', () => {
  // An azimuth of 405 has to work as 45. Ten metres along it add 0.2; ten metres to its right,
  // towards 135, take off 0.1.
  const ramp = plane([[1000, 2000, 50]], { azimuthDeg: 405, slopeAlong: 0.02, slopeAcross: -0.01 })
  const diagonal = 10 * Math.SQRT1_2
  expect(planeDesignHeight(ramp, { northM: 1000 + diagonal, eastM: 2000 + diagonal })).toBeCloseTo(50.2, 9)
  expect(planeDesignHeight(ramp, { northM: 1000 - diagonal, eastM: 2000 + diagonal })).toBeCloseTo(49.9, 9)
  // The second point lies due west of the first, and the azimuth must come out as 270, not -90.
  expect(
    slopesOfPlane(
      plane([
        [0, 0, 100],
        [0, -10, 100],
      ]),
    ).azimuthDeg,
  ).toBe(270)

  // Ten metres north rise by 1 and ten metres east fall by 1, hence slopes of 0.1 and -0.1.
  const three = plane([
    [0, 0, 100],
    [10, 0, 101],
    [0, 10, 99],
  ])
  expect(slopesOfPlane(three)).toMatchObject({
    azimuthDeg: 0,
    slopeAlong: expect.closeTo(0.1, 12),
    slopeAcross: expect.closeTo(-0.1, 12),
  })
  const surface = planeToTinSurface(three, { grid: zone39, source: { en: '', fa: '' } }, 'pad')
  expect(tinDesignHeightAtGrid(surface, 5, 5)).toBeCloseTo(100, 9)
  // The eastings of the points run from 0 to 10, and the radius of 200 is added on both sides.
  expect([...surface.x]).toEqual([-200, 210, 210, -200])

  // Three points on one line fix no plane, whatever their heights; nor do two points at the same
  // place.
  expect(
    isPlaneDegenerate(
      plane([
        [0, 0, 1],
        [10, 10, 2],
        [20, 20, 9],
      ]),
    ),
  ).toBe(true)
  expect(
    isPlaneDegenerate(
      plane([
        [0, 0, 1],
        [0, 0, 2],
      ]),
    ),
  ).toBe(true)
  expect(isPlaneDegenerate(three)).toBe(false)
})
