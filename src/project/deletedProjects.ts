import { isObject, RecordReader } from '../app/recordReader.ts'
import { settingGet, settingSet } from '../app/settings.ts'
import { readStoredJson } from '../app/storedJson.ts'
import { siteCalibrationSettingsKey } from '../geodesy/projectCalibration.ts'
import { coordinateSystemSettingsKey } from '../geodesy/projectCoordinateSystem.ts'
import { type ProjectRecord, projectList, projectRecordFromJson } from './projectList.ts'

/**
 * A project is more than its files: the settings hold its record, its site calibration and its coordinate system.
 * They leave the list with it, and wait under its name for the day when one of its snapshots is restored.
 */
const keyOf = (projectName: string) => `deleted_project_${projectName}`
const settingKeysOf = (id: string) => [siteCalibrationSettingsKey(id), coordinateSystemSettingsKey(id)]

export async function removeProjectSettings(project: ProjectRecord, mayComeBack: boolean): Promise<void> {
  const keys = settingKeysOf(project.id)
  if (mayComeBack) {
    const texts = keys.map((key) => settingGet(key, 'text') ?? '')
    await settingSet(keyOf(project.name), JSON.stringify({ project, texts }))
  }
  for (const key of keys) await settingSet(key, undefined)
}

/** Puts the settings of a deleted project back and lists it again; false when nothing is known of it. */
export async function bringProjectBack(projectName: string): Promise<boolean> {
  const key = keyOf(projectName)
  const known = readStoredJson(key, ({ project, texts }) => {
    if (!isObject(project) || !Array.isArray(texts)) throw new TypeError('not a deleted project')
    return { project: projectRecordFromJson(new RecordReader(project)), texts: texts.map(String) }
  })
  if (!known || projectList.find(known.project.id)) return false
  for (const [index, settingKey] of settingKeysOf(known.project.id).entries()) {
    await settingSet(settingKey, known.texts[index] || undefined)
  }
  await projectList.upsert(known.project)
  await settingSet(key, undefined)
  return true
}
