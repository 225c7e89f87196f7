import { type GridPosition, type LatLon, wrappedPosition } from './coordinates.ts'
import { makeProjection, type Projection } from './projection.ts'

export interface UtmDefinition {
  /** 1 to 60. */
  zone: number
  south: boolean
}

export function utmZoneToProjDefinition({ zone, south }: UtmDefinition): string {
  return `+proj=utm +zone=${zone}${south ? ' +south' : ''} +datum=WGS84 +units=m +no_defs`
}

/** Reads "UTM 39N", "39" or "utm39s"; without a letter the zone is a northern one. */
export function parseUtmZoneText(text: string): UtmDefinition | undefined {
  const match = /^(?:UTM)?\s*(\d{1,2})\s*([NS])?$/i.exec(text.trim())
  const zone = Number(match?.[1])
  return zone >= 1 && zone <= 60 ? { zone, south: match?.[2]?.toUpperCase() === 'S' } : undefined
}

/** The zone in which a position lies. Longitude 180 closes zone 60, -180 opens zone 1. */
export function utmZoneFromLatLon(position: LatLon): UtmDefinition {
  const { latDeg, lonDeg } = wrappedPosition(position)
  return { zone: Math.min(60, Math.floor((lonDeg + 180) / 6) + 1) || 1, south: latDeg < 0 }
}

export function utmZoneFromTextOrPosition(text: string, position: LatLon): UtmDefinition {
  return parseUtmZoneText(text) ?? utmZoneFromLatLon(position)
}

/** "UTM 39N", as projects name their coordinate system. */
export function utmZoneLabel({ zone, south }: UtmDefinition): string {
  return `UTM ${zone}${south ? 'S' : 'N'}`
}

/** "UTM39" or "UTM39S", as a project's database names its zone. */
export function utmZoneShortLabel({ zone, south }: UtmDefinition): string {
  return `UTM${zone}${south ? 'S' : ''}`
}

const projections = new Map<string, Projection>()

export function utmProjection(definition: UtmDefinition): Projection {
  const label = utmZoneLabel(definition)
  let projection = projections.get(label)
  if (!projection) {
    projection = makeProjection(utmZoneToProjDefinition(definition))
    projections.set(label, projection)
  }
  return projection
}

export function projectLatLonToGrid(definition: UtmDefinition, position: LatLon): GridPosition {
  return utmProjection(definition).toGrid(position)
}

export function projectGridToLatLon(definition: UtmDefinition, grid: GridPosition): LatLon {
  return utmProjection(definition).toLatLon(grid)
}
