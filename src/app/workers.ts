import { ExplainedError } from './failureReason.ts'
import { errorText } from './log.ts'
import type { TextPair } from './texts.ts'

/**
 * Long work beside the page, one worker for each piece of it. The page begins it:
 *
 *     const worker = new Worker(new URL('./surface.worker.ts', import.meta.url), { type: 'module' })
 *     const surface = await runInWorker<SurfaceJob, Surface>(worker, job, { signal, onProgress })
 *
 * and the worker's file, a thin shell around functions that tests call directly, ends in
 *
 *     answerPage(readSurface, (surface) => [surface.corners.buffer])
 *
 * A worker has no settings, no screen and no engine: what the work needs of them comes with the job.
 */
type Answer<R> =
  | { kind: 'progress'; fraction: number }
  | { kind: 'done'; result: R }
  | { kind: 'failed'; message: string; reason?: TextPair }

/** Ends the worker with the answer, the failure or the signal. */
export async function runInWorker<Job, Result>(
  worker: Worker,
  job: Job,
  { signal, onProgress }: { signal?: AbortSignal; onProgress?(fraction: number): void } = {},
): Promise<Result> {
  try {
    return await new Promise<Result>((resolve, reject) => {
      signal?.throwIfAborted()
      signal?.addEventListener('abort', () => reject(signal.reason), { once: true })
      worker.onmessage = ({ data }: MessageEvent<Answer<Result>>) => {
        if (data.kind === 'progress') onProgress?.(data.fraction)
        else if (data.kind === 'done') resolve(data.result)
        else reject(data.reason ? new ExplainedError(data.reason) : new Error(data.message))
      }
      worker.onerror = (event) => reject(new Error(event.message || 'the worker did not start'))
      worker.postMessage(job)
    })
  } finally {
    worker.terminate()
  }
}

/** In a worker: does the one job that the page sends. `buffersOf` names what is handed over without a copy. */
export function answerPage<Job, Result>(
  work: (job: Job, onProgress: (fraction: number) => void) => Result | Promise<Result>,
  buffersOf: (result: Result) => Transferable[] = () => [],
): void {
  const post = (answer: Answer<Result>, transfer: Transferable[] = []) =>
    globalThis.postMessage(answer, { transfer })
  let lastMs = 0
  const onProgress = (fraction: number) => {
    if (performance.now() - lastMs < 50) return
    lastMs = performance.now()
    post({ kind: 'progress', fraction })
  }
  globalThis.onmessage = async ({ data }: MessageEvent<Job>) => {
    try {
      const result = await work(data, onProgress)
      post({ kind: 'done', result }, buffersOf(result))
    } catch (error) {
      const reason = error instanceof ExplainedError ? error.reason : undefined
      post({ kind: 'failed', message: errorText(error), reason })
    }
  }
}
