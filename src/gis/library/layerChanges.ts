import { ExplainedError } from '../../app/failureReason.ts'
import { tr } from '../../app/texts.ts'
import { projectList } from '../../project/projectList.ts'
import { renamedField } from '../attributeValues.ts'
import { countGisFeatures } from '../featureStore.ts'
import type { AttributeFieldDef, GisFeatureType, GisLayer } from '../layers.ts'
import { gisSketch } from '../sketch.ts'
import { gisAutoValueChoices } from './fieldTexts.ts'

/** How many features of each layer, by its id, the active project holds. Throws when they can't be read. */
export async function countActiveFeatures(): Promise<Map<string, number>> {
  const project = projectList.active
  return project ? countGisFeatures(project.name) : new Map()
}

/** Throws while features of the layer exist, or one is begun: with another geometry they would lose vertices. */
export async function checkTypeMayChange(layerId: string): Promise<void> {
  const isBegun = gisSketch.value.layer?.id === layerId
  const count = ((await countActiveFeatures()).get(layerId) ?? 0) + (isBegun ? 1 : 0)
  if (count === 0) return
  throw new ExplainedError(
    tr(
      `this project has ${count} feature(s) on the layer. Make a new layer instead.`,
      `این پروژه ${count} عارضه روی این لایه دارد. به‌جای آن لایه جدیدی بسازید.`,
    ),
  )
}

/** Fields for another kind of geometry: what it can't measure is no longer proposed. */
export function fieldsForType(
  fields: readonly AttributeFieldDef[],
  type: GisFeatureType,
): AttributeFieldDef[] {
  const measured = gisAutoValueChoices(type)
  return fields.map((field) =>
    field.default_mode === 'auto' && !measured.includes(field.auto_value)
      ? { ...field, default_mode: 'empty', auto_value: 'none' }
      : field,
  )
}

/** An edited field that still finds the values stored under the names it had in `stored`. */
export function keepingNames(
  edited: AttributeFieldDef,
  stored: Pick<GisLayer, 'fields'> | undefined,
): AttributeFieldDef {
  const { earlier_names: _typed, ...field } = edited
  const before = stored?.fields.find(({ id }) => id === field.id)
  if (!before) return field
  const { name, earlier_names } = before
  return renamedField({ ...field, name, ...(earlier_names && { earlier_names }) }, field.name)
}
