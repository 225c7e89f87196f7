import type { EngineProblem } from '../../engine/api.ts'
import { loadOwnDeployment } from '../app/deployment.ts'
import { followAppLanguage, restoreAppLanguage } from '../app/language.ts'
import { engineDebugLog, errorText, printLogLine } from '../app/log.ts'
import { showMessage } from '../app/messages.ts'
import { openSettingsStore, registerSettingDefaults } from '../app/settings.ts'
import { joinTexts, tr } from '../app/texts.ts'
import { restoreCadSettings } from '../cad/cadSettings.ts'
import { startCorrections } from '../corrections/startCorrections.ts'
import { restoreBaseMapSelection } from '../map/baseMaps.ts'
import { restoreDisplaySettings } from '../map/displaySettings.ts'
import { callEngine } from '../platform/engine.ts'
import { startProjects } from '../project/activeProjectData.ts'
import { loadCodeTemplates } from '../project/codes/codeTemplates.ts'
import { runProjectAutoBackup } from '../project/projectActions.ts'
import { startReceiverLink } from '../receiver/link/startReceiverLink.ts'
import { restoreStakeoutPreferences } from '../stakeout/stakeoutPreferences.ts'
import {
  buildDefaultSettingsTable,
  forceStartSettings,
  migrateAutoConnect,
  migratePpkToleranceDefaults,
} from './settingDefaults.ts'

/**
 * Prepares everything that screens take for granted, in this order; the first screen comes after it.
 * A step that fails is logged, and the app starts all the same.
 */
const steps: [name: string, run: () => unknown][] = [
  ['deployment', loadOwnDeployment],
  ['defaults', () => registerSettingDefaults(buildDefaultSettingsTable())],
  ['start settings', forceStartSettings],
  ['auto-connect migration', migrateAutoConnect],
  ['tolerance migration', migratePpkToleranceDefaults],
  ['log folder', logFolder],
  ['language', restoreAppLanguage],
  ['language announcement', followAppLanguage],
  ['projects', startProjects],
  ['code templates', loadCodeTemplates],
  ['base map', restoreBaseMapSelection],
  ['display settings', restoreDisplaySettings],
  ['stakeout preferences', restoreStakeoutPreferences],
  ['drawing settings', restoreCadSettings],
  ['corrections', startCorrections],
  ['receiver link', startReceiverLink],
  ['backup when away', backUpWhenAway],
]

export async function startUp(): Promise<void> {
  const problems = await openSettings()
  for (const [name, run] of steps) {
    try {
      await run()
    } catch (error) {
      engineDebugLog(`start-up: ${name} failed: ${errorText(error)}`)
    }
  }
  if (problems.length > 0) {
    showMessage(
      joinTexts(...problems.flatMap(({ kind }, index) => [index > 0 ? '\n' : '', damageTexts[kind]])),
      {
        kind: 'error',
        details: problems.map(({ path }) => path).join('\n'),
        durationMs: 20_000,
      },
    )
  }
}

const damageTexts = {
  'settings-damaged': tr(
    'The settings file was damaged. It was set aside, and the app starts with default settings.',
    'فایل تنظیمات آسیب دیده بود. این فایل کنار گذاشته شد و برنامه با تنظیمات پیش‌فرض شروع می‌شود.',
  ),
  'secrets-damaged': tr(
    'The file with the passwords was damaged and set aside. Please enter the passwords again.',
    'فایل رمزهای عبور آسیب دیده بود و کنار گذاشته شد. لطفاً رمزها را دوباره وارد کنید.',
  ),
}

/** Nothing can be right without the settings, so an engine that is away just now is waited for. */
async function openSettings(): Promise<EngineProblem[]> {
  for (;;) {
    try {
      return await openSettingsStore()
    } catch (error) {
      printLogLine(`start-up: no settings yet: ${errorText(error)}`)
      await new Promise((resolve) => setTimeout(resolve, 1000))
    }
  }
}

const AWAY_MS = 60_000

/** An app in the background may end there without a word. A short look at another app is no reason for a snapshot. */
function backUpWhenAway(): void {
  let timer: ReturnType<typeof setTimeout>
  document.addEventListener('visibilitychange', () => {
    clearTimeout(timer)
    if (document.visibilityState === 'hidden') timer = setTimeout(runProjectAutoBackup, AWAY_MS)
  })
}

async function logFolder(): Promise<void> {
  const folder = await callEngine('com.orvane.plovex/engine', 'get_log_dir').catch((error: unknown) => {
    engineDebugLog(`warning: get_log_dir exception: ${errorText(error)}`)
    return ''
  })
  engineDebugLog(`log_dir: ${folder}`)
}
