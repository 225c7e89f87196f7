import { failureReason } from '../app/failureReason.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import type { GridPosition } from '../geodesy/coordinates.ts'
import { loadAppliedCalibrationParams } from '../geodesy/projectCalibration.ts'
import type { UtmDefinition } from '../geodesy/utm.ts'
import { callEngine } from '../platform/engine.ts'
import { projectPhotosDirectory } from './folders.ts'
import { makePointGrid } from './pointGrid.ts'
import type { ProjectPointRow } from './pointRows.ts'
import { queryProjectPoints } from './pointStore.ts'
import { readProjectUtmSetting } from './projectDatabase.ts'
import type { ProjectRecord } from './projectList.ts'

/** A photo of a project; its file name ties it to a point: "P12_20240131_235959.jpg". */
export interface ProjectPhoto {
  path: string
  fileName: string
  /** Empty when the file name names no point. */
  pointName: string
  /** From the file name, in milliseconds since 1970. */
  capturedMs?: number
  modifiedMs: number
  size: number
  point?: ProjectPointRow
  grid?: GridPosition
  /** The zone of `grid`; none in a site's own grid. */
  zone?: UtmDefinition
}

export interface ProjectPhotoListing {
  /** Newest first. */
  photos: ProjectPhoto[]
  folder: string
  error?: string
}

/** What a photo is called on screen. */
export function projectPhotoDisplayName({ pointName, fileName }: ProjectPhoto): string {
  return pointName || fileName
}

/** When it was taken, as far as that is known; in milliseconds since 1970. */
export function photoTime({ capturedMs, modifiedMs }: ProjectPhoto): number {
  return capturedMs ?? modifiedMs
}

const solutionColors: Record<string, string> = {
  FIXED: '#4CAF50',
  FLOAT: '#FFB300',
  DGNSS: '#29B6F6',
  SBAS: '#29B6F6',
  AUTONOMOUS: '#BDBDBD',
}

/** The colour of a stored point's solution. */
export function fixStatusColor(solution: string): string {
  return solutionColors[solution.toUpperCase()] ?? '#9E9E9E'
}

const photoEndings = /\.(jpe?g|png|webp|heic|bmp)$/i

/** The name of a point as the file names of its photos carry it: some characters mean something to file systems. */
export function photoPointName(pointName: string): string {
  const safe = pointName.replace(/^\.|[\x00-\x1f\x7f/\\:*?"<>|]/g, '_')
  const bytes = new TextEncoder().encode(safe).slice(0, NAME_BYTES)
  // A letter that was cut in two becomes a replacement character.
  return new TextDecoder().decode(bytes).replace(/\uFFFD$/, '')
}

/** Leaves room in a file name (255 bytes) for time, number and ending. */
const NAME_BYTES = 200

/** Point name and local time of capture from a file name without its ending. */
export function parsePhotoFileName(stem: string): { pointName: string; capturedMs?: number } {
  const match = /^(.*)_(\d{8})_(\d{6})(?:_(\d+))?$/.exec(stem)
  if (!match) return { pointName: '' }
  const [, pointName, day, clock] = match
  const parts = [
    day.slice(0, 4),
    day.slice(4, 6),
    day.slice(6),
    clock.slice(0, 2),
    clock.slice(2, 4),
    clock.slice(4),
  ]
  const [year, month, date, hour, minute, second] = parts.map(Number)
  const time = new Date(year, month - 1, date, hour, minute, second)
  // A month 13 would quietly become January of the next year.
  const isReal =
    time.getMonth() === month - 1 && time.getDate() === date && hour < 24 && minute < 60 && second < 60
  return isReal ? { pointName, capturedMs: time.getTime() } : { pointName }
}

/** A project's photos with the points they show; a problem is told in `error` or leaves out what it concerns. */
export async function listProjectPhotos(project: ProjectRecord): Promise<ProjectPhotoListing> {
  const folder = projectPhotosDirectory(project.name)
  try {
    const files = (await callEngine('files', 'list', { folder })).filter(
      ({ name, isFolder }) => !isFolder && photoEndings.test(name),
    )
    const findPoint = files.length > 0 ? await pointFinder(project) : () => undefined
    const photos = files.map(({ name, size, modifiedMs }): ProjectPhoto => {
      const { pointName, capturedMs } = parsePhotoFileName(name.replace(photoEndings, ''))
      const file = { path: `${folder}/${name}`, fileName: name, pointName, capturedMs, modifiedMs, size }
      return { ...file, ...(pointName && findPoint(pointName)) }
    })
    return { folder, photos: photos.sort((a, b) => photoTime(b) - photoTime(a)) }
  } catch (error) {
    engineDebugLog(`media: listing photos failed: ${errorText(error)}`)
    return { folder, photos: [], error: failureReason(error) }
  }
}

type PhotoPlace = Pick<ProjectPhoto, 'point' | 'grid' | 'zone'>

/** Finds a point by its name (of equal names the last) with its place in the project's grid. */
async function pointFinder(project: ProjectRecord): Promise<(name: string) => PhotoPlace | undefined> {
  try {
    const points = await queryProjectPoints(project.name)
    const byName = new Map([
      ...points.map((point) => [photoPointName(point.name), point] as const),
      ...points.map((point) => [point.name, point] as const),
    ])
    const calibration = loadAppliedCalibrationParams(project.id)
    const grid = makePointGrid(points, await readProjectUtmSetting(project.name), calibration)
    return (name) => {
      const point = byName.get(name)
      if (!point) return undefined
      return calibration
        ? { point, grid: grid.local(point) }
        : { point, grid: grid.utm(point), zone: grid.zone }
    }
  } catch (error) {
    engineDebugLog(`media: point lookup failed for ${project.name}: ${errorText(error)}`)
    return () => undefined
  }
}
