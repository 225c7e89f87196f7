import type { Position } from 'geojson'
import { clockPart, datePart } from '../app/dates.ts'
import { fixedText, numberFromText, toAsciiNumberText, withNumberAdvanced } from '../app/numbers.ts'
import type { GridPosition } from '../geodesy/coordinates.ts'
import { activeGridConverter, gridConverterToGrid } from '../geodesy/gridConverter.ts'
import { polygonAreaSquareMeters, polylineLengthMeters } from '../geodesy/measurements.ts'
import type { GisFeature, GisVertex } from './features.ts'
import { lastAttributeValue } from './layerLibrary.ts'
import type { AttributeFieldDef, GisAutoValue, GisLayer } from './layers.ts'

/** What a new feature proposes for each field, by the field's id. `date` is when it was finished. */
export function proposedValues(
  layer: GisLayer,
  vertices: readonly GisVertex[],
  date: number,
): Map<string, string> {
  const measured = autoValues(vertices, date)
  return new Map(
    layer.fields.map((field) => [
      field.id,
      field.default_mode === 'auto'
        ? valueForField(field, measured[field.auto_value]())
        : defaultAttributeValue(layer.id, field),
    ]),
  )
}

/** Fields of whole numbers take a measured length rounded. */
function valueForField({ type }: AttributeFieldDef, value: string): string {
  return type === 'integer' ? fixedText(numberFromText(value), 0) || value : value
}

export function defaultAttributeValue(layerId: string, field: AttributeFieldDef): string {
  if (field.default_mode === 'fixed') return field.default_value
  if (field.default_mode !== 'last') return ''
  const last = lastAttributeValue(layerId, field.id)
  if (!last) return field.default_value
  return valueAdvanced(field, last)
}

/** A name counts on with the number at its end; a number grows as a whole: 9.9 and 1 are 10.9, not 9.10. */
function valueAdvanced({ type, step }: AttributeFieldDef, last: string): string {
  if (step === 0) return last
  const number = type === 'integer' || type === 'decimal' ? numberFromText(last) : undefined
  if (number === undefined || /^\d+$/.test(last)) return withNumberAdvanced(last, step) ?? last
  return fixedText(number + step, last.split('.')[1]?.length ?? 0)
}

/** What can be measured of a feature, each computed when it is asked for; empty where its source is missing. */
export function autoValues(vertices: readonly GisVertex[], date: number): Record<GisAutoValue, () => string> {
  const first = vertices[0]
  const last = vertices.at(-1)
  // One grid for the whole feature, also across the edge of a zone.
  const grid = first && activeGridConverter(first)
  const inGrid = (vertex: GisVertex | undefined, axis: keyof GridPosition) =>
    vertex && grid ? fixedText(gridConverterToGrid(grid, vertex)[axis], 3) : ''
  const text = (vertex: GisVertex | undefined, key: 'h' | 'he' | 'ant' | 'basedist' | 'sol' | 'sats') =>
    vertex?.[key] ?? ''
  const quality = (key: 'hrms' | 'vrms' | 'pdop' | 'hdop' | 'vdop') => () => first?.[key] ?? ''
  const ring = closedRing(vertices)
  const time = new Date(date)
  const utc = time.toISOString()

  const startNorthing = () => inGrid(first, 'northM')
  const startEasting = () => inGrid(first, 'eastM')
  const startElevation = () => text(first, 'h')
  const startLatitude = () => fixedText(first?.latDeg, 9)
  const startLongitude = () => fixedText(first?.lonDeg, 9)
  const startAltitude = () => text(first, 'he')
  return {
    none: () => '',
    northing: startNorthing,
    easting: startEasting,
    elevation: startElevation,
    latitude: startLatitude,
    longitude: startLongitude,
    ellipsoidHeight: startAltitude,
    antennaHeight: () => text(first, 'ant'),
    baseDistance: () => text(first, 'basedist'),
    hrms: quality('hrms'),
    vrms: quality('vrms'),
    pdop: quality('pdop'),
    hdop: quality('hdop'),
    vdop: quality('vdop'),
    solution: () => text(first, 'sol'),
    satellites: () => text(first, 'sats'),
    length2d: () => fixedText(polylineLengthMeters(vertices.map(position)), 3),
    length3d: () => fixedText(slopeLength(vertices), 3),
    startNorthing,
    startEasting,
    startElevation,
    startLatitude,
    startLongitude,
    startAltitude,
    endNorthing: () => inGrid(last, 'northM'),
    endEasting: () => inGrid(last, 'eastM'),
    endElevation: () => text(last, 'h'),
    endLatitude: () => fixedText(last?.latDeg, 9),
    endLongitude: () => fixedText(last?.lonDeg, 9),
    endAltitude: () => text(last, 'he'),
    perimeter2d: () => fixedText(polylineLengthMeters(ring.map(position)), 3),
    perimeter3d: () => fixedText(slopeLength(ring), 3),
    area: () => fixedText(polygonAreaSquareMeters(ring.map(position)), 3),
    localDate: () => datePart(time, '-'),
    localTime: () => clockPart(time, ':'),
    utcDate: () => utc.slice(0, 10),
    utcTime: () => utc.slice(11, 19),
    vertexCount: () => String(vertices.length),
  }
}

function position({ latDeg, lonDeg }: { latDeg: number; lonDeg: number }): Position {
  return [lonDeg, latDeg]
}

/** Back to the first one, where there are enough for an area. */
function closedRing<T>(vertices: readonly T[]): readonly T[] {
  return vertices.length >= 3 ? [...vertices, vertices[0]] : vertices
}

/** Length along the slopes; a part without both heights counts flat. */
function slopeLength(vertices: readonly GisVertex[]): number {
  let lengthM = 0
  for (let i = 1; i < vertices.length; i++) {
    const [from, to] = [vertices[i - 1], vertices[i]]
    const [fromM, toM] = [from, to].map(({ h }) => numberFromText(h))
    const riseM = fromM === undefined || toM === undefined ? 0 : toM - fromM
    lengthM += Math.hypot(polylineLengthMeters([position(from), position(to)]), riseM)
  }
  return lengthM
}

/** The layer's name with the number behind the largest one that its features have. */
export function nextFeatureNameForLayer(
  { id, name }: Pick<GisLayer, 'id' | 'name'>,
  features: readonly Pick<GisFeature, 'layerId' | 'name'>[],
): string {
  const base = name.trim()
  let largest = 0
  for (const feature of features) {
    if (feature.layerId !== id) continue
    const number = toAsciiNumberText(feature.name.replace(base, '')).trim()
    if (/^\d{1,15}$/.test(number)) largest = Math.max(largest, Number(number))
  }
  return `${base}${largest + 1}`
}
