import { fixedText, readTypedCoordinate } from '../app/numbers.ts'
import type { GridPosition, LatLon } from '../geodesy/coordinates.ts'
import { activeGridConverter, type GridConverter, gridConverterToGrid } from '../geodesy/gridConverter.ts'
import type { SourcePoint } from '../map/sourcePoint.ts'
import type { SurveyPointListEntry } from '../project/pointStore.ts'
import { lastEpoch } from '../receiver/link/epochs.ts'
import { heightIn, siteHeightReference } from '../survey/heights.ts'

/** An input point of a tool, as its fields hold it. */
export interface ToolPoint {
  north: string
  east: string
  /** The saved, measured or picked point that filled the fields; a typed change drops all that follows. */
  name?: string
  elevationM?: number
  /** It has its place from a measurement or a map, and keeps it when the project's grid changes. */
  hasPlace?: boolean
}

/** An input point that can be computed with. */
export interface KnownPoint extends GridPosition {
  elevationM?: number
}

export const emptyToolPoint: ToolPoint = { north: '', east: '' }

export function readToolPoint({ north, east, elevationM }: ToolPoint): KnownPoint | undefined {
  const [northM, eastM] = [readTypedCoordinate(north), readTypedCoordinate(east)]
  return typeof northM === 'number' && typeof eastM === 'number' ? { northM, eastM, elevationM } : undefined
}

/**
 * The grid of an open tool: that of the project. A project without one takes that of the first place for the whole
 * tool, or points on both sides of a zone's edge would lie hundreds of kilometres apart.
 */
export function gridForTool(chosen: GridConverter | undefined, place: LatLon): GridConverter {
  return activeGridConverter() ?? chosen ?? activeGridConverter(place)
}

/** The height of a saved point as the tools compute with it: measured and given ones are counted from the same. */
export function toolHeightOf(point: SurveyPointListEntry): number | undefined {
  return heightIn(siteHeightReference(), point, lastEpoch.value?.geoidSeparationM)
}

/** The source's height is the one that stakeout compares, too: measured and given ones are counted from the same. */
export function toolPointFrom(source: SourcePoint, grid: GridConverter): ToolPoint {
  const { northM, eastM } = gridConverterToGrid(grid, source)
  const { name, heightM: elevationM, entered } = source
  return {
    north: fixedText(northM, 3),
    east: fixedText(eastM, 3),
    name: name || undefined,
    elevationM,
    hasPlace: !entered,
  }
}
