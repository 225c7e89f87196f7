/*
 * Edits the name, code and description of a stored point in a dialog. The three texts form one
 * state object that a single list of fields draws; saving trims them, refuses an empty name and
 * closes only after the store has succeeded. One message state serves both the missing name and a
 * failed save.
 */
import TextField from '@mui/material/TextField'
import { useState } from 'react'
import { failureReason } from '../../app/failureReason.ts'
import { type Text, tr } from '../../app/texts.ts'
import { DialogButtons, DialogFrame } from '../../app/ui/Dialogs.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { type PointTexts, savePointTexts } from '../editPoint.ts'
import type { ProjectPointRow } from '../pointRows.ts'

/**
 * Labels stay untranslated pairs here and pass through `t` when drawn, since this list is built
 * once, outside the component.
 */
const fields: [keyof PointTexts, Text][] = [
  ['name', tr('Point Name', 'نام نقطه')],
  ['code', tr('Code', 'کد')],
  ['description', tr('Description', 'توضیحات')],
]

/** Corrects what was typed for a point; answers its name after it was saved. */
export function EditPointDialog({
  projectName,
  point,
  close,
}: {
  projectName: string
  point: ProjectPointRow
  close: (savedName?: string) => void
}) {
  const t = useText()
  // The point is read only when the dialog first appears; a later change of the prop doesn't
  // overwrite what is being typed.
  const [texts, setTexts] = useState<PointTexts>(() => ({
    name: point.name,
    code: point.code,
    description: point.description,
  }))
  const [problem, setProblem] = useState<Text>()

  async function save(): Promise<void> {
    // Trimming comes before the check, so a name of blanks counts as empty, and " P1 " is saved
    // and answered as "P1".
    const name = texts.name.trim()
    if (name === '') {
      setProblem(tr('Required', 'الزامی'))
      return
    }
    try {
      await savePointTexts(projectName, point, {
        name,
        code: texts.code.trim(),
        description: texts.description.trim(),
      })
      close(name)
    } catch (error) {
      const reason = failureReason(error)
      // The dialog stays open with the typed texts, so saving can be tried again.
      setProblem(tr(`Point not saved: ${reason}`, `نقطه ذخیره نشد: ${reason}`))
    }
  }

  return (
    <DialogFrame
      title={tr('Edit point', 'ویرایش نقطه')}
      onSubmit={() => void save()}
      buttons={<DialogButtons close={close} ok={tr('Save', 'ذخیره')} />}
    >
      {fields.map(([field, label]) => (
        <TextField
          key={field}
          label={t(label)}
          value={texts[field]}
          onChange={(event) => {
            setTexts({ ...texts, [field]: event.target.value })
            // Typing in any of the fields clears the message, as a failed save needn't concern the
            // name under which it is shown.
            setProblem(undefined)
          }}
          error={field === 'name' && problem !== undefined}
          helperText={field === 'name' && problem && t(problem)}
          slotProps={{ htmlInput: { dir: 'auto', autoComplete: 'off' } }}
        />
      ))}
    </DialogFrame>
  )
}
