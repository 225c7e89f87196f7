/*
 * Runs surface jobs in a worker, naming a prepared surface's buffers beside the result; summaries
 * have none.
 */
import { answerPage } from '../../app/workers.ts'
import { doSurfaceJob } from './readSurfaces.ts'
import { buffersOfMesh } from './surfaceMesh.ts'
import { buffersOfTin } from './tinSurface.ts'

answerPage(doSurfaceJob, (result) =>
  'tin' in result ? [...buffersOfTin(result.tin), ...buffersOfMesh(result.mesh)] : [],
)
