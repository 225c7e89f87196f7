/*
 * Moves surfaces between files, the library and stakeout, and tells the user how it went. On
 * import the file's ending decides: shared planes are read as JSON text, anything else is listed
 * as LandXML first, so that one surface can be chosen before it is copied. Export copies a stored
 * file or writes a plane as JSON, and opening passes a saved record on for stakeout. Errors in
 * these steps become messages here instead of reaching the caller.
 */
import { runWithProgress, showOptionPickerSheet } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { safeFileName } from '../../app/fileNames.ts'
import { showMessage } from '../../app/messages.ts'
import { readPickedFileAsText } from '../../app/textFiles.ts'
import { ltrText, type TextPair, tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import { pickFile } from '../../platform/fileExchange.ts'
import { ownFolderExportPath } from '../../project/export/exportFiles.ts'
import type { ExportSummary } from '../../project/export/exportSummary.ts'
import { heightReferenceNames, knownHeightReference, siteHeightReference } from '../../survey/heights.ts'
import { changeSurfaceSettings, importSurface, listSurfaces, openDesignSurface } from './designSurface.ts'
import type { SurfaceSummary } from './readSurfaces.ts'
import { exportPlanesJson, importPlanesJson, type SavedSurface } from './surfaceLibrary.ts'

/** Brings a LandXML surface or shared planes into the library, with all questions and messages. */
export async function importSurfaceFile(): Promise<void> {
  const file = await pickFile('.xml,.landxml,.json')
  if (!file) return
  try {
    // Case doesn't matter, so "Pad.JSON" counts as planes too. Both calls are awaited inside the
    // try; without that, their rejections would slip past the catch.
    if (/\.json$/i.test(file.name)) await importPlanes(file)
    else await importLandXml(file)
  } catch (error) {
    // An AbortError means that the work was cancelled through its signal, which is no failure to
    // report.
    if (error instanceof DOMException && error.name === 'AbortError') return
    tellUnreadable(failureReason(error))
  }
}

function tellUnreadable(reason: string): void {
  showMessage(tr(`Could not read that file: ${reason}`, `خواندن فایل ممکن نشد: ${reason}`), {
    kind: 'error',
    durationMs: 8000,
  })
}

async function importPlanes(file: File): Promise<void> {
  const result = await importPlanesJson(await readPickedFileAsText(file))
  // No result means unusable content, while a result with isSaved false means that the planes were
  // read but not stored. Thrown errors go to the catch of importSurfaceFile.
  if (!result) {
    const text = tr(
      'Could not read that file: it is no file of shared planes, or one of its planes is damaged',
      'خواندن فایل ممکن نشد: این فایل صفحه‌های اشتراکی نیست یا یکی از صفحه‌هایش آسیب دیده است',
    )
    showMessage(text, { kind: 'error', durationMs: 8000 })
  } else if (result.isSaved) {
    showMessage(tr(`Added ${result.count} plane(s)`, `${result.count} صفحه اضافه شد`), { kind: 'success' })
  } else showMessage(tr('The planes could not be saved', 'صفحه‌ها ذخیره نشدند'), { kind: 'error' })
}

async function importLandXml(file: File): Promise<void> {
  // Listing and copying are separate runs, so the question in between is put while no progress is
  // running. Each run has its own signal.
  const surfaces = await runWithProgress(tr('Reading the file…', 'در حال خواندن فایل…'), (report, signal) =>
    listSurfaces(file, { signal, onProgress: (fraction) => report({ fraction }) }),
  )
  const surface = surfaces.length === 1 ? surfaces[0] : await chooseLandXmlSurface(surfaces)
  // Without a choice the import ends here, before importSurface has been called.
  if (!surface) return
  await runWithProgress(tr('Copying the file…', 'در حال کپی فایل…'), (_, signal) =>
    importSurface(file, surface, signal),
  )
  const name = surface.name || file.name
  showMessage(tr(`Added "${name}"`, `«${name}» اضافه شد`), { kind: 'success' })
}

/**
 * The whole summary is the value of an option, not its name, because surfaces of one file may
 * share a name. The number of triangles helps to tell them apart.
 */
function chooseLandXmlSurface(surfaces: readonly SurfaceSummary[]): Promise<SurfaceSummary | undefined> {
  return showOptionPickerSheet({
    title: tr('Choose a surface', 'انتخاب سطح'),
    options: surfaces.map((surface) => ({
      value: surface,
      label: surface.name,
      note:
        surface.triangles === 1
          ? tr('1 triangle', '۱ مثلث')
          : tr(`${surface.triangles} triangles`, `${surface.triangles} مثلث`),
    })),
  })
}

/** Writes a surface as a file for other devices; undefined when that failed, which is then said. */
export async function exportSurface(surface: SavedSurface): Promise<ExportSummary | undefined> {
  const { name, filePath, sourceName } = surface
  try {
    // Only the last ending is cut off: "site.v2.xml" gives "site.v2". If nothing remains, as with
    // ".xml", the surface's own name is used. A surface without filePath goes by its name from the
    // start.
    const stem = safeFileName(filePath ? sourceName.replace(/\.[^.]*$/, '') || name : name, 'surface')
    const path = ownFolderExportPath('surface', `${stem}${filePath ? '.xml' : '.json'}`)
    // A surface with a filePath is copied as that stored file, not rebuilt from its triangles; the
    // others are written in the format that importPlanesJson reads.
    if (filePath) await callEngine('files', 'copy', { from: filePath, to: path })
    else await callEngine('files', 'write', { path, content: exportPlanesJson([surface]) })
    // Reached only after the engine has finished, so the summary never names a file whose writing
    // was reported as failed.
    return { title: name, rows: [], files: [path], notes: [] }
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Export failed: ${reason}`, `خروجی گرفتن ناموفق بود: ${reason}`), { kind: 'error' })
  }
}

/** Opens a surface for stakeout, and says where it lies; the one in use stays when that fails. */
export async function loadSurface(record: SavedSurface): Promise<void> {
  const { name } = record
  try {
    const { tin } = await runWithProgress(tr('Loading surface…', 'در حال بارگذاری سطح…'), (report, signal) =>
      openDesignSurface(record, { signal, onProgress: (fraction) => report({ fraction }) }),
    )
    // Must stay after the await: when opening fails or is cancelled, the settings remain as they
    // were.
    changeSurfaceSettings({ showsTriangles: true })
    // Three corner numbers make a triangle, so 6 entries are 2 triangles.
    const count = tin.triangles.length / 3
    const heights = `${tin.minHeightM.toFixed(2)}–${tin.maxHeightM.toFixed(2)}`
    const { source } = tin.placement
    const note = otherReferenceNote(record)
    showMessage(
      tr(
        `${name}: ${count} triangles, ${heights} m, ${source.en}${note.en}`,
        `${name}: ${count} مثلث، ${ltrText(heights)} متر، ${source.fa}${note.fa}`,
      ),
      { atTop: true, durationMs: note.en ? 12_000 : 6000 },
    )
  } catch (error) {
    if (error instanceof DOMException && error.name === 'AbortError') return
    const reason = failureReason(error)
    showMessage(tr(`Could not open ${name}: ${reason}`, `باز کردن ${name} ممکن نشد: ${reason}`), {
      kind: 'error',
      durationMs: 8000,
    })
  }
}

/** A surface that came before the site's localization, or from another site, may lie metres beside its heights. */
function otherReferenceNote({ heightReference }: SavedSurface): TextPair {
  const [own, site] = [knownHeightReference(heightReference), siteHeightReference()].map(
    (reference) => heightReferenceNames[reference] as TextPair,
  )
  // This compares the text objects themselves. Both come from one table, so the same reference
  // gives the same object; building new pairs for each lookup would make the note appear every
  // time.
  return own === site
    ? tr('', '')
    : tr(
        `. Its heights count as "${own.en}", those of points and lines as "${site.en}": see Surface Settings`,
        `. ارتفاع‌های آن «${own.fa}» و ارتفاع نقاط و خطوط «${site.fa}» حساب می‌شود: تنظیمات سطح را ببینید`,
      )
}
