import type { Geometry } from 'geojson'
import type { ExecuteResult, SqlStatement, SqlValue } from '../../engine/database.ts'
import { ExplainedError } from '../app/failureReason.ts'
import { tr } from '../app/texts.ts'
import { ValueHolder } from '../app/valueHolder.ts'
import { storedText } from '../project/pointRows.ts'
import { executeInProject, queryInBlocks, queryProject } from '../project/projectDatabase.ts'
import { projectList } from '../project/projectList.ts'
import type { GisAttributes } from './attributeValues.ts'
import {
  buildGisFeatureWkt,
  type GisFeature,
  type GisVertex,
  gisAttributesFromText,
  gisGeometry,
  gisVertexToJson,
  gisVerticesFromText,
  placesOfGeometry,
} from './features.ts'
import { DEFAULT_LAYER_COLOR, parseGisFeatureType } from './layers.ts'

/**
 * The features of the active project, the oldest first. The list is replaced, never changed in place; features keep
 * their identity when another one joins them. It grows while the features are read: `collectedFeaturesListed` tells
 * when it holds all.
 */
export const collectedGisFeatures = new ValueHolder<readonly GisFeature[]>([])

let listing = Promise.resolve()

/** Reads `collectedGisFeatures` anew; throws when the database can't be read. */
export function loadCollectedGisFeatures(): Promise<void> {
  const load = listFeatures(projectList.active?.name)
  listing = load
  return load
}

/** Ends when all features are in the list; throws when they can't be read. */
export function collectedFeaturesListed(): Promise<void> {
  return listing
}

let lastLoad = 0

async function listFeatures(projectName: string | undefined): Promise<void> {
  const load = ++lastLoad
  collectedGisFeatures.value = []
  if (projectName === undefined) return
  // One block after the other, as a map takes them in: all at once would hold up a slow phone.
  await queryInBlocks(projectName, featureBlockSql, BLOCK_SIZE, (rows) => {
    if (load !== lastLoad) return
    collectedGisFeatures.value = [...collectedGisFeatures.value, ...rows.map(gisFeatureFromRow)]
  })
}

const BLOCK_SIZE = 1000

const featureBlockSql = `SELECT id, layer_id, layer_name, geom_type, name, color, date, attributes,
AsGeoJSON(geometry) FROM gis_features WHERE id > ? ORDER BY id LIMIT ?`

/** All collected features of a project, the oldest first. Throws when its database can't be read. */
export async function loadAllGisFeatures(projectName: string, signal?: AbortSignal): Promise<GisFeature[]> {
  const features: GisFeature[] = []
  const take = (rows: SqlValue[][]) => {
    for (const row of rows) features.push(gisFeatureFromRow(row))
  }
  await queryInBlocks(projectName, featureBlockSql, BLOCK_SIZE, take, signal)
  return features
}

export function gisFeatureFromRow(row: SqlValue[]): GisFeature {
  const [id, layerId, layerName, type, name, color, date, attributes, geometryText] = row
  const geometry = geometryText === null ? undefined : (JSON.parse(String(geometryText)) as Geometry)
  return {
    id: Number(id),
    layerId: storedText(layerId),
    layerName: storedText(layerName),
    type: parseGisFeatureType(storedText(type)),
    name: storedText(name),
    color: typeof color === 'number' ? Math.trunc(color) : DEFAULT_LAYER_COLOR,
    attributes: gisAttributesFromText(storedText(attributes)),
    date: /^\d{1,15}$/.test(storedText(date)) ? Number(date) : 0,
    geometry,
    // Not kept beside the geometry: a project may have some hundred thousand.
    get places() {
      return placesOfGeometry(geometry)
    },
  }
}

const vertexBlockSql = 'SELECT id, vertices FROM gis_features WHERE id > ? ORDER BY id LIMIT ?'

/** The vertices of each of the features, by the feature's id. Throws when the database can't be read. */
export async function loadGisVertices(
  projectName: string,
  features: readonly GisFeature[],
  signal?: AbortSignal,
): Promise<Map<number, GisVertex[]>> {
  const vertices = new Map<number, GisVertex[]>()
  const wanted = new Map(features.map((feature) => [feature.id, feature]))
  const take = (rows: SqlValue[][]) => {
    for (const [id, text] of rows) {
      const feature = wanted.get(Number(id))
      if (feature) vertices.set(feature.id, gisVerticesFromText(storedText(text), feature.places))
    }
  }
  if (features.length > 1) await queryInBlocks(projectName, vertexBlockSql, BLOCK_SIZE, take, signal)
  else if (features.length === 1)
    take(await queryProject(projectName, vertexBlockSql, [features[0].id - 1, 1]))
  return vertices
}

