import IconButton from '@mui/material/IconButton'
import InputAdornment from '@mui/material/InputAdornment'
import TextField from '@mui/material/TextField'
import type { ComponentProps, ReactNode } from 'react'
import { numberFieldText, typedNumberProblem } from '../numbers.ts'
import { type Text, tr } from '../texts.ts'
import { useText } from './hooks.tsx'
import { Ltr } from './theme.tsx'

/**
 * A number in a form of several fields, as text: what was typed stays as it is. `readTypedNumber` reads it, of a
 * `coordinate` `readTypedCoordinate`; where that gives undefined, the field says why by itself.
 */
export function NumberField({
  label,
  value,
  onChange,
  unit,
  signed,
  coordinate,
  error,
  help,
  end,
  disabled,
}: {
  label: Text
  value: string
  onChange: (value: string) => void
  unit?: Text
  /** It may be negative: a key changes the sign. */
  signed?: boolean
  /** It may be large, as metres in a grid or an elevation: "536,187" does not say whether it is 536187. */
  coordinate?: boolean
  /** What else is wrong: a missing value, a limit. */
  error?: Text
  /** Stands below the field while nothing is wrong. */
  help?: Text
  /** A button at the field's end. */
  end?: ReactNode
  disabled?: boolean
}) {
  const t = useText()
  const problem = typedNumberProblem(value, coordinate) ?? error
  return (
    <LtrField
      label={t(label)}
      value={value}
      onChange={(event) => onChange(numberFieldText(event.target.value))}
      error={problem !== undefined}
      helperText={(problem || help) && t(problem ?? help ?? '')}
      disabled={disabled}
      slotProps={{
        input: {
          startAdornment: signed && <SignKey value={value} onChange={onChange} />,
          endAdornment: unit ? <InputAdornment position="end">{t(unit)}</InputAdornment> : end,
        },
        htmlInput: { dir: 'ltr', inputMode: 'decimal', autoComplete: 'off' },
      }}
    />
  )
}

/** A field whose content, unit included, lies left to right; the words around it follow the language. */
export function LtrField(props: ComponentProps<typeof TextField>) {
  return (
    <Ltr>
      <TextField
        {...props}
        slotProps={{
          ...props.slotProps,
          inputLabel: { dir: 'auto' },
          formHelperText: { dir: 'auto', sx: { textAlign: 'start' } },
        }}
      />
    </Ltr>
  )
}

/** Phones leave the minus sign out of their number keyboard, which has the larger keys. */
export function SignKey({ value, onChange }: { value: string; onChange: (value: string) => void }) {
  const t = useText()
  const label = t(tr('Change sign', 'تغییر علامت'))
  return (
    <InputAdornment position="start">
      <IconButton
        edge="start"
        aria-label={label}
        title={label}
        // The field stays in use, and its keyboard open.
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => onChange(/^\s*[-−]/.test(value) ? value.replace(/^\s*[-−]/, '') : `-${value}`)}
        sx={{ color: 'primary.main', fontSize: '1.35rem', fontWeight: 700 }}
      >
        ±
      </IconButton>
    </InputAdornment>
  )
}
