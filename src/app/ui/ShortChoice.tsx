import Box from '@mui/material/Box'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import type { Text } from '../texts.ts'
import { useText } from './hooks.tsx'
import { Ltr } from './theme.tsx'

/** Two or three short words side by side behind their label, for a choice that is often changed. */
export function ShortChoice<T extends string>({
  label,
  value,
  choices,
  onChange,
}: {
  label: Text
  value: T
  choices: Record<T, Text>
  onChange: (value: T) => void
}) {
  const t = useText()
  return (
    <Box sx={{ display: 'flex', alignItems: 'center', justifyContent: 'space-between', gap: 1.5 }}>
      <span>{t(label)}</span>
      {/* Left stands on the left in both languages. */}
      <Ltr inline>
        <ToggleButtonGroup
          exclusive
          color="primary"
          value={value}
          aria-label={t(label)}
          onChange={(_event, next: T | null) => next && onChange(next)}
        >
          {(Object.keys(choices) as T[]).map((choice) => (
            <ToggleButton key={choice} value={choice} sx={{ minHeight: 48, minWidth: 84 }}>
              {t(choices[choice])}
            </ToggleButton>
          ))}
        </ToggleButtonGroup>
      </Ltr>
    </Box>
  )
}
