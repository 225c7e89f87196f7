/*
 * Lists the snapshots that the engine reports, grouped by project, and puts a chosen one back. The
 * loaded groups decide between error, spinner, empty state and one panel per project. A panel only
 * hands the chosen snapshot up; the screen adds the project name, lets the shared dialog confirm
 * and restore, then loads the list again. One busy flag, made of loading and restoring, locks the
 * refresh action and the restore buttons meanwhile.
 */
import CloudOff from '@mui/icons-material/CloudOffOutlined'
import FolderOffOutlined from '@mui/icons-material/FolderOffOutlined'
import FolderOutlined from '@mui/icons-material/FolderOutlined'
import History from '@mui/icons-material/History'
import Refresh from '@mui/icons-material/Refresh'
import SettingsBackupRestore from '@mui/icons-material/SettingsBackupRestore'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { useState } from 'react'
import type { SnapshotGroup } from '../../../engine/projectFiles.ts'
import type { Snapshot } from '../../../engine/snapshots.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { CollapsiblePanel, Notice, SettingsHintText } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useText } from '../../app/ui/hooks.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { useFolderPlace, useLoaded } from '../../app/ui/useLoaded.tsx'
import { callEngine } from '../../platform/engine.ts'
import { backupsDirectory } from '../folders.ts'
import { confirmAndRestoreSnapshot } from '../projectDialogs.ts'
import { snapshotSizeText, snapshotTimeLabel } from '../projectLabels.ts'

/** Puts an earlier state of a project back, also of one that was deleted. */
export default function ProjectRestoreScreen() {
  const t = useText()
  // The groups are missing until the first load has succeeded, which is why the rendering below
  // tests for them apart from the error.
  const { value: groups, loading, error, reload } = useLoaded(() => callEngine('projects', 'snapshots'))
  const backups = useFolderPlace(backupsDirectory)
  // Turned on by the callback given to the dialog helper, not by the click, so the overlay doesn't
  // cover the question itself.
  const [restoring, setRestoring] = useState(false)
  // Restore buttons are locked during a reload too, since the list they belong to is about to be
  // replaced.
  const busy = loading || restoring

  // The project name travels separately because the panel's callback passes nothing but the
  // snapshot.
  async function restore(project: string, snapshot: Snapshot): Promise<void> {
    await confirmAndRestoreSnapshot(project, snapshot, () => setRestoring(true))
    // Needs no check whether the callback ever ran: clearing a flag that was not set changes
    // nothing.
    setRestoring(false)
    // A restore changes the list itself: the replaced database is snapshotted first, and a deleted
    // project may exist again.
    reload()
  }

  // The error is tested before the missing groups, because a failed first load has neither and
  // would otherwise show the spinner for good. The overlay stands outside this chain, so it lies
  // over whichever branch is shown, and its fixed full-window box catches clicks while a restore
  // runs.
  return (
    <Screen
      title={tr('Restore projects', 'بازگردانی پروژه‌ها')}
      actions={
        <IconAction icon={Refresh} label={tr('Refresh', 'تازه‌سازی')} disabled={busy} onClick={reload} />
      }
    >
      {error !== undefined ? (
        <Notice
          kind="error"
          text={error}
          action={<Button onClick={reload}>{t(tr('Retry', 'تلاش مجدد'))}</Button>}
        />
      ) : !groups ? (
        <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      ) : groups.length === 0 ? (
        <EmptyState
          icon={CloudOff}
          title={tr('No backups yet', 'هنوز پشتیبانی وجود ندارد')}
          text={tr(
            'Turn on "Auto Backup projects" in Software settings and a snapshot of every modified project is written when you leave the app.',
            'در تنظیمات نرم‌افزار، «پشتیبان‌گیری خودکار پروژه‌ها» را روشن کنید تا هنگام خروج از برنامه، از هر پروژهٔ تغییریافته نسخهٔ پشتیبان ساخته شود.',
          )}
        />
      ) : (
        <>
          <SettingsHintText
            text={tr(
              `The 7 most recent snapshots of each project are kept. Restoring replaces the project database on disk; the current one is snapshotted first.\nSnapshots lie in ${backups}`,
              `7 نسخهٔ اخیر هر پروژه نگه داشته می‌شود. بازگردانی، پایگاه دادهٔ روی دیسک را جایگزین می‌کند؛ ابتدا از نسخهٔ فعلی پشتیبان گرفته می‌شود.\nمحل نسخه‌ها: ${backups}`,
            )}
          />
          {groups.map((group) => (
            <SnapshotGroupCard
              key={group.project}
              group={group}
              open={groups.length === 1}
              disabled={busy}
              onRestore={(snapshot) => void restore(group.project, snapshot)}
            />
          ))}
        </>
      )}
      {restoring && (
        <Box
          sx={{
            position: 'fixed',
            inset: 0,
            display: 'grid',
            placeItems: 'center',
            bgcolor: 'rgba(0, 0, 0, 0.2)',
          }}
        >
          <CircularProgress aria-label={t(tr('Restoring', 'در حال بازگردانی'))} />
        </Box>
      )}
    </Screen>
  )
}

/**
 * Keeps no state of its own. A project whose database is gone gets another icon, a warning and a
 * longer subtitle, but the same restore buttons, since bringing it back is a main use of the
 * screen.
 */
function SnapshotGroupCard({
  group: { project, snapshots, databaseExists },
  open,
  disabled,
  onRestore,
}: {
  group: SnapshotGroup
  /**
   * True only when the list has a single group: one project shows its snapshots at once, three
   * projects start as three closed panels.
   */
  open: boolean
  disabled: boolean
  onRestore: (snapshot: Snapshot) => void
}) {
  const t = useText()
  const count = snapshots.length
  // English needs two forms, so 1 gives "1 snapshot" and 3 gives "3 snapshots"; the Persian noun
  // stays the same after a number.
  const countText = tr(count === 1 ? '1 snapshot' : `${count} snapshots`, `${count} نسخه`)
  return (
    <CollapsiblePanel
      icon={databaseExists ? FolderOutlined : FolderOffOutlined}
      title={project}
      subtitle={
        databaseExists ? countText : joinTexts(countText, ' · ', tr('project deleted', 'پروژه حذف شده'))
      }
      warns={!databaseExists}
      open={open}
    >
      {snapshots.map((snapshot) => {
        // Used twice: as the visible label and in the button's accessible name, without which a
        // screen reader would hear the same "Restore" on each row.
        const time = snapshotTimeLabel(snapshot)
        // The file name is the key, so it has to be unique within a project. Time and size are
        // isolated as left-to-right text, or Persian layout could reorder their digits and units;
        // "pre" keeps runs of spaces in the time.
        return (
          <Box
            key={snapshot.fileName}
            sx={{ display: 'flex', alignItems: 'center', gap: 1.25, minHeight: 60 }}
          >
            <History aria-hidden color="action" />
            <Box sx={{ flex: 1, minWidth: 0 }}>
              <Typography>
                <bdi dir="ltr" style={{ whiteSpace: 'pre' }}>
                  {time}
                </bdi>
              </Typography>
              <Typography variant="body2" color="textSecondary">
                <bdi dir="ltr">{snapshotSizeText(snapshot)}</bdi>
              </Typography>
            </Box>
            <Button
              startIcon={<SettingsBackupRestore />}
              disabled={disabled}
              aria-label={`${t(tr('Restore', 'بازگردانی'))} ${time}`}
              onClick={() => onRestore(snapshot)}
            >
              {t(tr('Restore', 'بازگردانی'))}
            </Button>
          </Box>
        )
      })}
    </CollapsiblePanel>
  )
}
