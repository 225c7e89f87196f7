/*
 * Leads an import from the file picker to the stored points, with the dialogs in between. Files
 * are picked and probed, then a worker reads them and the page stores the blocks that come back.
 * Tables take a longer way: a preview is cut first, the caller asks for the columns, and a second
 * job reads the file with the answer. Failures are shown where they occur and become undefined, so
 * the steps after them just stop.
 */
import { type ProgressReport, runWithProgress, showMessageDialog } from '../../app/dialogs.ts'
import { ExplainedError, failureReason } from '../../app/failureReason.ts'
import { engineDebugLog, errorText } from '../../app/log.ts'
import { joinTexts, type Text, tr } from '../../app/texts.ts'
import { runInWorker } from '../../app/workers.ts'
import { pickFiles } from '../../platform/fileExchange.ts'
import { type ProjectRecord, projectList } from '../../project/projectList.ts'
import { storePointsInBlocks } from '../../project/stagedPoints.ts'
import {
  fileEnding,
  type ImportFormat,
  type ImportJob,
  type ReadPoints,
  type TablePreview,
  unpackBlock,
} from './importJob.ts'
import type { ImportLog } from './importLog.ts'
import { type ImportTarget, readImportTarget } from './importTarget.ts'
import type { ImportDelimiter } from './pointTable.ts'
import type { TableReading } from './tableColumns.ts'

/** What an import has done. */
export interface PointImportResult extends ImportLog {
  /**
   * Points, not rows: one feature may give several, so this and `skippedCount` need not add up to
   * the rows of the file.
   */
  importedCount: number
}

/** A text file as its table was cut, and its project. */
export interface ColumnQuestion {
  fileName: string
  preview: TablePreview
  target: ImportTarget
  /** Cuts the file at another delimiter; undefined when that failed, which the user was told. */
  readAgain(delimiter: ImportDelimiter): Promise<TablePreview | undefined>
}

/**
 * The two belong together: the columns of a reading fit the table as it was cut at this delimiter.
 */
export interface ColumnMappingChoice {
  delimiter: ImportDelimiter
  reading: TableReading
}

export interface ImportSource {
  name: string
  /** ".csv". */
  extension: string
  kind: ImportFormat | 'table'
}

/**
 * Lets the user pick a file and brings its points into the project. Undefined when the user gave up or it failed, which
 * the user was told: the project is then as it was.
 */
export async function importPickedFile(
  source: ImportSource,
  project: ProjectRecord,
  askForColumns: (question: ColumnQuestion) => Promise<ColumnMappingChoice | undefined>,
): Promise<PointImportResult | undefined> {
  // Both pickers have told the user what was wrong before they return undefined.
  const files = source.kind === 'shp' ? await pickShapefile() : await pickImportFile(source)
  if (!files) return undefined
  try {
    // Reading one byte finds a file that can't be opened before any progress is shown or a worker
    // started. An empty file passes, as its slice is just empty.
    for (const file of files) await file.slice(0, 1).arrayBuffer()
  } catch (error) {
    await showFailure(tr('Could not read file', 'خواندن فایل ممکن نشد'), error)
    return undefined
  }
  const { kind } = source
  // These formats name their own coordinates, so they need no question and run behind a single
  // progress dialog.
  if (kind !== 'table') {
    return behindProgress(async (control) => {
      const target = await readImportTarget(project)
      return importPoints(project, { kind, files, target, timeMs: Date.now() }, control)
    })
  }
  const target = await behindProgress(() => readImportTarget(project))
  if (!target) return undefined
  // Without a delimiter the worker detects one. Every call starts a new worker that reads the file
  // again, so nothing is kept between two cuts.
  const readAgain = (delimiter?: ImportDelimiter) =>
    behindProgress((control) =>
      readInWorker<TablePreview>({ kind: 'preview', files, target, delimiter }, control),
    )
  const preview = await readAgain()
  if (!preview) return undefined
  const columnCount = preview.table.header.length
  // Stops before the question, so `askForColumns` gets a first preview with three columns or more.
  if (columnCount < 3) {
    await showMessageDialog({
      title: tr('Not enough columns', 'تعداد ستون‌ها کافی نیست'),
      text: tr(
        `A point file needs at least 3 columns (Name, X, Y). Detected ${columnCount}.`,
        `فایل نقطه حداقل به ۳ ستون نیاز دارد (نام، X، Y). ${columnCount} ستون شناسایی شد.`,
      ),
      kind: 'error',
    })
    return undefined
  }
  const choice = await askForColumns({ fileName: files[0].name, preview, target, readAgain })
  if (!choice) return undefined
  // The time is taken after the user has answered, however long the question stood open. `choice`
  // brings the delimiter and the reading that a table job needs.
  const job: ImportJob = { kind: 'table', files, target, timeMs: Date.now(), ...choice }
  return behindProgress((control) => importPoints(project, job, control))
}

