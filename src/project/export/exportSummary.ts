/*
 * Turns the results of the different exports into one shape for the result dialog, and helps with
 * what can be done with the files afterwards. Each summary function takes a finished result and
 * builds title, rows, files and notes from it without touching the files. The last two functions
 * work on a path: one finds its MIME type, the other asks the platform to open its folder.
 */
import { formatByteSize } from '../../app/numbers.ts'
import { type Text, type TextPair, tr } from '../../app/texts.ts'
import { callEngine } from '../../platform/engine.ts'
import type { PhotoExportResult } from './photoExport.ts'
import type { ProjectExportResult } from './projectExport.ts'

/** What the result dialog shows after any export. */
export interface ExportSummary {
  title: Text
  /**
   * Values are finished text, with numbers already formatted; `kind` tells the rows apart without
   * looking at their translated labels.
   */
  rows: { kind: 'points' | 'photos' | 'size' | 'files'; label: Text; value: string }[]
  /** Paths below the data folder, such as "Download/Orvane/exports/Site_20240305_090702.csv". */
  files: readonly string[]
  notes: readonly Text[]
}

export const nothingExported = tr('Nothing exported', 'چیزی خروجی گرفته نشد')
export const filesLabel = tr('Files', 'فایل‌ها')

/** `formatName` is the label of the tapped card. */
export function projectExportSummary(
  formatName: string,
  { files, pointCount, notes }: ProjectExportResult,
): ExportSummary {
  // Without a file the counts are left out, but the notes stay, as they can tell why nothing was
  // written.
  if (files.length === 0) return { title: nothingExported, rows: [], files, notes }
  return {
    title: tr(`Exported as ${formatName}`, `خروجی ${formatName} انجام شد`),
    rows: [
      { kind: 'points', label: tr('Points', 'نقاط'), value: String(pointCount) },
      { kind: 'files', label: filesLabel, value: String(files.length) },
    ],
    files,
    notes,
  }
}

/**
 * Has no case for an empty result, since `writePointListFile` throws before it answers a path for
 * zero rows.
 */
export function pointListSummary(path: string, rowCount: number): ExportSummary {
  return {
    title: tr('Point list exported', 'فهرست نقاط خروجی گرفته شد'),
    rows: [
      { kind: 'points', label: tr('Points', 'نقاط'), value: String(rowCount) },
      { kind: 'files', label: filesLabel, value: '1' },
    ],
    files: [path],
    notes: [],
  }
}

export function photoExportSummary(result: PhotoExportResult): ExportSummary {
  const { files, photoCount, totalBytes, notes } = result
  if (files.length === 0) return { title: nothingExported, rows: [], files, notes }
  return {
    title: tr('Images exported', 'تصاویر خروجی گرفته شد'),
    rows: [
      { kind: 'photos', label: tr('Photos', 'تصاویر'), value: String(photoCount) },
      { kind: 'size', label: tr('Total size', 'حجم کل'), value: formatByteSize(totalBytes) },
      { kind: 'files', label: filesLabel, value: String(files.length) },
    ],
    files,
    notes,
  }
}

/**
 * Keys are lower-case extensions without the dot.
 */
const mimeTypes: Record<string, string> = {
  csv: 'text/csv',
  txt: 'text/plain',
  json: 'application/json',
  dxf: 'application/dxf',
  dwg: 'application/acad',
}

/** For the share sheet; other formats go without. */
export function exportMimeType(path: string): string | undefined {
  // "Site.CSV" is looked up as `csv` and gives `text/csv`, while "Site.kml" gives undefined.
  return mimeTypes[path.slice(path.lastIndexOf('.') + 1).toLowerCase()]
}

/** Shows the folder of a file in the device's file manager; a text when that can't be done. */
export async function openExportFolder(path: string | undefined): Promise<TextPair | undefined> {
  const folder = path?.slice(0, path.lastIndexOf('/'))
  // Without a path the engine isn't called at all. A call that fails counts as not opened, so the
  // caller gets the text instead of an exception.
  const opened = folder
    ? await callEngine('com.orvane.plovex/engine', 'open_folder', { path: folder }).catch(() => false)
    : false
  return opened
    ? undefined
    : tr(
        'No file manager on this device could open that folder.',
        'هیچ فایل‌منیجری در این دستگاه نتوانست این پوشه را باز کند.',
      )
}
