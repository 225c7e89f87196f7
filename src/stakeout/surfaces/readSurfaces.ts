/*
 * Reads LandXML files for two jobs: listing their surfaces, and preparing one of them for
 * stakeout. Both parse the whole stream with landXmlReader. A summary from the first job later
 * serves as the key with which the second finds the same surface in the stored file, so both must
 * compute it through summariesOf.
 */
import { ExplainedError } from '../../app/failureReason.ts'
import { tr } from '../../app/texts.ts'
import { readXmlStream } from '../../app/xmlReader.ts'
import type { GridConverter } from '../../geodesy/gridConverter.ts'
import { type LandXmlDocument, landXmlReader, linearUnitFactor } from './landXml.ts'
import { buildSurfaceMesh, type SurfaceMesh } from './surfaceMesh.ts'
import { buildTinFromLandXmlSurface, type TinSurface } from './tinSurface.ts'

/** What tells one surface of a file from the others. */
export interface SurfaceSummary {
  name: string
  triangles: number
  minHeightM: number
  maxHeightM: number
}

/** What a worker does with a file: list its surfaces, or prepare one of them for stakeout. */
export type SurfaceJob =
  | { kind: 'list'; file: Blob }
  | { kind: 'open'; address: string; wanted: SurfaceSummary; projectGrid: GridConverter | undefined }

export interface PreparedSurface {
  tin: TinSurface
  mesh: SurfaceMesh
}

export async function doSurfaceJob(
  job: SurfaceJob,
  onProgress: (fraction: number) => void,
): Promise<SurfaceSummary[] | PreparedSurface> {
  if (job.kind === 'list') {
    return summariesOf(await readLandXml(job.file.stream(), job.file.size, onProgress))
  }
  const response = await fetch(job.address)
  if (!response.ok || !response.body) throw new Error(`${response.status}`)
  const size = Number(response.headers.get('Content-Length'))
  return prepareSurface(await readLandXml(response.body, size, onProgress), job.wanted, job.projectGrid)
}

async function readLandXml(
  stream: ReadableStream<Uint8Array>,
  size: number,
  onProgress: (fraction: number) => void,
): Promise<LandXmlDocument> {
  const reader = landXmlReader()
  await readXmlStream(stream, reader, (bytes) => onProgress(bytes / size))
  // Only after the last byte: finish closes a surface that is still open and throws when the
  // document holds nothing usable.
  return reader.finish()
}

export function summariesOf({ surfaces, linearUnit }: LandXmlDocument): SurfaceSummary[] {
  const unitM = linearUnitFactor(linearUnit)
  return surfaces.map(({ name, faces, elevations }) => {
    let [minHeightM, maxHeightM] = [Number.POSITIVE_INFINITY, Number.NEGATIVE_INFINITY]
    // Walking the faces leaves out points that no triangle uses. The reader drops surfaces without
    // triangles, so the infinities don't survive for what it delivers.
    for (const point of faces) {
      minHeightM = Math.min(minHeightM, elevations[point] * unitM)
      maxHeightM = Math.max(maxHeightM, elevations[point] * unitM)
    }
    return { name, triangles: faces.length / 3, minHeightM, maxHeightM }
  })
}

/** Files may hold several surfaces of one name: the wanted one has the same triangles and heights, too. */
export function prepareSurface(
  document: LandXmlDocument,
  wanted: SurfaceSummary,
  projectGrid: GridConverter | undefined,
): PreparedSurface {
  // Heights are in metres, so this allows a difference of just under a micrometre.
  const near = (a: number, b: number) => Math.abs(a - b) < 1e-6
  // Where two surfaces agree in all four values, the first one is taken.
  const index = summariesOf(document).findIndex(
    ({ name, triangles, minHeightM, maxHeightM }) =>
      name === wanted.name &&
      triangles === wanted.triangles &&
      near(minHeightM, wanted.minHeightM) &&
      near(maxHeightM, wanted.maxHeightM),
  )
  if (index < 0) {
    throw new ExplainedError(
      tr(
        'The stored file does not hold this surface any more. Import it again.',
        'فایل ذخیره‌شده دیگر این سطح را ندارد. آن را دوباره وارد کنید.',
      ),
    )
  }
  // summariesOf keeps the order and drops nothing, so its index is valid in document.surfaces too.
  const tin = buildTinFromLandXmlSurface(document, document.surfaces[index], projectGrid)
  return { tin, mesh: buildSurfaceMesh(tin) }
}
