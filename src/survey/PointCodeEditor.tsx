/*
 * Shows two text fields with pick lists, for the name and the code of the next point. Each field
 * is bound to a shared value holder: typing and picking both write to it, and the field redraws
 * from it. No draft is kept here, so there is nothing to save or confirm.
 */
import ArrowDropDown from '@mui/icons-material/ArrowDropDown'
import Box from '@mui/material/Box'
import IconButton from '@mui/material/IconButton'
import { showTextPickerSheet } from '../app/dialogs.ts'
import { appLocale, type Text, tr } from '../app/texts.ts'
import { useText, useValue } from '../app/ui/hooks.tsx'
import { colors } from '../app/ui/theme.tsx'
import type { ValueHolder } from '../app/valueHolder.ts'
import { codeSuggestions, currentPointCode, currentPointName, recentPointNames } from './nextPoint.ts'
import { currentSurveyMode } from './surveyMode.ts'
import { acceptTypedName } from './typedLetters.ts'

/** Name and code of the next point. Modes that measure on a page of their own ask for them there. */
export function PointCodeEditor() {
  // The mode is read by a hook and so must come before the early return.
  const mode = useValue(currentSurveyMode)
  if (mode === 'topo' || mode === 'control') return null
  return (
    <Box
      sx={{
        display: 'grid',
        gridTemplateColumns: 'repeat(2, minmax(0, 1fr))',
        gap: 1,
        p: 0.75,
        bgcolor: 'background.paper',
        boxShadow: '0 -2px 8px rgba(9, 22, 33, 0.25)',
      }}
    >
      <EntryField
        label={tr('Name', 'نام')}
        listLabel={tr('Recent names', 'نام‌های اخیر')}
        holder={currentPointName}
        suggestions={recentPointNames}
        accept={acceptTypedName}
      />
      <EntryField
        label={tr('Code', 'کد')}
        listLabel={tr('Codes', 'کدها')}
        holder={currentPointCode}
        suggestions={codeSuggestions}
      />
    </Box>
  )
}

/**
 * One labelled input with a button for its list. It keeps no text of its own, so a change made to
 * the holder elsewhere appears at once.
 */
function EntryField({
  label,
  listLabel,
  holder,
  suggestions,
  accept = (text) => text,
}: {
  label: Text
  listLabel: Text
  holder: ValueHolder<string>
  suggestions: () => string[]
  /** What becomes of a typed text. */
  accept?: (text: string, before: string) => string
}) {
  const t = useText()
  // The direction of the typed text follows its content through dir="auto", but its alignment
  // follows the language of the app. A Latin name thus still sits at the right in Persian.
  const isRtl = useValue(appLocale) === 'fa'
  const value = useValue(holder)

  async function pick(): Promise<void> {
    // Asked for at the press, so the list is as fresh as its source. With nothing to offer, no
    // sheet opens.
    const texts = suggestions()
    if (texts.length === 0) return
    const picked = await showTextPickerSheet(listLabel, texts, value)
    // Undefined means that nothing was picked, and the old text stays. A picked text goes in as it
    // is, without passing through accept.
    if (picked !== undefined) holder.value = picked
  }

  return (
    <Box
      sx={{
        display: 'flex',
        alignItems: 'center',
        height: 48,
        paddingInlineStart: 1.25,
        borderRadius: '12px',
        bgcolor: colors.background,
        border: `1px solid ${colors.outline}`,
        '&:focus-within': { borderColor: 'primary.main', boxShadow: `inset 0 0 0 1px ${colors.primary}` },
      }}
    >
      <Box component="label" sx={{ flex: 1, minWidth: 0, display: 'grid' }}>
        <Box component="span" sx={{ fontSize: 11, lineHeight: 1.2, color: 'text.secondary' }}>
          {t(label)}
        </Box>
        <Box
          component="input"
          dir="auto"
          value={value}
          onChange={(event) => {
            // Accept gets the new text and the one shown before it, so it can judge what the
            // keystroke changed. What it returns is what the field then shows.
            holder.value = accept(event.target.value, value)
          }}
          onKeyDown={(event) => {
            // Enter only leaves the field; the text is already in the holder.
            if (event.key === 'Enter') event.currentTarget.blur()
          }}
          autoComplete="off"
          autoCapitalize="off"
          spellCheck={false}
          enterKeyHint="done"
          sx={{
            width: '100%',
            p: 0,
            border: 0,
            outline: 'none !important',
            bgcolor: 'transparent',
            font: 'inherit',
            fontSize: 17,
            lineHeight: 1.35,
            fontWeight: 700,
            color: 'text.primary',
          }}
          style={{ textAlign: isRtl ? 'right' : 'left' }}
        />
      </Box>
      <IconButton
        aria-label={t(listLabel)}
        title={t(listLabel)}
        onClick={() => void pick()}
        sx={{ p: 0, color: 'text.primary' }}
      >
        <ArrowDropDown />
      </IconButton>
    </Box>
  )
}
