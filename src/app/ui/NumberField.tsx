import InputAdornment from '@mui/material/InputAdornment'
import TextField from '@mui/material/TextField'
import { toAsciiNumberText } from '../numbers.ts'
import type { Text } from '../texts.ts'
import { useText } from './hooks.tsx'
import { Ltr } from './theme.tsx'

/** A number in a form of several fields, as text: what was typed stays as it is, and `readTypedNumber` reads it. */
export function NumberField({
  label,
  value,
  onChange,
  unit,
  signed,
  error,
}: {
  label: Text
  value: string
  onChange: (value: string) => void
  unit?: Text
  /** The keyboard has a minus sign. */
  signed?: boolean
  error?: Text
}) {
  const t = useText()
  return (
    <Ltr>
      <TextField
        label={t(label)}
        value={value}
        onChange={(event) => onChange(toAsciiNumberText(event.target.value).replace(/[^0-9.-]/g, ''))}
        error={error !== undefined}
        helperText={error && t(error)}
        slotProps={{
          input: unit && { endAdornment: <InputAdornment position="end">{t(unit)}</InputAdornment> },
          // Phones leave the sign out of their decimal keyboard.
          htmlInput: { dir: 'ltr', inputMode: signed ? 'text' : 'decimal', autoComplete: 'off' },
          formHelperText: { dir: 'auto', sx: { textAlign: 'start' } },
        }}
      />
    </Ltr>
  )
}
