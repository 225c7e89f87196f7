/*
 * Puts a question in front of each action that switches, deletes or restores a project or deletes
 * a point, and shows a message for the outcomes that need one. Control runs the same way
 * throughout: build the texts, await the dialog, return on a refusal with nothing changed, and
 * only then call the action. Deleting and restoring a project answer with a result that is
 * inspected here, whereas deleting a point reports failure by throwing. The project list supplies
 * the active project that some questions and messages depend on.
 */
import type { Snapshot } from '../../engine/snapshots.ts'
import { showConfirmDialog } from '../app/dialogs.ts'
import { failureReason } from '../app/failureReason.ts'
import { showMessage } from '../app/messages.ts'
import { joinTexts, tr } from '../app/texts.ts'
import type { ProjectPointRow } from './pointRows.ts'
import { deletePointById } from './pointStore.ts'
import { deleteProject, restoreSnapshot, setActiveProject } from './projectActions.ts'
import { snapshotTimeLabel } from './projectLabels.ts'
import { type ProjectRecord, projectDisplayName, projectList } from './projectList.ts'

/** The projects' actions with the questions that come before them and the messages after. */

export async function confirmAndActivateProject(project: ProjectRecord): Promise<void> {
  // Choosing the project that is already active ends here, so nobody is asked about a change that
  // would change nothing.
  if (project.id === projectList.activeId) return
  const name = projectDisplayName(project)
  const current = projectList.active ? projectDisplayName(projectList.active) : ''
  const confirmed = await showConfirmDialog({
    title: tr('Change active project?', 'تغییر پروژه فعال؟'),
    text: tr(
      `Make "${name}" the active project instead of "${current}"? Surveying, the map and point numbering will follow the new project.`,
      `«${name}» به‌جای «${current}» پروژه فعال شود؟ برداشت، نقشه و شماره‌گذاری نقاط از پروژه جدید پیروی می‌کنند.`,
    ),
    confirm: tr('Change project', 'تغییر پروژه'),
  })
  if (confirmed) await setActiveProject(project.id)
}

export async function confirmAndDeleteProject(project: ProjectRecord): Promise<void> {
  const name = projectDisplayName(project)
  const title = tr('Delete project?', 'حذف پروژه؟')
  const confirm = tr('Delete', 'حذف')
  const text = tr(
    `"${name}" will be permanently removed. If this is the only project, a new default project will be created.`,
    `«${name}» برای همیشه حذف خواهد شد. اگر این تنها پروژه باشد، یک پروژه پیش‌فرض جدید ساخته می‌شود.`,
  )
  if (!(await showConfirmDialog({ title, text, confirm, danger: true }))) return
  // The first attempt leaves out the second argument. A missing backup comes back as a kind of its
  // own, apart from other failures, so that the user can decide about it.
  let result = await deleteProject(project)
  if (result.kind === 'no-backup') {
    const question = tr(
      `No backup of "${name}" could be made: ${result.reason}. Delete it without one? Its points cannot be brought back then.`,
      `پشتیبان‌گیری از «${name}» ممکن نشد: ${result.reason}. بدون پشتیبان حذف شود؟ در این صورت نقاط آن قابل بازگردانی نیستند.`,
    )
    // A refusal here returns at once, so 'no-backup' is not reported again as an error below; its
    // reason was already in the question.
    if (!(await showConfirmDialog({ title, text: question, confirm, danger: true }))) return
    // `true` goes along only after the second consent. The new result replaces the first, so the
    // check below judges whichever attempt came last.
    result = await deleteProject(project, true)
  }
  // Success stays without a message; every other kind carries a reason to show.
  if (result.kind !== 'deleted') {
    const { reason } = result
    showMessage(tr(`Could not delete the project: ${reason}`, `حذف پروژه ممکن نشد: ${reason}`), {
      kind: 'error',
    })
  }
}

export async function confirmAndRestoreSnapshot(
  projectName: string,
  snapshot: Snapshot,
  onAgreed: () => void = () => {},
): Promise<void> {
  // Fixed before the question and the restore, so that the warning in the dialog and the success
  // message at the end speak of the same state. The comparison is by name because the caller hands
  // over a name, not a record.
  const isActive = projectList.active?.name === projectName
  const time = snapshotTimeLabel(snapshot)
  const confirmed = await showConfirmDialog({
    title: tr('Restore this snapshot?', 'این نسخه بازگردانده شود؟'),
    text: joinTexts(
      tr(
        `"${projectName}" will be replaced with the snapshot taken at ${time}. The database currently on disk is backed up first.`,
        `«${projectName}» با نسخهٔ ثبت‌شده در ${time} جایگزین می‌شود. ابتدا از پایگاه دادهٔ کنونی پشتیبان گرفته می‌شود.`,
      ),
      isActive
        ? tr(
            '\n\nThis is the active project. It will be closed, replaced, and reopened.',
            '\n\nاین پروژهٔ فعال است. بسته می‌شود، جایگزین می‌گردد و دوباره باز می‌شود.',
          )
        : '',
    ),
    confirm: tr('Restore', 'بازگردانی'),
  })
  if (!confirmed) return
  // Runs between the consent and the start of the restore, and not at all after a refusal, so a
  // caller can tell the two apart before the slow part begins.
  onAgreed()
  const result = await restoreSnapshot(projectName, snapshot.fileName)
  // The order matters: a failure first, then a restore that succeeded with a warning, which is
  // shown in place of the plain success message and styled as an error.
  if (!result.ok) showMessage(result.text, { kind: 'error' })
  else if (result.warning) showMessage(result.warning, { kind: 'error' })
  else if (isActive) {
    showMessage(tr(`Restored and reopened "${projectName}"`, `«${projectName}» بازگردانده و دوباره باز شد`))
  } else showMessage(tr(`Restored "${projectName}"`, `«${projectName}» بازگردانده شد`))
}

/** True when the point is gone. */
export async function confirmAndDeletePoint(
  project: ProjectRecord,
  point: ProjectPointRow,
): Promise<boolean> {
  const confirmed = await showConfirmDialog({
    title: tr('Delete point?', 'حذف نقطه؟'),
    text: tr(
      `Are you sure you want to delete point "${point.name}"?`,
      `آیا مطمئن هستید که می‌خواهید نقطه «${point.name}» را حذف کنید؟`,
    ),
    confirm: tr('Delete', 'حذف'),
    danger: true,
  })
  if (!confirmed) return false
  // The error is caught here, so a failed deletion answers false instead of rejecting. False
  // therefore stands for a refusal as well as a failure, and only the failure shows a message.
  try {
    await deletePointById(project.name, point.id)
    return true
  } catch (error) {
    const reason = failureReason(error)
    showMessage(tr(`Could not delete point: ${reason}`, `حذف نقطه ممکن نشد: ${reason}`), { kind: 'error' })
    return false
  }
}
