/*
 * Shows a form for a point typed in by hand and stores it. The whole form is one state object, and
 * the messages lie beside it under the same field names, so one helper can draw any text row.
 * Adding runs through a fixed chain: check the fields, ask for confirmation where needed, store,
 * then close with the new entry. Each step that fails leaves the screen open with what was typed.
 */
import Add from '@mui/icons-material/Add'
import Button from '@mui/material/Button'
import { useState } from 'react'
import { showMessage } from '../../app/messages.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { ChoiceRow, TextRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import {
  confirmNewPoint,
  emptyPointForm,
  type NewPointForm,
  newPointProblems,
  newPointSystems,
  storeNewPoint,
} from '../newPoint.ts'
import { type StoreResult, type SurveyPointListEntry, storeFailureText } from '../pointStore.ts'

const systems = ['utm', 'geographic', 'local'] as const
/**
 * The form keeps its coordinates under these neutral names whatever the system is. The position in
 * this list picks the title from the system's `fields`, so both must have the same order.
 */
const coordinates = ['first', 'second', 'third'] as const

/** Enters a point by hand; closes with it once it is stored. */
export default function AddPointScreen({ close }: ScreenProps<void, SurveyPointListEntry>) {
  const t = useText()
  const [form, setForm] = useState(emptyPointForm)
  const [problems, setProblems] = useState<ReturnType<typeof newPointProblems>>({})
  const [saving, setSaving] = useState(false)

  // Callers pass one field at a time, since only the message of the first key is cleared: `{
  // first: '5' }` removes the message at `first` and keeps the others.
  function change(fields: Partial<NewPointForm>): void {
    setForm({ ...form, ...fields })
    // Whoever mends one field sees its message go; another system has other limits.
    setProblems(fields.system ? {} : { ...problems, [Object.keys(fields)[0]]: undefined })
  }

  async function add(): Promise<void> {
    const found = newPointProblems(form)
    setProblems(found)
    // The `||` keeps the order: confirmNewPoint is called only when no field has a problem, and a
    // refusal there returns before anything is stored.
    if (Object.keys(found).length > 0 || !(await confirmNewPoint(form))) return
    // While this is set, Cancel is disabled and the main button is busy, so the screen's own
    // buttons don't close it in the middle of storing.
    setSaving(true)
    const result = await storeNewPoint(form)
    setSaving(false)
    if (result.kind === 'stored') close(result.entry)
    else showMessage(failureText(result), { kind: 'error' })
  }

  // `name` serves as React key, form key and message key at once, which ties a row to its value
  // and its error.
  const field = (name: keyof NewPointForm, title: Text, ltr = false) => (
    <TextRow
      key={name}
      title={title}
      value={form[name]}
      onChange={(value) => change({ [name]: value })}
      error={problems[name]}
      ltr={ltr}
      // Phones leave the sign out of their decimal keyboard; UTM coordinates have none.
      keyboard={ltr && form.system === 'utm' && name !== 'third' ? 'decimal' : undefined}
    />
  )

  return (
    <Screen
      title={tr('Add New Point', 'افزودن نقطه جدید')}
      footer={
        <ActionBar>
          <Button variant="outlined" disabled={saving} onClick={() => close()} sx={{ flex: 'none' }}>
            {t(tr('Cancel', 'انصراف'))}
          </Button>
          <MainActionButton icon={Add} busy={saving} label={tr('Add', 'افزودن')} onClick={() => void add()} />
        </ActionBar>
      }
    >
      <SectionCard>
        {field('name', tr('Point Name', 'نام نقطه'))}
        <ChoiceRow
          title={tr('Coordinate system', 'سیستم مختصات')}
          value={form.system}
          items={systems}
          label={(system) => newPointSystems[system].label}
          onChange={(system) => change({ system })}
        />
        {coordinates.map((name, index) => field(name, newPointSystems[form.system].fields[index], true))}
      </SectionCard>
      <SectionCard title={tr('Description', 'توضیحات')}>
        {field('code', tr('Code', 'کد'))}
        {field('description', tr('Description', 'توضیحات'))}
      </SectionCard>
    </Screen>
  )
}

/**
 * The type shuts out 'stored', so the caller must deal with success first. Two kinds get wording
 * of this screen; the rest share the text of pointStore.
 */
function failureText(result: Exclude<StoreResult, { kind: 'stored' }>): Text {
  switch (result.kind) {
    case 'no-project':
      return tr('No active project to add the point to.', 'پروژه فعالی برای افزودن نقطه وجود ندارد.')
    case 'failed':
      return tr(`Could not add point: ${result.reason}`, `افزودن نقطه ممکن نشد: ${result.reason}`)
    default:
      return storeFailureText(result)
  }
}
