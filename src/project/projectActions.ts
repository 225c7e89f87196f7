import { failureReason } from '../app/failureReason.ts'
import { newTimestampId } from '../app/ids.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { settingGet } from '../app/settings.ts'
import { type Text, tr } from '../app/texts.ts'
import { parseUtmZoneText, utmZoneFromLatLon, utmZoneLabel } from '../geodesy/utm.ts'
import { callEngine, EngineError } from '../platform/engine.ts'
import {
  bringProjectBack,
  isDeletedProject,
  keepProjectSettings,
  removeProjectSettings,
  setDeletedProjectAside,
} from './deletedProjects.ts'
import {
  firstPointPosition,
  type GridChange,
  replaceGridSourcedPointsOfProject,
} from './gridSourcedPoints.ts'
import { holdPointsDuring, loadSurveyPointsFromDatabase } from './pointStore.ts'
import { createProjectDatabase, readProjectUtmSetting, setProjectDatabaseUtm } from './projectDatabase.ts'
import {
  DEFAULT_COORDINATE_SYSTEM,
  newProjectRecord,
  type ProjectRecord,
  projectList,
  withValidActiveProject,
} from './projectList.ts'
import { isSameProjectName, nameTakenText, projectNameProblem } from './projectNames.ts'

/** What the project editor edits; the other fields of a record are carried over. */
export type ProjectForm = Pick<
  ProjectRecord,
  'name' | 'coordinate_system' | 'code_template_id' | 'outsourcing' | 'description'
>

export type ActionResult =
  | { ok: true; warning?: Text }
  /** `field` names the field of the form that the text is about. */
  | { ok: false; text: Text; field?: keyof ProjectForm }

let lastAction: Promise<unknown> = Promise.resolve()

/** Files and list change together, so one change waits for the other. */
function inTurn<T>(action: () => Promise<T>): Promise<T> {
  const result = lastAction.then(action)
  lastAction = result.catch(() => undefined)
  return result
}

/** Creates a project or changes `edited`. A new one becomes the active one. */
export function saveProject(edited: ProjectRecord | undefined, form: ProjectForm): Promise<ActionResult> {
  return inTurn(async () => {
    const name = form.name.trim()
    const problem = projectNameProblem(name)
    if (problem) return { ok: false, text: problem, field: 'name' }
    const record = newProjectRecord({
      id: newTimestampId(),
      ...edited,
      ...form,
      name,
      description: form.description.trim(),
      updated_at: Date.now(),
    })
    try {
      const databases = await callEngine('projects', 'list')
      const others = [...databases, ...projectList.records.map((project) => project.name)]
      const isTaken = others.some((other) => other !== edited?.name && isSameProjectName(other, name))
      if (isTaken && name !== edited?.name) {
        return { ok: false, text: nameTakenText(name), field: 'name' }
      }
      if (edited && databases.includes(edited.name)) await changeDatabase(edited, record)
      else {
        if (!edited) await setDeletedProjectAside(name)
        await createProjectDatabase(name, record.coordinate_system)
      }
    } catch (error) {
      const reason = failureReason(error)
      return {
        ok: false,
        text: tr(
          `Could not save the project database: ${reason}`,
          `ذخیره پایگاه داده پروژه ممکن نشد: ${reason}`,
        ),
      }
    }
    await projectList.upsert(record, !edited)
    if (!edited || edited.coordinate_system === record.coordinate_system) return { ok: true }
    return placeGridPoints(record, { from: edited.coordinate_system })
  })
}

/** An engine that dies during a rename finishes it at its next start, and nobody hears its answer. */
async function wasMoved(from: string, to: string): Promise<boolean> {
  const names = await callEngine('projects', 'list').catch((): string[] => [])
  return names.includes(to) && !names.includes(from)
}

/** Moves the files and saves the record as one step; a failure leaves database and record as they were. */
async function changeDatabase(old: ProjectRecord, next: ProjectRecord): Promise<void> {
  await setProjectDatabaseUtm(old.name, next.coordinate_system)
  if (old.name === next.name) return
  try {
    await setDeletedProjectAside(next.name, old.name)
    await holdPointsDuring(async () => {
      await callEngine('projects', 'rename', {
        from: old.name,
        to: next.name,
        settings: { projects_json: { kind: 'text', value: projectList.listTextWith(next) } },
      }).catch(async (error: unknown) => {
        if (!(await wasMoved(old.name, next.name))) throw error
      })
      await projectList.upsert(next)
    })
  } catch (error) {
    await setProjectDatabaseUtm(old.name, old.coordinate_system)
    throw error
  }
}

/** Points that were entered as grid coordinates keep those and move on earth. */
async function placeGridPoints(project: ProjectRecord, change: GridChange): Promise<ActionResult> {
  try {
    await replaceGridSourcedPointsOfProject(project, change)
    return { ok: true }
  } catch (error) {
    const reason = failureReason(error)
    engineDebugLog(`project edit: re-placing grid points failed: ${errorText(error)}`)
    return {
      ok: true,
      warning: tr(
        `The project was saved, but its points entered by E/N still lie in the old zone: ${reason}`,
        `پروژه ذخیره شد، اما نقاط واردشده با E/N هنوز در زون قبلی هستند: ${reason}`,
      ),
    }
  }
}

/**
 * Lists databases that were copied into the projects folder, and gives a record without database a new one. At the
 * first start such a record is a new project; later its file was removed, and its backups stay with it.
 */
