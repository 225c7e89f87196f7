/*
 * Holds a draft of one quick code in local state and writes it to the template only on saving. The
 * text and choice rows change the draft through `change`, while the colour comes back later from a
 * sheet. Saving trims the texts, refuses an empty code, waits for the write and then closes with
 * the kind, so that the opener can show the matching list. Leaving without saving drops the draft.
 */
import Category from '@mui/icons-material/CategoryOutlined'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import { useState } from 'react'
import { newTimestampId } from '../../app/ids.ts'
import { openSheet, type ScreenProps } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard } from '../../app/ui/cards.tsx'
import { ChoiceRow, TextRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { CodeColorPicker } from './CodeColorPicker.tsx'
import { CodeColorSwatch, codeKindLooks } from './codeLook.tsx'
import { codeColors, codeGroups } from './codePresets.ts'
import {
  type CodeTemplateEntry,
  type CodeTemplateEntryKind,
  codeKinds,
  upsertTemplateEntry,
} from './codeTemplates.ts'

/** Edits one quick code of a template, or makes one of the given kind. Answers the kind that was saved. */
export default function CodeEntryScreen({
  args: { templateId, entry, kind },
  close,
}: ScreenProps<
  { templateId: string; entry?: CodeTemplateEntry; kind: CodeTemplateEntryKind },
  CodeTemplateEntryKind
>) {
  // The function form runs on the first render only, so a new code gets one id that stays the same
  // while it is edited. An existing entry keeps its own id. The given `kind` counts for new codes
  // only; an entry brings its own `type`.
  const [code, setCode] = useState<CodeTemplateEntry>(
    () =>
      entry ?? {
        id: newTimestampId(),
        code: '',
        description: '',
        group: codeGroups[0],
        type: kind,
        color: codeColors[0].argb,
      },
  )
  // The message under the code field; undefined while there is nothing to complain about.
  const [problem, setProblem] = useState<Text>()
  // Builds on the draft of this render, so fields that change together belong in one call: a
  // second call in the same event would start from the old draft and undo the first.
  const change = (fields: Partial<CodeTemplateEntry>) => setCode({ ...code, ...fields })

  async function save(): Promise<void> {
    // Trimmed before the check, so a code of spaces only counts as empty, and " FH " is stored as
    // "FH". The draft itself keeps what was typed.
    const trimmed = { ...code, code: code.code.trim(), description: code.description.trim() }
    if (trimmed.code === '') {
      setProblem(tr('Code is required', 'کد الزامی است'))
      return
    }
    // Awaited before closing: if the write fails, `close` is not reached and the screen keeps the
    // draft.
    await upsertTemplateEntry(templateId, trimmed)
    // The kind as saved, which may differ from the `kind` that was passed in, since the type row
    // can change it.
    close(trimmed.type)
  }

  async function pickColor(): Promise<void> {
    const color = await openSheet<number>((closeSheet) => (
      <CodeColorPicker current={code.color} close={closeSheet} />
    ))
    // Uses the latest draft and not the one from before the sheet was opened, as time has passed
    // since then. Undefined means that no colour was chosen, and the draft stays as it is. A plain
    // truth test would also drop the colour number 0.
    if (color !== undefined) setCode((latest) => ({ ...latest, color }))
  }

  return (
    <Screen
      title={entry ? tr('Edit', 'ویرایش') : tr('Add', 'افزودن')}
      footer={
        <ActionBar>
          <MainActionButton
            icon={SaveOutlined}
            label={entry ? tr('Save changes', 'ذخیره تغییرات') : tr('Save', 'ذخیره')}
            onClick={() => void save()}
          />
        </ActionBar>
      }
    >
      <SectionCard
        title={tr('Identity', 'شناسه')}
        subtitle={tr('Code shorthand and human description', 'کد کوتاه و توضیح خوانای آن')}
      >
        <TextRow
          title={tr('Code', 'کد')}
          placeholder={tr('e.g. FH, EP, TR', 'مثلاً FH، EP، TR')}
          value={code.code}
          error={problem}
          onChange={(text) => {
            change({ code: text })
            // The complaint goes away on the first keystroke; the code is checked again on the
            // next save.
            setProblem(undefined)
          }}
        />
        <TextRow
          title={tr('Description', 'توضیحات')}
          placeholder={tr('e.g. Fence, Edge of pavement', 'مثلاً حصار، لبه آسفالت')}
          value={code.description}
          onChange={(description) => change({ description })}
        />
      </SectionCard>
      <SectionCard
        title={tr('Classification', 'طبقه‌بندی')}
        subtitle={tr(
          'Group code into a category and feature type',
          'کد را در یک گروه و نوع عارضه دسته‌بندی کنید',
        )}
      >
        <ChoiceRow
          icon={Category}
          title={tr('Group', 'گروه')}
          pickerTitle={tr('Choose a group', 'انتخاب گروه')}
          value={code.group}
          items={codeGroups}
          label={(group) => group}
          onChange={(group) => change({ group })}
        />
        <ChoiceRow
          icon={codeKindLooks[code.type].icon}
          title={tr('Type', 'نوع')}
          pickerTitle={tr('Feature type', 'نوع عارضه')}
          value={code.type}
          items={codeKinds}
          label={(type) => codeKindLooks[type].word}
          onChange={(type) => change({ type })}
        />
      </SectionCard>
      <SectionCard
        title={tr('Style', 'سبک')}
        subtitle={tr('Color used on map and exports', 'رنگ روی نقشه و در خروجی‌ها')}
      >
        <ValueRow
          title={tr('Color', 'رنگ')}
          subtitle={tr('Tap to pick from preset swatches.', 'برای انتخاب از رنگ‌های آماده ضربه بزنید.')}
          end={<CodeColorSwatch color={code.color} sizePx={36} />}
          onClick={() => void pickColor()}
        />
      </SectionCard>
    </Screen>
  )
}
