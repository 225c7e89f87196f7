import type { SvgIconComponent } from '@mui/icons-material'
import ChevronRight from '@mui/icons-material/ChevronRight'
import Box from '@mui/material/Box'
import ButtonBase from '@mui/material/ButtonBase'
import Slider from '@mui/material/Slider'
import Switch from '@mui/material/Switch'
import TextField from '@mui/material/TextField'
import Typography from '@mui/material/Typography'
import { type ReactNode, useId } from 'react'
import { showOptionPickerSheet } from '../dialogs.ts'
import { clamp } from '../numbers.ts'
import type { Text } from '../texts.ts'
import { goToNextField } from './formFields.ts'
import { useSetting, useText } from './hooks.tsx'
import { atMostLines, colors } from './theme.tsx'

/** An icon on a small patch of colour: the leading mark of rows and headings. */
export function SettingsIconBadge({
  icon: Icon,
  size = 40,
  color = 'primary.main',
  background = colors.primaryContainer,
  round,
  disabled,
}: {
  icon: SvgIconComponent
  size?: number
  color?: string
  /** A colour or a gradient. */
  background?: string
  round?: boolean
  disabled?: boolean
}) {
  return (
    <Box
      aria-hidden
      sx={{
        flex: 'none',
        width: size,
        height: size,
        display: 'grid',
        placeItems: 'center',
        borderRadius: round ? '50%' : '12px',
        background,
        color,
        opacity: disabled ? 0.5 : 1,
      }}
    >
      <Icon sx={{ fontSize: 0.55 * size }} />
    </Box>
  )
}

/** The chevron that points to the end of the reading direction. */
export function DirectionalChevron() {
  return (
    <ChevronRight
      aria-hidden
      sx={{ flex: 'none', color: 'text.secondary', transform: 'scaleX(var(--reading-direction))' }}
    />
  )
}

interface RowProps {
  icon?: SvgIconComponent
  title: Text
  subtitle?: Text
  /** What is wrong with its value. */
  problem?: Text
  disabled?: boolean
}

const rowStyle = {
  width: '100%',
  minHeight: 56,
  px: 1.75,
  py: 0.75,
  gap: 1.5,
  display: 'flex',
  alignItems: 'center',
  textAlign: 'start',
}

function RowTexts({
  title,
  subtitle,
  problem,
  id,
}: {
  title: Text
  subtitle?: Text
  problem?: Text
  id?: string
}) {
  const t = useText()
  return (
    <Box sx={{ flex: '1 1 40%', minWidth: 0 }}>
      <Typography id={id} component="span" variant="subtitle1" sx={atMostLines(4)}>
        {t(title)}
      </Typography>
      {subtitle !== undefined && (
        <Typography
          component="span"
          variant="body2"
          color="textSecondary"
          sx={{ ...atMostLines(6), mt: 0.25 }}
        >
          {t(subtitle)}
        </Typography>
      )}
      {problem !== undefined && (
        <Typography
          component="span"
          role="alert"
          variant="body2"
          color="error"
          sx={{ display: 'block', mt: 0.25 }}
        >
          {t(problem)}
        </Typography>
      )}
    </Box>
  )
}

type ValueColor = 'primary.main' | 'error.main' | 'text.secondary'

function RowValue({ value, color = 'primary.main' }: { value: Text; color?: ValueColor }) {
  const t = useText()
  const shown = t(value)
  return (
    <Typography
      component="span"
      dir="auto"
      sx={{
        ...atMostLines(4),
        flex: '0 1 auto',
        maxWidth: '60%',
        fontWeight: 600,
        color,
        textAlign: 'end',
      }}
    >
      {shown === '' ? '—' : shown}
    </Typography>
  )
}

/** A row that shows a value; with `onClick` it has a chevron and reacts to taps. */
export function ValueRow({
  icon,
  title,
  subtitle,
  problem,
  value,
  valueColor,
  disabled,
  isOff,
  onClick,
  end,
}: RowProps & {
  value?: Text
  valueColor?: ValueColor
  /** What the row leads to is switched off: its icon is pale. */
  isOff?: boolean
  onClick?: () => void
  end?: ReactNode
}) {
  const content = (
    <>
      {icon && <SettingsIconBadge icon={icon} disabled={disabled || isOff} />}
      <RowTexts title={title} subtitle={subtitle} problem={problem} />
      {value !== undefined && <RowValue value={value} color={valueColor} />}
      {end}
      {onClick && <DirectionalChevron />}
    </>
  )
  if (!onClick) return <Box sx={{ ...rowStyle, opacity: disabled ? 0.5 : 1 }}>{content}</Box>
  return (
    <ButtonBase
      onClick={onClick}
      disabled={disabled}
      sx={{ ...rowStyle, '&.Mui-disabled': { opacity: 0.5 } }}
    >
      {content}
    </ButtonBase>
  )
}

