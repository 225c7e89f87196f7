import type { LatLon } from './coordinates.ts'
import { activeGridConverter, gridConverterToGrid, heightToElevation } from './gridConverter.ts'

const NO_VALUE = '----'

/** Easting and northing of a position in the project's grid, as panels and cards show them. */
export function formatGridCoordinates(position: LatLon | undefined): { east: string; north: string } {
  if (!position) return { east: NO_VALUE, north: NO_VALUE }
  const { eastM, northM } = gridConverterToGrid(activeGridConverter(position), position)
  return { east: metresText(eastM), north: metresText(northM) }
}

/** The elevation in the project's grid of a height above the ellipsoid. */
export function formatElevation(position: LatLon | undefined, heightM: number | undefined): string {
  if (!position || heightM === undefined) return NO_VALUE
  return metresText(heightToElevation(activeGridConverter(position), { ...position, heightM }))
}

function metresText(metres: number): string {
  return Number.isFinite(metres) ? metres.toFixed(3) : NO_VALUE
}
