import type { ExecuteResult, SqlStatement } from '../../engine/database.ts'
import { showConfirmDialog } from '../app/dialogs.ts'
import { ExplainedError, failureReason } from '../app/failureReason.ts'
import { newTimestampId } from '../app/ids.ts'
import { showMessage } from '../app/messages.ts'
import { RecordReader } from '../app/recordReader.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { EngineError } from '../platform/engine.ts'
import { storedText } from '../project/pointRows.ts'
import { executeInProject, queryProject } from '../project/projectDatabase.ts'
import { projectList } from '../project/projectList.ts'
import {
  findGisFeature,
  insertGisFeatureStatement,
  joinCollected,
  loadCollectedGisFeatures,
  type NewGisFeature,
  updateGisFeatureStatement,
} from './featureStore.ts'
import { type GisFeature, type GisVertex, gisVertexFromJson, gisVertexToJson } from './features.ts'
import { gisLayerLibrary } from './layerLibrary.ts'
import { type GisLayer, gisLayerDisplayName, gisLayerFromJson } from './layers.ts'

export interface SketchVertex extends GisVertex {
  key: string
}

/** What was typed into the form of a feature that is not stored yet: values by the ids of their fields. */
export interface SketchForm {
  name: string
  values: Record<string, string>
}

/**
 * The feature that is being collected. All of it is on the disk, in the project to which it belongs, so that it is
 * there again after a closed page or an empty battery.
 */
export interface GisSketch {
  projectId: string
  /** Of its vertices, as the last one of them found it; missing without any. */
  layer?: GisLayer
  vertices: readonly SketchVertex[]
  form?: SketchForm
}

export const gisSketch = new ValueHolder<GisSketch>({ projectId: '', vertices: [] })

/** The answer to its storing was lost: whether it is a feature now is looked up before it changes. */
let mayBeStored = false

/**
 * Reads the unfinished feature of the active project and makes its layer the active one. A layer that the library has
 * lost comes back with it.
 */
export async function loadGisSketch(): Promise<void> {
  const project = projectList.active
  if (!project) {
    gisSketch.value = { projectId: '', vertices: [] }
    return
  }
  const sql = 'SELECT key, layer, content FROM gis_sketch ORDER BY id'
  const rows = (await queryProject(project.name, sql)).map((row) => row.map(storedText))
  const stored = rows.filter(([key]) => key !== FORM)
  const vertices = stored.map(([key, , content]) => {
    const json = JSON.parse(content) as { lat: number; lon: number }
    return { ...gisVertexFromJson(json, { latDeg: json.lat, lonDeg: json.lon }), key }
  })
  const form = rows.find(([key]) => key === FORM)?.[2]
  const last = stored.at(-1)
  const layer = last && gisLayerFromJson(new RecordReader(JSON.parse(last[1])))
  if (layer) {
    if (!gisLayerLibrary.find(layer.id)) await gisLayerLibrary.upsert(layer)
    if (gisLayerLibrary.activeId !== layer.id) await gisLayerLibrary.setActive(layer.id)
  }
  mayBeStored = false
  gisSketch.value = {
    projectId: project.id,
    layer,
    vertices,
    form: form && vertices.length > 0 ? (JSON.parse(form) as SketchForm) : undefined,
  }
}

const FORM = 'form'

/**
 * Adds a vertex, which is on the disk when this ends; throws with the reason when it is not. The one vertex of a point
 * takes the place of an earlier one. Repeated with the same vertex, it is there once.
 */
export async function addSketchVertex(layer: GisLayer, vertex: SketchVertex): Promise<void> {
  await checkNotStored()
  const { vertices } = gisSketch.value
  const before = layer.type === 'point' ? [] : vertices.filter(({ key }) => key !== vertex.key)
  const content = JSON.stringify(gisVertexToJson(vertex))
  const insert = {
    sql: 'INSERT OR IGNORE INTO gis_sketch (key, layer, content) VALUES (?, ?, ?)',
    rows: [[vertex.key, JSON.stringify(layer), content]],
  }
  const replaced = vertices.filter((known) => !before.includes(known)).map(({ key }) => key)
  const removed = [...replaced, ...unansweredKeys].filter((key) => key !== vertex.key)
  unansweredKeys.add(vertex.key)
  // The first vertex begins with nothing that another feature has left.
  await change([vertices.length === 0 ? emptySketch : removeVertices(removed), insert])
  unansweredKeys.clear()
  gisSketch.value = { ...gisSketch.value, layer, vertices: [...before, vertex] }
}

/** Of vertices whose storing failed: they may be on the disk all the same, though the surveyor gave them up. */
const unansweredKeys = new Set<string>()

function removeVertices(keys: readonly string[]): SqlStatement {
  return { sql: 'DELETE FROM gis_sketch WHERE key = ?', rows: keys.map((key) => [key]) }
}

export function newVertexKey(): string {
  return newTimestampId()
}

export async function undoSketchVertex(): Promise<void> {
  await checkNotStored()
  const { vertices } = gisSketch.value
  const last = vertices.at(-1)
  if (!last) return
  if (vertices.length === 1) return discardSketch()
  await change([removeVertices([last.key, ...unansweredKeys])])
  gisSketch.value = { ...gisSketch.value, vertices: vertices.slice(0, -1) }
}

