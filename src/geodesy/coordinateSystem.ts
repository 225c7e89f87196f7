import { clamp, realText } from '../app/numbers.ts'
import { isObject, RecordReader } from '../app/recordReader.ts'
import { tr } from '../app/texts.ts'
import type { UtmDefinition } from './utm.ts'

/** The projections that a coordinate system can use: their name on screen, in both languages, and PROJ's name. */
export const projectionModes = {
  utm: { label: 'UTM', proj: 'utm' },
  utmSouth: { label: 'UTM (Southern Hemisphere)', proj: 'utm' },
  gaussKruger: { label: 'Gauss Kruger', proj: 'tmerc' },
  transverseMercator: { label: 'Transverse Mercator', proj: 'tmerc' },
  transverseMercatorSouth: { label: 'Transverse Mercator (Southern Hemisphere)', proj: 'tmerc' },
  lambert1SP: { label: 'Lambert Conic Conformal (1SP)', proj: 'lcc' },
  lambert2SP: { label: 'Lambert Conic Conformal (2SP)', proj: 'lcc' },
  mercator: { label: 'Mercator Cylindrical with Standard Para', proj: 'merc' },
  obliqueStereographic: { label: 'Oblique Stereographic', proj: 'sterea' },
  cassiniSoldner: { label: 'Cassini Soldner', proj: 'cass' },
} as const
export type ProjectionMode = keyof typeof projectionModes

export const datumTransformModels = {
  bursaWolf: 'Bursa-Wolf',
  molodensky: 'Molodensky',
  helmert: 'Helmert',
  strictBursaWolf: 'Strict Bursa-Wolf',
  ultraSimplifiedBursaWolf: 'Ultra-simplified Bursa-Wolf',
} as const
export type DatumTransformModel = keyof typeof datumTransformModels

export const verticalAdjustTypes = { constant: tr('Constant', 'ثابت'), slope: tr('Slope', 'شیب') }
export type VerticalAdjustType = keyof typeof verticalAdjustTypes

export interface EllipsoidDefinition {
  name: string
  /** Semi-major axis in metres. */
  a: number
  /** Inverse flattening; infinite for a sphere. */
  rf: number
  /** PROJ's name of the ellipsoid, where it has one. */
  key: string | null
}

export const wgs84Ellipsoid: EllipsoidDefinition = {
  name: 'WGS 84',
  a: 6378137,
  rf: 298.257223563,
  key: 'WGS84',
}

/**
 * A project's coordinate system as the surveyor describes it. Stored as it stands; a group that is not in use
 * keeps its values. Only projection and ellipsoid are ever computed with (for the scale factors): coordinates
 * come from the project's UTM zone and its site calibration.
 */
export const defaultCoordinateSystemDefinition = {
  name: 'default',
  ellipsoid: wgs84Ellipsoid,
  /** Degrees (central meridian, origin, standard parallels) and metres; `k` does not count for UTM. */
  projection: {
    mode: 'utm' as ProjectionMode,
    cm: 51,
    lat0: 0,
    fe: 500000,
    fn: 0,
    k: 1,
    h: 0,
    sp1: 0,
    sp2: 0,
  },
  /** Datum shift in metres, arc-seconds and parts per million. */
  seven: {
    use: false,
    model: 'bursaWolf' as DatumTransformModel,
    dx: 0,
    dy: 0,
    dz: 0,
    rx: 0,
    ry: 0,
    rz: 0,
    ppm: 0,
  },
  /** Plane shift north and east, rotation in degrees, scale, and the origin of both. */
  four: { use: false, tn: 0, te: 0, rot: 0, k: 1, on: 0, oe: 0 },
  heightFit: { use: false, a0: 0, a1: 0, a2: 0, a3: 0, a4: 0, a5: 0, x0: 0, y0: 0 },
  /** Constant in metres, slopes in parts per million, origin of the plane. */
  vertAdj: { use: false, type: 'slope' as VerticalAdjustType, c: 0, ns: 0, es: 0, on: 0, oe: 0 },
  offsets: { use: false, n: 0, e: 0, z: 0 },
  /** Combined factor: ground = grid / factor. */
  gridToGround: { use: false, cf: 1 },
  /** Paths; empty for none. */
  planeGridFile: '',
  geoidFile: '',
}
export type CoordinateSystemDefinition = typeof defaultCoordinateSystemDefinition
export type ProjectionParameters = CoordinateSystemDefinition['projection']

