import { localDateTimeText } from '../app/dates.ts'
import { ExplainedError, failureReason } from '../app/failureReason.ts'
import { safeFileName } from '../app/fileNames.ts'
import { newTimestampId } from '../app/ids.ts'
import { isObject, RecordReader } from '../app/recordReader.ts'
import { tr } from '../app/texts.ts'
import {
  localizationParametersFromJson,
  readCalibrationPairs,
  type SiteCalibrationParams,
  type SiteCalibrationPoint,
} from './siteCalibration.ts'

/** A calibration kept by name for all projects. */
export interface SavedLocalization {
  id: string
  name: string
  /** Local date and time, "2024-03-05T09:07:02.345". */
  saved_at: string
  pairs: readonly SiteCalibrationPoint[]
  params: SiteCalibrationParams
  hrms: number | null
  vrms: number | null
  /** Stored pairs that could not be read: they stay in the stored list. */
  unreadablePairs: readonly unknown[]
}

const FILE_FORMAT = 'orvane-localization'

export function savedLocalizationFromJson(json: RecordReader): SavedLocalization {
  const params = json.raw('params')
  if (!isObject(params)) throw new ExplainedError(tr('it has no parameters', 'پارامتر ندارد'))
  return {
    id: json.text('id') || newTimestampId(),
    name: json.text('name'),
    saved_at: localDateTimeText(tryParseDateTime(json.text('saved_at')) ?? new Date()),
    ...readCalibrationPairs(json.raw('pairs')),
    params: localizationParametersFromJson(new RecordReader(params)),
    hrms: json.real('hrms') ?? null,
    vrms: json.real('vrms') ?? null,
  }
}

export function savedLocalizationToJson({ unreadablePairs, ...entry }: SavedLocalization): object {
  return { ...entry, pairs: [...entry.pairs, ...unreadablePairs] }
}

/** The text of an exchange file. */
export function exportLocalizationLibraryJson(entries: readonly SavedLocalization[]): string {
  return JSON.stringify(
    { format: FILE_FORMAT, version: 1, items: entries.map(savedLocalizationToJson) },
    null,
    2,
  )
}

/** Named after its entry, or "localizations.json" for the whole library. */
export function localizationFileName(entry?: SavedLocalization): string {
  return `${safeFileName(entry ? entry.name : 'localizations', 'localization')}.json`
}

/** What an exchange file holds. */
export interface LocalizationFile {
  /** The sound entries, with new ids. */
  entries: SavedLocalization[]
  /** The other ones, and why each can't be used. */
  refused: { name: string; reason: string }[]
  /** How many pairs of the sound entries are left out, since they have no known or no measured place. */
  leftOutPairs: number
}

/** Undefined when the text is no such file. */
export function readLocalizationFile(text: string): LocalizationFile | undefined {
  let file: unknown
  try {
    file = JSON.parse(text)
  } catch {
    return undefined
  }
  if (!isObject(file) || file.format !== FILE_FORMAT || !Array.isArray(file.items)) return undefined
  const read: LocalizationFile = { entries: [], refused: [], leftOutPairs: 0 }
  for (const item of file.items.filter(isObject)) {
    const json = new RecordReader(item)
    const name = json.text('name') || 'Localization'
    try {
      const entry = savedLocalizationFromJson(json)
      const pairs = entry.pairs.map((pair) => ({ ...pair, id: newTimestampId() }))
      read.entries.push({ ...entry, id: newTimestampId(), name, pairs, unreadablePairs: [] })
      read.leftOutPairs += entry.unreadablePairs.length
    } catch (error) {
      read.refused.push({ name, reason: failureReason(error) })
    }
  }
  return read
}

/** The local time of an ISO 8601 text, with or without a time of day. */
function tryParseDateTime(text: string): Date | undefined {
  const [, day, time = '00:00'] = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:.+))?$/.exec(text.trim()) ?? []
  const date = new Date(`${day}T${time}`)
  return Number.isNaN(date.getTime()) ? undefined : date
}
