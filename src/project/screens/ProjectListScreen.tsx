/*
 * Lists the projects, marks the active one and leads to activating, editing, deleting, creating
 * and restoring them. The cards are drawn from projectList, whose notifications redraw the screen;
 * loading here means running syncProjectsWithDatabaseFiles, not fetching the list. Refresh and
 * Retry run that sync again, and so does coming back from the editor, the restore screen or a
 * deletion. Activation goes through confirmAndActivateProject and relies on the notification
 * instead.
 */
import Add from '@mui/icons-material/Add'
import FolderOutlined from '@mui/icons-material/FolderOutlined'
import MoreVert from '@mui/icons-material/MoreVert'
import Public from '@mui/icons-material/Public'
import RadioButtonChecked from '@mui/icons-material/RadioButtonChecked'
import RadioButtonUnchecked from '@mui/icons-material/RadioButtonUnchecked'
import Refresh from '@mui/icons-material/Refresh'
import Box from '@mui/material/Box'
import Button from '@mui/material/Button'
import ButtonBase from '@mui/material/ButtonBase'
import CircularProgress from '@mui/material/CircularProgress'
import Typography from '@mui/material/Typography'
import { showOptionPickerSheet } from '../../app/dialogs.ts'
import { openScreen } from '../../app/navigation.ts'
import { joinTexts, tr } from '../../app/texts.ts'
import { ActiveCard } from '../../app/ui/ActiveCard.tsx'
import { ActionBar, MainActionButton } from '../../app/ui/actions.tsx'
import { Badge, Notice, SettingsHintText } from '../../app/ui/cards.tsx'
import { EmptyState } from '../../app/ui/EmptyState.tsx'
import { useNotified, useText } from '../../app/ui/hooks.tsx'
import { IconAction, Screen } from '../../app/ui/Screen.tsx'
import { atMostLines, colors } from '../../app/ui/theme.tsx'
import { useFolderPlace, useLoaded } from '../../app/ui/useLoaded.tsx'
import { projectsDirectory } from '../folders.ts'
import { syncProjectsWithDatabaseFiles } from '../projectActions.ts'
import { confirmAndActivateProject, confirmAndDeleteProject } from '../projectDialogs.ts'
import { projectCardSubtitle } from '../projectLabels.ts'
import { type ProjectRecord, projectDisplayName, projectList } from '../projectList.ts'

/**
 * Holds both languages and is translated where it is drawn, so it can be made once outside the
 * component. It labels the menu buttons and heads the sheet.
 */
const more = tr('More', 'بیشتر')

