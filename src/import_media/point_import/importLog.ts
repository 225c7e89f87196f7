import { numberFromText } from '../../app/numbers.ts'
import { type Text, type TextPair, tr } from '../../app/texts.ts'

/** So many are shown; a file may have a million bad lines. */
const MOST_MESSAGES = 50

/** What an import has to tell besides the points. */
export interface ImportLog {
  /** Rows of the file that did not become points. */
  skippedCount: number
  /** The first texts about single rows, and how many there were. */
  messages: Text[]
  messageCount: number
  /** About the file as a whole. */
  notes: Text[]
  /** That the points may be in the wrong place. */
  warnings: Text[]
}

export function newImportLog(): ImportLog {
  return { skippedCount: 0, messages: [], messageCount: 0, notes: [], warnings: [] }
}

export function tellAbout(log: ImportLog, message: Text): void {
  log.messageCount++
  if (log.messages.length < MOST_MESSAGES) log.messages.push(message)
}

export function skipRow(log: ImportLog, message: Text): void {
  log.skippedCount++
  tellAbout(log, message)
}

/** The point comes in all the same, without a height. */
export function tellUnreadHeight(log: ImportLog, place: TextPair, height: string): void {
  tellAbout(
    log,
    tr(
      `${place.en}: the height "${height}" is no number and was left out.`,
      `${place.fa}: ارتفاع \u2068«${height}»\u2069 عدد نیست و وارد نشد.`,
    ),
  )
}

/** The height in an attribute of a record; undefined for none. */
export function readHeight(log: ImportLog, place: TextPair, height: string): number | undefined {
  const heightM = numberFromText(height)
  if (heightM === undefined && height !== '') tellUnreadHeight(log, place, height)
  return heightM
}
