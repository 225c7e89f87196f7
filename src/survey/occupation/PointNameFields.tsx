/*
 * Two text fields for a point's name and code, controlled by the parent: nothing typed is kept
 * here. Each edit hands back a whole new pair, with the untouched half carried over. Typed text
 * passes through accept first, while a code picked from the list goes out as it is.
 */
import ArrowDropDown from '@mui/icons-material/ArrowDropDown'
import Box from '@mui/material/Box'
import IconButton from '@mui/material/IconButton'
import TextField from '@mui/material/TextField'
import type { ReactNode } from 'react'
import { showTextPickerSheet } from '../../app/dialogs.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { codeSuggestions } from '../nextPoint.ts'

/**
 * Drafts as typed, spaces included; the control point page trims them when it saves.
 */
export interface PointNaming {
  name: string
  code: string
}

/** Name and code of the point that is being measured. */
export function PointNameFields({
  value,
  onChange,
  nameLabel = tr('Name', 'نام'),
  accept = (text) => text,
  offersCodes,
  disabled,
}: {
  value: PointNaming
  onChange: (value: PointNaming) => void
  nameLabel?: Text
  /** What becomes of a typed text. */
  accept?: (text: string, before: string) => string
  /** A list with the codes of the project's template. */
  offersCodes?: boolean
  disabled?: boolean
}) {
  const t = useText()
  const { name, code } = value

  // Undefined means that nothing was picked and leaves the code alone. The test is against
  // undefined, not for a truthy text, so an empty text would still count as a choice.
  async function pickCode(): Promise<void> {
    const picked = await showTextPickerSheet(tr('Codes', 'کدها'), codeSuggestions(), code)
    if (picked !== undefined) onChange({ name, code: picked })
  }

  return (
    <Box sx={{ display: 'grid', gridTemplateColumns: '3fr 2fr', gap: 1.25, minWidth: 0 }}>
      <Field
        label={t(nameLabel)}
        value={name}
        disabled={disabled}
        onChange={(text) => onChange({ name: accept(text, name), code })}
      />
      <Field
        label={t(tr('Code', 'کد'))}
        value={code}
        disabled={disabled}
        onChange={(text) => onChange({ name, code: accept(text, code) })}
        end={
          offersCodes && (
            <IconButton edge="end" aria-label={t(tr('Codes', 'کدها'))} onClick={() => void pickCode()}>
              <ArrowDropDown />
            </IconButton>
          )
        }
      />
    </Box>
  )
}

/**
 * With dir auto the browser takes the direction from the text itself, so Latin and Persian names
 * both read properly. Completion, capitals and spelling are off because names and codes are not
 * ordinary words.
 */
function Field({
  label,
  value,
  disabled,
  onChange,
  end,
}: {
  label: string
  value: string
  disabled?: boolean
  onChange: (text: string) => void
  end?: ReactNode
}) {
  return (
    <TextField
      label={label}
      value={value}
      disabled={disabled}
      onChange={(event) => onChange(event.target.value)}
      slotProps={{
        input: { endAdornment: end },
        htmlInput: { dir: 'auto', autoComplete: 'off', autoCapitalize: 'off', spellCheck: false },
      }}
    />
  )
}
