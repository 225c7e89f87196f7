import { runWithProgress, showConfirmDialog, showMessageDialog } from '../../app/dialogs.ts'
import { failureReason } from '../../app/failureReason.ts'
import { type Text, tr } from '../../app/texts.ts'
import type { ProjectPhoto } from '../photos.ts'
import type { PointTable } from '../pointList.ts'
import type { PointTypeGroup } from '../pointTypes.ts'
import { queryProject } from '../projectDatabase.ts'
import type { ProjectRecord } from '../projectList.ts'
import type { WorkControl } from './exportFiles.ts'
import {
  type ExportSummary,
  photoExportSummary,
  pointListSummary,
  projectExportSummary,
} from './exportSummary.ts'
import { exportProjectPhotos, type PhotoExportResult, zipProjectPhotos } from './photoExport.ts'
import { type PointListExport, writePointListFile } from './pointListFile.ts'
import { exportProjects, type ProjectExportRequest } from './projectExport.ts'

/** The exports with the questions that come before them and the dialog that shows how far they are. */

/** Says what is missing when no project, or no type of points, is chosen; photos need no type. */
export async function checkExportChoice(
  projects: readonly ProjectRecord[],
  types?: ReadonlySet<PointTypeGroup>,
): Promise<boolean> {
  if (projects.length === 0) {
    await showMessageDialog({
      title: tr('Pick a project first', 'ابتدا یک پروژه انتخاب کنید'),
      text: tr(
        'Select a project from the Projects dropdown, or enable "All projects".',
        'یک پروژه را از فهرست کشویی پروژه‌ها انتخاب کنید یا «همه پروژه‌ها» را فعال کنید.',
      ),
    })
    return false
  }
  if (types?.size === 0) {
    await showMessageDialog({
      title: tr('Pick at least one point type', 'حداقل یک نوع نقطه انتخاب کنید'),
      text: tr(
        'Tick Survey, Input, Calculate or Import (or use a custom selection).',
        'برداشت، ورودی، محاسبه یا واردشده را تیک بزنید (یا از انتخاب سفارشی استفاده کنید).',
      ),
    })
    return false
  }
  return true
}

/** Exports behind a progress dialog; undefined when the user stopped it or it failed as a whole. */
export async function exportProjectsAs(
  formatName: string,
  request: Omit<ProjectExportRequest, 'allowSimulated'>,
): Promise<ExportSummary | undefined> {
  const simulatedCount = await countSimulatedPoints(request.projects)
  if (!(await confirmSimulatedExport(simulatedCount))) return undefined
  const allowSimulated = simulatedCount > 0
  return exportBehindProgress(async (control) =>
    projectExportSummary(formatName, await exportProjects({ ...request, allowSimulated }, control)),
  )
}

export function exportPhotosOf(projects: readonly ProjectRecord[]): Promise<ExportSummary | undefined> {
  return exportPhotosBehindProgress((control) => exportProjectPhotos(projects, control))
}

export function exportChosenPhotos(
  projectName: string,
  photos: readonly ProjectPhoto[],
): Promise<ExportSummary | undefined> {
  return exportPhotosBehindProgress((control) => zipProjectPhotos(projectName, photos, control))
}

function exportPhotosBehindProgress(
  work: (control: WorkControl) => Promise<PhotoExportResult>,
): Promise<ExportSummary | undefined> {
  return exportBehindProgress(async (control) => photoExportSummary(await work(control)), {
    title: tr('Zipping photos…', 'در حال فشرده‌سازی تصاویر…'),
  })
}

/** Writes the point list as it is shown. */
export function exportPointList(
  project: ProjectRecord,
  table: PointTable,
  choice: PointListExport,
): Promise<ExportSummary | undefined> {
  return exportBehindProgress(
    async (control) => {
      const path = await writePointListFile(project, table, choice, control)
      return pointListSummary(path, choice.points.length)
    },
    {
      failure: (reason) =>
        tr(`Could not export the point list: ${reason}`, `خروجی گرفتن از فهرست نقاط ممکن نشد: ${reason}`),
    },
  )
}

/** The work behind a dialog that shows how far it is; undefined when the user stopped it or it failed. */
export async function exportBehindProgress<T>(
  work: (control: WorkControl) => Promise<T>,
  {
    title = tr('Exporting…', 'در حال خروجی گرفتن…'),
    failure = (reason) => reason,
  }: { title?: Text; failure?: (reason: string) => Text } = {},
): Promise<T | undefined> {
  let isCancelled = false
  try {
    return await runWithProgress(title, (report, signal) => {
      signal.addEventListener('abort', () => {
        isCancelled = true
      })
      return work({ signal, onProgress: (fraction) => report({ fraction }) })
    })
  } catch (error) {
    if (isCancelled) return undefined
    const title = tr('Export failed', 'خروجی گرفتن ناموفق بود')
    await showMessageDialog({ title, text: failure(failureReason(error)), kind: 'error' })
    return undefined
  }
}

/** Points of the demo receiver in these projects; one that cannot be read counts none. */
async function countSimulatedPoints(projects: readonly ProjectRecord[]): Promise<number> {
  let count = 0
  for (const { name } of projects) {
    const sql = "SELECT count(*) FROM Point WHERE upper(trim(simulated)) IN ('YES', 'TRUE', '1')"
    const rows = await queryProject(name, sql).catch(() => [[0]])
    count += Number(rows[0][0])
  }
  return count
}

/** To be asked before any export with so many points of the demo receiver; true when the user wants them. */
export async function confirmSimulatedExport(count: number): Promise<boolean> {
  if (count === 0) return true
  return showConfirmDialog({
    title: tr('This export contains simulated data', 'این خروجی شامل داده‌های شبیه‌سازی‌شده است'),
    text: tr(
      `${count} point(s) were captured from the demo simulator rather than from a receiver.\n\nThey are not survey data. The coordinates and the quality figures stored with them were generated by software, so nothing inside the file distinguishes them from a real measurement.\n\nIf you continue, a SIMULATED warning file is written alongside the export.`,
      `${count} نقطه از شبیه‌ساز نمایشی ثبت شده‌اند، نه از گیرنده.\n\nاین نقاط داده برداشت نیستند. مختصات و ارقام کیفیت آن‌ها را نرم‌افزار ساخته است، بنابراین هیچ چیز در فایل آن‌ها را از اندازه‌گیری واقعی متمایز نمی‌کند.\n\nدر صورت ادامه، یک فایل هشدار SIMULATED کنار خروجی نوشته می‌شود.`,
    ),
    confirm: tr('Export anyway', 'به هر حال خروجی بگیر'),
    danger: true,
  })
}
