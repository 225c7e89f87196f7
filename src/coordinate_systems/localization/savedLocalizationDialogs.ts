/*
 * Wraps the library of saved localizations in the questions and messages that the surveyor sees.
 * Beginning and loading both pass through one confirmation, which gathers everything that would be
 * lost, changed or doubtful and stays silent when there is nothing to say. The library is touched
 * only after consent. Export and import go through text files, and an import tells apart what was
 * taken, refused and left out.
 */
import { showConfirmDialog, showMessageDialog } from '../../app/dialogs.ts'
import { showMessage } from '../../app/messages.ts'
import { unsavedSettings } from '../../app/settings.ts'
import { type Text, tr } from '../../app/texts.ts'
import type { LatLon } from '../../geodesy/coordinates.ts'
import { distanceMeters } from '../../geodesy/distance.ts'
import { formatDistanceWithUnit } from '../../geodesy/measurements.ts'
import {
  exportLocalizationLibraryJson,
  localizationFileName,
  type SavedLocalization,
} from '../../geodesy/savedLocalization.ts'
import { siteCalibrationLibrary as library } from '../../geodesy/siteCalibrationLibrary.ts'
import { surveyPointList } from '../../project/pointStore.ts'
import { measuredPlace, parameterDoubts, SITE_WIDTH_M } from './calibrationChecks.ts'
import { type ExportedPath, pickText, writeExport } from './exchangeFiles.ts'
import { joinLines, tellDone } from './tellDone.ts'
import { askLocalizationName } from './workingSetDialogs.ts'

/** What can be done with the localizations that all projects share, with the questions before and the messages after. */

/** One of them, or all. */
export async function exportLocalizations(entry?: SavedLocalization): ExportedPath {
  const entries = entry ? [entry] : library.savedLocalizations
  if (entries.length === 0) {
    showMessage(tr('There are no saved localizations to export', 'محلی‌سازی ذخیره‌شده‌ای برای خروجی وجود ندارد'))
    return undefined
  }
  // Without an entry the file name is asked for with undefined, and the list holds the whole
  // library.
  return writeExport(localizationFileName(entry), exportLocalizationLibraryJson(entries))
}

export async function importLocalizations(): Promise<void> {
  const text = await pickText('.json,application/json')
  if (text === undefined) return
  const file = await library.importLocalizationLibrary(text)
  const foreign = tr('This file is not a Orvane localization file', 'این فایل، فایل محلی‌سازی Orvane نیست')
  // A file whose localizations were all refused goes on, so that the reasons can be listed; one
  // with neither accepted nor refused entries is reported as foreign.
  if (!file || (file.entries.length === 0 && file.refused.length === 0)) {
    showMessage(foreign, { kind: 'error' })
    return
  }
  const { entries, refused, leftOutPairs } = file
  // Entries were accepted but settings are still unsaved, so no success is announced.
  if (entries.length > 0 && unsavedSettings.value > 0) return
  const imported =
    entries.length > 0
      ? tr(`Imported ${entries.length} localization(s)`, `${entries.length} محلی‌سازی وارد شد`)
      : foreign
  // A short message is enough when everything was taken. Otherwise a dialog lists each refusal
  // with its reason, and the number of points left out.
  if (refused.length === 0 && leftOutPairs === 0) {
    showMessage(imported, { kind: 'success' })
    return
  }
  await showMessageDialog({
    title: imported,
    text: joinLines([
      ...refused.map(({ name, reason }) =>
        tr(`"${name}" not imported: ${reason}`, `«${name}» وارد نشد: \u2068${reason}\u2069`),
      ),
      leftOutPairs > 0
        ? tr(
            `${leftOutPairs} point(s) left out: no known or no measured position`,
            `${leftOutPairs} نقطه کنار گذاشته شد: مختصات معلوم یا موقعیت اندازه‌گیری‌شده ندارد`,
          )
        : undefined,
    ]),
    kind: 'error',
  })
}

/** Empties the project's working set, if the user agrees. */
export async function beginLocalization(): Promise<boolean> {
  // The question must come before the clearing, which empties the working set.
  if (!(await confirmReplacement())) return false
  await library.clearSiteCalibration()
  tellDone()
  return true
}

/** Puts a saved localization in force, if the user agrees. */
export async function loadLocalization(entry: SavedLocalization): Promise<boolean> {
  // A refusal returns before the library is changed, so the parameters in force stay as they were.
  if (!(await confirmReplacement(entry))) return false
  await library.applySavedSiteCalibration(entry)
  tellDone(tr(`Loaded "${entry.name}"`, `«${entry.name}» بارگذاری شد`))
  return true
}

