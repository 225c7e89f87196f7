import type { AttributeFieldDef, GisLayer } from './layers.ts'

/** The values of one feature by the names that their fields had when they were entered. */
export type GisAttributes = Readonly<Record<string, string>>

/**
 * The value of a field, also where it was entered before the field got its present name; undefined for none. Entering
 * it again ends the earlier names: where one is left, the value under a newer one is that of a deleted field.
 */
export function attributeValue(
  attributes: GisAttributes,
  { name, earlier_names = [] }: Pick<AttributeFieldDef, 'name' | 'earlier_names'>,
): string | undefined {
  const key = [name, ...earlier_names].findLast((known) => Object.hasOwn(attributes, known))
  return key === undefined ? undefined : attributes[key]
}

/**
 * The attributes with other values for some fields, by their ids. They go under the present names, and those of
 * the same field under earlier names end with it. What belongs to no field stays.
 */
export function withAttributeValues(
  attributes: GisAttributes,
  { fields }: Pick<GisLayer, 'fields'>,
  values: ReadonlyMap<string, string>,
): GisAttributes {
  const next = new Map(Object.entries(attributes))
  for (const { id, name, earlier_names = [] } of fields) {
    const value = values.get(id)
    if (value === undefined) continue
    for (const earlier of earlier_names) next.delete(earlier)
    next.set(name, value)
  }
  return Object.fromEntries(next)
}

/** The field under another name; what was stored under the old one is still found. */
export function renamedField(field: AttributeFieldDef, name: string): AttributeFieldDef {
  if (name === field.name) return field
  const { earlier_names = [], ...rest } = field
  const earlier = [field.name, ...earlier_names].filter((known) => known !== name && known !== '')
  return { ...rest, name, ...(earlier.length > 0 && { earlier_names: earlier }) }
}

/** Whether another field of the layer has the name or had it: both would share their values. */
export function isFieldNameTaken(
  { fields }: Pick<GisLayer, 'fields'>,
  fieldId: string,
  name: string,
): boolean {
  return fields.some(
    (field) => field.id !== fieldId && [field.name, ...(field.earlier_names ?? [])].includes(name),
  )
}
