import { localDateTimeText } from '../app/dates.ts'
import { safeFileName } from '../app/fileNames.ts'
import { newTimestampId } from '../app/ids.ts'
import { isObject, RecordReader } from '../app/recordReader.ts'
import {
  localizationParametersFromJson,
  type SiteCalibrationParams,
  type SiteCalibrationPoint,
  siteCalibrationPointFromJson,
} from './siteCalibration.ts'

/** A calibration kept by name for all projects. Stored as it stands. */
export interface SavedLocalization {
  id: string
  name: string
  /** Local date and time, "2024-03-05T09:07:02.345". */
  saved_at: string
  pairs: readonly SiteCalibrationPoint[]
  params: SiteCalibrationParams
  hrms: number | null
  vrms: number | null
}

const FILE_FORMAT = 'orvane-localization'

export function savedLocalizationFromJson(json: RecordReader): SavedLocalization {
  const params = json.raw('params')
  if (!isObject(params)) throw new TypeError('params is missing')
  return {
    id: json.text('id') || newTimestampId(),
    name: json.text('name'),
    saved_at: localDateTimeText(tryParseDateTime(json.text('saved_at')) ?? new Date()),
    pairs: Array.isArray(json.raw('pairs')) ? json.list('pairs', siteCalibrationPointFromJson) : [],
    params: localizationParametersFromJson(new RecordReader(params)),
    hrms: json.real('hrms') ?? null,
    vrms: json.real('vrms') ?? null,
  }
}

/** The text of an exchange file. */
export function exportLocalizationLibraryJson(entries: readonly SavedLocalization[]): string {
  return JSON.stringify({ format: FILE_FORMAT, version: 1, items: entries }, null, 2)
}

/** Named after its entry, or "localizations.json" for the whole library. */
export function localizationFileName(entry?: SavedLocalization): string {
  return `${safeFileName(entry ? entry.name : 'localizations', 'localization')}.json`
}

/** The entries of an exchange file, with new ids; undefined when it is no such file or holds none. */
export function readLocalizationFile(text: string): SavedLocalization[] | undefined {
  try {
    const file: unknown = JSON.parse(text)
    if (!isObject(file) || file.format !== FILE_FORMAT || !Array.isArray(file.items)) return undefined
    const entries = file.items
      .filter((item) => isObject(item) && isObject(item.params))
      .map((item) => savedLocalizationFromJson(new RecordReader(item)))
    if (entries.length === 0) return undefined
    return entries.map((entry) => ({ ...entry, id: newTimestampId(), name: entry.name || 'Localization' }))
  } catch {
    return undefined
  }
}

/** The local time of an ISO 8601 text, with or without a time of day. */
function tryParseDateTime(text: string): Date | undefined {
  const [, day, time = '00:00'] = /^(\d{4}-\d\d-\d\d)(?:[T ](\d\d:.+))?$/.exec(text.trim()) ?? []
  const date = new Date(`${day}T${time}`)
  return Number.isNaN(date.getTime()) ? undefined : date
}
