import type { SqlValue } from '../../engine/database.ts'
import { failureReason } from '../app/failureReason.ts'
import { engineDebugLog, errorText } from '../app/log.ts'
import { type Text, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { type LatLon, wrappedPosition } from '../geodesy/coordinates.ts'
import { EngineError } from '../platform/engine.ts'
import {
  formatPointDate,
  insertPointsStatement,
  type PointTableRow,
  type ProjectPointRow,
  pointBlockSql,
  projectPointFromRow,
  storedText,
} from './pointRows.ts'
import { executeInProject, queryInBlocks, queryProject } from './projectDatabase.ts'
import { projectList } from './projectList.ts'

/** One point as pickers, maps and stakeout offer it. */
export interface SurveyPointListEntry extends LatLon {
  /** The row in the project's database; places that never were stored have none. */
  id?: number
  name: string
  code: string
  /** Height above the ellipsoid as stored, of typed and imported points the height as it was given; may be empty. */
  elevation: string
  /** Height above the geoid as stored; empty where only the other one is known. */
  orthometricHeight?: string
  comment: string
  /** How the point came about: "SURVEY", "MANUAL"… */
  type?: string
  /** The grid coordinates that the point was entered with, as stored; measured points have none. */
  entered?: Pick<PointTableRow, 'local_e' | 'local_n' | 'local_z'>
}

export function pointListEntry(id: number, point: PointTableRow): SurveyPointListEntry {
  const { local_e, local_n, local_z } = point
  return {
    ...wrappedPosition(point),
    id,
    name: point.name ?? '',
    code: point.code ?? '',
    elevation: point.altitude ?? '',
    orthometricHeight: point.orthometric_height ?? '',
    comment: point.description ?? '',
    type: point.type,
    entered: local_e && local_n ? { local_e, local_n, local_z } : undefined,
  }
}

/**
 * The points of the active project in the order of their storing. The list is replaced, never changed in
 * place; entries keep their identity when a point joins them.
 */
export const surveyPointList = new ValueHolder<readonly SurveyPointListEntry[]>([])

/** Which project `surveyPointList` shows; a point that was stored for another one does not join it. */
let listedProject: string | undefined
let lastLoad = 0

const listedColumns = [
  'name',
  'code',
  'altitude',
  'orthometric_height',
  'description',
  'type',
  'local_e',
  'local_n',
  'local_z',
] as const

/** Reads `surveyPointList` anew. On a failure the list stays as it was, and the answer is false. */
export async function loadSurveyPointsFromDatabase(): Promise<boolean> {
  const load = ++lastLoad
  const project = projectList.active
  if (!project) {
    listedProject = undefined
    surveyPointList.value = []
    return true
  }
  try {
    const rows = await queryProject(
      project.name,
      `SELECT id, X(geometry), Y(geometry), ${listedColumns.join(', ')} FROM Point
       WHERE geometry IS NOT NULL ORDER BY id`,
    )
    if (load !== lastLoad) return true
    listedProject = project.id
    surveyPointList.value = rows.map(([id, lon, lat, ...texts]) => {
      const point: PointTableRow = { latDeg: Number(lat), lonDeg: Number(lon), type: '' }
      for (const [index, column] of listedColumns.entries()) point[column] = storedText(texts[index])
      return pointListEntry(Number(id), point)
    })
    return true
  } catch (error) {
    engineDebugLog(`loadSurveyPointsFromDatabase failed: ${errorText(error)}`)
    return false
  }
}

/** Points that were stored just now join the list, if it is that of their project; the answer to their insert leads here. */
export async function listStoredPoints(
  projectName: string,
  entries: readonly SurveyPointListEntry[],
): Promise<void> {
  const project = projectList.active
  if (project?.name !== projectName) return
  if (listedProject === project.id) surveyPointList.value = [...surveyPointList.value, ...entries]
  else await loadSurveyPointsFromDatabase()
}

export type StoreResult =
  | { kind: 'stored'; entry: SurveyPointListEntry }
  | { kind: 'no-project' }
  /** Grid coordinates in a project without a zone: nothing says where the point lies. */
  | { kind: 'no-zone' }
  | { kind: 'failed'; reason: string }

export type StoreFailure = Exclude<StoreResult, { kind: 'stored' }>

/** Points whose insert was sent before the connection to the engine broke: they may be stored. */
const unanswered = new WeakSet<PointTableRow>()

/** The id of a point that may have been stored before the connection broke. */
export async function findStoredPoint(
  projectName: string,
  { date = '', lonDeg, latDeg }: PointTableRow,
  name: string,
): Promise<number | undefined> {
  const rows = await queryProject(
    projectName,
    'SELECT id FROM Point WHERE name = ? AND date = ? AND X(geometry) = ? AND Y(geometry) = ?',
    [name, formatPointDate(date), lonDeg, latDeg],
  )
  return rows.length > 0 ? Number(rows[0][0]) : undefined
}

/** A name for the next point: the number of its place in the list, or the next one that no point has. */
export function freePointName(beginning = ''): string {
  const taken = new Set(surveyPointList.value.map(({ name }) => name))
  let number = surveyPointList.value.length + 1
  while (taken.has(`${beginning}${number}`)) number++
  return `${beginning}${number}`
}

let renaming: Promise<unknown> | undefined

/** While a project gets another name, its database is under neither for a moment: points wait until it is done. */
export async function holdPointsDuring(rename: () => Promise<void>): Promise<void> {
  renaming = rename()
  await renaming.finally(() => {
    renaming = undefined
  })
}

/**
 * Stores one point in the active project: the one way for whatever is measured, staked out or computed.
 * 'stored' means that it is on the disk and in `surveyPointList`; success is shown after that, never before.
 */
export async function storeMeasuredPoint(point: PointTableRow): Promise<StoreResult> {
  let project = projectList.active
  if (!project) return { kind: 'no-project' }
  if (renaming) {
    await renaming.catch(() => undefined)
    project = projectList.find(project.id) ?? project
  }
  try {
    const name = point.name?.trim() || freePointName()
    const statement = insertPointsStatement([{ ...point, name }])
    const known = unanswered.has(point) ? await findStoredPoint(project.name, point, name) : undefined
    const id = known ?? (await executeInProject(project.name, [statement])).lastInsertId
    const entry = pointListEntry(id, { ...point, name })
    if (listedProject === project.id && !known) surveyPointList.value = [...surveyPointList.value, entry]
    else if (projectList.activeId === project.id) await loadSurveyPointsFromDatabase()
    return { kind: 'stored', entry }
  } catch (error) {
    if (error instanceof EngineError && error.kind === 'offline' && !unanswered.has(point)) {
      unanswered.add(point)
      return storeMeasuredPoint(point)
    }
    engineDebugLog(`storeMeasuredPoint failed: ${errorText(error)}`)
    // The row may have been written before the link broke: the list shows what is there.
    if (error instanceof EngineError && error.kind === 'offline') void loadSurveyPointsFromDatabase()
    return { kind: 'failed', reason: failureReason(error) }
  }
}

/**
 * Follows the message that a point is stored when another point has its name: whoever looks for it by name, as for
 * its photos, finds either.
 */
export function equalNameNote({ id, name }: Pick<SurveyPointListEntry, 'id' | 'name'>): Text {
  const isTaken = surveyPointList.value.some((entry) => entry.name === name && entry.id !== id)
  return isTaken ? tr('. Another point has this name too', '. نقطه دیگری هم همین نام را دارد') : ''
}

/** What to tell the user when a point was not stored. */
export function storeFailureText(result: StoreFailure): Text {
  switch (result.kind) {
    case 'no-project':
      return tr(
        'Point not saved to database — no active project.',
        'نقطه در پایگاه داده ذخیره نشد — پروژه فعالی وجود ندارد.',
      )
    case 'no-zone':
      return tr(
        "Set the project's UTM zone before adding a point by E/N.",
        'پیش از افزودن نقطه با E/N، زون UTM پروژه را تعیین کنید.',
      )
    case 'failed':
      return tr(`Point not saved: ${result.reason}`, `نقطه ذخیره نشد: ${result.reason}`)
  }
}

/** Stores many points at once, all or none; throws with the reason. The active project's list follows. */
export async function insertPoints(projectName: string, points: readonly PointTableRow[]): Promise<void> {
  await executeInProject(projectName, [insertPointsStatement(points)])
  if (projectList.active?.name === projectName) await loadSurveyPointsFromDatabase()
}

export async function deletePointById(projectName: string, id: number): Promise<void> {
  await executeInProject(projectName, [{ sql: 'DELETE FROM Point WHERE id = ?', rows: [[id]] }])
  if (projectList.active?.name === projectName) {
    surveyPointList.value = surveyPointList.value.filter((entry) => entry.id !== id)
  }
}

const BLOCK_SIZE = 5000

/** All points of a project in id order; `showStart` gets the first block when more will follow. */
export async function queryProjectPoints(
  projectName: string,
  signal?: AbortSignal,
  showStart?: (points: readonly ProjectPointRow[]) => void,
): Promise<ProjectPointRow[]> {
  const points: ProjectPointRow[] = []
  const take = (rows: SqlValue[][], isLast: boolean) => {
    const isStart = points.length === 0
    for (const row of rows) points.push(projectPointFromRow(row))
    if (isStart && !isLast) showStart?.([...points])
  }
  await queryInBlocks(projectName, pointBlockSql, BLOCK_SIZE, take, signal)
  return points
}
