import { failureReason } from '../app/failureReason.ts'
import { readTypedNumber, toAsciiNumberText, typedNumberProblem } from '../app/numbers.ts'
import { joinTexts, type Text, tr } from '../app/texts.ts'
import { attributeValue } from './attributeValues.ts'
import { defaultAttributeValue } from './autoValues.ts'
import type { GisFeature, GisVertex } from './features.ts'
import type { AttributeFieldDef, GisLayer } from './layers.ts'
import type { SketchForm } from './sketch.ts'

export interface AttributeFormArgs {
  layer: GisLayer
  vertices: readonly GisVertex[]
  name: string
  /** The first values, by the ids of their fields. */
  values: ReadonlyMap<string, string>
  /** Stores what was entered; throws with the reason when it could not, and the form stays. */
  save(name: string, values: ReadonlyMap<string, string>): Promise<void>
  /** Keeps what is typed for the next time. Without it, leaving the form loses changes, and asks. */
  keep?(form: SketchForm): Promise<void>
}

/** What the form of a stored feature begins with; a field that came into the layer since gets its default. */
export function storedFormValues(layer: GisLayer, { attributes }: GisFeature): Map<string, string> {
  return new Map(
    layer.fields.map((field) => {
      const missing = () => (field.default_mode === 'auto' ? '' : defaultAttributeValue(layer.id, field))
      return [field.id, attributeValue(attributes, field) ?? missing()]
    }),
  )
}

export function isEditable({ input_limit, default_mode }: AttributeFieldDef): boolean {
  return ['normal', 'required'].includes(input_limit) && default_mode !== 'auto'
}

/** Why a value can't be stored. What the surveyor can't edit is never in the way. */
export function attributeProblem(field: AttributeFieldDef, value: string): Text | undefined {
  if (!isEditable(field)) return undefined
  const text = value.trim()
  if (text === '') {
    return field.input_limit === 'required'
      ? joinTexts(field.name, tr(' is required', ' اجباری است'))
      : undefined
  }
  if (field.type === 'integer' && !/^[+-]?\d+$/.test(toAsciiNumberText(text))) {
    return tr('Whole number required', 'عدد صحیح لازم است')
  }
  if (field.type === 'decimal') {
    // "1,250" may mean 1250.
    return readTypedNumber(text) === undefined
      ? tr('Number required', 'عدد لازم است')
      : typedNumberProblem(text, true)
  }
}

/** The value as features hold it. Numbers stay texts: as a number, a long one would change its last digits. */
export function storedAttributeText({ type }: AttributeFieldDef, value: string): string {
  const text = value.trim()
  return type === 'integer' || type === 'decimal' ? toAsciiNumberText(text) : text
}

export function featureNotSavedText(error: unknown): Text {
  return joinTexts(tr('Feature could not be saved: ', 'عارضه ذخیره نشد: '), failureReason(error))
}
