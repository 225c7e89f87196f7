import type { SqlValue } from '../../engine/database.ts'
import { storedText } from '../project/pointRows.ts'
import { queryInBlocks, queryProject } from '../project/projectDatabase.ts'
import {
  type GisFeature,
  type GisVertex,
  gisAttributesFromText,
  gisVerticesFromText,
  placesFromGeoJson,
} from './features.ts'
import { DEFAULT_LAYER_COLOR, parseGisFeatureType } from './layers.ts'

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
  const [id, layerId, layerName, type, name, color, date, attributes, geometry] = row
  return {
    id: Number(id),
    layerId: storedText(layerId),
    layerName: storedText(layerName),
    type: parseGisFeatureType(storedText(type)),
    name: storedText(name),
    color: typeof color === 'number' ? Math.trunc(color) : DEFAULT_LAYER_COLOR,
    attributes: gisAttributesFromText(storedText(attributes)),
    date: /^\d{1,15}$/.test(storedText(date)) ? Number(date) : 0,
    places: placesFromGeoJson(storedText(geometry)),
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