/** Asks when unsaved work would be lost or coordinates would change. */
async function confirmReplacement(next?: SavedLocalization): Promise<boolean> {
  // Compared by content, as equal parameters may be separate objects. With nothing in force and
  // nothing to load, both sides are undefined and count as equal.
  const changesCoordinates = JSON.stringify(library.appliedParams) !== JSON.stringify(next?.params)
  // The texts appear in this order: lost work, changed coordinates, a distant site, then doubts
  // about the parameters. Any one of them is enough to ask, so a distant site is mentioned even if
  // the coordinates would not change.
  const consequences = [
    isWorkingSetSaved()
      ? undefined
      : tr(
          'The current points and parameters are not saved and will be lost.',
          'نقاط و پارامترهای فعلی ذخیره نشده‌اند و از بین می‌روند.',
        ),
    changesCoordinates
      ? next
        ? tr(
            'The coordinates of this project will be those of this localization.',
            'مختصات این پروژه بر اساس این محلی‌سازی خواهد شد.',
          )
        : tr(
            'The coordinates of this project go back to the project grid.',
            'مختصات این پروژه به شبکه پروژه برمی‌گردد.',
          )
      : undefined,
    next && distantSiteText(next),
    ...(next ? parameterDoubts(next.params, next.pairs) : []),
  ].filter((text) => text !== undefined)
  if (consequences.length === 0) return true
  return showConfirmDialog({
    title: next
      ? tr(`Load "${next.name}"?`, `«${next.name}» بارگذاری شود؟`)
      : tr('Begin a new localization?', 'محلی‌سازی جدید شروع شود؟'),
    text: joinLines(consequences, '\n\n'),
    confirm: next ? tr('Load', 'بارگذاری') : tr('New', 'جدید'),
    danger: !isWorkingSetSaved(),
  })
}

function isWorkingSetSaved(): boolean {
  const { workingSetPoints: pairs, params, savedLocalizations } = library
  // An empty working set has nothing to lose and counts as saved.
  if (pairs.length === 0 && !params) return true
  // Points and parameters must match one saved localization exactly, order of the points included.
  // Switching use_h off for a single point makes the set unsaved, whereas the name of the
  // localization plays no part.
  const working = JSON.stringify([pairs, params])
  return savedLocalizations.some((saved) => JSON.stringify([saved.pairs, saved.params]) === working)
}

/** All projects share the saved localizations: this one may belong to another site. */
function distantSiteText({ pairs }: SavedLocalization): Text | undefined {
  // Entered points lie where a grid puts them, maybe the wrong one.
  const measured = surveyPointList.value.filter(({ entered }) => !entered)
  // With either list empty the minimum would be Infinity, and the site would be called distant
  // without any evidence.
  if (pairs.length === 0 || measured.length === 0) return undefined
  // One control point near one measured point is enough to accept the site.
  const distanceM = Math.min(...pairs.map((pair) => nearestDistance(measuredPlace(pair), measured)))
  if (distanceM <= SITE_WIDTH_M) return undefined
  const distance = formatDistanceWithUnit(distanceM)
  return tr(
    `Its control points lie ${distance} from the points of this project.`,
    `نقاط کنترل آن \u2066${distance}\u2069 با نقاط این پروژه فاصله دارند.`,
  )
}

/**
 * The result is the true minimum only while it exceeds SITE_WIDTH_M. If the first point lies 80 km
 * away, 80 km is returned even though a later one may be 2 km away. That suffices for
 * distantSiteText, which shows a distance only beyond the limit; do not use it where the exact
 * nearest distance matters.
 */
function nearestDistance(place: LatLon, points: readonly LatLon[]): number {
  let nearestM = Number.POSITIVE_INFINITY
  for (const point of points) {
    nearestM = Math.min(nearestM, distanceMeters(place, point))
    // The site is found; a long list need not be measured to its end.
    if (nearestM <= SITE_WIDTH_M) break
  }
  return nearestM
}

export async function renameLocalization({ id, name }: SavedLocalization): Promise<void> {
  const typed = await askLocalizationName(tr('Rename', 'تغییر نام'), name)
  // An empty or missing answer leaves the name as it is.
  if (typed) await library.renameSavedLocalization(id, typed)
}

export async function confirmDeleteLocalization({ id, name }: SavedLocalization): Promise<void> {
  const isSure = await showConfirmDialog({
    title: tr('Delete saved localization?', 'محلی‌سازی ذخیره‌شده حذف شود؟'),
    text: tr(
      `"${name}" will be removed from the library. The active localization is not affected.`,
      `«${name}» از کتابخانه حذف می‌شود. محلی‌سازی فعال تغییری نمی‌کند.`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  // Deletion goes by id, so another localization of the same name is not meant.
  if (isSure) await library.deleteSavedSiteCalibration(id)
}
