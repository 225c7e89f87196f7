/*
 * Holds a draft of one layer, which reaches the library only when it is saved. Pickers, the field
 * editor and the field list each answer with a value that is merged into the draft, and leaving
 * with a changed draft asks first. Saving trims the texts, sets the times, writes the layer and
 * closes with its id. The stored layer, read once at the start, decides throughout whether this is
 * an edit or a new layer.
 */
import Box from '@mui/material/Box'
import { useRef, useState } from 'react'
import { confirmDiscard } from '../../app/confirmDiscard.ts'
import { showConfirmDialog, showOptionPickerSheet } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { newTimestampId } from '../../app/ids.ts'
import { showMessage } from '../../app/messages.ts'
import { openScreen, openSheet, type ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard, SettingsSectionHeader } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { showFirstProblem } from '../../app/ui/formFields.ts'
import { useBackGuard } from '../../app/ui/layerContext.tsx'
import { ChoiceRow, TextRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { CodeColorPicker } from '../../project/codes/CodeColorPicker.tsx'
import { CodeColorSwatch } from '../../project/codes/codeLook.tsx'
import { changeGisLibrary, gisLayerLibrary } from '../layerLibrary.ts'
import { gisTypeIcons } from '../layerLook.tsx'
import {
  type AttributeFieldDef,
  DEFAULT_LAYER_COLOR,
  type GisFeatureType,
  type GisLayer,
  gisFeatureTypeLabels,
  gisFeatureTypes,
} from '../layers.ts'
import { gisSketch } from '../sketch.ts'
import { EditActionBar, selectRowFirst } from './EditActionBar.tsx'
import { FieldList } from './FieldList.tsx'
import { checkTypeMayChange, fieldsForType, keepingNames } from './layerChanges.ts'

/**
 * Shown both as the first choice in the label picker and as the value of a label row without a
 * field.
 */
const NONE = tr('None', 'هیچ‌کدام')
const STYLE = tr('Style', 'سبک')

/**
 * The times are zero only in the draft; saving replaces them. The id is made at once and not at
 * saving, so repeated attempts to save write the same layer.
 */
function newLayer(): GisLayer {
  return {
    id: newTimestampId(),
    name: '',
    note: '',
    type: 'point',
    color: DEFAULT_LAYER_COLOR,
    fields: [],
    label1: '',
    label2: '',
    created_at: 0,
    updated_at: 0,
  }
}

/** Edits a layer of the library, or makes one; answers its id once it is saved. */
export default function LayerEditorScreen({ args: { id }, close }: ScreenProps<{ id?: string }, string>) {
  // Read once, so that later changes in the library do not shift the basis of the edit. With no
  // id, or one that finds nothing, the screen makes a new layer.
  const [stored] = useState(() => gisLayerLibrary.find(id ?? ''))
  const [initial] = useState(() => stored ?? newLayer())
  const [layer, setLayer] = useState(initial)
  // Kept by id and not by position, so the selection follows a field when it is moved or edited.
  const [selectedId, setSelectedId] = useState<string>()
  const inputs = useRef<HTMLDivElement>(null)
  const [problem, setProblem] = useState<Text>()
  const [isSaving, setSaving] = useState(false)
  // Compares content, not identity: typing a letter and deleting it again leaves nothing to
  // discard, and the screen closes without a question.
  useBackGuard(JSON.stringify(layer) === JSON.stringify(initial) ? undefined : confirmDiscard)

  const { fields, type } = layer
  // Merges into the latest draft, not the one of this render, because many calls come after a
  // sheet or screen was awaited and other parts may have changed by then.
  const change = (part: Partial<GisLayer>) => setLayer((latest) => ({ ...latest, ...part }))

  async function changeType(next: GisFeatureType): Promise<void> {
    try {
      // The check throws when the type must stay, and the catch then reports why. A new layer is
      // not in the library yet, so it needs no check.
      if (stored) await checkTypeMayChange(stored.id)
      // Type and fields change in one update, so no render sees the new type with fields chosen
      // for the old one.
      setLayer((latest) => ({ ...latest, type: next, fields: fieldsForType(latest.fields, next) }))
    } catch (error) {
      const reason = failureReason(error)
      showMessage(tr(`The type stays as it is: ${reason}`, `نوع تغییر نکرد: ${reason}`), {
        kind: 'error',
        durationMs: 8000,
      })
    }
  }

  async function pickColor(): Promise<void> {
    const color = await openSheet<number>((closeSheet) => (
      <CodeColorPicker title={STYLE} text="" current={layer.color} close={closeSheet} />
    ))
    // Tested against undefined because 0 is a number too, and a plain truth test would drop it.
    if (color !== undefined) change({ color })
  }

  async function pickLabel(key: 'label1' | 'label2', title: Text): Promise<void> {
    const label = await showOptionPickerSheet({
      title,
      options: [{ value: '', label: NONE }, ...fields.map(({ id, name }) => ({ value: id, label: name }))],
      current: layer[key],
    })
    // An empty string is the answer for "None" and must be stored; only undefined, from a picker
    // closed without a choice, leaves the label as it was.
    if (label !== undefined) change({ [key]: label })
  }

  async function addFields(): Promise<void> {
    // The loop runs on within one call, where `fields` stays as it was at the start. The growing
    // list is kept here so that a second added field does not overwrite the first, and so that the
    // editor is given the fields added so far.
    let known = fields
    for (;;) {
      const added = await openScreen('gisFieldEditor', { type, fields: known })
      if (!added) return
      known = [...known, keepingNames(added.field, stored)]
      change({ fields: known })
      setSelectedId(added.field.id)
      if (!added.addAnother) return
    }
  }

  /** The selected field, or a message that there is none. */
  function selectedField(): AttributeFieldDef | undefined {
    // The id can be unset or belong to no field, so callers have to stop on undefined; the user
    // has been told by then.
    const field = fields.find((each) => each.id === selectedId)
    if (!field) showMessage(selectRowFirst)
    return field
  }

  async function editField(): Promise<void> {
    const field = selectedField()
    const edited = field && (await openScreen('gisFieldEditor', { type, fields, field }))
    if (!edited) return
    // Finds the field by identity, which works because `field` was taken from this same `fields`
    // array. The replacement keeps the place in the order.
    change({ fields: fields.map((each) => (each === field ? keepingNames(edited.field, stored) : each)) })
  }

  async function deleteField(): Promise<void> {
    const field = selectedField()
    if (!field) return
    const confirmed = await showConfirmDialog({
      title: tr('Delete field?', 'فیلد حذف شود؟'),
      text: tr(
        `Remove the field "${field.name}" from this layer?`,
        `فیلد «${field.name}» از این لایه حذف شود؟`,
      ),
      confirm: tr('Delete', 'حذف'),
      danger: true,
    })
    if (!confirmed) return
    // Labels refer to fields by id, so one that points at the deleted field is emptied together
    // with it. The other label stays.
    const kept = (label: string) => (label === field.id ? '' : label)
    change({
      fields: fields.filter((each) => each !== field),
      label1: kept(layer.label1),
      label2: kept(layer.label2),
    })
    setSelectedId(undefined)
  }

  // The target is a place in the list after the field was taken out. With A, B, C, a move from 0
  // to 2 first leaves B, C and then inserts A at 2, giving B, C, A.
  function moveField(from: number, to: number): void {
    const moved = fields.toSpliced(from, 1)
    change({ fields: moved.toSpliced(to, 0, fields[from]) })
  }

  async function save(): Promise<void> {
    // A name of spaces alone counts as empty. The draft keeps its spaces; only the saved copy is
    // trimmed.
    const name = layer.name.trim()
    if (name === '') {
      setProblem(tr('Enter a layer name', 'نام لایه را وارد کنید'))
      showFirstProblem(inputs.current)
      return
    }
    const now = Date.now()
    // An edited layer keeps its creation time, while a new one gets the same moment for both
    // times.
    const saved = {
      ...layer,
      name,
      note: layer.note.trim(),
      created_at: stored?.created_at ?? now,
      updated_at: now,
    }
    setSaving(true)
    // An unfinished feature keeps its layer the active one.
    const makeActive = !stored && gisSketch.value.vertices.length === 0
    const isSaved = await changeGisLibrary(() => gisLayerLibrary.upsert(saved, makeActive))
    setSaving(false)
    // When the change did not succeed, the screen stays open with the draft intact, so the user
    // can press OK again.
    if (isSaved) close(saved.id)
  }

  // The layer stores a field id, while the row shows that field's present name, so a renamed field
  // needs no change here. An id that matches no field reads as "None".
  const labelRow = (key: 'label1' | 'label2', title: Text) => (
    <ValueRow
      title={title}
      value={fields.find((field) => field.id === layer[key])?.name ?? NONE}
      onClick={() => void pickLabel(key, title)}
    />
  )

  return (
    <Screen
      title={stored ? tr('Layer Edit', 'ویرایش لایه') : tr('New Layer', 'لایه جدید')}
      footer={
        <EditActionBar
          onAdd={() => void addFields()}
          onEdit={() => void editField()}
          onDelete={() => void deleteField()}
        >
          <MainActionButton label={tr('OK', 'تأیید')} busy={isSaving} onClick={() => void save()} />
        </EditActionBar>
      }
    >
      <div ref={inputs}>
        <SectionCard
          title={tr('Layer', 'لایه')}
          subtitle={tr(
            'What this layer collects, and how it is drawn',
            'این لایه چه چیزی برداشت می‌کند و چگونه ترسیم می‌شود',
          )}
        >
          <TextRow
            title={tr('Name', 'نام')}
            placeholder={tr('e.g. Manhole, Kerb, Parcel', 'مثلاً منهول، جدول، قطعه')}
            value={layer.name}
            error={problem}
            onChange={(name) => {
              // Typing removes the error at once; the name is not checked again until OK.
              change({ name })
              setProblem(undefined)
            }}
          />
          <TextRow title={tr('Note', 'توضیح')} value={layer.note} onChange={(note) => change({ note })} />
          <ChoiceRow
            icon={gisTypeIcons[type]}
            title={tr('Type', 'نوع')}
            value={type}
            items={gisFeatureTypes}
            label={(each) => gisFeatureTypeLabels[each]}
            onChange={(next) => void changeType(next)}
          />
          <ValueRow
            title={STYLE}
            end={<CodeColorSwatch color={layer.color} />}
            onClick={() => void pickColor()}
          />
          {labelRow('label1', tr('Label 1', 'برچسب ۱'))}
          {labelRow('label2', tr('Label 2', 'برچسب ۲'))}
        </SectionCard>
      </div>

      {fields.length > 0 ? (
        <Box component="section" sx={{ display: 'grid', gap: 0.75 }}>
          <SettingsSectionHeader title={tr('Attribute fields', 'فیلدهای مشخصه')} />
          <FieldList fields={fields} selectedId={selectedId} onSelect={setSelectedId} onMove={moveField} />
        </Box>
      ) : (
        <EmptyState
          title={tr('No attribute fields', 'بدون فیلد مشخصه')}
          text={tr(
            'Add the columns to record with every feature on this layer.',
            'ستون‌هایی را که باید با هر عارضه این لایه ثبت شود اضافه کنید.',
          )}
        />
      )}
    </Screen>
  )
}
