/*
 * Shows the settings of one survey mode as cards of rows and edits them in place. The groups are
 * built anew on each render, and the kind of a setting picks its row. Number and choice rows read
 * the stored text and write through a dialog or a sheet; a written value comes back through the
 * row's subscription to its key. There is no draft to save or discard, so OK merely closes.
 */
import Button from '@mui/material/Button'
import { showNumberInputDialog, showOptionPickerSheet } from '../../app/dialogs.ts'
import type { ScreenProps } from '../../app/navigation.ts'
import { shortestNumberText } from '../../app/numbers.ts'
import { settingSet } from '../../app/settings.ts'
import { tr } from '../../app/texts.ts'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useSetting, useText } from '../../app/ui/hooks.tsx'
import { SettingSwitchRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { surveySettingsTitle } from '../surveyMode.ts'
import type { PointSurveyMode } from '../toleranceTable.ts'
import {
  type ChoiceSetting,
  chooseSetting,
  modeSettingGroups,
  type NumberSetting,
  numberSettingText,
  restoreModeDefaults,
  storedText,
} from './modeSettings.ts'

/** Tolerances and recording of one survey mode; every value is stored the moment it is chosen. */
export default function SurveyModeSettingsScreen({ args, close }: ScreenProps<{ mode: PointSurveyMode }>) {
  const t = useText()
  const { mode } = args
  // What triggers automatic recording decides the unit of its interval.
  useSetting('ps_auto_trigger', 'text')
  return (
    <Screen
      title={surveySettingsTitle[mode]}
      footer={
        <ActionBar>
          <Button fullWidth onClick={() => void restoreModeDefaults(mode)}>
            {t(tr('Default', 'پیش‌فرض'))}
          </Button>
          <MainActionButton label={tr('OK', 'تأیید')} onClick={() => close()} />
        </ActionBar>
      }
    >
      {modeSettingGroups(mode).map(({ title, settings }, index) => (
        <SectionCard key={index} title={title}>
          {settings.map((setting) => {
            if (setting.kind === 'number') return <NumberRow key={setting.key} setting={setting} />
            if (setting.kind === 'choice') return <ChoiceSettingRow key={setting.key} setting={setting} />
            const { key, label, note } = setting
            return <SettingSwitchRow key={key} settingKey={key} title={label} subtitle={note} />
          })}
        </SectionCard>
      ))}
    </Screen>
  )
}

/**
 * A component of its own because the number of rows differs by mode, and React forbids calling
 * hooks in a loop of changing length.
 */
function NumberRow({ setting }: { setting: NumberSetting }) {
  // The result is unused: the call renders the row again when its key changes, for instance after
  // "Default".
  useSetting(setting.key, 'text')

  async function edit(): Promise<void> {
    const { label, title = label, unit, presets, whole, min, max } = setting
    // The dialog starts from the bare stored text, since the row's own text may carry a unit or
    // read "Unlimited".
    const value = await showNumberInputDialog({
      title,
      value: storedText(setting),
      unit,
      presets,
      whole,
      min,
      max,
    })
    // Undefined leaves the setting alone, whereas 0 passes the test and is stored, as limits that
    // 0 switches off need.
    if (value !== undefined) await settingSet(setting.key, shortestNumberText(value))
  }

  return <ValueRow title={setting.label} value={numberSettingText(setting)} onClick={() => void edit()} />
}

function ChoiceSettingRow({ setting }: { setting: ChoiceSetting }) {
  useSetting(setting.key, 'text')
  const current = storedText(setting)
  const { label, options } = setting

  async function choose(): Promise<void> {
    const value = await showOptionPickerSheet({ title: label, options, current })
    // Not compared with the current value: picking that one again must reach chooseSetting too,
    // which then writes the dependent limits anew.
    if (value !== undefined) await chooseSetting(setting, value)
  }

  // A stored value that matches none of the options is shown as it stands.
  const shown = options.find(({ value }) => value === current)?.label ?? current
  return <ValueRow title={label} value={shown} onClick={() => void choose()} />
}
