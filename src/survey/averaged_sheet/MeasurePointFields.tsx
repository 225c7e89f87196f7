/*
 * Form controls for a point measurement that keep no value of their own: the owner passes the
 * value in and takes changes through onChange. The pole's height travels as text, so half-typed
 * input survives; the buttons and the list of recent heights write into the same text as the
 * keyboard. Judging and committing the height is left to the owner.
 */
import type { SvgIconComponent } from '@mui/icons-material'
import Add from '@mui/icons-material/Add'
import History from '@mui/icons-material/History'
import Remove from '@mui/icons-material/Remove'
import Box from '@mui/material/Box'
import IconButton from '@mui/material/IconButton'
import Switch from '@mui/material/Switch'
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { numberFieldText, readTypedNumber } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { useText } from '../../app/ui/hooks.tsx'
import { LtrField } from '../../app/ui/NumberField.tsx'
import { colors } from '../../app/ui/theme.tsx'
import { currentAntennaHeight } from '../../receiver/link/antennaHeight.ts'
import { recentAntennaHeights } from '../antennaHeights.ts'

const recentHeights = tr('Recent heights', 'ارتفاع‌های اخیر')

/** The pole's height as it is typed, with steps of a centimetre and the heights used last. */
export function AntennaHeightField({
  text,
  isValid,
  disabled,
  onChange,
}: {
  text: string
  /**
   * Decided by the owner; false marks the field and shows the hint, but typing goes on.
   */
  isValid: boolean
  disabled: boolean
  /**
   * Gets the new text from typing, from a step and from the list alike; it is not yet the
   * receiver's height.
   */
  onChange: (text: string) => void
}) {
  const t = useText()

  function step(byM: number): void {
    // Text that gives no number starts the step from the height in use, so the buttons also work
    // on an empty field.
    const heightM = readTypedNumber(text) ?? currentAntennaHeight.value
    // The height stops at 0: from 0.005, a step down gives 0.000 and not -0.005. Three decimals
    // also hide binary remainders, so 1.8 and a step up give 1.810.
    onChange(Math.max(0, heightM + byM).toFixed(3))
  }

  async function pickRecent(): Promise<void> {
    // Three decimals, the form step() writes, let the picker match the field's text with an
    // option: 1.8 from the list becomes 1.800.
    const texts = recentAntennaHeights().map((heightM) => heightM.toFixed(3))
    const options = texts.map((value) => ({ value, label: `${value} m` }))
    const picked = await showOptionPickerSheet({ title: recentHeights, options, current: text })
    // Undefined means nothing was picked, and the typed text stays.
    if (picked !== undefined) onChange(picked)
  }

  return (
    <LtrField
      label={t(tr('Antenna height (m)', 'ارتفاع آنتن (m)'))}
      value={text}
      disabled={disabled}
      error={!isValid}
      helperText={isValid ? undefined : t(tr('Enter a height in metres', 'ارتفاع را به متر وارد کنید'))}
      onChange={(event) => onChange(numberFieldText(event.target.value))}
      slotProps={{
        htmlInput: { inputMode: 'decimal', autoComplete: 'off' },
        input: {
          sx: { paddingRight: 0.25 },
          endAdornment: !disabled && (
            <>
              <Control icon={Remove} label={tr('Lower', 'کمتر')} onClick={() => step(-0.01)} />
              <Control icon={Add} label={tr('Higher', 'بیشتر')} onClick={() => step(0.01)} />
              <Control icon={History} label={recentHeights} onClick={() => void pickRecent()} />
            </>
          ),
        },
      }}
    />
  )
}

/**
 * One of the small buttons inside the field. The icon says nothing to a screen reader, so the
 * label serves as accessible name and as tooltip.
 */
function Control({
  icon: Icon,
  label,
  onClick,
}: {
  /**
   * Renamed to a capital letter above, because JSX takes a lower-case tag for an HTML element.
   */
  icon: SvgIconComponent
  label: Text
  onClick: () => void
}) {
  const t = useText()
  return (
    <IconButton
      aria-label={t(label)}
      title={t(label)}
      onClick={onClick}
      sx={{ minWidth: 38, p: 0, color: 'primary.main' }}
    >
      <Icon sx={{ fontSize: 22 }} />
    </IconButton>
  )
}

/** Whether the measured point also becomes one of the project. */
export function SaveSwitch({
  value,
  disabled,
  onChange,
}: {
  value: boolean
  disabled: boolean
  onChange: (value: boolean) => void
}) {
  const t = useText()
  // The box is rendered as a label element around words and switch, so a tap on the words flips
  // the switch too.
  return (
    <Box
      component="label"
      sx={{
        display: 'flex',
        alignItems: 'center',
        justifyContent: 'space-between',
        maxHeight: 56,
        lineHeight: 1.25,
        fontSize: 15,
        color: disabled ? colors.muted : undefined,
      }}
    >
      {t(tr('Save to database', 'ذخیره در پایگاه داده'))}
      <Switch
        checked={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        slotProps={{ input: { role: 'switch' } }}
      />
    </Box>
  )
}