export function syncProjectsWithDatabaseFiles({ isFirstStart = false } = {}): Promise<void> {
  return inTurn(async () => {
    const databases = await callEngine('projects', 'list')
    const found: ProjectRecord[] = []
    for (const name of databases) {
      if (projectList.records.some((project) => project.name === name)) continue
      // A file that was copied here is another project.
      if (isDeletedProject(name)) await setDeletedProjectAside(name)
      const coordinate_system =
        (await readDatabaseCoordinateSystem(name)) ??
        (await zoneOfFirstPoint(name)) ??
        DEFAULT_COORDINATE_SYSTEM
      found.push(newProjectRecord({ id: newTimestampId(), name, coordinate_system }))
    }
    for (const project of projectList.records) {
      if (databases.includes(project.name)) continue
      if (isFirstStart) await makeDatabaseOfNewProject(project)
      else await makeMissingDatabase(project)
    }
    const { records, activeId } = withValidActiveProject(
      [...projectList.records, ...found],
      projectList.activeId,
    )
    if (found.length > 0 || activeId !== projectList.activeId) await projectList.replaceAll(records, activeId)
  })
}

/** "UTM 38N" as the database names its zone; undefined when it names none or can't be read. */
async function readDatabaseCoordinateSystem(name: string): Promise<string | undefined> {
  const zone = parseUtmZoneText(await readProjectUtmSetting(name).catch(() => ''))
  return zone && utmZoneLabel(zone)
}

async function zoneOfFirstPoint(name: string): Promise<string | undefined> {
  const position = await firstPointPosition(name).catch(() => undefined)
  return position && utmZoneLabel(utmZoneFromLatLon(position))
}

async function makeMissingDatabase({ name, coordinate_system }: ProjectRecord): Promise<void> {
  await createProjectDatabase(name, coordinate_system).catch((error) => {
    engineDebugLog(`project database of "${name}" not made: ${errorText(error)}`)
  })
}

/** For projects that the app makes by itself: they get a database whatever happens. */
async function makeDatabaseOfNewProject(project: ProjectRecord): Promise<void> {
  await setDeletedProjectAside(project.name).catch((error) => {
    engineDebugLog(`what is kept of an old "${project.name}" was not set aside: ${errorText(error)}`)
  })
  await makeMissingDatabase(project)
}

export type DeleteResult = { kind: 'deleted' } | { kind: 'no-backup' | 'failed'; reason: string }

/**
 * Deletes a project with its calibration. With automatic backups on, a snapshot comes first; when that fails
 * ('no-backup') nothing is deleted unless the user says so (`withoutBackup`).
 */
export function deleteProject(project: ProjectRecord, withoutBackup = false): Promise<DeleteResult> {
  return inTurn(async () => {
    const { id, name } = project
    if (settingGet('auto_backup_projects', 'flag') && !withoutBackup) {
      try {
        await callEngine('projects', 'snapshot', { name })
      } catch (error) {
        engineDebugLog(`backup before delete of "${name}" failed: ${errorText(error)}`)
        return { kind: 'no-backup', reason: failureReason(error) }
      }
    }
    const others = projectList.records.filter((record) => record.id !== id)
    try {
      await callEngine('projects', 'remove', { name })
    } catch (error) {
      return { kind: 'failed', reason: failureReason(error) }
    }
    const snapshots = await callEngine('projects', 'snapshots').catch(() => [])
    if (snapshots.some((group) => group.project === name)) await keepProjectSettings(project)
    if (others.length === 0) {
      // Under a new id: what is kept under the old one belongs to the deleted project.
      others.push(newProjectRecord({ id: newTimestampId(), name: 'default' }))
      await makeDatabaseOfNewProject(others[0])
    }
    const { records, activeId } = withValidActiveProject(others, projectList.activeId)
    await projectList.replaceAll(records, activeId)
    await removeProjectSettings(project)
    return { kind: 'deleted' }
  })
}

export async function setActiveProject(id: string): Promise<void> {
  if (projectList.find(id)) await projectList.setActive(id)
}

/** Puts a snapshot in the place of the project's database, which is saved as a snapshot itself. */
export async function restoreSnapshot(projectName: string, fileName: string): Promise<ActionResult> {
  try {
    const findListed = () => projectList.records.find(({ name }) => name === projectName)
    const isKnown = await inTurn(async () => {
      await callEngine('projects', 'restore', { name: projectName, fileName })
      return findListed() !== undefined || bringProjectBack(projectName)
    })
    await syncProjectsWithDatabaseFiles()
    const listed = findListed()
    if (!listed) return { ok: true }
    const coordinate_system = (await readDatabaseCoordinateSystem(projectName)) ?? listed.coordinate_system
    const project = { ...listed, coordinate_system, updated_at: Date.now() }
    await projectList.upsert(project)
    if (project.id === projectList.activeId) await loadSurveyPointsFromDatabase()
    // The calibration may have changed since the snapshot; without any, its points lie where they lay.
    return isKnown ? placeGridPoints(project, 'calibration') : { ok: true }
  } catch (error) {
    const reason = failureReason(error)
    return { ok: false, text: tr(`Restore failed: ${reason}`, `بازگردانی ناموفق بود: ${reason}`) }
  }
}

/**
 * When the app is left; the engine finishes it also when the page is gone. Answers which projects have no new
 * backup, and why.
 */
export async function runProjectAutoBackup(): Promise<Text[]> {
  try {
    const failures = await callEngine('projects', 'autoBackup')
    return failures.map(({ project, kind, message }) => {
      const reason = failureReason(new EngineError(kind, message))
      return tr(`"${project}": ${reason}`, `«\u2068${project}\u2069»: \u2068${reason}\u2069`)
    })
  } catch (error) {
    engineDebugLog(`auto backup failed: ${errorText(error)}`)
    return [failureReason(error)]
  }
}