/** How many features of each layer, by its id, a project holds. */
export async function countGisFeatures(projectName: string): Promise<Map<string, number>> {
  const sql = 'SELECT layer_id, count(*) FROM gis_features GROUP BY layer_id'
  const rows = await queryProject(projectName, sql)
  return new Map(rows.map(([layerId, count]) => [storedText(layerId), Number(count)]))
}

/** A feature that no project holds yet. */
export type NewGisFeature = Omit<GisFeature, 'id' | 'places' | 'geometry'> & {
  vertices: readonly GisVertex[]
}

/** Inserts a feature where the condition holds. */
export function insertGisFeatureStatement(
  { layerId, layerName, type, name, color, date, attributes, vertices }: NewGisFeature,
  condition: string,
  conditionValues: SqlValue[],
): SqlStatement {
  const wkt = buildGisFeatureWkt(type, vertices)
  if (!wkt) throw new RangeError(`${vertices.length} vertices are too few for a ${type}`)
  const texts = [JSON.stringify(attributes), verticesText(vertices), wkt]
  return {
    sql: `INSERT INTO gis_features
      (layer_id, layer_name, geom_type, name, color, date, attributes, vertices, geometry)
      SELECT ?, ?, ?, ?, ?, ?, ?, ?, GeomFromText(?, 4326) WHERE ${condition}`,
    rows: [[layerId, layerName, type, name, color, String(date), ...texts, ...conditionValues]],
  }
}

function verticesText(vertices: readonly GisVertex[]): string {
  return JSON.stringify(vertices.map(gisVertexToJson))
}

/** The row with exactly these observations. */
export async function findGisFeature(
  projectName: string,
  { layerId, vertices }: NewGisFeature,
): Promise<number | undefined> {
  const sql = 'SELECT id FROM gis_features WHERE layer_id = ? AND vertices = ? ORDER BY id DESC LIMIT 1'
  const rows = await queryProject(projectName, sql, [layerId, verticesText(vertices)])
  return rows.length > 0 ? Number(rows[0][0]) : undefined
}

/** A new row of the active project as one more of `collectedGisFeatures`. */
export function joinCollected(id: number, { vertices, ...feature }: NewGisFeature): GisFeature {
  const places = vertices.map(({ latDeg, lonDeg }) => ({ latDeg, lonDeg }))
  const stored = { ...feature, id, places, geometry: gisGeometry(feature.type, places) }
  collectedGisFeatures.value = [...collectedGisFeatures.value.filter((known) => known.id !== id), stored]
  return stored
}

export function updateGisFeatureStatement(id: number, name: string, attributes: GisAttributes): SqlStatement {
  return {
    sql: 'UPDATE gis_features SET name = ?, attributes = ? WHERE id = ?',
    rows: [[name, JSON.stringify(attributes), id]],
  }
}

/** Gives a feature of the active project another name and attributes; throws when that is not on the disk. */
export async function updateGisFeature(
  feature: GisFeature,
  name: string,
  attributes: GisAttributes,
): Promise<void> {
  const { changes } = await executeInActiveProject(updateGisFeatureStatement(feature.id, name, attributes))
  if (changes[0] === 0) throw new ExplainedError(tr('it is no longer there', 'دیگر وجود ندارد'))
  const changed = { ...feature, name, attributes }
  collectedGisFeatures.value = collectedGisFeatures.value.map((known) =>
    known.id === feature.id ? changed : known,
  )
}

export async function deleteGisFeatureById(id: number): Promise<void> {
  await executeInActiveProject({ sql: 'DELETE FROM gis_features WHERE id = ?', rows: [[id]] })
  collectedGisFeatures.value = collectedGisFeatures.value.filter((known) => known.id !== id)
}

function executeInActiveProject(statement: SqlStatement): Promise<ExecuteResult> {
  return executeInProject(projectList.active?.name ?? '', [statement])
}
