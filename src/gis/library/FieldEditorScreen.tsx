/*
 * Edits one attribute field of a layer, new or existing, and answers it through `close` without
 * writing to the library. The form holds the field record together with the raw texts of its
 * choices, length and step, which become real values when the user finishes. Changing the type or
 * the default mode also adjusts settings that depend on it. Finishing first checks the name and
 * the choices, and the screen stays open while either has a problem.
 */
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import { useRef, useState } from 'react'
import { confirmDiscard } from '../../app/confirmDiscard.ts'
import { newTimestampId } from '../../app/ids.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { toAsciiNumberText } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard } from '../../app/ui/cards.tsx'
import { showFirstProblem } from '../../app/ui/formFields.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { NumberField } from '../../app/ui/NumberField.tsx'
import { ChoiceRow, SwitchRow, TextRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { isFieldNameTaken } from '../attributeValues.ts'
import {
  type AttributeFieldDef,
  type GisDefaultValue,
  type GisFeatureType,
  type GisFieldType,
  gisDefaultValues,
  gisFieldTypes,
  gisInputLimits,
} from '../layers.ts'
import {
  gisAutoValueChoices,
  gisAutoValueLabels,
  gisDefaultValueLabels,
  gisFieldTypeLabels,
  gisInputLimitLabels,
} from './fieldTexts.ts'

export interface FieldEditorArgs {
  /** What the layer's features are: it decides what a field can take from the survey. */
  type: GisFeatureType
  /** The layer's fields, whose names are taken. */
  fields: readonly AttributeFieldDef[]
  /** None: a new one is made. */
  field?: AttributeFieldDef
}

export interface EditedField {
  field: AttributeFieldDef
  /** Another new field shall follow. */
  addAnother: boolean
}

/**
 * The same values that `attributeFieldDefFromJson` falls back to, so a new field starts like one
 * that was read with its keys missing. The id is left out because each new field needs its own.
 */
const emptyField: Omit<AttributeFieldDef, 'id'> = {
  name: '',
  remark: '',
  type: 'text',
  options: [],
  scan_code: false,
  input_limit: 'normal',
  text_length: 50,
  default_mode: 'empty',
  default_value: '',
  step: 0,
  auto_value: 'none',
}

/**
 * The types whose value is typed in as text or digits. A length limit and a scan button are
 * offered for these alone.
 */
const isTyped = (type: GisFieldType) => type === 'integer' || type === 'decimal' || type === 'text'

/** Defines an attribute of a layer's features. Answers the field; the layer's editor keeps it. */
export default function FieldEditorScreen({
  args: { type: featureType, fields, field: edited },
  close,
}: ScreenProps<FieldEditorArgs, EditedField>) {
  const t = useText()
  // The initialiser keeps a new field's id the same over all renders; made in the render itself,
  // it would change with each key press. The result also remains as the state that the form is
  // compared with.
  const [initial] = useState(() => {
    const field = edited ?? { ...emptyField, id: newTimestampId() }
    // Kept as text so that unfinished input, such as an empty length, a lone minus or a blank
    // line, can stand while the user types.
    return {
      field,
      options: field.options.join('\n'),
      length: String(field.text_length),
      step: String(field.step),
    }
  })
  const [form, setForm] = useState(initial)
  const inputs = useRef<HTMLFormElement>(null)
  const [problems, setProblems] = useState<{ name?: Text; options?: Text }>({})
  // Compared by content, so typing something and taking it back leaves nothing to confirm. The
  // comparison relies on `change` overwriting existing keys, which keeps their order in the JSON.
  useBackGuard(JSON.stringify(form) === JSON.stringify(initial) ? undefined : confirmDiscard)

  const { field } = form
  // Merges into the latest state, not the rendered one, so that changes made before the next
  // render do not undo each other.
  const change = (part: Partial<AttributeFieldDef>) =>
    setForm((latest) => ({ ...latest, field: { ...latest.field, ...part } }))
  const autoValues = gisAutoValueChoices(featureType, field.type)
  // Blank lines and outer spaces go, duplicates stay: "Concrete", an empty line and " Steel " give
  // the two choices "Concrete" and "Steel".
  const options = form.options
    .split('\n')
    .map((option) => option.trim())
    .filter((option) => option !== '')

  // Scanning is switched off for a type that is not typed in, and it stays off when the user
  // returns to the earlier type. A survey value that the new type can't take is replaced by the
  // second of its choices. The choices must be asked for anew here, since `autoValues` still
  // belongs to the old type.
  function changeType(type: GisFieldType): void {
    const choices = gisAutoValueChoices(featureType, type)
    change({
      type,
      scan_code: field.scan_code && isTyped(type),
      auto_value: choices.includes(field.auto_value) ? field.auto_value : choices[1],
    })
  }

  // "auto" needs a survey value, so "none" gives way to the second choice. An auto value chosen
  // before survives a detour through another mode, because it is reset in `finish` and not here.
  function changeMode(default_mode: GisDefaultValue): void {
    const wantsValue = default_mode === 'auto' && field.auto_value === 'none'
    change({ default_mode, ...(wantsValue && { auto_value: autoValues[1] }) })
  }

  // Both checks run before anything is shown, so a missing name and missing choices are reported
  // together. The field's own id goes along with the name, to tell the field apart from the others
  // in the list.
  function finish(addAnother: boolean): void {
    const name = field.name.trim()
    const found = {
      name:
        name === ''
          ? tr('Enter a field name', 'نام فیلد را وارد کنید')
          : isFieldNameTaken({ fields }, field.id, name)
            ? tr(
                'Another field of this layer has this name, or had it',
                'فیلد دیگری از این لایه این نام را دارد یا داشته است',
              )
            : undefined,
      options:
        field.type === 'dropdown' && options.length === 0
          ? tr('Add at least one choice', 'حداقل یک گزینه اضافه کنید')
          : undefined,
    }
    // Set even when nothing was found, which clears messages from an earlier attempt.
    setProblems(found)
    if (found.name || found.options) {
      showFirstProblem(inputs.current)
      return
    }
    // Turns the raw texts into values: an empty length becomes 50, and a step of "" or "-" parses
    // to NaN and becomes 0, while "-5" stays -5. The spread comes first so that the trimmed and
    // parsed values win; `earlier_names` passes through as it was, even if the name changed.
    close({
      field: {
        ...field,
        name,
        options,
        remark: field.remark.trim(),
        text_length: form.length === '' ? 50 : Number(form.length),
        default_value: field.default_value.trim(),
        step: Number.parseInt(form.step, 10) || 0,
        auto_value: field.default_mode === 'auto' ? field.auto_value : 'none',
      },
      addAnother,
    })
  }

  // Rows come and go with the type and the default mode, but hiding one does not clear its value:
  // choices and a fixed default are answered also when their row is not on the screen. "Next" is
  // offered for a new field only, as it asks the caller for another one.
  return (
    <Screen
      title={tr('Field Edit', 'ویرایش فیلد')}
      footer={
        <ActionBar>
          {!edited && (
            <Button fullWidth variant="outlined" sx={{ minHeight: 54 }} onClick={() => finish(true)}>
              {t(tr('Next', 'بعدی'))}
            </Button>
          )}
          <MainActionButton label={tr('OK', 'تأیید')} onClick={() => finish(false)} />
        </ActionBar>
      }
    >
      <form
        ref={inputs}
        noValidate
        onSubmit={(event) => event.preventDefault()}
        style={{ display: 'contents' }}
      >
        <SectionCard
          title={tr('Identity', 'شناسه')}
          subtitle={tr('What this column is called and what it holds', 'نام این ستون و محتوای آن')}
        >
          <TextRow
            title={tr('Field name', 'نام فیلد')}
            placeholder={tr(
              'Becomes the column header on export',
              'در خروجی به‌عنوان عنوان ستون استفاده می‌شود',
            )}
            leadsOn
            value={field.name}
            error={problems.name}
            onChange={(name) => {
              change({ name })
              // Removes just the message of this row; one about the choices stays until they are
              // edited or checked again.
              setProblems({ ...problems, name: undefined })
            }}
          />
          <TextRow
            title={tr('Remark', 'توضیح')}
            placeholder={tr(
              'Shown under the field while collecting',
              'هنگام برداشت زیر فیلد نمایش داده می‌شود',
            )}
            value={field.remark}
            onChange={(remark) => change({ remark })}
          />
          <ChoiceRow
            title={tr('Field type', 'نوع فیلد')}
            value={field.type}
            items={gisFieldTypes}
            label={(type) => gisFieldTypeLabels[type]}
            onChange={changeType}
          />
        </SectionCard>

        {field.type === 'dropdown' && (
          <SectionCard>
            <TextRow
              title={tr('Menu options', 'گزینه‌های فهرست')}
              subtitle={tr('One choice per line', 'هر گزینه در یک سطر')}
              placeholder={tr('Concrete\nSteel\nPlastic', 'بتنی\nفولادی\nپلاستیکی')}
              lines={[6, 16]}
              value={form.options}
              error={problems.options}
              onChange={(text) => {
                // Stores the text as typed. Writing back the cleaned choices would swallow each
                // line break the moment it is entered, since the empty line after it is filtered
                // out.
                setForm({ ...form, options: text })
                setProblems({ ...problems, options: undefined })
              }}
            />
          </SectionCard>
        )}

        <SectionCard
          title={tr('Input', 'ورود اطلاعات')}
          subtitle={tr('How the field behaves while collecting', 'رفتار فیلد هنگام برداشت')}
        >
          <ChoiceRow
            title={tr('Input limit', 'محدودیت ورود')}
            value={field.input_limit}
            items={gisInputLimits}
            label={(limit) => gisInputLimitLabels[limit]}
            onChange={(input_limit) => change({ input_limit })}
          />
          {isTyped(field.type) && (
            <TextRow
              title={tr('Effective length of text', 'حداکثر طول متن')}
              subtitle={tr('Longest value accepted', 'بلندترین مقدار قابل قبول')}
              keyboard="numeric"
              ltr
              value={form.length}
              onChange={(text) => setForm({ ...form, length: toAsciiNumberText(text).replace(/\D/g, '') })}
            />
          )}
          {isTyped(field.type) && (
            <SwitchRow
              title={tr('Scan barcode or QR code', 'اسکن بارکد یا کد QR')}
              subtitle={tr('Adds a scan button next to the field', 'دکمه اسکن را کنار فیلد اضافه می‌کند')}
              value={field.scan_code}
              onChange={(scan_code) => change({ scan_code })}
            />
          )}
        </SectionCard>

        <SectionCard
          title={tr('Default value type', 'نوع مقدار پیش‌فرض')}
          subtitle={tr('What the field starts at for a new feature', 'مقدار اولیه فیلد برای عارضه جدید')}
        >
          <ChoiceRow
            title={tr('Default value type', 'نوع مقدار پیش‌فرض')}
            value={field.default_mode}
            items={gisDefaultValues}
            label={(mode) => gisDefaultValueLabels[mode]}
            onChange={changeMode}
          />
          {field.default_mode === 'fixed' && (
            <TextRow
              title={tr('Default value', 'مقدار پیش‌فرض')}
              value={field.default_value}
              onChange={(default_value) => change({ default_value })}
            />
          )}
          {field.default_mode === 'last' && (
            <Box sx={{ p: 1.75 }}>
              <NumberField
                label={tr('Step', 'گام')}
                help={tr(
                  'Added to the previous value each time; 0 repeats it',
                  'هر بار به مقدار قبلی اضافه می‌شود؛ ۰ یعنی تکرار',
                )}
                signed
                value={form.step}
                onChange={(text) =>
                  setForm({ ...form, step: /^-?\d*/.exec(toAsciiNumberText(text))?.[0] ?? '' })
                }
              />
            </Box>
          )}
          {field.default_mode === 'auto' && (
            <ChoiceRow
              title={tr('Survey value', 'مقدار برداشت')}
              value={field.auto_value}
              items={autoValues}
              label={(value) => gisAutoValueLabels[value]}
              onChange={(auto_value) => change({ auto_value })}
            />
          )}
        </SectionCard>
      </form>
    </Screen>
  )
}
