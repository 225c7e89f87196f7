/*
 * Does the work of an import inside the worker: it previews a table or reads a file of any format
 * into blocks of rows. A reader for the format yields points and the frame of their coordinates,
 * `placePoints` turns these into rows of the project, and the rows leave as encoded JSON. One log
 * passes through all these steps and collects what the user has to be told. A table takes two
 * jobs, first a preview and then the reading with the chosen columns.
 */
import { ExplainedError } from '../../app/failureReason.ts'
import { decodeTextFile } from '../../app/textFiles.ts'
import { tr } from '../../app/texts.ts'
import type { PointTableRow } from '../../project/pointRows.ts'
import { dxfCodePage, readDxfPoints } from './dxfPoints.ts'
import { readGeoJsonPoints } from './geoJsonPoints.ts'
import { type ImportLog, newImportLog } from './importLog.ts'
import type { ImportTarget } from './importTarget.ts'
import { readKmlPoints, readKmzPoints } from './kmlPoints.ts'
import { type FilePoint, placePoints, rowNames } from './placePoints.ts'
import type { PointFrame } from './pointFrames.ts'
import {
  countCommentedPoints,
  detectImportDelimiter,
  type ImportDelimiter,
  type ParsedPointTable,
  parsePointTable,
  previewPointTable,
  readTableRemarks,
} from './pointTable.ts'
import { readShapefilePoints } from './shapefilePoints.ts'
import { suggestTableReading, type TableReading } from './tableColumns.ts'
import { convertImportedTableToPoints } from './tablePoints.ts'

/** A delimited text as the user is asked about it. */
export interface TablePreview {
  /** With the first rows only. */
  table: ParsedPointTable
  rowCount: number
  reading: TableReading
}

/** The points of a file, ready to be stored. */
export interface ReadPoints {
  /** Each a part of the points as JSON, so that the page takes them in one after the other. */
  blocks: Uint8Array<ArrayBuffer>[]
  count: number
  log: ImportLog
}

export type ImportFormat = 'dxf' | 'kml' | 'kmz' | 'geojson' | 'shp'

/** What the worker is asked to do. Several files are those of one shapefile. */
export type ImportJob = { files: readonly File[]; target: ImportTarget } & (
  | { kind: 'preview'; delimiter?: ImportDelimiter }
  | { kind: 'table'; delimiter: ImportDelimiter; reading: TableReading; timeMs: number }
  | { kind: ImportFormat; timeMs: number }
)

export async function runImportJob(
  job: ImportJob,
  onProgress?: (fraction: number) => void,
): Promise<TablePreview | ReadPoints> {
  // A preview needs no log, since it places no points.
  if (job.kind === 'preview') return previewTable(job.files[0], job.target, job.delimiter)
  const log = newImportLog()
  const { points, frame, rowName } = await readPoints(job, log, onProgress)
  // Said only if no reader has given a reason already, as the DXF reader does with its own note.
  // Warnings don't count as one.
  if (points.length === 0 && log.messageCount === 0 && log.notes.length === 0) {
    log.notes.push(tr('The file holds no points.', 'فایل هیچ نقطه‌ای ندارد.'))
  }
  const encoder = new TextEncoder()
  // `result` holds the same log that `placePoints` gets, so what is told during the loop below
  // reaches the page as well.
  const result: ReadPoints = { blocks: [], count: 0, log }
  for (const rows of placePoints(points, frame, job.target, log, { timeMs: job.timeMs, rowName })) {
    result.blocks.push(encoder.encode(JSON.stringify(rows)))
    // Counts the rows that were placed, which is what gets stored, not the points that were read.
    result.count += rows.length
  }
  return result
}

