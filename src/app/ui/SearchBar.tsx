/*
 * Replaces a screen's bar with a back arrow that closes the search, a text field that takes the
 * focus at once, and a key that clears it. It keeps no text of its own: typing and clearing both
 * go out through `onChange`, and the field shows what comes back as `text`.
 */
import Close from '@mui/icons-material/Close'
import InputBase from '@mui/material/InputBase'
import type { ReactNode } from 'react'
import { type Text, tr } from '../texts.ts'
import { useText } from './hooks.tsx'
import { BackButton, BarFrame, IconAction } from './Screen.tsx'

/** Stands in place of a screen's title while the user searches. */
export function SearchBar({
  text,
  hint,
  onChange,
  onClose,
  actions,
}: {
  text: string
  hint: Text
  /**
   * Gets the whole new text, and an empty one from the clear key, which is there only while `text`
   * isn't empty.
   */
  onChange: (text: string) => void
  onClose: () => void
  actions?: ReactNode
}) {
  const t = useText()
  return (
    <BarFrame role="search">
      <BackButton label={tr('Close search', 'بستن جستجو')} onClick={onClose} />
      <InputBase
        autoFocus
        fullWidth
        value={text}
        onChange={(event) => onChange(event.target.value)}
        placeholder={t(hint)}
        sx={{ color: 'inherit', fontSize: '1.1rem' }}
        slotProps={{
          input: { 'aria-label': t(hint), dir: 'auto', enterKeyHint: 'search', spellCheck: false },
        }}
      />
      {text !== '' && (
        <IconAction icon={Close} label={tr('Clear', 'پاک کردن')} onClick={() => onChange('')} />
      )}
      {actions}
    </BarFrame>
  )
}