async function pickImportFile({ name, extension }: ImportSource): Promise<File[] | undefined> {
  const [file] = await pick(extension, false)
  if (!file) return undefined
  // The picker's filter is a hint that users can override. `fileEnding` gives small letters, so
  // "Points.CSV" passes for ".csv", and `extension` has to be in small letters itself.
  if (`.${fileEnding(file.name)}` === extension) return [file]
  await showMessageDialog({
    title: tr('Wrong file type', 'نوع فایل نادرست'),
    text: tr(
      `Please pick a ${name} file (${extension}). You selected "${file.name}".`,
      `لطفاً یک فایل ${name} انتخاب کنید (\u2066${extension}\u2069). شما «\u2068${file.name}\u2069» را انتخاب کردید.`,
    ),
    kind: 'error',
  })
}

const requiredParts = ['.shp', '.shx', '.dbf']

async function pickShapefile(): Promise<File[] | undefined> {
  const files = await pick([...requiredParts, '.prj', '.cpg'].join(','), true)
  if (files.length === 0) return undefined
  const endings = files.map(({ name }) => `.${fileEnding(name)}`)
  const missing = requiredParts.filter((ending) => !endings.includes(ending))
  // An ending that occurs twice makes the set smaller than the list: two .shp with one .shx and
  // one .dbf give 3 against 4. Later the parts are kept by ending, where the second would replace
  // the first.
  if (missing.length === 0 && new Set(endings).size === endings.length) return files
  if (missing.length === 0) {
    await showMessageDialog({
      title: tr('Several shapefiles', 'چند شیپ‌فایل'),
      text: tr('Select the files of one shapefile at a time.', 'هر بار فایل‌های یک شیپ‌فایل را انتخاب کنید.'),
      kind: 'error',
    })
    return undefined
  }
  const list = missing.join(', ')
  await showMessageDialog({
    title: tr('Incomplete shapefile', 'شیپ‌فایل ناقص'),
    text: tr(
      `Select the whole set together: .shp, .shx and .dbf are required (.prj recommended). Missing: ${list}.`,
      `کل مجموعه را با هم انتخاب کنید: \u2066.shp\u2069، \u2066.shx\u2069 و \u2066.dbf\u2069 الزامی هستند (\u2066.prj\u2069 توصیه می‌شود). موارد گم‌شده: \u2066${list}\u2069.`,
    ),
    kind: 'error',
  })
}

/**
 * A failed picker gives an empty list, like one closed without a choice, so callers have one case
 * to handle and the failure is told once.
 */
async function pick(accept: string, multiple: boolean): Promise<File[]> {
  try {
    return await pickFiles(accept, multiple)
  } catch (error) {
    await showFailure(tr('Could not open file picker', 'باز کردن انتخابگر فایل ممکن نشد'), error)
    return []
  }
}

interface ImportControl {
  signal: AbortSignal
  report(progress: ProgressReport): void
}

/** Undefined when the user stopped the work, or it failed and the user was told. */
async function behindProgress<T>(work: (control: ImportControl) => Promise<T>): Promise<T | undefined> {
  // This flag, not the kind of error, tells a stop by the user from a failure: whatever the
  // aborted work throws then stays silent.
  let isCancelled = false
  try {
    return await runWithProgress(tr('Importing…', 'در حال ورود داده…'), (report, signal) => {
      signal.addEventListener('abort', () => {
        isCancelled = true
      })
      return work({ report, signal })
    })
  } catch (error) {
    if (!isCancelled) await showFailure(tr('Import failed', 'ورود داده ناموفق بود'), error)
  }
}

async function showFailure(title: Text, error: unknown): Promise<void> {
  engineDebugLog(`import: ${errorText(error)}`)
  await showMessageDialog({ title, text: failureReason(error), kind: 'error' })
}

/**
 * `T` is not checked against the job: ask for `TablePreview` with the kind "preview" and for
 * `ReadPoints` with all others.
 */
function readInWorker<T extends TablePreview | ReadPoints>(
  job: ImportJob,
  { signal, report }: ImportControl,
): Promise<T> {
  const worker = new Worker(new URL('./import.worker.ts', import.meta.url), { type: 'module' })
  const text = tr('Reading the file', 'خواندن فایل')
  // Shows the text at once, without a fraction. Of the formats, only KML reports fractions while
  // it is read.
  report({ text })
  return runInWorker(worker, job, { signal, onProgress: (fraction) => report({ fraction, text }) })
}

async function importPoints(
  { id }: ProjectRecord,
  job: ImportJob,
  control: ImportControl,
): Promise<PointImportResult> {
  const { blocks, count, log } = await readInWorker<ReadPoints>(job, control)
  // It may have another name by now.
  const project = projectList.find(id)
  // Checked after the reading, which may take long, and before anything is stored.
  if (!project) throw new ExplainedError(projectIsGone)
  // Without points the store is left alone, but the log still goes back to say why.
  if (count > 0) {
    // Each block is wrapped in a function, so that its JSON is parsed when the store asks for it
    // and not for all blocks beforehand.
    await storePointsInBlocks(
      project.name,
      blocks.map((block) => () => unpackBlock(block)),
      {
        signal: control.signal,
        onProgress: (fraction) =>
          control.report({
            fraction,
            text: joinTexts(tr('Storing the points: ', 'ذخیره نقاط: '), `${Math.round(fraction * 100)} %`),
          }),
      },
    )
  }
  return { ...log, importedCount: count }
}

const projectIsGone = tr(
  'The project no longer exists. Nothing was imported.',
  'این پروژه دیگر وجود ندارد. چیزی وارد نشد.',
)