export async function discardSketch(): Promise<void> {
  await change([emptySketch])
  forgetSketch()
}

const emptySketch: SqlStatement = { sql: 'DELETE FROM gis_sketch' }

function forgetSketch(): void {
  gisSketch.value = { projectId: gisSketch.value.projectId, vertices: [] }
}

/** Keeps what was typed into the form beside the vertices. */
export async function keepSketchForm(form: SketchForm): Promise<void> {
  if (gisSketch.value.vertices.length === 0) return
  gisSketch.value = { ...gisSketch.value, form }
  const sql = `INSERT INTO gis_sketch (key, content) VALUES ('${FORM}', ?)
    ON CONFLICT (key) DO UPDATE SET content = excluded.content`
  await change([{ sql, rows: [[JSON.stringify(form)]] }])
}

/**
 * Stores the collected feature and ends the sketch in one step, which happens once however often it is asked for.
 * Throws with the reason when it did not.
 */
export async function storeSketch(feature: NewGisFeature): Promise<GisFeature> {
  const isThere = 'EXISTS (SELECT 1 FROM gis_sketch WHERE key = ?)'
  const insert = insertGisFeatureStatement(feature, isThere, [gisSketch.value.vertices.at(-1)?.key ?? ''])
  const answer = await change([insert, emptySketch]).catch((error) => {
    mayBeStored ||= isUnanswered(error)
    throw error
  })
  const id = answer.changes[0] === 1 ? answer.lastInsertId : await takeStored(feature)
  mayBeStored = false
  forgetSketch()
  return joinCollected(id, feature)
}

/** The row of a feature whose storing went unanswered before; what was typed since comes into it. */
async function takeStored(feature: NewGisFeature): Promise<number> {
  const id = await findGisFeature(sketchProject(), feature)
  if (id === undefined) throw new ExplainedError(tr('it is no longer there', 'دیگر وجود ندارد'))
  await change([updateGisFeatureStatement(id, feature.name, feature.attributes)])
  return id
}

async function checkNotStored(): Promise<void> {
  if (!mayBeStored) return
  await loadGisSketch()
  if (gisSketch.value.vertices.length > 0) return
  await loadCollectedGisFeatures()
  throw new ExplainedError(tr('the feature was stored after all', 'عارضه در نهایت ذخیره شده بود'))
}

function sketchProject(): string {
  const project = projectList.find(gisSketch.value.projectId)
  if (!project) throw new ExplainedError(tr('its project is gone', 'پروژه آن وجود ندارد'))
  return project.name
}

/** All of the sketch's statements may be repeated; that is done once where an answer was lost. */
async function change(statements: SqlStatement[]): Promise<ExecuteResult> {
  const run = () => executeInProject(sketchProject(), statements)
  try {
    return await run()
  } catch (error) {
    if (!isUnanswered(error)) throw error
    return run()
  }
}

function isUnanswered(error: unknown): boolean {
  return error instanceof EngineError && error.kind === 'offline'
}

/**
 * Asks before the unfinished feature is given up: before another layer is collected on, and before its own one
 * (`layerId`) is deleted. False: it stays, and nothing else may happen.
 */
export async function mayGiveUpSketch(layerId?: string): Promise<boolean> {
  const { vertices } = gisSketch.value
  const layer = sketchedLayer()
  if (!layer || (layerId !== undefined && layer.id !== layerId)) return true
  const agreed = await showConfirmDialog({
    title: tr('Discard the unfinished feature?', 'عارضه ناتمام دور انداخته شود؟'),
    text: joinTexts(
      gisLayerDisplayName(layer),
      ' · ',
      vertexCountText(vertices.length),
      '. ',
      tr('Finish it first to keep it.', 'برای نگه داشتن، ابتدا آن را تمام کنید.'),
    ),
    confirm: tr('Discard', 'دور انداختن'),
    danger: true,
  })
  if (!agreed) return false
  try {
    await discardSketch()
    return true
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Not discarded: ${reason}`, `دور انداخته نشد: ${reason}`), { kind: 'error' })
    return false
  }
}

/**
 * The layer of the unfinished feature, as the library has it now. Another project may have given it another geometry
 * meanwhile, which would cost vertices: then it stays what it was.
 */
function sketchedLayer(): GisLayer | undefined {
  const { layer } = gisSketch.value
  const known = gisLayerLibrary.find(layer?.id ?? '')
  return known?.type === layer?.type ? known : layer
}

/** The layer that the next vertex belongs to: that of the unfinished feature, else the chosen one. */
export function collectingLayer(): GisLayer | undefined {
  return sketchedLayer() ?? gisLayerLibrary.active
}

/** Makes a layer the one that is collected on; false when the surveyor keeps to the unfinished feature of another. */
export async function chooseGisLayer(id: string): Promise<boolean> {
  if (!gisLayerLibrary.find(id)) return false
  if (id !== collectingLayer()?.id && !(await mayGiveUpSketch())) return false
  return id === gisLayerLibrary.activeId || gisLayerLibrary.setActive(id)
}

/** "3 points". */
export function vertexCountText(count: number): Text {
  return count === 1 ? tr('1 point', '۱ نقطه') : tr(`${count} points`, `${count} نقطه`)
}
