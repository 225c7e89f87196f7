/*
 * Lists the stakeout preferences and writes each change straight back to the shared store. The
 * rows keep no copy: they read `stakeoutPreferences` through `useValue` and answer with
 * `changeStakeoutPreferences`, so there is no save step. Restoring the defaults takes the same
 * path with the whole default object, where a row passes a single field.
 */
import SettingsBackupRestore from '@mui/icons-material/SettingsBackupRestore'
import { openScreen } from '../app/navigation.ts'
import { type Text, tr } from '../app/texts.ts'
import { SectionCard } from '../app/ui/cards.tsx'
import { useValue } from '../app/ui/hooks.tsx'
import { ChoiceRow, SwitchRow, ValueRow } from '../app/ui/rows.tsx'
import { IconAction, Screen } from '../app/ui/Screen.tsx'
import {
  changeStakeoutPreferences,
  defaultStakeoutPreferences,
  type StakeoutPreferences,
  stakeoutPreferences,
  stakeoutReferences,
} from './stakeoutPreferences.ts'

/** "0.05 m", "0.50 m", "5 m" */
function formatSettingsDistance(metres: number): string {
  // Two decimals for whatever has a fraction: 0.1 becomes "0.10 m" and 0.5 becomes "0.50 m", while
  // 2 stays "2 m". Since a fraction already passes the remainder test, the test against 0.1 makes
  // a difference for 0, which reads "0.00 m".
  return `${metres.toFixed(metres < 0.1 || metres % 1 !== 0 ? 2 : 0)} m`
}

/** How the stakeout screens guide; each change counts at once, on open screens too. */
export default function StakeoutSettingsScreen() {
  return (
    <Screen
      title={tr('Stakeout Settings', 'تنظیمات پیاده‌سازی')}
      actions={
        <IconAction
          icon={SettingsBackupRestore}
          label={tr('Restore defaults', 'بازگردانی پیش‌فرض‌ها')}
          onClick={() => changeStakeoutPreferences(defaultStakeoutPreferences)}
        />
      }
    >
      <SectionCard title={tr('Stakeout', 'پیاده‌سازی')}>
        <DistanceRow
          field="remindRangeM"
          title={tr('Remind Range', 'محدوده یادآوری')}
          subtitle={tr(
            'From here on, beeps lead to the target',
            'از اینجا به بعد، صدای بیپ تا هدف راهنمایی می‌کند',
          )}
          choices={[0.5, 1, 2, 5]}
        />
        <DistanceRow
          field="toleranceM"
          title={tr('Stakeout Tolerance', 'رواداری پیاده‌سازی')}
          subtitle={tr('So near, the target counts as reached', 'در این فاصله، هدف رسیده به شمار می‌آید')}
          choices={[0.01, 0.02, 0.05, 0.1]}
        />
        <ValueRow title={tr('Beeper Test', 'تست بیپ')} onClick={() => void openScreen('beeperTest')} />
      </SectionCard>
      <SectionCard
        title={tr('Navigation', 'ناوبری')}
        note={tr('These settings have no effect yet.', 'این تنظیمات هنوز اثری ندارند.')}
      >
        <FlagRow
          field="navPromptForward"
          title={tr('Navigation Prompt (Forward)', 'راهنمای ناوبری (رو به جلو)')}
        />
        <ReferenceRow />
        <FlagRow field="correctNorthAzimuth" title={tr('Correct North Azimuth', 'تصحیح آزیموت شمال')} />
        <FlagRow field="closeCompass" title={tr('Close the compass', 'بستن قطب‌نما')} />
        <FlagRow field="displayAllLines" title={tr('Display all lines', 'نمایش همه خطوط')} />
      </SectionCard>
    </Screen>
  )
}

/**
 * The names of those preferences whose value has type T. Each key is mapped to itself or to never,
 * and the lookup over all keys drops the nevers. `FieldOf<number>` thus accepts "toleranceM" but
 * refuses "closeCompass", and a mistyped row fails to compile.
 */
type FieldOf<T> = {
  [K in keyof StakeoutPreferences]: StakeoutPreferences[K] extends T ? K : never
}[keyof StakeoutPreferences]

/**
 * A row for one preference in metres. `field` picks both what is read and what is written, so the
 * two cannot drift apart; the remaining props go to the row unchanged.
 */
function DistanceRow({
  field,
  choices,
  ...row
}: {
  field: FieldOf<number>
  title: Text
  subtitle: Text
  choices: number[]
}) {
  return (
    <ChoiceRow
      {...row}
      value={useValue(stakeoutPreferences)[field]}
      items={choices}
      label={formatSettingsDistance}
      onChange={(metres) => changeStakeoutPreferences({ [field]: metres })}
    />
  )
}

/**
 * Has a row of its own because its value is neither number nor flag. The items and their labels
 * are the stored values themselves, so they read the same in both languages.
 */
function ReferenceRow() {
  return (
    <ChoiceRow
      title={tr('Stakeout Reference', 'مرجع پیاده‌سازی')}
      value={useValue(stakeoutPreferences).reference}
      items={stakeoutReferences}
      label={(reference) => reference}
      onChange={(reference) => changeStakeoutPreferences({ reference })}
    />
  )
}

/**
 * The switch passes on its new value, so nothing is toggled from a value that may be out of date.
 */
function FlagRow({ field, title }: { field: FieldOf<boolean>; title: Text }) {
  return (
    <SwitchRow
      title={title}
      value={useValue(stakeoutPreferences)[field]}
      onChange={(value) => changeStakeoutPreferences({ [field]: value })}
    />
  )
}
