import Clear from '@mui/icons-material/Clear'
import IconButton from '@mui/material/IconButton'
import InputAdornment from '@mui/material/InputAdornment'
import TextField from '@mui/material/TextField'
import { type Text, tr } from '../texts.ts'
import { useText } from './hooks.tsx'

/** The field above a list that looks for a part of its texts. */
export function SearchField({
  value,
  onChange,
  hint,
}: {
  value: string
  onChange: (value: string) => void
  hint: Text
}) {
  const t = useText()
  return (
    <TextField
      size="small"
      value={value}
      onChange={(event) => onChange(event.target.value)}
      placeholder={t(hint)}
      sx={{ px: 2, py: 1 }}
      slotProps={{
        // The hint follows the language, what is typed its own direction.
        htmlInput: {
          'aria-label': t(hint),
          dir: value === '' ? undefined : 'auto',
          autoComplete: 'off',
          enterKeyHint: 'search',
        },
        input: {
          endAdornment: value !== '' && (
            <InputAdornment position="end">
              <IconButton edge="end" aria-label={t(tr('Clear', 'پاک کردن'))} onClick={() => onChange('')}>
                <Clear />
              </IconButton>
            </InputAdornment>
          ),
        },
      }}
    />
  )
}
