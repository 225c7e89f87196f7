/*
 * Edits the shared curveStakeSettings value, from which the stakeout screen derives its pegs,
 * lines and guidance. Each control hands changeCurveStakeSettings just the one field it edits. The
 * switch, the interval and the mode show what the store holds, while the number fields keep their
 * own text, so that typing is not reformatted halfway. Interval and mode are shown only in peg
 * mode; hiding them leaves their stored values as they are.
 */
import Box from '@mui/material/Box'
import ToggleButton from '@mui/material/ToggleButton'
import ToggleButtonGroup from '@mui/material/ToggleButtonGroup'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import { fixedText, readTypedNumber } from '../../app/numbers.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SectionCard, SettingsHintText } from '../../app/ui/cards.tsx'
import { useText, useValue } from '../../app/ui/hooks.tsx'
import { NumberField } from '../../app/ui/NumberField.tsx'
import { ChoiceRow, SwitchRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { changeCurveStakeSettings, curveStakeSettings } from './curveLibrary.ts'

/**
 * Metres, offered as the peg interval. A short interval on a long curve can exceed the peg limit,
 * which the stakeout screen then reports.
 */
const intervals = [2, 5, 10, 20, 25, 50, 100, 200]

/** How curves are staked; each change counts at once. */
export default function CurveStakeSettingsScreen() {
  const t = useText()
  const { isPegMode, intervalM, byStation } = useValue(curveStakeSettings)
  return (
    <Screen title={tr('Spiral Stakeout Settings', 'تنظیمات پیاده‌سازی قوس')}>
      <SectionCard>
        <SwitchRow
          title={tr('Stake the peg list', 'پیاده‌سازی فهرست میخ‌ها')}
          subtitle={tr(
            'Off: guide continuously to the nearest point on the alignment.',
            'خاموش: راهنمایی پیوسته به نزدیک‌ترین نقطه مسیر.',
          )}
          value={isPegMode}
          onChange={(isPegMode) => changeCurveStakeSettings({ isPegMode })}
        />
        {isPegMode && (
          <ChoiceRow
            title={tr('Peg Interval (m)', 'فاصله میخ‌کوبی (متر)')}
            value={intervalM}
            items={intervals}
            label={String}
            onChange={(intervalM) => changeCurveStakeSettings({ intervalM })}
          />
        )}
        {isPegMode && (
          <Box sx={{ px: 1.75, py: 1.25, display: 'grid', gap: 1 }}>
            <Typography variant="subtitle1">{t(tr('Stakeout Mode', 'حالت پیاده‌سازی'))}</Typography>
            <ToggleButtonGroup
              exclusive
              fullWidth
              color="primary"
              value={byStation}
              aria-label={t(tr('Stakeout Mode', 'حالت پیاده‌سازی'))}
              onChange={(_event, next: boolean | null) =>
                next !== null && changeCurveStakeSettings({ byStation: next })
              }
            >
              <ToggleButton value={true} sx={{ minHeight: 48 }}>
                {t(tr('By Station Number', 'بر اساس شماره کیلومتراژ'))}
              </ToggleButton>
              <ToggleButton value={false} sx={{ minHeight: 48 }}>
                {t(tr('By Station Distance', 'بر اساس فاصله'))}
              </ToggleButton>
            </ToggleButtonGroup>
          </Box>
        )}
      </SectionCard>
      <SectionCard>
        <Box sx={{ p: 1.5, display: 'grid', gap: 1.5 }}>
          <StoredNumberField
            label={tr('Design Offset (m)', 'آفست طراحی (متر)')}
            field="offsetM"
            decimals={3}
          />
          <SettingsHintText text={tr('Left < 0 < Right', 'چپ < 0 < راست')} />
          <StoredNumberField
            label={tr('Cross-section Slope (%)', 'شیب مقطع عرضی (درصد)')}
            field="crossSlope"
            decimals={4}
          />
        </Box>
      </SectionCard>
    </Screen>
  )
}

/** Stores each number as it is typed; a text that is none changes nothing and says so. */
function StoredNumberField({
  label,
  field,
  decimals,
}: {
  label: Text
  /**
   * Restricted to the two numeric settings, because the name serves both to read the starting
   * value and as the key of the change.
   */
  field: 'offsetM' | 'crossSlope'
  decimals: number
}) {
  // Read once when the field appears; later changes to the store do not reach this text. A stored
  // 0 is passed on as undefined, so zero is treated as no number entered.
  const [text, setText] = useState(() => fixedText(curveStakeSettings.value[field] || undefined, decimals))
  return (
    <NumberField
      label={label}
      value={text}
      signed
      onChange={(next) => {
        // The text is kept even when it is not a number yet, or a lone minus sign could never grow
        // into a negative offset.
        setText(next)
        const value = readTypedNumber(next)
        // Undefined leaves the last stored number in force, while null is stored as 0. Only the
        // named field is in the change.
        if (value !== undefined) changeCurveStakeSettings({ [field]: value ?? 0 })
      }}
    />
  )
}
