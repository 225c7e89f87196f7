import { shortened } from '../app/fileNames.ts'
import { newTimestampId } from '../app/ids.ts'
import { isObject, RecordReader } from '../app/recordReader.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { readStoredJson } from '../app/storedJson.ts'
import { siteCalibrationSettingsKey } from '../geodesy/projectCalibration.ts'
import { coordinateSystemSettingsKey } from '../geodesy/projectCoordinateSystem.ts'
import { callEngine } from '../platform/engine.ts'
import { type ProjectRecord, projectList, projectRecordFromJson } from './projectList.ts'
import { isSameProjectName, NAME_LIMIT_BYTES } from './projectNames.ts'

/**
 * A project is more than its files: the settings hold its record, its site calibration and its coordinate system.
 * They leave the list with it, and wait under its name, like its snapshots and photos, for the day when one of the
 * snapshots is restored.
 */
const keyOf = (projectName: string) => `deleted_project_${projectName}`
const settingKeysOf = (id: string) => [siteCalibrationSettingsKey(id), coordinateSystemSettingsKey(id)]

export async function keepProjectSettings(project: ProjectRecord): Promise<void> {
  const texts = settingKeysOf(project.id).map((key) => settingGet(key, 'text') ?? '')
  await settingSet(keyOf(project.name), JSON.stringify({ project, texts }))
}

export async function removeProjectSettings(project: ProjectRecord): Promise<void> {
  for (const key of settingKeysOf(project.id)) await settingSet(key, undefined)
}

export function isDeletedProject(projectName: string): boolean {
  return settingGet(keyOf(projectName), 'text') !== undefined
}

/**
 * To be called before a project takes a name: what is kept of a deleted one of that name moves on to a free name,
 * such as "Site (2)", under which it can be restored. `own` is the name that the project has until now.
 */
export async function setDeletedProjectAside(projectName: string, own?: string): Promise<void> {
  const kept = new Set(await callEngine('projects', 'keptNames'))
  if (isDeletedProject(projectName)) kept.add(projectName)
  const taken = [
    ...kept,
    ...(await callEngine('projects', 'list')),
    ...projectList.records.map(({ name }) => name),
  ]
  for (const from of kept) {
    if (from === own || !isSameProjectName(from, projectName)) continue
    const to = freeName(from, taken)
    taken.push(to)
    const text = settingGet(keyOf(from), 'text')
    const value = text === undefined ? null : ({ kind: 'text', value: text } as const)
    await callEngine('projects', 'renameDeleted', {
      from,
      to,
      settings: { [keyOf(from)]: null, [keyOf(to)]: value },
    })
    // The engine has written them; the settings of this page follow.
    await settingSet(keyOf(to), text)
    await settingSet(keyOf(from), undefined)
  }
}

function freeName(projectName: string, taken: readonly string[]): string {
  const stem = shortened(projectName.replace(/ \(\d+\)$/, ''), NAME_LIMIT_BYTES - 10)
  for (let number = 2; ; number++) {
    const name = `${stem} (${number})`
    if (!isDeletedProject(name) && !taken.some((other) => isSameProjectName(other, name))) return name
  }
}

/** Puts the settings of a deleted project back and lists it again; false when nothing is known of it. */
export async function bringProjectBack(projectName: string): Promise<boolean> {
  const key = keyOf(projectName)
  const known = readStoredJson(key, ({ project, texts }) => {
    if (!isObject(project) || !Array.isArray(texts)) throw new TypeError('not a deleted project')
    return { project: projectRecordFromJson(new RecordReader(project)), texts: texts.map(String) }
  })
  if (!known) return false
  const id = projectList.find(known.project.id) ? newTimestampId() : known.project.id
  for (const [index, settingKey] of settingKeysOf(id).entries()) {
    await settingSet(settingKey, known.texts[index] || undefined)
  }
  await projectList.upsert({ ...known.project, id, name: projectName })
  await settingSet(key, undefined)
  return true
}
