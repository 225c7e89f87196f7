/*
 * Tests the mesh built from a surface, the choice of a surface within a document, cut and fill
 * guidance, the scale of the cut and fill bar, and the reading of a typed plane. The mesh and
 * guidance tests share one small sloped square, and each test passes in the triangles it needs.
 * Inputs are built in memory, with expected values worked out from round coordinates.
 */
import { expect, test } from 'vitest'
import { projectGridToLatLon } from '../../geodesy/utm.ts'
import { newPlaneForm, readPlaneForm } from './planeForm.ts'
import { prepareSurface, summariesOf } from './readSurfaces.ts'
import { guideToSurface, makeSurfaceStakeCheck, surfaceStakeStatusText } from './surfaceGuidance.ts'
import { buildSurfaceMesh, meshParts, VERTEX_NUMBERS } from './surfaceMesh.ts'
import { cutFillBarScale } from './surfaceTexts.ts'
import { buildTin } from './tinSurface.ts'

const zone = { zone: 39, south: false }

/** A square of 10 m, 1200 m high in the south and 1201 m in the north. */
function square(triangles: number[]) {
  // Corners 0 to 3 run counter-clockwise from the south-west. The height grows 0.1 m for each
  // metre north, so halfway up, at northing 3,950,005, the design is 1200.5 m.
  return buildTin({
    name: 'Pad',
    placement: { grid: { zone }, source: { en: '', fa: '' } },
    x: Float64Array.of(530_000, 530_010, 530_010, 530_000),
    y: Float64Array.of(3_950_000, 3_950_000, 3_950_010, 3_950_010),
    heightM: Float64Array.of(1200, 1200, 1201, 1201),
    triangles: Uint32Array.from(triangles),
  })
}

test('neighbours share an edge, and a body has walls around its outline only', () => {
  const mesh = buildSurfaceMesh(square([0, 1, 2, 0, 2, 3]))
  // The diagonal 0–2 belongs to both triangles and counts once: 5 edges, of which 4 are outline.
  expect([mesh.edges.length / 2, mesh.outline.length / 4]).toEqual([5, 4])

  // Its corners stand clockwise.
  const { vertices, triangles, surfaceIndexCount } = buildSurfaceMesh(square([0, 2, 1]))
  expect([...triangles.subarray(0, surfaceIndexCount)]).toEqual([0, 1, 2])
  expect(triangles.length / 3).toBe(1 + 3 * 2)
  const vertex = (index: number) => [
    ...vertices.subarray(index * VERTEX_NUMBERS, (index + 1) * VERTEX_NUMBERS),
  ]
  const [east, north, height, , , up] = vertex(2)
  const [westEast, southNorth] = vertex(0)
  // One decimal lets 0.05 m pass, since grid and Web Mercator differ a little in scale and
  // direction.
  expect([east - westEast, north - southNorth, height]).toEqual([10, 10, 1].map((m) => expect.closeTo(m, 1)))
  expect(up).toBeGreaterThan(0)
  // The wall along the south looks south.
  expect(vertex(4).slice(3)).toEqual([expect.closeTo(0, 2), expect.closeTo(-1, 3), 0, meshParts.wallTop])
})

test('of several surfaces with one name the wanted one is prepared', () => {
  const values = (heights: number[]) => ({
    name: 'Ground',
    firstValues: Float64Array.of(3_950_000, 3_950_000, 3_950_010),
    secondValues: Float64Array.of(530_000, 530_010, 530_010),
    elevations: Float64Array.from(heights),
    faces: Uint32Array.of(0, 1, 2),
  })
  const document = { surfaces: [values([1, 2, 3]), values([1, 2, 4])], epsgCode: 32639 }
  const wanted = summariesOf(document)[1]
  // Only the greatest height tells the two apart, 3 against 4. The code 32639 places them in zone
  // 39 north, so no project grid is needed.
  expect(prepareSurface(document, wanted, undefined).tin.maxHeightM).toBe(4)
  expect(() => prepareSurface(document, { ...wanted, maxHeightM: 5 }, undefined)).toThrow(/Import it again/)
})

test('cut and fill compare heights of one kind, with the offset', () => {
  const surface = { tin: square([0, 1, 2, 0, 2, 3]), record: { heightReference: 'ellipsoidal' as const } }
  const check = (eastM: number, orthometricHeightM: number, offsetM: number) =>
    makeSurfaceStakeCheck(
      surface,
      {
        ...projectGridToLatLon(zone, { eastM, northM: 3_950_005 }),
        orthometricHeightM,
        geoidSeparationM: -10,
      },
      offsetM,
    )
  // The separation of -10 m turns 1210.624 into an ellipsoidal 1200.624, which is 0.124 above the
  // design of 1200.5. An offset of 0.1 raises the design to 1200.6, so 1200.4 lacks 0.2. The third
  // lies right at the tolerance, where 1e-7 absorbs rounding; the fourth is 10 m past the east
  // edge.
  const texts = [
    check(530_005, 1210.624, 0),
    check(530_005, 1210.4, 0.1),
    check(530_005, 1210.52, 0),
    check(530_020, 1210, 0),
  ].map((result) => result && surfaceStakeStatusText(result, 0.02 + 1e-7))
  expect(texts).toEqual(['CUT 0.124', 'FILL 0.200', 'ON DESIGN', 'OFF SURFACE'])

  const beside = { latDeg: 35, lonDeg: 51, orthometricHeightM: 1, geoidSeparationM: 0 }
  expect(
    guideToSurface(surface, 0)(beside as Parameters<ReturnType<typeof guideToSurface>>[0]),
  ).toBeUndefined()
})

test.each([
  [undefined, 0.02, 0.5],
  [0, 0.02, 0.1],
  [-0.21, 0.02, 0.25],
  [0.01, 0.2, 1],
  [40, 0.02, 50],
])('the bar for a difference of %s and a tolerance of %s reaches %s', (cutM, toleranceM, scale) => {
  expect(cutFillBarScale(cutM, toleranceM)).toBe(scale)
})

test('a plane is read as it was typed, and not before each point is whole', () => {
  const form = newPlaneForm(1, 'Pad')
  expect(readPlaneForm(form)).toBeUndefined()
  const typed = {
    ...form,
    points: [{ north: '۳۹۵۰۰۰۰٫۵', east: '530000', height: '-1.25' }],
    along: '-2.5',
    across: '',
    radius: '0',
  }
  // Slopes are typed in percent, so -2.5 becomes -0.025; an empty slope counts as 0, and a radius
  // of 0 gives 200 m.
  const plane = {
    points: [{ northM: 3_950_000.5, eastM: 530_000, heightM: -1.25 }],
    azimuthDeg: 0,
    slopeAlong: -0.025,
    slopeAcross: 0,
    radiusM: 200,
  }
  expect(readPlaneForm(typed)).toEqual(plane)
  expect(readPlaneForm(newPlaneForm(1, 'Pad', plane))).toEqual(plane)
  expect(readPlaneForm({ ...typed, along: '2x' })).toBeUndefined()
})