/** All projects: one of them is active, and all that is measured goes there. */
export default function ProjectListScreen() {
  const t = useText()
  const projects = useNotified(projectList, () => projectList.records)
  // Kept as an id and compared with each card's project, so the mark moves when another project
  // becomes active without the records having to change.
  const activeId = useNotified(projectList, () => projectList.activeId)
  // The result is not used, only the state of the sync. The arrow function keeps the arguments
  // that useLoaded hands to its loader away from the sync.
  const { loading, error, reload } = useLoaded(() => syncProjectsWithDatabaseFiles())

  // Used in the hint below the cards, which tells the user where the files are.
  const place = useFolderPlace(projectsDirectory)

  // Without an argument the editor creates a project. The reload follows once the editor has
  // closed, whether it saved or was cancelled, as its answer is not looked at.
  const editProject = (project?: ProjectRecord) => void openScreen('projectEditor', { project }).then(reload)

  // With a single option, any answer means restore and a dismissed sheet gives none. A second
  // option would need a comparison of the value, as in showProjectMenu.
  async function showMore(): Promise<void> {
    const restore = tr('Restore projects', 'بازگردانی پروژه‌ها')
    const chosen = await showOptionPickerSheet({
      title: more,
      options: [{ value: 'restore', label: restore }],
    })
    if (chosen) await openScreen('projectRestore').then(reload)
  }

  // Offers the actions for one card. "Set as active" is left out for the project that is active
  // already, judged by the render in which the menu was opened. A dismissed sheet matches none of
  // the comparisons, so nothing happens.
  async function showProjectMenu(project: ProjectRecord): Promise<void> {
    const chosen = await showOptionPickerSheet({
      title: projectDisplayName(project),
      options: [
        ...(project.id === activeId
          ? []
          : [{ value: 'active', label: tr('Set as active', 'فعال‌سازی') } as const]),
        { value: 'edit', label: tr('Edit', 'ویرایش') },
        { value: 'delete', label: tr('Delete', 'حذف') },
      ],
    })
    // No reload here: activeId is read through useNotified and follows the list's own
    // notification.
    if (chosen === 'active') await confirmAndActivateProject(project)
    // Not awaited, since editProject returns nothing and sees to its own reload.
    if (chosen === 'edit') editProject(project)
    // The reload runs after the dialog's promise resolves, without asking whether the project was
    // really deleted.
    if (chosen === 'delete') await confirmAndDeleteProject(project).then(reload)
  }

  // A failed sync puts a notice above the content instead of replacing it, so projects already
  // known can still be opened. Likewise the spinner appears only while there are no cards; a
  // refresh with cards in sight just disables its button. An empty list after a failure shows both
  // the notice and the empty state.
  return (
    <Screen
      title={tr('Projects', 'پروژه‌ها')}
      actions={
        <>
          <IconAction icon={Refresh} label={tr('Refresh', 'تازه‌سازی')} disabled={loading} onClick={reload} />
          <IconAction icon={MoreVert} label={more} onClick={() => void showMore()} />
        </>
      }
      footer={
        <ActionBar>
          <MainActionButton
            icon={Add}
            label={tr('New project', 'پروژه جدید')}
            onClick={() => editProject()}
          />
        </ActionBar>
      }
    >
      {error !== undefined && (
        <Notice
          kind="error"
          text={tr(
            `Couldn't sync project databases: ${error}`,
            `همگام‌سازی پایگاه‌های داده پروژه ممکن نشد: ${error}`,
          )}
          action={<Button onClick={reload}>{t(tr('Retry', 'تلاش مجدد'))}</Button>}
        />
      )}
      {projects.length > 0 ? (
        <>
          <Box sx={{ display: 'flex', gap: 1.5, alignItems: 'center', px: 0.5 }}>
            <Typography variant="body2" color="textSecondary" sx={{ flex: 1 }}>
              {t(
                tr(
                  'Tap a project to make it active. Surveys, points and exports are saved against the active project.',
                  'روی یک پروژه ضربه بزنید تا فعال شود. برداشت‌ها، نقاط و خروجی‌ها در پروژه فعال ذخیره می‌شوند.',
                ),
              )}
            </Typography>
            <Badge text={String(projects.length)} />
          </Box>
          {projects.map((project) => (
            <ProjectCard
              key={project.id}
              project={project}
              isActive={project.id === activeId}
              onActivate={() => void confirmAndActivateProject(project)}
              onMore={() => void showProjectMenu(project)}
            />
          ))}
          <SettingsHintText
            text={tr(`The projects' files lie in ${place}`, `محل فایل‌های پروژه‌ها: ${place}`)}
          />
        </>
      ) : loading ? (
        <CircularProgress sx={{ m: 'auto' }} aria-label={t(tr('Loading', 'در حال بارگذاری'))} />
      ) : (
        <EmptyState
          icon={FolderOutlined}
          title={tr('No projects yet', 'هنوز پروژه‌ای وجود ندارد')}
          text={tr(
            'Create a project to group surveys, points and exports under a coordinate system and time zone.',
            'برای گروه‌بندی برداشت‌ها، نقاط و خروجی‌ها زیر یک سیستم مختصات و منطقه زمانی، یک پروژه بسازید.',
          )}
        />
      )}
    </Screen>
  )
}

/**
 * Draws one project with two separate buttons side by side: the large area activates, the small
 * one opens the menu. They are siblings because HTML does not allow a button inside a button. The
 * card makes no exception for the active project, so a tap on it calls onActivate as well.
 */
function ProjectCard({
  project,
  isActive,
  onActivate,
  onMore,
}: {
  project: ProjectRecord
  isActive: boolean
  onActivate: () => void
  onMore: () => void
}) {
  // The name of an unnamed project follows the language.
  useText()
  // Worked out at each drawing, and used for the heading as well as the menu button's label, so
  // that a screen reader can tell the menus of several cards apart.
  const name = projectDisplayName(project)
  // The capital letter is needed: JSX would take a lower-case name for an HTML element. The icon
  // is hidden from screen readers, which get the same state from aria-current.
  const Mark = isActive ? RadioButtonChecked : RadioButtonUnchecked
  return (
    <ActiveCard isActive={isActive}>
      <ButtonBase
        onClick={onActivate}
        aria-current={isActive}
        sx={{ flex: 1, minWidth: 0, p: 1.5, gap: 1.5, justifyContent: 'flex-start', textAlign: 'start' }}
      >
        <Mark aria-hidden color={isActive ? 'primary' : 'action'} />
        <Box sx={{ flex: 1, minWidth: 0, display: 'grid', gap: 0.75 }}>
          <Typography component="span" variant="subtitle1" sx={{ ...atMostLines(3), fontWeight: 700 }}>
            <bdi>{name}</bdi>
          </Typography>
          <Box component="span" sx={{ display: 'flex', flexWrap: 'wrap', gap: 0.75 }}>
            {isActive && <Badge text={tr('ACTIVE', 'فعال')} color={colors.primary} />}
            <Badge icon={Public} text={project.coordinate_system} />
          </Box>
          <Typography
            component="span"
            variant="body2"
            color="textSecondary"
            // Time and date stand two blanks apart.
            sx={{ ...atMostLines(2), whiteSpace: 'pre-wrap' }}
          >
            <bdi>{projectCardSubtitle(project)}</bdi>
          </Typography>
        </Box>
      </ButtonBase>
      <IconAction icon={MoreVert} label={joinTexts(more, ': ', name)} onClick={onMore} />
    </ActiveCard>
  )
}
