import { localDateTimeText } from '../../app/dates.ts'
import { newTimestampId } from '../../app/ids.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { isObject, RecordReader } from '../../app/recordReader.ts'
import { RecordStore } from '../../app/recordStore.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { callEngine } from '../../platform/engine.ts'
import { type HeightReference, siteHeightReference } from '../../survey/heights.ts'
import type { SurfacePlane } from './surfacePlane.ts'

export type SurfaceKind = 'plane' | 'file'

/** A design surface of the library, for all projects. */
export interface SavedSurface {
  id: string
  name: string
  kind: SurfaceKind
  /** Local date and time of its making. */
  savedAt: string
  /** What its heights are counted from. */
  heightReference: HeightReference
  plane?: SurfacePlane
  /** Of a LandXML file: the library's own copy, below the data folder. */
  filePath?: string
  /** The file that was picked, and the surface in it. */
  sourceName: string
  surfaceName: string
  triangles?: number
  minHeightM?: number
  maxHeightM?: number
}

const references: readonly HeightReference[] = ['orthometric', 'ellipsoidal', 'local']

export const surfaceLibrary = new RecordStore<SavedSurface>({
  listKey: 'surface_library',
  decode: surfaceFromJson,
  encode: surfaceToJson,
  upsertActivates: 'when-asked',
})

/** The surface that is being staked out; none after a start. */
export const activeSurfaceId = new ValueHolder<string | undefined>(undefined)

/** Where the copies of imported files lie. */
export function surfaceFilePath(id: string): string {
  return `support/surfaces/${id}.xml`
}

/** Newest first. */
export function addSurface(
  surface: Omit<SavedSurface, 'id' | 'savedAt'> & { id?: string },
): Promise<boolean> {
  const record = { id: newTimestampId(), savedAt: localDateTimeText(new Date()), ...surface }
  return addRecords([record])
}

/** What the disk refuses does not stay in the list: the user tries again, and would have it twice. */
async function addRecords(added: readonly SavedSurface[]): Promise<boolean> {
  const former = surfaceLibrary.records
  if (await surfaceLibrary.replaceAll([...added, ...former])) return true
  await surfaceLibrary.replaceAll([...former])
  return false
}

/** Puts a record in place of the one with its id, or back into the library where it was deleted meanwhile. */
export function updateSurface(surface: SavedSurface): Promise<boolean> {
  return surfaceLibrary.find(surface.id) ? surfaceLibrary.upsert(surface) : addSurface(surface)
}

/** False when the list could not be saved; its file is then still there. */
export async function deleteSurface({ id, filePath }: SavedSurface): Promise<boolean> {
  if (!(await surfaceLibrary.delete(id))) return false
  if (activeSurfaceId.value === id) activeSurfaceId.value = undefined
  if (filePath) {
    await callEngine('files', 'remove', { path: filePath }).catch((error: unknown) =>
      engineDebugLog(`surface library: could not delete ${filePath}: ${errorText(error)}`),
    )
  }
  return true
}

const FILE_FORMAT = 'orvane-surface-planes'

/** The planes among these records, for other devices. */
export function exportPlanesJson(surfaces: readonly SavedSurface[]): string {
  const items = surfaces.filter(({ kind }) => kind === 'plane').map(surfaceToJson)
  return JSON.stringify({ format: FILE_FORMAT, version: 1, items }, null, 2)
}

/** Adds the planes of an exchange file, all or none; undefined when it is no such file or holds none. */
export async function importPlanesJson(
  text: string,
): Promise<{ count: number; isSaved: boolean } | undefined> {
  const planes = readPlanes(text)
  if (planes.length === 0) return undefined
  // The last one of the file comes to stand first, as if they had been entered one by one.
  const added = planes.map((plane) => ({ ...plane, id: newTimestampId() })).reverse()
  return { count: added.length, isSaved: await addRecords(added) }
}

function readPlanes(text: string): SavedSurface[] {
  try {
    const file: unknown = JSON.parse(text)
    if (!isObject(file) || file.format !== FILE_FORMAT || !Array.isArray(file.items)) return []
    return file.items
      .filter((item) => isObject(item) && isObject(item.plane))
      .map((item) => surfaceFromJson(new RecordReader(item)))
      .filter(({ kind, plane }) => kind === 'plane' && plane)
      .map((surface) => ({
        ...surface,
        name: surface.name || 'Plane',
        filePath: undefined,
        sourceName: '',
        surfaceName: '',
      }))
  } catch {
    return []
  }
}

function surfaceFromJson(json: RecordReader): SavedSurface {
  const kind = json.raw('kind')
  if (kind !== 'plane' && kind !== 'file') throw new TypeError('an unknown kind of surface')
  const id = json.text('id')
  if (id === '') throw new TypeError('the id is missing')
  const plane = json.raw('plane')
  return {
    id,
    name: json.text('name'),
    kind,
    savedAt: json.text('saved_at') || localDateTimeText(new Date()),
    heightReference: json.oneOf('height_reference', references, siteHeightReference()),
    plane: isObject(plane) ? planeFromJson(new RecordReader(plane)) : undefined,
    filePath: json.text('file_path') || undefined,
    sourceName: json.text('source_name'),
    surfaceName: json.text('surface_name'),
    triangles: json.integer('triangles'),
    minHeightM: json.real('min_z'),
    maxHeightM: json.real('max_z'),
  }
}

function surfaceToJson(surface: SavedSurface): object {
  const { plane } = surface
  return {
    id: surface.id,
    name: surface.name,
    kind: surface.kind,
    saved_at: surface.savedAt,
    plane: plane
      ? {
          points: plane.points.map(({ northM, eastM, heightM }) => ({ n: northM, e: eastM, h: heightM })),
          azimuth: plane.azimuthDeg,
          slope_along: plane.slopeAlong,
          slope_across: plane.slopeAcross,
          radius: plane.radiusM,
        }
      : null,
    file_path: surface.filePath ?? null,
    source_name: surface.sourceName,
    surface_name: surface.surfaceName,
    triangles: surface.triangles ?? null,
    min_z: surface.minHeightM ?? null,
    max_z: surface.maxHeightM ?? null,
    height_reference: surface.heightReference,
  }
}

/** Throws for a plane without one to three whole points: its record is then kept as it stands. */
function planeFromJson(json: RecordReader): SurfacePlane {
  const points = json
    .list('points', (point) => [point.real('n'), point.real('e'), point.real('h')])
    .flatMap(([northM, eastM, heightM]) =>
      northM === undefined || eastM === undefined || heightM === undefined
        ? []
        : [{ northM, eastM, heightM }],
    )
  if (points.length < 1 || points.length > 3) throw new TypeError('a plane without its points')
  return {
    points,
    azimuthDeg: json.real('azimuth', 0),
    slopeAlong: json.real('slope_along', 0),
    slopeAcross: json.real('slope_across', 0),
    radiusM: json.real('radius', 200),
  }
}
