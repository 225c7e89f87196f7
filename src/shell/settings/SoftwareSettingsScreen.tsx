/*
 * Lays out the app-wide settings as cards of rows. The switch rows get just a settings key and
 * deal with the stored value themselves, so this page holds no state for them. Display settings
 * open as a screen of their own. The language row is the exception: it reads and writes its
 * setting here and then has the language applied, because storing the choice alone does not call
 * restoreAppLanguage.
 */
import BackupOutlined from '@mui/icons-material/BackupOutlined'
import BluetoothRounded from '@mui/icons-material/BluetoothRounded'
import CellTowerRounded from '@mui/icons-material/CellTowerRounded'
import ExploreOutlined from '@mui/icons-material/ExploreOutlined'
import PaletteOutlined from '@mui/icons-material/PaletteOutlined'
import TranslateRounded from '@mui/icons-material/TranslateRounded'
import TuneRounded from '@mui/icons-material/TuneRounded'
import { restoreAppLanguage } from '../../app/language.ts'
import { openScreen } from '../../app/navigation.ts'
import { type Text, tr } from '../../app/texts.ts'
import { SectionCard } from '../../app/ui/cards.tsx'
import { useSetting } from '../../app/ui/hooks.tsx'
import { ChoiceRow, SettingSwitchRow, ValueRow } from '../../app/ui/rows.tsx'
import { Screen } from '../../app/ui/Screen.tsx'
import { useFolderPlace } from '../../app/ui/useLoaded.tsx'
import { backupsDirectory } from '../../project/folders.ts'
import { SettingsHeaderBanner } from './SettingsHeaderBanner.tsx'

/** What belongs to the app as a whole, neither to a receiver nor to a project. */
export default function SoftwareSettingsScreen() {
  // Gives the place of the backup folder for the note further down. It goes into both language
  // versions of that note, so it must be ready to show as text.
  const backups = useFolderPlace(backupsDirectory)
  return (
    <Screen title={tr('Software Settings', 'تنظیمات نرم‌افزار')}>
      <SettingsHeaderBanner
        icon={TuneRounded}
        title={tr('Software settings', 'تنظیمات نرم‌افزار')}
        subtitle={tr('Language, display, connection and RTK corrections', 'زبان، نمایش، اتصال و تصحیحات RTK')}
      />
      <SectionCard icon={TranslateRounded} title={tr('Language', 'زبان')}>
        <LanguageSettingRow />
      </SectionCard>
      <SectionCard icon={PaletteOutlined} title={tr('Display', 'نمایش')}>
        <ValueRow
          title={tr('Display settings', 'تنظیمات نمایش')}
          onClick={() => void openScreen('displaySettings')}
        />
      </SectionCard>
      <SectionCard
        icon={BackupOutlined}
        title={tr('Projects', 'پروژه‌ها')}
        note={tr(
          `Snapshots live in ${backups} and are kept when a project is deleted.`,
          `نسخه‌های پشتیبان در ${backups} ذخیره می‌شوند و با حذف پروژه پاک نمی‌شوند.`,
        )}
      >
        <SettingSwitchRow
          settingKey="auto_backup_projects"
          title={tr('Auto Backup projects', 'پشتیبان‌گیری خودکار پروژه‌ها')}
          subtitle={tr(
            'On exit, copy every modified project database to the Backup folder, keeping the last 7 snapshots of each',
            'هنگام خروج، پایگاه دادهٔ هر پروژهٔ تغییریافته در پوشهٔ Backup کپی می‌شود و ۷ نسخهٔ آخر نگه داشته می‌شود',
          )}
        />
      </SectionCard>
      <SectionCard icon={ExploreOutlined} title={tr('Map display', 'نمایش نقشه')}>
        <SettingSwitchRow settingKey="show_compass" title={tr('Show compass', 'نمایش قطب‌نما')} />
      </SectionCard>
      <SectionCard
        icon={BluetoothRounded}
        title={tr('Bluetooth Connection settings', 'تنظیمات اتصال بلوتوث')}
      >
        <SettingSwitchRow
          settingKey="reconnect"
          title={tr('Auto-reconnect - when disconnected', 'اتصال مجدد خودکار پس از قطع اتصال')}
        />
        <SettingSwitchRow
          settingKey="autoconnect_on_launch"
          title={tr('Auto-connect to last used device', 'اتصال خودکار به آخرین دستگاه')}
          subtitle={tr(
            'Connects as soon as the Bluetooth adapter is on',
            'به محض روشن بودن بلوتوث متصل می‌شود',
          )}
        />
      </SectionCard>
      <SectionCard
        icon={CellTowerRounded}
        title={tr('RTK/NTRIP Server settings', 'تنظیمات سرور RTK/NTRIP')}
        note={tr(
          'Manage NTRIP caster profiles (host, port, mount-point, credentials) in the NTRIP tab.',
          'پروفایل‌های کستر NTRIP (هاست، پورت، مانت‌پوینت، اطلاعات ورود) را در تب NTRIP مدیریت کنید.',
        )}
      >
        <SettingSwitchRow
          settingKey="list_nearest_streams_first"
          title={tr('Sort streams by nearest first', 'مرتب‌سازی جریان‌ها بر اساس نزدیک‌ترین')}
          subtitle={tr(
            'Orders casters by distance from the current receiver position when listing streams from the NTRIP tab',
            'هنگام فهرست کردن جریان‌ها در تب NTRIP، کسترها بر اساس فاصله از موقعیت فعلی گیرنده مرتب می‌شوند',
          )}
        />
      </SectionCard>
    </Screen>
  )
}

/**
 * The keys are the values stored under app_language, and their order is the order in the list. A
 * language added here becomes selectable at once, but the code that applies the language must know
 * its key too. English is a plain string because it reads the same in both languages.
 */
const languages: Record<string, Text> = {
  system: tr('System default', 'پیش‌فرض سیستم'),
  en: 'English',
  fa: tr('فارسی (Persian)', 'فارسی'),
}

/** The whole app follows the choice at once. */
function LanguageSettingRow() {
  // With nothing stored the code falls back to 'system', so a new user sees the system default
  // selected. A stored code that is not in the table is passed on as undefined: no entry is then
  // marked, and label is not asked for a text that does not exist.
  const [code = 'system', setCode] = useSetting('app_language', 'text')
  return (
    <ChoiceRow
      title={tr('App language', 'زبان برنامه')}
      value={code in languages ? code : undefined}
      items={Object.keys(languages)}
      label={(item) => languages[item]}
      onChange={(next) => {
        // The order matters: restoreAppLanguage gets no argument, so the new code has to be handed
        // to the setting before it runs. Neither call is awaited, and the row is free again at
        // once.
        void setCode(next)
        restoreAppLanguage()
      }}
    />
  )
}