/** The stored text. JSON has no infinity: a sphere's inverse flattening is written as 0, as in other geodetic tables. */
export function coordinateSystemDefinitionToJson(definition: CoordinateSystemDefinition): string {
  const { ellipsoid } = definition
  const rf = Number.isFinite(ellipsoid.rf) ? ellipsoid.rf : 0
  return JSON.stringify({ ...definition, ellipsoid: { ...ellipsoid, rf } })
}

/** What is missing takes its default, and so does an unknown name; a value of a wrong kind throws. */
export function coordinateSystemDefinitionFromJson(
  json: Record<string, unknown>,
): CoordinateSystemDefinition {
  const defaults = defaultCoordinateSystemDefinition
  const reader = new RecordReader(json)
  return {
    name: reader.text('name', defaults.name),
    ellipsoid: isObject(json.ellipsoid) ? readEllipsoid(json.ellipsoid) : wgs84Ellipsoid,
    projection: readGroup(json.projection, defaults.projection),
    seven: readGroup(json.seven, defaults.seven),
    four: readGroup(json.four, defaults.four),
    heightFit: readGroup(json.heightFit, defaults.heightFit),
    vertAdj: readGroup(json.vertAdj, defaults.vertAdj),
    offsets: readGroup(json.offsets, defaults.offsets),
    gridToGround: readGroup(json.gridToGround, defaults.gridToGround),
    planeGridFile: reader.text('planeGridFile'),
    geoidFile: reader.text('geoidFile'),
  }
}

function readEllipsoid(json: Record<string, unknown>): EllipsoidDefinition {
  const reader = new RecordReader(json)
  const key = json.key ?? null
  if (key !== null && typeof key !== 'string') throw new TypeError('key is not a text')
  return {
    name: reader.text('name', wgs84Ellipsoid.name),
    a: reader.real('a', wgs84Ellipsoid.a),
    rf: reader.real('rf', wgs84Ellipsoid.rf) || Number.POSITIVE_INFINITY,
    key,
  }
}

const memberNames = [projectionModes, datumTransformModels, verticalAdjustTypes].map(Object.keys)

/** Reads each value in the kind of its default. */
function readGroup<T extends object>(json: unknown, defaults: T): T {
  const reader = new RecordReader(isObject(json) ? json : {})
  const values = Object.entries(defaults).map(([key, fallback]) => {
    if (typeof fallback === 'boolean') return [key, reader.flag(key, fallback)]
    if (typeof fallback === 'number') return [key, reader.real(key, fallback)]
    const names = memberNames.find((members) => members.includes(fallback)) ?? []
    return [key, reader.oneOf(key, names, fallback)]
  })
  return Object.fromEntries(values)
}

/** The definition that belongs to a UTM zone. */
export function utmCoordinateSystemDefinition({ zone, south }: UtmDefinition): CoordinateSystemDefinition {
  const { projection, ...rest } = defaultCoordinateSystemDefinition
  return { ...rest, projection: { ...projection, mode: south ? 'utmSouth' : 'utm', cm: zone * 6 - 183 } }
}

/** The UTM zone nearest to the central meridian. */
export function utmDefinitionFromProjection({ mode, cm }: ProjectionParameters): UtmDefinition {
  return {
    zone: clamp(Math.round((cm + 183) / 6), 1, 60),
    south: mode === 'utmSouth' || mode === 'transverseMercatorSouth',
  }
}

export function buildProjString(projection: ProjectionParameters, { a, rf }: EllipsoidDefinition): string {
  const shape = Number.isFinite(rf) ? `+rf=${realText(rf)}` : `+b=${realText(a)}`
  return `${projectionTerms(projection)} +a=${realText(a)} ${shape} +units=m +no_defs`
}

function projectionTerms(projection: ProjectionParameters): string {
  const { mode, cm, lat0, fe, fn, k, sp1, sp2 } = projection
  const { proj } = projectionModes[mode]
  if (proj === 'utm') {
    const { zone, south } = utmDefinitionFromProjection(projection)
    return `+proj=utm +zone=${zone}${south ? ' +south' : ''}`
  }
  const scale =
    mode === 'lambert2SP'
      ? `+lat_1=${realText(sp1)} +lat_2=${realText(sp2)}`
      : `${mode === 'lambert1SP' ? `+lat_1=${realText(lat0)} ` : ''}+k_0=${realText(k)}`
  // A southern grid counts from the south, so that northings stay positive.
  const falseNorthing = mode === 'transverseMercatorSouth' && fn === 0 ? '10000000' : realText(fn)
  return `+proj=${proj} +lon_0=${realText(cm)} +lat_0=${realText(lat0)} ${scale} +x_0=${realText(fe)} +y_0=${falseNorthing}`
}
