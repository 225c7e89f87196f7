/*
 * Guides the user through changes to the working set and its localization: a question or check
 * first, then the awaited call on the shared library, then a message. Points, parameters and the
 * applied flag are read from the library at the start of a call and not kept between calls.
 * Changes to the localization end in tellDone, which reads the library's count of replaced points
 * and so has to run after the change.
 */
import { showConfirmDialog, showMessageDialog, showTextInputDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { unsavedSettings } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import { CONTROL_POINTS_FILE_NAME, controlPointsCsv } from '../../geodesy/controlPointsCsv.ts'
import type { SiteCalibrationPoint } from '../../geodesy/siteCalibration.ts'
import { calibrationUtmZone, fitSiteCalibration } from '../../geodesy/siteCalibrationFit.ts'
import { siteCalibrationLibrary as library } from '../../geodesy/siteCalibrationLibrary.ts'
import { calibrationWarnings, parameterDoubts } from './calibrationChecks.ts'
import { type ExportedPath, pickText, writeExport } from './exchangeFiles.ts'
import { joinLines, tellDone } from './tellDone.ts'

export const LOCALIZATION = tr('Localization', 'محلی‌سازی (Localization)')

/** What can be done with the project's own localization, with the questions that come before and the messages after. */

export async function confirmRemovePoint({ id, name }: SiteCalibrationPoint): Promise<void> {
  const isSure = await showConfirmDialog({
    title: tr('Delete point?', 'حذف نقطه؟'),
    text: tr(
      `Are you sure you want to delete point "${name}"?`,
      `آیا مطمئن هستید که می‌خواهید نقطه «${name}» را حذف کنید؟`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  // The id decides which point goes; the name serves the question only, so points of the same name
  // are not mixed up.
  if (isSure) await library.removeWorkingPoint(id)
}

export async function confirmRemoveAllPoints(): Promise<void> {
  const isSure = await showConfirmDialog({
    title: tr('Remove all points', 'حذف همه نقاط'),
    text: tr(
      'Remove every control point from the working set? Saved localizations are not affected.',
      'همه نقاط کنترل از مجموعه کاری حذف شوند؟ محلی‌سازی‌های ذخیره‌شده تغییری نمی‌کنند.',
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  if (isSure) await library.clearWorkingPoints()
}

export async function calculateLocalization(): Promise<void> {
  // Read before the first await: the closing text follows the Apply state of this moment, though a
  // question to the user may lie in between.
  const { workingSetPoints: points, isApplied } = library
  const fit = fitSiteCalibration(points, calibrationUtmZone(points))
  // Without a fit nothing is stored, and parameters calculated earlier stay as they are.
  if (!fit) {
    showMessage(
      tr('Add at least one enabled localization point first', 'ابتدا حداقل یک نقطه محلی‌سازی فعال اضافه کنید'),
      { kind: 'error' },
    )
    return
  }
  // While Apply is on, what is calculated is in force at once.
  if (isApplied && !(await confirmApply(parameterDoubts(fit.params, points)))) return
  // Stored only once the doubts are settled: a refusal above changes nothing in the library. With
  // Apply off the doubts wait until applyLocalization asks.
  await library.setCalculatedCalibration(fit.params)
  const warnings = calibrationWarnings(fit, points)
  if (warnings.length === 0) {
    tellDone(
      isApplied
        ? tr(
            'Localization calculated and in force — review the residuals',
            'محلی‌سازی محاسبه و اعمال شد — باقیمانده‌ها را بررسی کنید',
          )
        : tr(
            'Localization calculated — review the residuals, then enable Apply',
            'محلی‌سازی محاسبه شد — باقیمانده‌ها را بررسی و سپس اعمال را فعال کنید',
          ),
    )
    return
  }
  // Without a text of its own this speaks up just for re-placed points or a failed move; the
  // dialog below tells the result.
  tellDone()
  await showMessageDialog({
    title: tr('Calculated, but check this', 'محاسبه شد، اما این را بررسی کنید'),
    text: joinLines(warnings, '\n\n'),
    kind: 'error',
  })
}

/** Asks when something speaks against putting the parameters in force. */
async function confirmApply(doubts: Text[]): Promise<boolean> {
  if (doubts.length === 0) return true
  return showConfirmDialog({
    title: tr('Apply these parameters?', 'این پارامترها اعمال شود؟'),
    text: joinLines(doubts, '\n\n'),
    confirm: tr('Apply anyway', 'در هر حال اعمال شود'),
    danger: true,
  })
}

export async function applyLocalization(isApplied: boolean): Promise<void> {
  const { params, workingSetPoints: points } = library
  // Switching off asks nothing, and neither does switching on while there are no parameters to
  // doubt.
  if (isApplied && params && !(await confirmApply(parameterDoubts(params, points)))) return
  await library.setCalibrationApplied(isApplied)
  tellDone()
}

export async function saveLocalization(): Promise<void> {
  if (!library.params) {
    showMessage(
      tr('Calculate a localization first, then save it', 'ابتدا یک محلی‌سازی محاسبه کنید، سپس ذخیره‌اش کنید'),
      { kind: 'error' },
    )
    return
  }
  const name = await askLocalizationName(tr('Localization name', 'نام محلی‌سازی'))
  // Without a name the saving is skipped, saved stays falsy and no message appears. The message
  // quotes the name that the library answers, not the typed one.
  const saved = name && (await library.saveSiteCalibrationAs(name))
  if (saved) tellDone(tr(`Saved "${saved.name}"`, `«${saved.name}» ذخیره شد`))
}

export function askLocalizationName(title: Text, initial = ''): Promise<string | undefined> {
  const check = (text: string) => (text === '' ? tr('Required', 'الزامی') : undefined)
  return showTextInputDialog({ title, initial, check })
}

export async function unloadLocalization(): Promise<void> {
  await library.unloadSiteCalibration()
  tellDone(
    tr(
      'Localization unloaded — survey coordinates are back on the project grid',
      'محلی‌سازی برداشته شد — مختصات برداشت به شبکه پروژه برگشت',
    ),
  )
}

export async function importControlPoints(): Promise<void> {
  const text = await pickText('.csv,.txt,text/csv,text/plain')
  // An empty file is not undefined: its text goes on to the import and is judged there by the
  // points found.
  if (text === undefined) return
  const { points, leftOut } = await library.importControlPointsCsv(text)
  const leftOutText =
    leftOut > 0
      ? tr(
          `${leftOut} line(s) left out: no known or no measured position`,
          `${leftOut} سطر کنار گذاشته شد: مختصات معلوم یا موقعیت اندازه‌گیری‌شده ندارد`,
        )
      : undefined
  // A file without points is an error whatever the state of the storage. The message about
  // imported points is left out while settings are unsaved, as in tellDone.
  if (points.length === 0) {
    const none = tr('No control points found in that file', 'نقطه کنترلی در آن فایل پیدا نشد')
    showMessage(joinLines([none, leftOutText]), { kind: 'error' })
  } else if (unsavedSettings.value === 0) {
    const imported = tr(`Imported ${points.length} control point(s)`, `${points.length} نقطه کنترل وارد شد`)
    // Lines left out turn even a partly successful import into an error: 5 points and 2 lines left
    // out give the count first and the reason below it.
    showMessage(joinLines([imported, leftOutText]), { kind: leftOutText ? 'error' : 'success' })
  }
}

export async function exportControlPoints(): ExportedPath {
  const points = library.workingSetPoints
  // An empty set ends here, before a file is written; undefined tells the caller that there is no
  // path.
  if (points.length === 0) {
    showMessage(tr('There are no control points to export', 'نقطه کنترلی برای خروجی وجود ندارد'))
    return undefined
  }
  return writeExport(CONTROL_POINTS_FILE_NAME, controlPointsCsv(points))
}