/** A row that picks one of several values in a sheet. Picking the current one changes nothing, unless `reportSame`. */
export function ChoiceRow<T>({
  value,
  items,
  label,
  onChange,
  reportSame,
  pickerTitle,
  ...row
}: RowProps & {
  value: T | undefined
  items: readonly T[]
  label: (item: T) => Text
  onChange: (item: T) => void
  reportSame?: boolean
  /** Of the sheet, where it is not that of the row. */
  pickerTitle?: Text
}) {
  async function choose(): Promise<void> {
    const options = items.map((item) => ({ value: item, label: label(item) }))
    const chosen = await showOptionPickerSheet<T>({
      title: pickerTitle ?? row.title,
      options,
      current: value,
    })
    if (chosen !== undefined && (reportSame || chosen !== value)) onChange(chosen)
  }
  return <ValueRow {...row} value={value === undefined ? '' : label(value)} onClick={() => void choose()} />
}

/** A row with a switch; a tap anywhere on it toggles. */
export function SwitchRow({
  icon,
  title,
  subtitle,
  problem,
  value,
  disabled,
  onChange,
}: RowProps & { value: boolean; onChange: (value: boolean) => void }) {
  const id = useId()
  return (
    <Box
      component="label"
      sx={{ ...rowStyle, cursor: disabled ? 'default' : 'pointer', opacity: disabled ? 0.5 : 1 }}
    >
      {icon && <SettingsIconBadge icon={icon} disabled={disabled} />}
      <RowTexts title={title} subtitle={subtitle} problem={problem} id={id} />
      <Switch
        checked={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        slotProps={{ input: { role: 'switch', 'aria-labelledby': id } }}
      />
    </Box>
  )
}

/** A switch bound to a flag of the settings store. */
export function SettingSwitchRow({
  settingKey,
  fallback = false,
  ...row
}: RowProps & { settingKey: string; fallback?: boolean }) {
  const [value, setValue] = useSetting(settingKey, 'flag')
  return <SwitchRow {...row} value={value ?? fallback} onChange={(next) => void setValue(next)} />
}

/** A row with a slider under its title and value. */
export function SliderRow({
  title,
  value,
  min,
  max,
  step,
  label,
  onChange,
}: {
  title: Text
  value: number
  min: number
  max: number
  step: number
  label: (value: number) => string
  onChange: (value: number) => void
}) {
  const t = useText()
  const id = useId()
  const shown = clamp(value, min, max)
  return (
    <Box sx={{ px: 1.75, pt: 1 }}>
      <Box sx={{ display: 'flex', gap: 1.5, justifyContent: 'space-between' }}>
        <Typography id={id} component="span" variant="subtitle1">
          {t(title)}
        </Typography>
        <Typography component="bdi" sx={{ fontWeight: 600, color: 'primary.main', whiteSpace: 'nowrap' }}>
          {label(shown)}
        </Typography>
      </Box>
      <Slider
        aria-labelledby={id}
        getAriaValueText={label}
        value={shown}
        min={min}
        max={max}
        step={step}
        onChange={(_event, next) => onChange(next as number)}
        sx={{ display: 'block', width: 'auto', mx: 1 }}
      />
    </Box>
  )
}

/** A row with a text field under its title. */
export function TextRow({
  icon,
  title,
  subtitle,
  value,
  disabled,
  onChange,
  placeholder,
  hidden,
  ltr,
  keyboard,
  error,
  lines,
  leadsOn,
}: RowProps & {
  value: string
  onChange: (value: string) => void
  /** The keyboard's action key goes to the next field of the form. */
  leadsOn?: boolean
  /** The field grows with its text: from how many lines to how many. */
  lines?: [least: number, most: number]
  placeholder?: Text
  /** Masks the entry, for passwords. */
  hidden?: boolean
  ltr?: boolean
  keyboard?: 'text' | 'decimal' | 'numeric' | 'url'
  error?: Text
}) {
  const t = useText()
  const id = useId()
  return (
    <Box sx={{ ...rowStyle, alignItems: 'flex-start', py: 1.25, opacity: disabled ? 0.5 : 1 }}>
      {icon && <SettingsIconBadge icon={icon} disabled={disabled} />}
      <Box sx={{ flex: 1, minWidth: 0, display: 'grid', gap: 0.75 }}>
        <RowTexts title={title} subtitle={subtitle} id={id} />
        <TextField
          size="small"
          value={value}
          disabled={disabled}
          onChange={(event) => onChange(event.target.value)}
          type={hidden ? 'password' : 'text'}
          multiline={lines !== undefined}
          minRows={lines?.[0]}
          maxRows={lines?.[1]}
          error={error !== undefined}
          helperText={error && t(error)}
          placeholder={placeholder && t(placeholder)}
          slotProps={{
            htmlInput: {
              'aria-labelledby': id,
              // An empty field would count as left to right, its placeholder too.
              dir: ltr || hidden ? 'ltr' : value === '' ? undefined : 'auto',
              inputMode: keyboard,
              enterKeyHint: leadsOn ? 'next' : undefined,
              onKeyDown: leadsOn ? goToNextField : undefined,
              autoComplete: 'off',
              spellCheck: false,
            },
          }}
        />
      </Box>
    </Box>
  )
}
