import { ExplainedError } from '../../app/failureReason.ts'
import { newTimestampId } from '../../app/ids.ts'
import { type TextPair, tr } from '../../app/texts.ts'
import { ValueHolder } from '../../app/valueHolder.ts'
import { runInWorker } from '../../app/workers.ts'
import { activeGridConverter, gridFrameLabel } from '../../geodesy/gridConverter.ts'
import { callEngine } from '../../platform/engine.ts'
import { dataFileAddress } from '../../platform/fileExchange.ts'
import { writeFileInPieces } from '../../project/export/exportFiles.ts'
import { siteHeightReference } from '../../survey/heights.ts'
import type { PreparedSurface, SurfaceJob, SurfaceSummary } from './readSurfaces.ts'
import { SurfaceDrawing } from './surfaceDrawing.ts'
import { activeSurfaceId, addSurface, type SavedSurface, surfaceFilePath } from './surfaceLibrary.ts'
import { buildSurfaceMesh, type SurfaceMesh } from './surfaceMesh.ts'
import { planeToTinSurface } from './surfacePlane.ts'
import type { TinSurface } from './tinSurface.ts'

/** The surface that is staked out, with its drawing. */
export interface DesignSurface {
  record: SavedSurface
  tin: TinSurface
  mesh: SurfaceMesh
  drawing: SurfaceDrawing
  /** The project's grid when it was placed: another one places it anew. */
  placedIn: string
}

/** Stays when its screen is closed, so that it is there at once the next time. */
export const currentDesignSurface = new ValueHolder<DesignSurface | undefined>(undefined)

export interface SurfaceSettings {
  /** Raises or lowers the whole design. */
  verticalOffsetM: number
  showsTriangles: boolean
  is3d: boolean
  /** By how much the body's heights are stretched. */
  exaggeration: number
}

/** They begin anew with each start of the app. */
export const surfaceSettings = new ValueHolder<SurfaceSettings>({
  verticalOffsetM: 0,
  showsTriangles: false,
  is3d: false,
  exaggeration: 1,
})

export function changeSurfaceSettings(changes: Partial<SurfaceSettings>): void {
  surfaceSettings.value = { ...surfaceSettings.value, ...changes }
}

const gridKey = () => JSON.stringify(activeGridConverter() ?? null)

/** The surface in memory is this very one, where the project still wants it. */
export function isSurfaceInUse(record: SavedSurface): boolean {
  const current = currentDesignSurface.value
  return current?.record === record && current.placedIn === gridKey()
}

export function removeDesignSurface(): void {
  currentDesignSurface.value = undefined
  activeSurfaceId.value = undefined
}

interface Work {
  signal?: AbortSignal
  onProgress?(fraction: number): void
}

/** Prepares a surface and puts it in place of the one in use, which stays when this fails. */
export async function openDesignSurface(record: SavedSurface, work: Work = {}): Promise<DesignSurface> {
  const placedIn = gridKey()
  const { tin, mesh } = record.plane ? preparePlane(record) : await prepareFile(record, work)
  const drawing = new SurfaceDrawing(mesh, tin.minHeightM, tin.maxHeightM)
  const surface = { record, tin, mesh, drawing, placedIn }
  currentDesignSurface.value = surface
  activeSurfaceId.value = record.id
  return surface
}

function preparePlane({ plane, name }: SavedSurface): PreparedSurface {
  const grid = activeGridConverter()
  if (!plane) throw new ExplainedError(tr('This plane has no points.', 'این صفحه نقطه‌ای ندارد.'))
  if (!grid) throw new ExplainedError(noGrid)
  const frame = gridFrameLabel(grid)
  const source = tr(`in the project's grid, ${frame}`, `در شبکه پروژه، ${frame}`)
  const tin = planeToTinSurface(plane, { grid, source }, name)
  return { tin, mesh: buildSurfaceMesh(tin) }
}

const noGrid = tr(
  "Set the project's coordinate system first — a plane is defined on the project grid.",
  'ابتدا سیستم مختصات پروژه را تنظیم کنید — صفحه روی شبکه پروژه تعریف می‌شود.',
)

async function prepareFile(record: SavedSurface, work: Work): Promise<PreparedSurface> {
  const { filePath, sourceName, surfaceName, triangles = 0, minHeightM = 0, maxHeightM = 0 } = record
  if (!filePath || !(await callEngine('files', 'stat', { path: filePath }))) {
    throw new ExplainedError(
      tr(`The stored copy of ${sourceName} is missing.`, `نسخه ذخیره‌شده ${sourceName} موجود نیست.`),
    )
  }
  return runJob(
    {
      kind: 'open',
      address: dataFileAddress(filePath),
      wanted: { name: surfaceName, triangles, minHeightM, maxHeightM },
      projectGrid: activeGridConverter(),
    },
    work,
  )
}

/** The triangulated surfaces of a picked LandXML file. */
export function listSurfaces(file: Blob, work: Work): Promise<SurfaceSummary[]> {
  return runJob({ kind: 'list', file }, work)
}

function runJob<Result>(job: SurfaceJob, work: Work): Promise<Result> {
  const worker = new Worker(new URL('./surface.worker.ts', import.meta.url), { type: 'module' })
  return runInWorker(worker, job, work)
}

/** Copies a picked file into the library, then lists its surface; a copy that nothing names does not stay. */
export async function importSurface(
  file: File,
  { name, triangles, minHeightM, maxHeightM }: SurfaceSummary,
  signal?: AbortSignal,
): Promise<void> {
  const id = newTimestampId()
  const filePath = surfaceFilePath(id)
  await writeFileInPieces(filePath, piecesOf(file), signal)
  const isSaved = await addSurface({
    id,
    name: name || file.name,
    kind: 'file',
    heightReference: siteHeightReference(),
    filePath,
    sourceName: file.name,
    surfaceName: name,
    triangles,
    minHeightM,
    maxHeightM,
  })
  if (isSaved) return
  await callEngine('files', 'remove', { path: filePath }).catch(() => undefined)
  throw new ExplainedError(notListed)
}

const notListed: TextPair = tr('the library could not be saved', 'کتابخانه ذخیره نشد')

/** The page stands still while a piece is handed over. */
const PIECE_BYTES = 1024 * 1024

async function* piecesOf(file: Blob): AsyncGenerator<Uint8Array> {
  for (let at = 0; at < file.size; at += PIECE_BYTES) {
    yield new Uint8Array(await file.slice(at, at + PIECE_BYTES).arrayBuffer())
  }
}
