import type { Geometry, Position } from 'geojson'
import { isObject, RecordReader } from '../app/recordReader.ts'
import { type LatLon, wrappedPosition } from '../geodesy/coordinates.ts'
import type { GisAttributes } from './attributeValues.ts'
import { type GisFeatureType, minimumVertices } from './layers.ts'

/** A collected feature as the map and lists need it. Its vertices with heights and quality are read when asked for. */
export interface GisFeature {
  /** The row in the project's database. */
  id: number
  layerId: string
  /** As the layer was called when the feature was collected. */
  layerName: string
  type: GisFeatureType
  name: string
  /** 0xAARRGGBB. */
  color: number
  attributes: GisAttributes
  /** When it was finished, in milliseconds since 1970; 0 when unknown. */
  date: number
  /** As the map takes it; missing where there are too few vertices. */
  geometry?: Geometry
  /** Its vertices in the order of observation; a polygon's first one is not repeated. */
  readonly places: readonly LatLon[]
}

/** A vertex as it was observed; the texts are empty where the receiver told nothing. */
export interface GisVertex extends LatLon {
  /** Height above the geoid, and above the ellipsoid, in metres. */
  h: string
  he: string
  /** The pole's height, in metres. */
  ant: string
  /** What the vertex is called among the project's points and in the receiver's raw data; empty for neither. */
  pt: string
  /** "FIXED", "FLOAT"… */
  sol: string
  hrms: string
  vrms: string
  pdop: string
  hdop: string
  vdop: string
  sats: string
  /** Distance to the base of the corrections, in metres. */
  basedist: string
  /** GNSS time in milliseconds since 1970. */
  ts: number
  /** From the demo receiver. */
  sim: boolean
}

export const vertexTexts = [
  'h',
  'he',
  'ant',
  'pt',
  'sol',
  'hrms',
  'vrms',
  'pdop',
  'hdop',
  'vdop',
  'sats',
  'basedist',
] as const

export function gisVertexToJson(vertex: GisVertex): Record<string, unknown> {
  const { latDeg, lonDeg, ts, sim } = vertex
  const texts = vertexTexts.map((key) => [key, vertex[key]])
  return { lat: latDeg, lon: lonDeg, ...Object.fromEntries(texts), ts, ...(sim && { sim }) }
}

/** What was stored of a vertex at this place; whatever is missing or damaged stays empty. */
export function gisVertexFromJson(json: unknown, place: LatLon): GisVertex {
  const fields = isObject(json) ? json : {}
  const reader = new RecordReader(fields)
  const texts = vertexTexts.map((key) => [key, reader.text(key)])
  return {
    ...place,
    ...(Object.fromEntries(texts) as Record<(typeof vertexTexts)[number], string>),
    ts: typeof fields.ts === 'number' ? Math.trunc(fields.ts) : 0,
    sim: reader.isTrue('sim'),
  }
}

/**
 * The vertices of a feature at its `places`, with what the stored JSON says of each. Where that has lost some, a
 * vertex is known by its place.
 */
export function gisVerticesFromText(text: string, places: readonly LatLon[]): GisVertex[] {
  const stored = parsedList(text)
  const isWhole = stored.length === places.length
  // SpatiaLite writes 15 digits.
  const isAt = (json: unknown, { latDeg, lonDeg }: LatLon) =>
    isObject(json) &&
    Math.abs(Number(json.lat) - latDeg) < 1e-11 &&
    Math.abs(Number(json.lon) - lonDeg) < 1e-11
  return places.map((place, index) =>
    gisVertexFromJson(isWhole ? stored[index] : stored.find((json) => isAt(json, place)), place),
  )
}

function parsedList(text: string): unknown[] {
  try {
    const json: unknown = JSON.parse(text)
    return Array.isArray(json) ? json : []
  } catch {
    return []
  }
}

/** The values of the "attributes" column; none where it is damaged. */
export function gisAttributesFromText(text: string): GisAttributes {
  try {
    const json: unknown = JSON.parse(text)
    if (!isObject(json)) return {}
    const reader = new RecordReader(json)
    return Object.fromEntries(Object.keys(json).map((key) => [key, reader.text(key)]))
  } catch {
    return {}
  }
}

/** The vertices of a GeoJSON geometry: a point, a line or the outer ring of a polygon. */
export function placesOfGeometry(geometry: Geometry | undefined): LatLon[] {
  const place = ([lonDeg, latDeg]: Position) => wrappedPosition({ latDeg, lonDeg })
  if (geometry?.type === 'Point') return [place(geometry.coordinates)]
  if (geometry?.type === 'LineString') return geometry.coordinates.map(place)
  if (geometry?.type === 'Polygon') return geometry.coordinates[0].slice(0, -1).map(place)
  return []
}

/** The GeoJSON geometry of a feature with these vertices; undefined while there are too few. */
export function gisGeometry(type: GisFeatureType, places: readonly LatLon[]): Geometry | undefined {
  const coordinates = places.map(({ latDeg, lonDeg }) => [lonDeg, latDeg])
  if (coordinates.length < minimumVertices[type]) return undefined
  if (type === 'point') return { type: 'Point', coordinates: coordinates[0] }
  if (type === 'polyline') return { type: 'LineString', coordinates }
  return { type: 'Polygon', coordinates: [[...coordinates, coordinates[0]]] }
}

/** The geometry as SQL text for GeomFromText; undefined while there are too few vertices. */
export function buildGisFeatureWkt(type: GisFeatureType, places: readonly LatLon[]): string | undefined {
  const pairs = places.map(({ latDeg, lonDeg }) => `${lonDeg} ${latDeg}`)
  if (pairs.length < minimumVertices[type]) return undefined
  if (type === 'point') return `POINT(${pairs[0]})`
  if (type === 'polyline') return `LINESTRING(${pairs.join(',')})`
  return `POLYGON((${[...pairs, pairs[0]].join(',')}))`
}
