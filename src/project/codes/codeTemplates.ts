/*
 * Defines quick codes and their templates, and keeps the templates in a record store backed by the
 * settings. JSON from the settings and from exchange files goes through the same tolerant decoder.
 * Changes copy a template, alter the copy and upsert it under the same id, so records are not
 * modified in place. Loading and deleting both pass through `withValidActive`, which keeps at
 * least one template in the list and the active id pointing at one of them.
 */
import { newTimestampId, withOwnIds } from '../../app/ids.ts'
import type { RecordReader } from '../../app/recordReader.ts'
import { RecordStore } from '../../app/recordStore.ts'

/**
 * One list gives both the type and the run-time check in `codeEntryFromJson`, so the two cannot
 * drift apart.
 */
export const codeKinds = ['point', 'line', 'polygon'] as const
export type CodeTemplateEntryKind = (typeof codeKinds)[number]

/** One quick code. Stored as it stands. */
export interface CodeTemplateEntry {
  /**
   * Identifies the code within its template for replacing and removing, so no two entries of one
   * template may share it.
   */
  id: string
  code: string
  description: string
  group: string
  type: CodeTemplateEntryKind
  /** 0xAARRGGBB. */
  color: number
}

/** A named set of quick codes; a project may name the one whose codes it offers. Stored as it stands. */
export interface CodeTemplate {
  id: string
  name: string
  entries: readonly CodeTemplateEntry[]
  /**
   * Milliseconds since 1970. The field names are also the JSON keys, so renaming one would lose
   * the stored value.
   */
  created_at: number
  updated_at: number
}

export const codeTemplates = new RecordStore<CodeTemplate>({
  listKey: 'quick_code_templates_json',
  activeKey: 'quick_code_active_id',
  decode: codeTemplateFromJson,
  upsertActivates: 'when-none',
})

/**
 * A missing or malformed `entries` gives an empty template instead of an error. `withOwnIds` sees
 * to it that entries without an id, or with equal ones, can be told apart.
 */
export function codeTemplateFromJson(json: RecordReader): CodeTemplate {
  // Read first because it is also the fallback for `updated_at`: a record without dates gets the
  // same moment for both.
  const createdAt = json.integer('created_at', Date.now())
  return {
    id: json.text('id'),
    name: json.text('name'),
    entries: Array.isArray(json.raw('entries')) ? withOwnIds(json.list('entries', codeEntryFromJson)) : [],
    created_at: createdAt,
    updated_at: json.integer('updated_at', createdAt),
  }
}

function codeEntryFromJson(json: RecordReader): CodeTemplateEntry {
  const kind = json.text('type').toLowerCase()
  // Taken raw so that a fraction can be cut off, 12.7 becoming 12, while a colour given as text
  // falls back to the default.
  const color = json.raw('color')
  return {
    id: json.text('id'),
    code: json.text('code'),
    description: json.text('description'),
    group: json.text('group', 'Undefined'),
    type: codeKinds.find((known) => known === kind) ?? 'point',
    color: typeof color === 'number' ? Math.trunc(color) : 0xff1565c0,
  }
}

/**
 * Builds the template only; the caller has to upsert it.
 */
export function newCodeTemplate(name: string, entries: readonly CodeTemplateEntry[] = []): CodeTemplate {
  const now = Date.now()
  return { id: newTimestampId(), name, entries, created_at: now, updated_at: now }
}

/** The list with a default template when there is none, and an active id that names one of them. */
function withValidActive(records: CodeTemplate[], activeId: string) {
  // The fixed id lets the default template be found again under a known id.
  if (records.length === 0) {
    return { records: [{ ...newCodeTemplate('default'), id: 'default' }], activeId: 'default' }
  }
  return { records, activeId: records.some(({ id }) => id === activeId) ? activeId : records[0].id }
}

export function loadCodeTemplates(): Promise<void> {
  return codeTemplates.load(withValidActive)
}

/**
 * Deleting the active template makes the first remaining one active. List and active id are
 * replaced in one call.
 */
export function deleteCodeTemplate(id: string): Promise<boolean> {
  const rest = codeTemplates.records.filter((template) => template.id !== id)
  const { records, activeId } = withValidActive(rest, codeTemplates.activeId)
  return codeTemplates.replaceAll(records, activeId)
}

export async function setActiveCodeTemplate(id: string): Promise<void> {
  if (codeTemplates.find(id)) await codeTemplates.setActive(id)
}

/** Stores a new name; blanks and the same name change nothing. */
export async function renameCodeTemplate(id: string, name: string): Promise<void> {
  const template = codeTemplates.find(id)
  const trimmed = name.trim()
  // Returning early also leaves `updated_at` alone: "Roads " given for "Roads" is no change.
  if (!template || trimmed === '' || trimmed === template.name) return
  await codeTemplates.upsert({ ...template, name: trimmed, updated_at: Date.now() })
}

/** Replaces the code of this id in place, or adds it at the end. */
export function upsertTemplateEntry(templateId: string, entry: CodeTemplateEntry): Promise<void> {
  return changeEntries(templateId, (entries) => {
    const index = entries.findIndex(({ id }) => id === entry.id)
    // `with` copies the array, so the stored entries stay as they are until the upsert.
    return index < 0 ? [...entries, entry] : entries.with(index, entry)
  })
}

export function removeCodeTemplateEntry(templateId: string, entryId: string): Promise<void> {
  return changeEntries(templateId, (entries) => entries.filter(({ id }) => id !== entryId))
}

/**
 * `change` must return a new array and leave the given one alone. When the template no longer
 * exists, the call ends without storing anything.
 */
async function changeEntries(
  templateId: string,
  change: (entries: readonly CodeTemplateEntry[]) => readonly CodeTemplateEntry[],
): Promise<void> {
  const template = codeTemplates.find(templateId)
  if (!template) return
  await codeTemplates.upsert({ ...template, entries: change(template.entries), updated_at: Date.now() })
}

/**
 * For showing only; the stored name stays blank.
 */
export function templateDisplayName(template: CodeTemplate): string {
  return template.name.trim() || 'Untitled template'
}