async function previewTable(
  file: File,
  target: ImportTarget,
  delimiter: ImportDelimiter | undefined,
): Promise<TablePreview> {
  const text = decodeTextFile(await bytesOf(file))
  // Text has no NUL characters once decoded, but binary files usually do. The table job doesn't
  // test again, as a preview comes before it.
  if (text.includes('\0')) throw new ExplainedError(tr('This is no text file.', 'این فایل متنی نیست.'))
  // A delimiter chosen by the user wins over the detected one.
  const preview = previewPointTable(text, delimiter ?? detectImportDelimiter(text))
  return { ...preview, reading: suggestTableReading(preview.table, target, readTableRemarks(text)) }
}

async function readPoints(
  job: Exclude<ImportJob, { kind: 'preview' }>,
  log: ImportLog,
  onProgress?: (fraction: number) => void,
): Promise<{ points: FilePoint[]; frame: PointFrame; rowName: (typeof rowNames)[keyof typeof rowNames] }> {
  const { files, target } = job
  const [file] = files
  switch (job.kind) {
    case 'table': {
      const text = decodeTextFile(await bytesOf(file))
      const table = parsePointTable(text, job.delimiter)
      const { isSimulated } = readTableRemarks(text)
      const { xColumn, yColumn } = job.reading.columns
      // The chosen columns decide what looks like a point, so this can't be told before the user
      // has answered.
      const commented = countCommentedPoints(text, job.delimiter, [xColumn, yColumn])
      if (commented > 0) log.warnings.push(commentedPoints(commented))
      const read = convertImportedTableToPoints(table, job.reading, target, log, isSimulated)
      return { ...read, rowName: rowNames.line }
    }
    case 'dxf': {
      const bytes = await bytesOf(file)
      // The bytes serve twice: the header names the code page, which then decodes the whole.
      // Without such a name `decodeTextFile` gets undefined.
      const text = decodeTextFile(bytes, dxfCodePage(bytes))
      return { ...readDxfPoints(text, target, log), rowName: rowNames.point }
    }
    case 'kml': {
      // Progress is the share of the file's bytes: 5 MB of 20 MB give 0.25.
      const onBytes = (count: number) => onProgress?.(count / file.size)
      return { points: await readKmlPoints(file.stream(), log, onBytes), frame: {}, rowName: rowNames.point }
    }
    case 'kmz':
      return { points: await readKmzPoints(await bytesOf(file), log), frame: {}, rowName: rowNames.point }
    case 'geojson':
      return { ...readGeoJsonPoints(decodeTextFile(await bytesOf(file)), log), rowName: rowNames.feature }
    case 'shp': {
      const parts = new Map<string, Uint8Array>()
      // Keyed by ending in small letters, so "ROADS.SHP" is found as "shp".
      for (const part of files) parts.set(fileEnding(part.name), await bytesOf(part))
      // The cast relies on `pickShapefile`, which lets no set through without these three. The
      // .prj and .cpg may be undefined.
      const [shp, shx, dbf] = ['shp', 'shx', 'dbf'].map((ending) => parts.get(ending) as Uint8Array)
      const set = { shp, shx, dbf, prj: parts.get('prj'), cpg: parts.get('cpg') }
      return { ...readShapefilePoints(set, target, log), rowName: rowNames.record }
    }
  }
}

const commentedPoints = (count: number) =>
  tr(
    `Lines that begin with "#" are remarks and were left out, but some look like points: ${count}.`,
    `سطرهایی که با # شروع می‌شوند یادداشت‌اند و وارد نشدند، ولی بعضی شبیه نقطه هستند: ${count}.`,
  )

/** What follows the last dot of a name, in small letters; a name without a dot is taken whole. */
export function fileEnding(name: string): string {
  return name.slice(name.lastIndexOf('.') + 1).toLowerCase()
}

async function bytesOf(file: Blob): Promise<Uint8Array> {
  return new Uint8Array(await file.arrayBuffer())
}

/**
 * Undoes the encoding in `runImportJob`, on the page's side. JSON drops undefined fields and turns
 * NaN into null, so rows come back with those changes.
 */
export function unpackBlock(block: Uint8Array): PointTableRow[] {
  return JSON.parse(new TextDecoder().decode(block))
}
