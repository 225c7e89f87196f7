/*
 * Shows the settings for collecting vertices and writes the changes back. Tapping the count or the
 * interval opens a number dialog, and the confirmed value goes into the settings as text, under
 * the same key that the screen watches. The numbers on display are not kept in state here: they
 * are read again at each rendering, so the stored setting stays the single source. The switch rows
 * need no more than their setting key, and the tolerance limits open on a screen of their own.
 */
import AvTimer from '@mui/icons-material/AvTimer'
import Rule from '@mui/icons-material/Rule'
import SaveOutlined from '@mui/icons-material/SaveOutlined'
import { showNumberInputDialog } from '../app/dialogs.ts'
import { openScreen } from '../app/navigation.ts'
import { shortestNumberText } from '../app/numbers.ts'
import { settingSet } from '../app/settings.ts'
import { tr } from '../app/texts.ts'
import { SectionCard } from '../app/ui/cards.tsx'
import { useSetting, useValue } from '../app/ui/hooks.tsx'
import { SettingSwitchRow, ValueRow } from '../app/ui/rows.tsx'
import { Screen } from '../app/ui/Screen.tsx'
import { currentSurveyMode } from '../survey/surveyMode.ts'
import { readGisAverageCount, readGisCollectInterval } from './collectionSettings.ts'

/**
 * Both titles serve twice, on the row and on the dialog that it opens, so a change here reaches
 * both.
 */
const countTitle = tr('Average GPS count', 'تعداد میانگین‌گیری GPS')
const intervalTitle = tr('Collection interval (s)', 'فاصله برداشت (ثانیه)')
/**
 * Stands in the row where the interval is 0, which would otherwise read as a plain zero.
 */
const everyFix = tr('auto — every fix', 'خودکار — هر فیکس')

/** How vertices are measured, checked and stored; each value counts from the next vertex on. */
export default function CollectionSettingsScreen() {
  // Handed to the tolerance screen, so that it opens on the limits of the mode in use.
  const mode = useValue(currentSurveyMode)
  // The results of these two calls are dropped on purpose: they tie the screen to the keys, and
  // the values themselves come from the readers below. Without them a stored change would not
  // redraw the rows.
  useSetting('gis_average_count', 'text')
  useSetting('gis_collect_interval_s', 'text')
  const count = readGisAverageCount()
  const intervalS = readGisCollectInterval()

  async function editCount(): Promise<void> {
    // Only whole counts from 1 to 1000 are asked for, since an average needs at least one epoch.
    const value = await showNumberInputDialog({
      title: countTitle,
      value: count,
      whole: true,
      min: 1,
      max: 1000,
      presets: [1, 5, 10, 30],
    })
    // Undefined means that the dialog gave no value, and the setting then stays as it was.
    if (value !== undefined) await settingSet('gis_average_count', String(value))
  }

  async function editInterval(): Promise<void> {
    // Unlike the count, this dialog is not limited to whole numbers, so half a second can be
    // entered. The lower end is 0, which is a real choice and not a missing one.
    const value = await showNumberInputDialog({
      title: intervalTitle,
      value: intervalS,
      help: tr('0 takes every epoch', '۰ همه اپک‌ها را می‌گیرد'),
      min: 0,
      max: 3600,
      presets: [0, 1, 2, 5],
    })
    // The test must be against undefined: a plain truth test would also drop 0, and the surveyor
    // could never get back to taking every epoch.
    if (value !== undefined) await settingSet('gis_collect_interval_s', shortestNumberText(value))
  }

  return (
    <Screen title={tr('Collection Settings', 'تنظیمات برداشت')}>
      <SectionCard
        icon={AvTimer}
        title={tr('Occupation', 'توقف روی نقطه')}
        subtitle={tr('How each vertex is measured', 'هر رأس چگونه اندازه‌گیری می‌شود')}
      >
        <ValueRow
          title={countTitle}
          subtitle={tr(
            'Epochs averaged into every observed vertex',
            'تعداد اپک‌هایی که برای هر رأس میانگین می‌شود',
          )}
          value={String(count)}
          onClick={() => void editCount()}
        />
        <ValueRow
          title={intervalTitle}
          subtitle={tr('Seconds between averaged epochs', 'فاصله زمانی بین اپک‌های میانگین‌گیری')}
          value={intervalS === 0 ? everyFix : shortestNumberText(intervalS)}
          onClick={() => void editInterval()}
        />
      </SectionCard>
      <SectionCard
        icon={Rule}
        title={tr('Quality', 'کیفیت')}
        subtitle={tr('The limits a capture is checked against', 'محدوده‌هایی که هر برداشت با آن سنجیده می‌شود')}
      >
        <SettingSwitchRow
          settingKey="gis_hard_block"
          title={tr('Do not allow storing outside limits', 'اجازه ذخیره خارج از محدوده داده نشود')}
          subtitle={tr(
            'Refuse the point instead of offering an override',
            'به‌جای پیشنهاد نادیده‌گرفتن، نقطه رد می‌شود',
          )}
        />
        <ValueRow
          title={tr('Tolerance limits', 'محدوده‌های مجاز')}
          subtitle={tr(
            'Shared with point survey — solution, HRMS, VRMS, PDOP, age',
            'مشترک با برداشت نقطه — نوع حل، HRMS، VRMS، PDOP و سن تصحیح',
          )}
          onClick={() => void openScreen('surveyModeSettings', { mode })}
        />
      </SectionCard>
      <SectionCard
        icon={SaveOutlined}
        title={tr('Storage', 'ذخیره‌سازی')}
        subtitle={tr('Where a collected vertex ends up', 'رأس برداشت‌شده کجا ذخیره می‌شود')}
      >
        <SettingSwitchRow
          settingKey="gis_save_to_points"
          title={tr('Also save vertices to the point database', 'ذخیره رأس‌ها در بانک نقاط')}
          subtitle={tr(
            'Each observed vertex becomes a project point as well',
            'هر رأس برداشت‌شده به‌عنوان نقطه پروژه هم ثبت می‌شود',
          )}
        />
        <SettingSwitchRow
          settingKey="gis_prompt_attributes"
          fallback
          title={tr('Ask for attributes when a feature is finished', 'پس از پایان عارضه، مشخصه‌ها پرسیده شود')}
          subtitle={tr(
            'Off stores the feature with its default values',
            'در حالت خاموش، عارضه با مقادیر پیش‌فرض ذخیره می‌شود',
          )}
        />
      </SectionCard>
    </Screen>
  )
}
