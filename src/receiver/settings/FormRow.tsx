/*
 * Draws one row of a settings form in the way its kind asks for. Switches and choices report a
 * change directly, while text and numbers are entered in a dialog first. The row keeps no value
 * itself: each change goes to the owner, who passes the new values back in.
 */
import { showNumberInputDialog, showTextInputDialog } from '../../app/dialogs.ts'
import { type Text, tr } from '../../app/texts.ts'
import { ChoiceRow, SwitchRow, ValueRow } from '../../app/ui/rows.tsx'
import { fieldOf, limitsText, numberText, type Row, rowProblem } from './settingsForm.ts'

const notSetText = tr('Not set', 'تنظیم نشده')

/** One row of a form; what is typed is checked before it is taken. */
export function FormRow<V extends object>({
  row,
  values,
  problem,
  disabled,
  onChange,
}: {
  row: Row<V>
  values: V
  problem?: Text
  disabled?: boolean
  onChange: (changes: Partial<V>) => void
}) {
  const { title, subtitle, key } = row
  const value = key === undefined ? undefined : fieldOf(values, key)
  // Reports an object with just the one changed key, for the owner to merge into its values.
  const change = (next: unknown): void => onChange({ [key as string]: next } as Partial<V>)
  const shared = { title, subtitle, problem, disabled: disabled || row.disabled }

  switch (row.kind) {
    case 'value':
      return <ValueRow {...shared} value={row.value} onClick={row.onTap} />
    case 'switch':
      // A value that is not set yet shows as off.
      return <SwitchRow {...shared} value={value === true} onChange={change} />
    case 'choice':
      return (
        <ChoiceRow
          {...shared}
          value={value}
          items={row.choices as readonly unknown[]}
          label={row.label as (item: unknown) => Text}
          onChange={change}
        />
      )
    case 'text': {
      const text = String(value ?? '')
      const enter = async (): Promise<void> => {
        const next = await showTextInputDialog({
          title,
          help: subtitle,
          initial: text,
          hidden: row.isPassword,
          keyboard: row.keyboard,
          ltr: !row.isNotSent,
          // The required rule is lifted while typing, so a text can be emptied here; the other
          // rules of the row still hold.
          check: (typed) => rowProblem({ ...row, required: undefined }, typed),
        })
        // Undefined means that the dialog gave no answer. An empty string is an answer and clears
        // the field.
        if (next !== undefined) change(next)
      }
      // Emptiness is tested first, so a missing password shows as not set. The dots are always six
      // and don't give away its length.
      const shown = text === '' ? notSetText : row.isPassword ? '••••••' : text
      return <ValueRow {...shared} value={shown} onClick={() => void enter()} />
    }
    case 'number': {
      const number = value as number | undefined
      const enter = async (): Promise<void> => {
        const next = await showNumberInputDialog({
          title,
          value: number,
          unit: row.unit,
          help: subtitle ?? limitsText(row),
          min: row.min,
          max: row.max,
          whole: row.whole,
          rangeText: limitsText(row),
        })
        if (next !== undefined) change(next)
      }
      return (
        <ValueRow {...shared} value={numberText(row, number) || notSetText} onClick={() => void enter()} />
      )
    }
  }
}
