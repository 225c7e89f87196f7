/*
 * Runs import jobs off the page's thread, listing their blocks' buffers beside the result.
 */
import { answerPage } from '../../app/workers.ts'
import { type ImportJob, type ReadPoints, runImportJob, type TablePreview } from './importJob.ts'

answerPage<ImportJob, TablePreview | ReadPoints>(runImportJob, (result) =>
  'blocks' in result ? result.blocks.map(({ buffer }) => buffer) : [],
)
