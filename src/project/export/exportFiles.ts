import { fileTimestampNow } from '../../app/dates.ts'
import { newTimestampId } from '../../app/ids.ts'
import { callEngine } from '../../platform/engine.ts'
import { exportsDirectory } from '../folders.ts'

/** How far long work has come: 0 to 1. */
export interface WorkControl {
  onProgress?(fraction: number): void
  signal?: AbortSignal
}

/** For a file without a time stamp in its name: in a folder of its own it replaces no earlier one. */
export function ownFolderExportPath(folderBeginning: string, fileName: string): string {
  return `${exportsDirectory}/${folderBeginning}_${newTimestampId()}/${fileName}`
}

/** "Site A_pointlist_20240305_090702.csv" in the exports folder. */
export function stampedExportPath(projectName: string, ending: string, stamp = fileTimestampNow()): string {
  return `${exportsDirectory}/${projectName}_${stamp}${ending}`
}

export function fileNameOf(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1)
}

/** Writes a file piece by piece; it appears when it is complete, and replaces one of its name. */
export async function writeFileInPieces(
  path: string,
  pieces: Iterable<string | Uint8Array> | AsyncIterable<string | Uint8Array>,
  signal?: AbortSignal,
): Promise<void> {
  const temporary = `${path}.part`
  await callEngine('files', 'remove', { path: temporary })
  try {
    for await (const content of pieces) {
      signal?.throwIfAborted()
      await callEngine('files', 'append', { path: temporary, content })
    }
    signal?.throwIfAborted()
    await callEngine('files', 'rename', { from: temporary, to: path, mayReplace: true })
  } catch (error) {
    await callEngine('files', 'remove', { path: temporary }).catch(() => undefined)
    throw error
  }
}

const ROWS_IN_A_PIECE = 2000

/** Turns rows into pieces of text; between two pieces the page breathes. */
export function* textPieces<T>(
  head: string,
  rows: readonly T[],
  lineOf: (row: T, index: number) => string,
  {
    tail = '',
    rowsInPiece = ROWS_IN_A_PIECE,
    onProgress,
  }: { tail?: string; rowsInPiece?: number; onProgress?(fraction: number): void } = {},
): Generator<string> {
  let text = head
  for (let index = 0; index < rows.length; index++) {
    text += lineOf(rows[index], index)
    if ((index + 1) % rowsInPiece === 0) {
      yield text
      text = ''
      onProgress?.((index + 1) / rows.length)
    }
  }
  yield text + tail
}
