import { engineDebugLog, errorText } from '../app/log.ts'
import { callEngine } from '../platform/engine.ts'
import { projectPhotosDirectory } from './folders.ts'
import { parsePhotoFileName, photoPointName } from './photos.ts'
import type { ProjectPointRow } from './pointRows.ts'
import { surveyPointList } from './pointStore.ts'
import { executeInProject } from './projectDatabase.ts'
import { projectList } from './projectList.ts'

/** What can be corrected about a stored point; its place and quality stay as they were measured. */
export type PointTexts = Pick<ProjectPointRow, 'name' | 'code' | 'description'>

/** Throws with the reason when nothing was changed. The point's photos follow its name. */
export async function savePointTexts(
  projectName: string,
  point: ProjectPointRow,
  { name, code, description }: PointTexts,
): Promise<void> {
  const sql = 'UPDATE Point SET name = ?, code = ?, description = ? WHERE id = ?'
  await executeInProject(projectName, [{ sql, rows: [[name, code, description, point.id]] }])
  if (projectList.active?.name === projectName) {
    surveyPointList.value = surveyPointList.value.map((entry) =>
      entry.id === point.id ? { ...entry, name, code, comment: description } : entry,
    )
  }
  const [from, to] = [point.name, name].map(photoPointName)
  if (from !== to) await renamePhotos(projectName, from, to)
}

/** A photo that stays behind is still in the project, only without its point. */
async function renamePhotos(projectName: string, from: string, to: string): Promise<void> {
  // Points of one name share their photos.
  if (surveyPointList.value.some(({ name }) => photoPointName(name) === from)) return
  const folder = projectPhotosDirectory(projectName)
  try {
    for (const { name } of await callEngine('files', 'list', { folder })) {
      if (parsePhotoFileName(name.replace(/\.[^.]*$/, '')).pointName !== from) continue
      await callEngine('files', 'rename', {
        from: `${folder}/${name}`,
        to: `${folder}/${to}${name.slice(from.length)}`,
      })
    }
  } catch (error) {
    engineDebugLog(`photos of "${from}" not renamed: ${errorText(error)}`)
  }
}
