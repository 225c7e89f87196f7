/*
 * Brings the app from its first moment to the point where screens can be used. The settings store
 * is opened first and waited for without limit, since the steps build on it; then the steps run
 * one after another, each awaited and each with its own catch. Damaged files found while opening
 * do not stop the start: they are kept as problems and told in one dialog once the home screen is
 * there. Two listeners outlive or may outlive the function: one waits for home, the other backs
 * projects up when the app stays hidden.
 */
import type { EngineProblem } from '../../engine/api.ts'
import { loadOwnDeployment } from '../app/deployment.ts'
import { type MessageNotice, showMessageDialog } from '../app/dialogs.ts'
import { followAppLanguage, restoreAppLanguage } from '../app/language.ts'
import { engineDebugLog, errorText, printLogLine } from '../app/log.ts'
import { layers } from '../app/navigation.ts'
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
import { connectByHandOnly } from '../receiver/link/connect.ts'
import { startReceiverLink } from '../receiver/link/startReceiverLink.ts'
import { loadSavedConfigurations } from '../receiver/settings/savedConfigurations.ts'
import { restoreCurveLibrary } from '../stakeout/curves/curveLibrary.ts'
import { restoreCurveTiePoint } from '../stakeout/curves/curvePlane.ts'
import { restoreStakeoutPreferences } from '../stakeout/stakeoutPreferences.ts'
import { surfaceLibrary } from '../stakeout/surfaces/surfaceLibrary.ts'
import {
  buildDefaultSettingsTable,
  forceStartSettings,
  migrateAutoConnect,
  migratePpkToleranceDefaults,
} from './settingDefaults.ts'

/**
 * Prepares everything that screens take for granted, in this order; only the splash is shown before its end.
 * A step that fails is logged, and the app starts all the same.
 */
const steps: [name: string, run: () => unknown][] = [
  ['language', restoreAppLanguage],
  ['deployment', loadOwnDeployment],
  ['defaults', () => registerSettingDefaults(buildDefaultSettingsTable())],
  ['start settings', forceStartSettings],
  ['auto-connect migration', migrateAutoConnect],
  ['tolerance migration', migratePpkToleranceDefaults],
  ['log folder', logFolder],
  ['language announcement', followAppLanguage],
  ['projects', startProjects],
  ['code templates', loadCodeTemplates],
  ['base map', restoreBaseMapSelection],
  ['display settings', restoreDisplaySettings],
  ['stakeout preferences', restoreStakeoutPreferences],
  ['curve library', restoreCurveLibrary],
  ['curve tie point', restoreCurveTiePoint],
  ['surface library', () => surfaceLibrary.load()],
  ['drawing settings', restoreCadSettings],
  ['corrections', startCorrections],
  ['receiver configurations', loadSavedConfigurations],
  ['receiver link', startReceiverLink],
  ['backup when away', backUpWhenAway],
]

export async function startUp(): Promise<void> {
  const problems = await openSettings()
  // Has to come before the steps, because one of them starts the receiver link. With the settings
  // lost, no receiver may be connected by itself, as the notice tells the user.
  if (problems.some(({ kind }) => kind === 'settings-damaged')) await connectByHandOnly()
  for (const [name, run] of steps) {
    try {
      // await takes plain values and promises alike, so steps may be synchronous or not. It also
      // makes a rejected promise land in this catch, and keeps a step from starting before the one
      // ahead of it has ended.
      await run()
    } catch (error) {
      engineDebugLog(`start-up: ${name} failed: ${errorText(error)}`)
    }
  }
  // The listener is set up before startUp ends, while home is still to come.
  if (problems.length > 0) onceHome(() => void showMessageDialog(damageNotice(problems)))
}

/** The home screen comes after the splash and, for a new user, the choice of the language. */
function onceHome(run: () => void): void {
  // Reacts to changes of the layers only and does not look at the present ones, so it must be
  // registered before home opens. It is removed before run is called; otherwise a dialog that
  // changes the layers would set it off again.
  const stop = layers.addListener(() => {
    if (!layers.value.some(({ screen }) => screen === 'home')) return
    stop()
    // Runs after the current notification has finished, so that a dialog is not opened in the
    // middle of it.
    setTimeout(run)
  })
}

/**
 * Puts all problems into one notice. With two of them the pieces are '', first text, blank line,
 * second text, so the gap stands only between texts. The paths follow as details, one to a line.
 */
function damageNotice(problems: EngineProblem[]): MessageNotice {
  return {
    title: tr('Damaged file set aside', 'فایل آسیب‌دیده کنار گذاشته شد'),
    text: joinTexts(...problems.flatMap(({ kind }, index) => [index > 0 ? '\n\n' : '', damageTexts[kind]])),
    details: problems.map(({ path }) => path).join('\n'),
    kind: 'error',
  }
}

/**
 * Looked up by the kind of a problem, so each kind that the engine can report needs an entry here.
 */
const damageTexts = {
  'settings-damaged': tr(
    'The settings were damaged, and the app starts with default ones.\nBefore you measure, choose your project and your receiver again: another project may be open, and no receiver is connected by itself.',
    'تنظیمات آسیب دیده بود و برنامه با تنظیمات پیش‌فرض شروع شد.\nپیش از برداشت، پروژه و گیرنده خود را دوباره انتخاب کنید: ممکن است پروژه دیگری باز باشد و هیچ گیرنده‌ای خودکار متصل نمی‌شود.',
  ),
  'secrets-damaged': tr(
    'The file with the passwords was damaged. Please enter the passwords again.',
    'فایل رمزهای عبور آسیب دیده بود. لطفاً رمزها را دوباره وارد کنید.',
  ),
}

/** Nothing can be right without the settings, so an engine that is away just now is waited for. */
async function openSettings(): Promise<EngineProblem[]> {
  // Tries again one second after each failure and leaves the loop only with an opened store.
  for (;;) {
    try {
      return await openSettingsStore()
    } catch (error) {
      printLogLine(`start-up: no settings yet: ${errorText(error)}`)
      await new Promise((resolve) => setTimeout(resolve, 1000))
    }
  }
}

/**
 * One minute, in milliseconds.
 */
const AWAY_MS = 60_000

/** An app in the background may end there without a word. A short look at another app is no reason for a snapshot. */
function backUpWhenAway(): void {
  // Empty until the app is first hidden; clearTimeout accepts that and does nothing.
  let timer: ReturnType<typeof setTimeout>
  document.addEventListener('visibilitychange', () => {
    // Every change of visibility drops the pending backup. Hidden for 20 seconds and back again
    // means no snapshot; after 60 seconds hidden without a break the backup runs, once for that
    // absence.
    clearTimeout(timer)
    if (document.visibilityState === 'hidden') timer = setTimeout(runProjectAutoBackup, AWAY_MS)
  })
}

async function logFolder(): Promise<void> {
  // A failure is caught here and turned into an empty folder name, so the step still succeeds and
  // both the warning and the empty result are in the log.
  const folder = await callEngine('com.orvane.plovex/engine', 'get_log_dir').catch((error: unknown) => {
    engineDebugLog(`warning: get_log_dir exception: ${errorText(error)}`)
    return ''
  })
  engineDebugLog(`log_dir: ${folder}`)
}
