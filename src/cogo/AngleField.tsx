/*
 * Draws a text field with three keys at its end that add the signs of degree, minute and second.
 * The field keeps no text of its own: typing and the keys both hand the whole new text to
 * onChange, and the caller must give it back as value for it to show. Nothing is parsed or checked
 * here.
 */
import Button from '@mui/material/Button'
import ButtonGroup from '@mui/material/ButtonGroup'
import { type Text, tr } from '../app/texts.ts'
import { useText } from '../app/ui/hooks.tsx'
import { LtrField } from '../app/ui/NumberField.tsx'

/**
 * Each mark is at once the key's face, its React key and the text it adds; the name is for screen
 * readers.
 */
const marks = [
  ['°', tr('Degree sign', 'علامت درجه')],
  ["'", tr('Minute sign', 'علامت دقیقه')],
  ['"', tr('Second sign', 'علامت ثانیه')],
] as const

/** An angle in degrees, minutes and seconds. Phones leave the signs of these out of their number keyboard. */
export function AngleField({
  label,
  value,
  onChange,
  error,
}: {
  label: Text
  value: string
  /**
   * A sign goes to the end of the text, wherever the cursor stands: "12" and the degree key give
   * "12°".
   */
  onChange: (value: string) => void
  /**
   * When given, it both marks the field as wrong and stands below it.
   */
  error?: Text
}) {
  const t = useText()
  return (
    <LtrField
      label={t(label)}
      value={value}
      onChange={(event) => onChange(event.target.value)}
      error={error !== undefined}
      helperText={error && t(error)}
      slotProps={{
        htmlInput: { dir: 'ltr', inputMode: 'decimal', autoComplete: 'off' },
        input: {
          endAdornment: (
            <ButtonGroup variant="text" size="large" sx={{ '& .MuiButtonGroup-grouped': { minWidth: 48 } }}>
              {marks.map(([mark, name]) => (
                <Button
                  key={mark}
                  aria-label={t(name)}
                  // The field stays in use, and its keyboard open.
                  onMouseDown={(event) => event.preventDefault()}
                  onClick={() => onChange(value + mark)}
                  sx={{ fontSize: '1.25rem' }}
                >
                  {mark}
                </Button>
              ))}
            </ButtonGroup>
          ),
        },
      }}
    />
  )
}
